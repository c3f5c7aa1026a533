/*
 * Lays out short texts and checks where their lines break, which quads and links their characters
 * get, and how the block sits in its rectangle. Most tests go through Lines(), which builds
 * mLayout from mStyle and returns the broken lines; later checks read mLayout, so they see the
 * latest build. A change to mStyle lasts for the rest of its test but shows only after the next
 * Lines(). The last test draws a TextRenderer instead and looks at single pixels.
 */
#include "engine/render/Text.h"
#include "tests/engine/render/Picture.h"

namespace Engine {
namespace {

class TextTest : public PictureTest {
protected:
    TextTest() { mStyle.Size = 10; }

    /// The text's lines as they were broken.
    std::vector<std::string> Lines(const std::string& pText, glm::vec2 pSize) {
        // The rectangle begins at zero, so its right and top edges equal pSize, which is why the
        // tests can expect edges such as 100 and 50.
        mLayout.Build(pText, mStyle, {glm::vec2(0), pSize});
        std::vector<std::string> lines;
        for (const auto& line : mLayout.Lines) {
            lines.emplace_back();
            for (int i = line.First; i < line.First + line.Count; ++i) {
                char32_t code = mLayout.Characters[static_cast<size_t>(i)].Code;
                // Anything beyond ASCII becomes a single '#', so expected lines count characters
                // and not bytes: of "它们," only the comma stays readable, as "##,".
                lines.back() += code < 128 ? static_cast<char>(code) : '#';
            }
        }
        return lines;
    }

