/*
 * Lays text out and draws it. Marked takes the tags out and notes what they say of each character;
 * Setter shapes the characters once, then measures, breaks and places them at any size asked for.
 * TextLayout::Build searches for the size and leaves lines, characters and a mesh for each glyph
 * page, which Draw copies into the draw list and LinkAt searches. TextElement keeps its layout
 * until it is marked as changed.
 */
#include "engine/render/Text.h"

#include "engine/core/ReadNumber.h"
#include "engine/core/Utf8.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Vectors.h"

#include <algorithm>

namespace Engine {
namespace {

constexpr std::u32string_view NeverFirst = U",.!?:;)]}»”’、。，．！？：；）】》」』…—·";
constexpr std::u32string_view NeverLast = U"([{«“‘（【《「『";

/// A text without its tags, and what they say of each character.
struct Marked {
    // Sizes are held in one of two ways: size=20 gives mSize 20 and mFactor 1, size=50% gives
    // mSize 0 and mFactor 0.5. Percentages do not multiply when nested: 50% inside 50% is still
    // 0.5.
    struct Mark {
        std::optional<Color32> mColor;
        float mSize = 0;    // 0 for the style's
        float mFactor = 1;  // of that size
        int mLink = -1;
    };
    std::u32string mText;
    // One for each character of mText, so one index serves both.
    std::vector<Mark> mMarks;
    std::vector<std::string> mLinks;

    Marked(std::string_view pText, bool pTags) {
        std::vector<std::pair<std::string_view, Mark>> open;  // with what held before
        Mark mark;
        while (!pText.empty()) {
            // With tags off, or without a closing bracket, end is npos and the character is taken
            // as text.
            size_t end = pTags && pText[0] == '<' ? pText.find('>') : std::string_view::npos;
            if (end != std::string_view::npos && Apply(pText.substr(1, end - 1), mark, open)) {
                pText.remove_prefix(end + 1);
                continue;
            }
            char32_t character = Utf8::Take(pText);
            if (character != U'\r') {
                mText += character;
                mMarks.push_back(mark);
            }
        }
    }

    // False for what is no tag and stands for itself.
    bool Apply(std::string_view pTag, Mark& pMark, std::vector<std::pair<std::string_view, Mark>>& pOpen) {
        if (pTag.starts_with('/')) {
            // Tags must close in reverse order. When a link is opened and then a size, closing the
            // link first does not match, and that closing tag stays in the text.
            if (pOpen.empty() || pOpen.back().first != pTag.substr(1)) {
                return false;
            }
            pMark = pOpen.back().second;
            pOpen.pop_back();
            return true;
        }
        size_t equals = pTag.find('=');
        if (equals == std::string_view::npos) {
            return false;
        }
        std::string_view name = pTag.substr(0, equals);
        std::string_view value = pTag.substr(equals + 1);
        if (value.size() > 1 && value.front() == '"' && value.back() == '"') {
            value = value.substr(1, value.size() - 2);
        }
        // Taken before any change. The returns of false below come before pMark is touched, so a
        // refused tag leaves nothing behind.
        Mark before = pMark;
        if (name == "color") {
            std::optional<glm::vec4> color = ParseColor(value);
            if (!color) {
                return false;
            }
            pMark.mColor = *color;
        } else if (name == "size") {
            const bool isRelative = value.ends_with('%');
            // The bool takes one character off when there is a percent sign. What cannot be read
            // becomes 0 and is refused.
            const float number = ReadNumber<float>(value.substr(0, value.size() - isRelative)).value_or(0);
            if (number <= 0) {
                return false;
            }
            pMark.mSize = isRelative ? 0 : number;
            pMark.mFactor = isRelative ? number / 100 : 1;
        } else if (name == "link") {
            pMark.mLink = static_cast<int>(mLinks.size());
            mLinks.emplace_back(value);
        } else {
            return false;
        }
        pOpen.emplace_back(name, before);
        return true;
    }
};

// Whether a line may end between two characters.
bool BreaksBetween(char32_t pBefore, char32_t pAfter) {
    auto wide = [](char32_t pCode) { return pCode >= 0x2e80; };
    // These refusals win over the rule below. As no line ends before a space, a run of spaces
    // stays with the word in front of it.
    if (pAfter == U' ' || NeverFirst.find(pAfter) != std::u32string_view::npos ||
        NeverLast.find(pBefore) != std::u32string_view::npos) {
        return false;
    }
    // Chinese and Japanese characters lie from 0x2e80 on and need no space: a line may end on
    // either side of one.
    return pBefore == U' ' || pBefore == U'-' || wide(pBefore) || wide(pAfter);
}

// What belongs together ends with these; in scripts without spaces, nothing else tells words apart.
constexpr std::u32string_view PhraseEnds = U",.!?;:，。！？；：、…";

/// Sets one text at different sizes; its characters are shaped once.
class Setter {
public:
    Setter(const std::string& pText, const TextStyle& pStyle, const Rectangle& pPlace)
        : mStyle(pStyle), mPlace(pPlace), mMarked(pText, pStyle.Tags) {
        std::u32string_view all = mMarked.mText;
        for (size_t begin = 0; begin < all.size();) {
            // Newlines are not shaped, so they get no glyph and no width. Glyphs count from the
            // start of their piece: in "ab\ncd" the second piece begins at 3, so its first glyph
            // belongs to character 3.
            size_t end = std::min(all.find(U'\n', begin), all.size());
            for (Font::Glyph glyph : pStyle.Font->Shape(all.substr(begin, end - begin))) {
                glyph.Character += static_cast<int>(begin);
                mGlyphs.push_back(glyph);
            }
            begin = end + 1;
        }
    }

    /// Whether the place has room for the text at a size, with every word whole.
    bool Fits(float pSize, TextLayout& pLayout) const {
        // This leaves a layout without meshes; only Set adds those.
        Measure(pSize, pLayout);
        const bool isWhole = BreakLines(pLayout, Room());
        PlaceLines(pLayout);
        // The width is checked as well, because without wrapping lines have no limit. The 0.01
        // forgives rounding.
        return isWhole && pLayout.Extent.Size.y <= mPlace.Size.y + 0.01f &&
               pLayout.Extent.Size.x <= mPlace.Size.x + 0.01f;
    }

    // The order matters: breaking needs the advances, placing needs the lines, and AddGlyph writes
    // the final origins into vertices, so nothing may move after it.
    void Set(float pSize, TextLayout& pLayout) const {
        Measure(pSize, pLayout);
        BreakLines(pLayout, Room());
        if (mStyle.Horizontal == HorizontalAlign::Center && pLayout.Lines.size() > 1 && Room() < NoEnd) {
            EvenLines(pLayout);
        }
        PlaceLines(pLayout);
        CenterDrawn(pLayout);
        for (const Font::Glyph& glyph : mGlyphs) {
            // A glyph without a page has nothing to draw, but its advance has already counted.
            if (glyph.Page) {
                AddGlyph(glyph, pLayout);
            }
        }
    }

private:
    static constexpr float NoEnd = 1e30f;
    /// For a line.
    float Room() const { return mStyle.Wrap && mPlace.Size.x > 0 ? mPlace.Size.x + 0.01f : NoEnd; }

    // Sizes from tags shrink along with the text: when a style of 40 is tried at 20, size=30 gives
    // 15 and size=50% gives 10.
    float SizeOf(int pCharacter, float pSize) const {
        const Marked::Mark& mark = mMarked.mMarks[static_cast<size_t>(pCharacter)];
        return mark.mSize > 0 ? mark.mSize * pSize / mStyle.Size : pSize * mark.mFactor;
    }

    /// Whether a phrase ends right before a character.
    bool EndsPhrase(int pCharacter) const {
        // Spaces are skipped backwards: in "Yes, no" character 5 follows a phrase, as the comma is
        // found at 3. pCharacter must be above 0, or the subtraction wraps and the search begins
        // at the end of the text.
        const size_t last = mMarked.mText.find_last_not_of(U' ', static_cast<size_t>(pCharacter) - 1);
        return last != std::u32string::npos && PhraseEnds.find(mMarked.mText[last]) != std::u32string_view::npos;
    }