    TextStyle mStyle;
    TextLayout mLayout;
};

TEST_F(TextTest, LinesBreakWhereTheirScriptAllowsIt) {
    using Texts = std::vector<std::string>;
    // Width 0 means no wrapping. A space or line feed stays at the end of the line it closes, a
    // word without a gap is cut inside when it is too wide, and an empty text still has one line.
    struct {
        const char* mText;
        float mWidth;
        Texts mLines;
    } cases[] = {
        {"one two three", 0, {"one two three"}},    {"one two three", 45, {"one two ", "three"}},
        {"one\n\ntwo", 45, {"one\n", "\n", "two"}}, {"abcdefghijklm", 30, {"abcde", "fghijkl", "m"}},
        {"消除它们,赢", 25, {"##", "##,", "#"}},    {"", 45, {""}},
    };
    for (const auto& [text, width, lines] : cases) {
        EXPECT_EQ(Lines(text, {width, 100}), lines) << text;
    }
    // Around a middle, lines are alike, and end with phrases where that is near.
    mStyle.Horizontal = HorizontalAlign::Center;
    EXPECT_EQ(Lines("one two three four", {80, 100}), (Texts{"one two ", "three four"}));
    // Breaking after "Pip. " gives 11 and 16 characters, near enough to the middle to win. In the
    // next text, a break after "Look! " would give 6 against 23, so the phrase is ignored for 14
    // against 15.
    EXPECT_EQ(Lines("Look, Pip. The first house!", {100, 100}), (Texts{"Look, Pip. ", "The first house!"}));
    EXPECT_EQ(Lines("Look! That is the first house", {100, 100}), (Texts{"Look! That is ", "the first house"}));
    EXPECT_EQ(Lines("点击这块地，看看能盖什么。", {100, 100}), (Texts{"######", "#######"}));
    EXPECT_EQ(Lines("四个连成一线变火箭，清掉一整条线。", {150, 100}), (Texts{"##########", "#######"}));
    // The comma comes after two of thirteen characters, too far from the middle, so the split is 7
    // and 6.
    EXPECT_EQ(Lines("好，点击这块地看看能盖什么", {100, 100}), (Texts{"#######", "######"}));
}

TEST_F(TextTest, EveryCharacterCanBeFoundAndChanged) {
    auto lines = Lines("A <color=#ff0000>b</color> <link=home><size=200%>C</size></link> <x>", {200, 40});
    EXPECT_EQ(lines, std::vector<std::string>{"A b C <x>"});
    const auto& characters = mLayout.Characters;
    ASSERT_EQ(mLayout.Meshes.size(), 1u);
    auto corner = [&](size_t pCharacter, int pCorner) {
        // FirstVertex counts within the mesh, and each visible character has its corners in a row
        // from there. Corner 1 lies above corner 0, and corner 2 is opposite to it.
        return mLayout.Meshes[0].Vertices[static_cast<size_t>(characters[pCharacter].FirstVertex + pCorner)];
    };
    // Indices count what is left after the known tags are taken out: A is 0, b is 2 and C is 4.
    // Spaces keep an entry without being visible, and the unknown <x> stays as text.
    EXPECT_FALSE(characters[1].Visible);
    EXPECT_EQ(corner(0, 0).Color, Color32(255, 255, 255, 255));
    EXPECT_EQ(corner(2, 3).Color, Color32(255, 0, 0, 255));
    EXPECT_GT(corner(4, 1).Position.y - corner(4, 0).Position.y,
              1.5f * (corner(0, 1).Position.y - corner(0, 0).Position.y));
    EXPECT_EQ(mLayout.LinkAt({characters[4].Origin + 1, 20}), "home");
    EXPECT_EQ(mLayout.LinkAt({characters[0].Origin + 1, 20}), "");
}

TEST_F(TextTest, AlignsAndShrinksIntoItsRectangle) {
    mStyle.Horizontal = HorizontalAlign::Right;
    mStyle.Vertical = VerticalAlign::Top;
    Lines("word", {100, 50});
    EXPECT_NEAR(mLayout.Extent.Max().x, 100, 1e-3f);
    EXPECT_NEAR(mLayout.Extent.Max().y, 50, 1e-3f);
    mStyle.Horizontal = HorizontalAlign::Center;
    mStyle.Vertical = VerticalAlign::Middle;
    mStyle.AutoSize = true;
    mStyle.MinSize = 1;
    Lines("some more words than fit", {40, 15});
    EXPECT_LT(mLayout.Size, 10);
    EXPECT_GT(mLayout.Size, 3);
    EXPECT_LE(mLayout.Extent.Size.x, 40.1f);
    EXPECT_LE(mLayout.Extent.Size.y, 15.1f);
    EXPECT_NEAR(mLayout.Extent.Center().y, 7.5f, 1e-3f);
    // AutoSize is still on, so the word shrinks to the width instead of being cut as it would be
    // at a fixed size.
    EXPECT_EQ(Lines("Unbroken", {30, 50}), std::vector<std::string>{"Unbroken"});
}

TEST_F(TextTest, PutsIntoTheMiddleWhatIsAskedFor) {
    mStyle.Horizontal = HorizontalAlign::Flush;
    Lines("a b c", {100, 50});
    // Character 4 is the "c"; its right edge must touch the border even though this is the only
    // line.
    EXPECT_NEAR(mLayout.Characters[4].Origin + mLayout.Characters[4].Advance, 100, 1e-3f);

    const auto drawn = [&](size_t pCharacter) {
        const size_t first = static_cast<size_t>(mLayout.Characters[pCharacter].FirstVertex);
        // Two opposite corners average to the middle of the drawn quad, which can differ from the
        // middle of the line or of the advance.
        return (mLayout.Meshes[0].Vertices[first].Position + mLayout.Meshes[0].Vertices[first + 2].Position) * 0.5f;
    };
    mStyle.Horizontal = HorizontalAlign::Geometry;
    mStyle.Vertical = VerticalAlign::Geometry;
    Lines(".", {100, 50});
    EXPECT_NEAR(drawn(0).x, 50, 1e-3f);
    EXPECT_NEAR(drawn(0).y, 25, 1e-3f);
    mStyle.Vertical = VerticalAlign::Capline;
    Lines("Hg", {100, 50});
    EXPECT_NEAR(drawn(0).y, 25, 1e-3f);
    mStyle.Vertical = VerticalAlign::Baseline;
    Lines("H\ng", {100, 50});
    // The first line's baseline goes to the middle, however many lines follow.
    EXPECT_NEAR(mLayout.Lines[0].Baseline, 25, 1e-3f);
}

TEST_F(TextTest, TextsOfAllScriptsAreDrawn) {
    auto& text = SceneObject::Create("text")->Add<TextRenderer>();
    text.Owner().SetPosition({5, 5, 0});
    text.Style.Size = 4;
    text.SetText("I赢");
    text.Color = Green;
    text.Material = Material::FromShader("Text");
    text.Material->Set("_OutlineWidth", 0.1f);
    text.Material->Set("_OutlineColor", Red);
    Draw();
    // The layout is read after Draw(). Its origins are relative to the object, hence the 5 added
    // for the object's position.
    const TextLayout::Character& stem = text.Layout().Characters[0];
    float middle = 5 + stem.Origin + stem.Advance / 2;
    EXPECT_EQ(At(middle, 5), 0x00ff00);
    EXPECT_EQ(At(middle + 0.45f, 5), 0xff0000);
    EXPECT_EQ(At(middle, 8.5f), 0x000000);
    text.MaxVisible = 0;
    Draw();
    EXPECT_EQ(At(middle, 5), 0x000000);
}

}  // namespace
}  // namespace Engine