    void Measure(float pSize, TextLayout& pLayout) const {
        pLayout = {};
        pLayout.Size = pSize;
        pLayout.EffectDistance = mStyle.EffectDistance;
        pLayout.Links = mMarked.mLinks;
        pLayout.Characters.resize(mMarked.mText.size());
        for (size_t i = 0; i < pLayout.Characters.size(); ++i) {
            pLayout.Characters[i].Code = mMarked.mText[i];
            pLayout.Characters[i].Link = mMarked.mMarks[i].mLink;
        }
        for (const Font::Glyph& glyph : mGlyphs) {
            TextLayout::Character& character = pLayout.Characters[static_cast<size_t>(glyph.Character)];
            // Spacing is in parts of the text's size, not of the size from a tag: 0.1 at size 20
            // adds 2. Advances add up, as a character may have several glyphs.
            const float spacing = mStyle.CharacterSpacing + (character.Code == U' ' ? mStyle.WordSpacing : 0);
            character.Advance += glyph.Advance * SizeOf(glyph.Character, pSize) + spacing * pSize;
        }
    }

    /// Around a middle no single word is left over: the lines are as narrow as their number allows, or up to 1.4 times
    /// as wide where more of them end with phrases.
    void EvenLines(TextLayout& pLayout) const {
        const size_t count = pLayout.Lines.size();
        // The search halves the interval until it is no wider than a fiftieth of the room. For a
        // room of 500 that is 10, reached after six halvings.
        const float step = Room() / 50;
        float tooNarrow = 0;
        float narrowest = Room();
        while (narrowest - tooNarrow > step) {
            // The try moves one of the bounds: narrowest when no word broke and the number of
            // lines stayed, otherwise tooNarrow.
            const float middle = (tooNarrow + narrowest) / 2;
            (BreakLines(pLayout, middle) && pLayout.Lines.size() == count ? narrowest : tooNarrow) = middle;
        }
        // The last try may have been too narrow, so the lines are made again at the width that
        // worked.
        BreakLines(pLayout, narrowest);
        if (mMarked.mText.find_first_of(PhraseEnds) == std::u32string::npos) {
            return;
        }
        const auto phrases = [&] {
            return std::count_if(pLayout.Lines.begin(), pLayout.Lines.end(),
                                 [&](const TextLayout::Line& pLine) { return EndsPhrase(pLine.First + pLine.Count); });
        };
        // A line is one word when no break is possible anywhere inside it.
        const auto isOneWord = [&](const TextLayout::Line& pLine) {
            const auto first = mMarked.mText.begin() + pLine.First;
            return std::adjacent_find(first, first + pLine.Count, BreaksBetween) == first + pLine.Count;
        };
        std::vector<TextLayout::Line> best = pLayout.Lines;
        auto most = phrases();
        // From a narrowest width of 200 this tries up to 280, but not beyond the room. Only more
        // phrases than before win, so on a tie the narrower lines stay.
        for (float width = narrowest; width <= std::min(Room(), narrowest * 1.4f); width += step) {
            if (BreakLines(pLayout, width, true) && pLayout.Lines.size() == count && phrases() > most &&
                std::none_of(pLayout.Lines.begin(), pLayout.Lines.end(), isOneWord)) {
                best = pLayout.Lines;
                most = phrases();
            }
        }
        pLayout.Lines = std::move(best);
    }

    /// False when a word had to be broken, too.
    bool BreakLines(TextLayout& pLayout, float pRoom, bool pAtPhrases = false) const {
        bool isWhole = true;
        pLayout.Lines.clear();
        const auto& characters = pLayout.Characters;
        int count = static_cast<int>(characters.size());
        auto at = [&characters](int pIndex) -> const TextLayout::Character& {
            return characters[static_cast<size_t>(pIndex)];
        };
        // breakAt is the last place where the current line may end; while it equals begin, there
        // is none.
        int begin = 0;
        int breakAt = 0;
        float width = 0;
        auto end = [&](int pEnd) {
            pLayout.Lines.push_back({.First = begin, .Count = pEnd - begin});
            begin = breakAt = pEnd;
            width = 0;
        };
        for (int i = 0; i < count; ++i) {
            if (i > begin && BreaksBetween(at(i - 1).Code, at(i).Code)) {
                const bool hasPhrase = pAtPhrases && breakAt > begin && EndsPhrase(breakAt);
                breakAt = hasPhrase && !EndsPhrase(i) ? breakAt : i;
            }
            // Spaces may stick out of the line.
            if (width + at(i).Advance > pRoom && i > begin && at(i).Code != U' ' && at(i).Code != U'\n') {
                isWhole = isWhole && breakAt > begin;
                // With advances of 1 and a room of 4, "ab cd" overflows at the d; the line ends at
                // 3 and the c is measured again in the next one. Since i must be past begin, each
                // line takes at least one character, and the loop goes on even where one is wider
                // than the room.
                end(breakAt > begin ? breakAt : i);
                i = begin - 1;  // the new line has places of its own where it may end
                continue;
            }
            width += at(i).Advance;
            if (at(i).Code == U'\n') {
                end(i + 1);
            }
        }
        // Adds a line even for an empty text or after a final newline. PlaceLines and Top rely on
        // there being at least one.
        end(count);
        return isWhole;
    }

    void PlaceLines(TextLayout& pLayout) const {
        const Font& font = *mStyle.Font;
        float height = 0;
        for (TextLayout::Line& line : pLayout.Lines) {
            // An empty line is as high as the style's size makes it.
            float largest = line.Count ? 0 : pLayout.Size;
            float width = 0;
            for (int i = line.First; i < line.First + line.Count; ++i) {
                const TextLayout::Character& character = pLayout.Characters[static_cast<size_t>(i)];
                largest = std::max(largest, SizeOf(i, pLayout.Size));
                width += character.Advance;
                // Spaces at the end do not count in the width, so they do not push aligned text
                // aside.
                if (character.Code != U' ' && character.Code != U'\n') {
                    line.Width = width;
                }
            }
            line.Ascent = font.Ascent() * largest;
            line.Descent = font.Descent() * largest;
            bool last = &line == &pLayout.Lines.back();
            const bool endsParagraph =
                line.Count && pLayout.Characters[static_cast<size_t>(line.First + line.Count - 1)].Code == U'\n';
            const float spacing = mStyle.LineSpacing + (endsParagraph ? mStyle.ParagraphSpacing : 0);
            // Baselines first count down from an upper edge at 0; Top turns that into a place.
            // With ascent 0.8, descent 0.2, line height 1.2, no extra spacing and size 10, two
            // lines get -8 and -20 and a height of 22.
            line.Baseline = -height - line.Ascent;
            height += last ? line.Ascent + line.Descent : (font.LineHeight() + spacing) * largest;
            pLayout.Extent.Size.x = std::max(pLayout.Extent.Size.x, line.Width);
        }
        pLayout.Extent.Size.y = height;

        // The share of free width left of a line: with 40 free, 0.5 starts it 20 further in. It is
        // indexed by HorizontalAlign, so it must follow the order of that enum.
        constexpr float Sides[] = {0, 0.5f, 1, 0, 0, 0.5f};
        float side = Sides[static_cast<int>(mStyle.Horizontal)];
        const float top = Top(pLayout);
        pLayout.Extent.Min = {mPlace.Min.x + (mPlace.Size.x - pLayout.Extent.Size.x) * side, top - height};
        for (size_t i = 0; i < pLayout.Lines.size(); ++i) {
            TextLayout::Line& line = pLayout.Lines[i];
            line.Baseline += top;
            auto first = pLayout.Characters.begin() + line.First;
            auto end = first + line.Count;
            float gap = 0;
            // Lines before the last have at least one character, so end[-1] exists. It is a space
            // where the line wrapped after one; lines that end with a newline are not stretched by
            // Justified.
            const bool isFull = i + 1 < pLayout.Lines.size() && end[-1].Code == U' ';
            if (mStyle.Horizontal == HorizontalAlign::Flush ||
                (mStyle.Horizontal == HorizontalAlign::Justified && isFull)) {
                auto last = end;
                while (last != first && (last[-1].Code == U' ' || last[-1].Code == U'\n')) {
                    --last;
                }
                auto spaces = std::count_if(first, last, [](const auto& pOne) { return pOne.Code == U' '; });
                // A line of 80 in a place of 100 with four inner spaces widens each by 5.
                gap = spaces ? (mPlace.Size.x - line.Width) / static_cast<float>(spaces) : 0;
            }
            float x = mPlace.Min.x + (mPlace.Size.x - line.Width) * side;
            for (auto character = first; character != end; ++character) {
                character->Line = static_cast<int>(i);
                character->Origin = x;
                character->Baseline = line.Baseline;
                x += character->Advance + (character->Code == U' ' ? gap : 0);
            }
        }
    }

    /// The upper edge of a text whose baselines are counted from there.
    float Top(const TextLayout& pLayout) const {
        const float middle = mPlace.Center().y;
        const float first = pLayout.Lines.front().Baseline;
        switch (mStyle.Vertical) {
            case VerticalAlign::Top: return mPlace.Max().y;
            case VerticalAlign::Bottom: return mPlace.Min.y + pLayout.Extent.Size.y;
            case VerticalAlign::Baseline: return middle - first;
            case VerticalAlign::Capline: {
                const Font::Glyph capital = mStyle.Font->Shape(U"H").front();
                const float half = (capital.Y + capital.Height / 2) * pLayout.Size;
                // Puts the middle of the capitals, averaged over the first and last line, in the
                // middle of the place. For one line with its baseline at -8, half 3.5 and middle
                // 0, the top is 4.5 and the baseline ends at -3.5.
                return middle - half - (first + pLayout.Lines.back().Baseline) / 2;
            }
            default: return middle + pLayout.Extent.Size.y / 2;
        }
    }

    /// Moves what is drawn into the middle: each line for itself across, all of them together in height.
    void CenterDrawn(TextLayout& pLayout) const {
        const bool isAcross = mStyle.Horizontal == HorizontalAlign::Geometry;
        const bool isInHeight = mStyle.Vertical == VerticalAlign::Geometry;
        if (!isAcross && !isInHeight) {
            return;
        }
        struct Range {
            float mLow = 1e30f, mHigh = -1e30f;
            void Add(float pLow, float pLength) {
                mLow = std::min(mLow, pLow);
                mHigh = std::max(mHigh, pLow + pLength);
            }
            // A range from 10 to 30 moves by 30 to be centred on 50. Where nothing is drawn the
            // range is still inverted, and the line stays.
            float Way(float pMiddle) const { return mLow < mHigh ? pMiddle - (mLow + mHigh) / 2 : 0; }
        };
        Range height;
        std::vector<Range> widths(pLayout.Lines.size());
        for (const Font::Glyph& glyph : mGlyphs) {
            if (glyph.Page) {
                const TextLayout::Character& character = pLayout.Characters[static_cast<size_t>(glyph.Character)];
                const float size = SizeOf(glyph.Character, pLayout.Size);
                widths[static_cast<size_t>(character.Line)].Add(character.Origin + glyph.X * size, glyph.Width * size);
                height.Add(character.Baseline + glyph.Y * size, glyph.Height * size);
            }
        }
        const float up = isInHeight ? height.Way(mPlace.Center().y) : 0;
        pLayout.Extent.Min.y += up;
        for (TextLayout::Line& line : pLayout.Lines) {
            line.Baseline += up;
        }
        for (TextLayout::Character& character : pLayout.Characters) {
            character.Baseline += up;
            character.Origin += isAcross ? widths[static_cast<size_t>(character.Line)].Way(mPlace.Center().x) : 0;
        }
    }

    void AddGlyph(const Font::Glyph& pGlyph, TextLayout& pLayout) const {
        TextLayout::Character& character = pLayout.Characters[static_cast<size_t>(pGlyph.Character)];
        auto mesh = std::find_if(pLayout.Meshes.begin(), pLayout.Meshes.end(),
                                 [&pGlyph](const auto& pMesh) { return pMesh.Glyphs == pGlyph.Page; });
        if (mesh == pLayout.Meshes.end()) {
            mesh = pLayout.Meshes.insert(mesh, {pGlyph.Page, {}});
        }
        // Only a character's first glyph sets these, so FirstVertex is where Draw can cut the mesh
        // before it.
        if (!character.Visible) {
            character.Visible = true;
            character.Mesh = static_cast<int>(mesh - pLayout.Meshes.begin());
            character.FirstVertex = static_cast<int>(mesh->Vertices.size());
        }
        float size = SizeOf(pGlyph.Character, pLayout.Size);
        glm::vec2 min = glm::vec2(character.Origin, character.Baseline) + glm::vec2(pGlyph.X, pGlyph.Y) * size;
        glm::vec2 max = min + glm::vec2(pGlyph.Width, pGlyph.Height) * size;
        glm::vec2 uv = {pGlyph.UvX, pGlyph.UvY};
        glm::vec2 uvMax = uv + glm::vec2(pGlyph.UvWidth, pGlyph.UvHeight);
        Color32 color = mMarked.mMarks[static_cast<size_t>(pGlyph.Character)].mColor.value_or(mStyle.Color);
        // Four corners a glyph, from the lower left by the upper left; Draw works out the sides
        // from this order.
        mesh->Vertices.push_back({{min, 0}, uv, color});
        mesh->Vertices.push_back({{min.x, max.y, 0}, {uv.x, uvMax.y}, color});
        mesh->Vertices.push_back({{max, 0}, uvMax, color});
        mesh->Vertices.push_back({{max.x, min.y, 0}, {uvMax.x, uv.y}, color});
    }

    // Both are references, so the style and the place must outlive the setter, as they do in
    // Build.
    const TextStyle& mStyle;
    const Rectangle& mPlace;
    Marked mMarked;
    std::vector<Font::Glyph> mGlyphs;
};

}  // namespace

void TextStyle::Describe(Fields& pFields) {
    pFields("font", Font);
    pFields("size", Size);
    pFields("autoSize", AutoSize);
    pFields("minSize", MinSize);
    pFields("color", Color);
    pFields("horizontal", Horizontal);
    pFields("vertical", Vertical);
    pFields("wrap", Wrap);
    pFields("tags", Tags);
    pFields("characterSpacing", CharacterSpacing);
    pFields("wordSpacing", WordSpacing);
    pFields("lineSpacing", LineSpacing);
    pFields("paragraphSpacing", ParagraphSpacing);
    pFields("effectDistance", EffectDistance);
    // SizeOf divides by it.
    pFields.Check(Size > 0, "needs a size above 0");
}

void TextLayout::Build(const std::string& pText, const TextStyle& pStyle, const Rectangle& pPlace) {
    TextStyle style = pStyle;
    if (!style.Font) {
        style.Font = Font::Default();
    }
    if (!style.Font) {
        *this = {};
        return;
    }
    const Setter setter(pText, style, pPlace);
    float size = style.Size;
    if (style.AutoSize && !setter.Fits(size, *this)) {
        // From 40 with a minimum of 10 the first try is 25, then 32.5 or 17.5, until the bounds
        // are within 0.4, after seven tries. The minimum itself is not tried: if nothing larger
        // fits, the text is set near it and may stick out.
        float tooLarge = std::exchange(size, std::min(style.MinSize, size));
        while (tooLarge - size > style.Size / 100) {
            const float middle = (size + tooLarge) / 2;
            (setter.Fits(middle, *this) ? size : tooLarge) = middle;
        }
    }
    setter.Set(size, *this);
}

std::string TextLayout::LinkAt(const glm::vec2& pPoint) const {
    for (const Character& character : Characters) {
        const Line& line = Lines[static_cast<size_t>(character.Line)];
        // The box is as high as the line, not the glyph. The extra width of stretched spaces is
        // not part of it. pPoint is in the space of the layout, before any world matrix.
        Rectangle place{{character.Origin, line.Baseline - line.Descent},
                        {character.Advance, line.Ascent + line.Descent}};
        if (character.Link >= 0 && place.Contains(pPoint)) {
            return Links[static_cast<size_t>(character.Link)];
        }
    }
    return "";
}

void TextLayout::Draw(DrawList& pList, Look pLook, const glm::mat4& pWorld, const glm::vec4& pTint,
                      int pMaxVisible) const {
    static const std::shared_ptr<Material> sUsual = Material::FromShader("Text");
    if (!pLook.Material) {
        pLook.Material = sUsual.get();
    }
    static const Property sOutline = "_OutlineWidth";
    bool below = pLook.Material->Get(sOutline, 0.0f) > 0 || pLook.Material->Keywords.contains("SHADOW");
    Color32 tint = pTint;
    auto tinted = [](uint8_t pPart, uint8_t pBy) { return static_cast<uint8_t>((pPart * pBy + 127) / 255); };
    for (size_t mesh = 0; mesh < Meshes.size(); ++mesh) {
        const std::vector<Vertex>& vertices = Meshes[mesh].Vertices;
        size_t count = vertices.size();
        // pMaxVisible counts spaces and newlines too. For "a bc" and 3, the first drawn character
        // from there on is the c, whose vertices begin at 8, so a and b remain. This needs glyphs
        // in the order of their characters. Negative values count as 0 and show nothing.
        for (auto i = static_cast<size_t>(std::max(pMaxVisible, 0)); i < Characters.size(); ++i) {
            if (Characters[i].Visible && static_cast<size_t>(Characters[i].Mesh) == mesh) {
                count = std::min(count, static_cast<size_t>(Characters[i].FirstVertex));
                break;
            }
        }
        pLook.Texture = Meshes[mesh].Glyphs;
        // Outlines and shadows lie below all characters, so they are drawn before them; the shader knows them by "uv".
        std::span<Vertex> places = pList.AddQuads(pLook, count / 4 * (below ? 2 : 1));
        for (size_t i = 0; i < count; ++i) {
            const auto& [position, uv, color] = vertices[i];
            // With effects there are twice as many places: the copies fill the first half, the
            // characters the second.
            Vertex& place = places[below ? count + i : i];
            place.Position = glm::vec3(pWorld * glm::vec4(position, 1));
            place.Uv = uv;
            place.Color = {tinted(color.R, tint.R), tinted(color.G, tint.G), tinted(color.B, tint.B),
                           tinted(color.A, tint.A)};
            if (below) {
                // Corners begin at the lower left and go round by the upper left.
                const glm::vec2 corner(i % 4 < 2 ? -1 : 1, i % 4 % 3 == 0 ? -1 : 1);
                // The first two numbers shift the copy, the last two widen it to each side.
                const glm::vec2 way =
                    glm::vec2(EffectDistance) + corner * glm::vec2(EffectDistance.z, EffectDistance.w);
                places[i] = place;
                places[i].Position = glm::vec3(pWorld * glm::vec4(position + glm::vec3(way, 0), 1));
                // The Text shader paints outlines where x is 1.5 or more, and takes the 2 off
                // again before it reads the texture.
                places[i].Uv.x += 2;
            }
        }
    }
}

void TextElement::SetText(std::string pText) {
    if (pText != mText) {
        mText = std::move(pText);
        mChanged = true;
    }
}

TextLayout& TextElement::Layout() {
    // The flag is cleared first, so a call of Layout from within LaidOut would not build again.
    if (std::exchange(mChanged, false)) {
        mLayout.Build(Converted(), Style, Place());
        LaidOut();
    }
    return mLayout;
}

void TextElement::DescribeText(Fields& pFields) {
    pFields("text", mText);
    pFields("style", Style);
    pFields("maxVisible", MaxVisible);
    pFields("isConverted", IsConverted);
    // The fields may have been written to directly, which SetText does not notice.
    mChanged = true;
}

Bounds TextRenderer::WorldBounds() const {
    // Asking for the bounds may build the layout, hence the cast: the bounds depend on a text laid
    // out with its current values.
    const Rectangle& extent = const_cast<TextRenderer*>(this)->Layout().Extent;
    Bounds local{glm::vec3(extent.Min, 0), glm::vec3(extent.Max(), 0)};
    return local.Transformed(Owner().WorldMatrix());
}

void TextRenderer::Draw(DrawList& pList) {
    // No texture is given here, as TextLayout::Draw puts in the page of each mesh.
    Layout().Draw(pList, LookOf(nullptr), Owner().WorldMatrix(), Color, MaxVisible);
}

void TextRenderer::Describe(Fields& pFields) {
    Renderer::Describe(pFields);
    DescribeText(pFields);
    pFields("area", Area);
    pFields("color", Color);
}

}  // namespace Engine
