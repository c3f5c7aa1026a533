/*
 * Turns text into placed glyphs and draws each glyph's distance field once into shared texture
 * pages. Reading a font loads its faces through the assets and takes the line metrics from the
 * first. Shaping splits the text into runs by the first face that has each character, lets
 * HarfBuzz place the glyphs of a run, and asks the face for their pictures, which FreeType draws
 * on first use. Sizes are worked out at a fixed pixel size and handed on for a font of size 1.
 */
#include "engine/render/Font.h"

#include "engine/core/Data.h"
#include "engine/render/Texture.h"

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_MODULE_H
#include <hb-ft.h>

#include <algorithm>
#include <set>
#include <stdexcept>
#include <unordered_map>

namespace Engine {
namespace {

// Glyphs are drawn this large, with distances up to Spread pixels around their outline. The shader "Text" counts on it.
constexpr int Pixels = 48;
constexpr int Spread = 8;
// Turns pixels into sizes for a font of size 1: 24 pixels are 0.5.
constexpr float Unit = 1.0f / Pixels;
constexpr int PageSize = 2048;

// Started on first use and shared by all faces. When starting throws, the static stays unset and
// the next call tries again.
FT_Library Library() {
    static const FT_Library sLibrary = [] {
        FT_Library library;
        if (FT_Init_FreeType(&library)) {
            throw std::runtime_error("FreeType does not start");
        }
        // "bsdf" is FreeType's renderer that makes distance fields from pixels, the way Face::Get
        // uses it.
        FT_Property_Set(library, "bsdf", "spread", &Spread);
        return library;
    }();
    return sLibrary;
}

/// Places for glyphs, in rows from the bottom of the newest page. Pages stay for good.
struct Pages {
    std::vector<std::shared_ptr<Texture>> mAll;
    int mX = 0;
    int mY = 0;
    int mRow = 0;

    // Copies a glyph to the next free place and gives its lower left corner in pX and pY.
    const Texture* Add(const FT_Bitmap& pGlyph, int& pX, int& pY) {
        auto width = static_cast<int>(pGlyph.width);
        auto height = static_cast<int>(pGlyph.rows);
        // One pixel stays free between neighbours, in rows and columns, so that filtering does not
        // pick up the next glyph. At mX 2000 a glyph 60 wide would end at 2060, so it opens a new
        // row.
        if (mX + width > PageSize) {
            mX = 0;
            mY += mRow + 1;
            mRow = 0;
        }
        // Asked after the row change, which may have moved mY too far up.
        if (mAll.empty() || mY + height > PageSize) {
            mAll.push_back(Texture::Create(PageSize, PageSize, PixelFormat::R8));
            mX = mY = mRow = 0;
        }
        std::vector<uint8_t> pixels;
        // The bitmap begins with its top row, the page with its bottom one, so rows are taken in
        // reverse. Their distance is the pitch, which may be more than the width.
        for (int row = height - 1; row >= 0; --row) {
            const uint8_t* from = pGlyph.buffer + row * pGlyph.pitch;
            pixels.insert(pixels.end(), from, from + width);
        }
        mAll.back()->Write(mX, mY, width, height, pixels);
        pX = mX;
        pY = mY;
        mX += width + 1;
        mRow = std::max(mRow, height);
        return mAll.back().get();
    }
};

}  // namespace

/// A font file; fonts share it.
struct Font::Face : Asset {
    // FreeType reads from these bytes for as long as the face is open and makes no copy.
    std::string mBytes;
    FT_Face mFace = nullptr;
    hb_font_t* mShaper = nullptr;
    std::unordered_map<uint32_t, Glyph> mGlyphs;

    // The shaper holds a reference of its own to the FreeType face and gives it back first. When
    // Read throws halfway, the shaper is still null, which hb_font_destroy accepts.
    ~Face() override {
        hb_font_destroy(mShaper);
        FT_Done_Face(mFace);
    }

    static std::shared_ptr<Face> Read(const std::string& pBytes, const std::string& pAddress) {
        auto face = std::make_shared<Face>();
        face->mBytes = pBytes;
        // Taken from the member, not from pBytes, which may be gone when glyphs are loaded.
        const auto* bytes = reinterpret_cast<const FT_Byte*>(face->mBytes.data());
        if (FT_New_Memory_Face(Library(), bytes, static_cast<FT_Long>(pBytes.size()), 0, &face->mFace) ||
            FT_Set_Pixel_Sizes(face->mFace, 0, Pixels)) {
            throw std::runtime_error(pAddress + " is no font that can be scaled");
        }
        // Comes after the size is set, because the shaper takes its scale from the face.
        face->mShaper = hb_ft_font_create_referenced(face->mFace);
        // The same lack of hinting as in Get, so advances fit the shapes that are drawn.
        hb_ft_font_set_load_flags(face->mShaper, FT_LOAD_NO_HINTING);
        return face;
    }

    /// Draws a glyph when it is first needed. Its distance field is made from its pixels, which takes a third of the
    /// time that its outline would take.
    const Glyph& Get(uint32_t pIndex) {
        // The empty entry is made before drawing. A glyph that fails or has no outline, such as a
        // space, thus stays known with a null Page and is not tried again.
        auto [known, isNew] = mGlyphs.try_emplace(pIndex);
        Glyph& glyph = known->second;
        // The order matters: the outline is first rendered to pixels, and the second rendering
        // finds those in the slot and makes the distances from them.
        if (!isNew || FT_Load_Glyph(mFace, pIndex, FT_LOAD_NO_HINTING | FT_LOAD_NO_BITMAP) ||
            mFace->glyph->outline.n_points == 0 || FT_Render_Glyph(mFace->glyph, FT_RENDER_MODE_NORMAL) ||
            FT_Render_Glyph(mFace->glyph, FT_RENDER_MODE_SDF)) {
            return glyph;
        }
        const FT_GlyphSlot slot = mFace->glyph;
        // Never destroyed, not even at exit, as glyphs hold plain pointers to the pages.
        static Pages& sPages = *new Pages;
        int x, y;
        glyph.Page = sPages.Add(slot->bitmap, x, y);
        auto width = static_cast<float>(slot->bitmap.width);
        auto height = static_cast<float>(slot->bitmap.rows);
        glyph.X = static_cast<float>(slot->bitmap_left) * Unit;
        // From the top edge above the baseline down to the lower one: top 40 and height 52 give
        // -12 pixels, or -0.25.
        glyph.Y = (static_cast<float>(slot->bitmap_top) - height) * Unit;
        glyph.Width = width * Unit;
        glyph.Height = height * Unit;
        glyph.UvX = static_cast<float>(x) / PageSize;
        glyph.UvY = static_cast<float>(y) / PageSize;
        glyph.UvWidth = width / PageSize;
        glyph.UvHeight = height / PageSize;
        return glyph;
    }

    // Appends the glyphs of one run. HarfBuzz gets the whole text with the run's range, so it can
    // see the neighbours for joining, and its clusters count from the start of the whole text.
    void Shape(std::u32string_view pAll, size_t pBegin, size_t pEnd, std::vector<Glyph>& pGlyphs) {
        hb_buffer_t* buffer = hb_buffer_create();
        // Keeps characters from being merged into one cluster, so Character stays as exact as it
        // can be.
        hb_buffer_set_cluster_level(buffer, HB_BUFFER_CLUSTER_LEVEL_CHARACTERS);
        hb_buffer_add_utf32(buffer, reinterpret_cast<const uint32_t*>(pAll.data()), static_cast<int>(pAll.size()),
                            static_cast<unsigned>(pBegin), static_cast<int>(pEnd - pBegin));
        hb_buffer_guess_segment_properties(buffer);
        // Every character keeps a glyph of its own, for those who animate them.
        hb_feature_t noLigatures = {HB_TAG('l', 'i', 'g', 'a'), 0, 0, ~0u};
        hb_shape(mShaper, buffer, &noLigatures, 1);
        unsigned count;
        const hb_glyph_info_t* infos = hb_buffer_get_glyph_infos(buffer, &count);
        const hb_glyph_position_t* places = hb_buffer_get_glyph_positions(buffer, &count);
        for (unsigned i = 0; i < count; ++i) {
            // After shaping, codepoint is the glyph's index in the face. The glyph is copied,
            // since the offsets below belong to this one place and must not reach the cache.
            Glyph glyph = Get(infos[i].codepoint);
            glyph.Character = static_cast<int>(infos[i].cluster);
            // HarfBuzz counts in 64ths of a pixel here: 1536 are 24 pixels, or 0.5.
            glyph.Advance = static_cast<float>(places[i].x_advance) / 64 * Unit;
            glyph.X += static_cast<float>(places[i].x_offset) / 64 * Unit;
            glyph.Y += static_cast<float>(places[i].y_offset) / 64 * Unit;
            pGlyphs.push_back(glyph);
        }
        hb_buffer_destroy(buffer);
    }
};

std::shared_ptr<Font> Font::Read(const std::string& pBytes, const std::string& pAddress) {
    DataFile file(pBytes, pAddress);
    std::optional<DataNode> files = file.Root().Find("files");
    std::shared_ptr<Font> font(new Font);
    // Without "files" the list is empty and ends in the failure below. A file that gives no face
    // is passed over as long as another one does.
    for (const std::string& address : files ? files->As<std::vector<std::string>>() : std::vector<std::string>()) {
        if (auto face = Assets::Load<Face>(address)) {
            font->mFaces.push_back(face);
            // What has been drawn of it stays, so it must stay, too.
            static std::set<std::shared_ptr<Face>>& sKept = *new std::set<std::shared_ptr<Face>>;
            sKept.insert(face);
        }
    }
    if (font->mFaces.empty()) {
        file.Root().Fail("has no font files that can be used");
    }
    // The first face alone decides, so lines keep their height when characters come from another
    // one.
    const FT_Size_Metrics& metrics = font->mFaces[0]->mFace->size->metrics;
    font->mAscent = static_cast<float>(metrics.ascender) / 64 * Unit;
    // FreeType gives depths below the baseline as negative numbers.
    font->mDescent = static_cast<float>(-metrics.descender) / 64 * Unit;
    font->mLineHeight = static_cast<float>(metrics.height) / 64 * Unit;
    return font;
}

std::shared_ptr<Font> Font::Default() {
    return Assets::Load<Font>("fonts/main.json");
}

std::vector<Font::Glyph> Font::Shape(std::u32string_view pCharacters) const {
    // Index 0 means that the face lacks the character. If all lack it, the first face shows its
    // sign for a missing glyph.
    auto faceOf = [this](char32_t pCharacter) {
        auto has = [pCharacter](const auto& pFace) { return FT_Get_Char_Index(pFace->mFace, pCharacter) != 0; };
        auto found = std::find_if(mFaces.begin(), mFaces.end(), has);
        return found == mFaces.end() ? mFaces.front().get() : found->get();
    };
    std::vector<Glyph> glyphs;
    // Takes the longest stretch with one face: characters from faces A, A, B, A become the runs 0
    // to 2, 2 to 3 and 3 to 4.
    for (size_t begin = 0, end; begin < pCharacters.size(); begin = end) {
        Face* face = faceOf(pCharacters[begin]);
        end = begin + 1;
        while (end < pCharacters.size() && faceOf(pCharacters[end]) == face) {
            ++end;
        }
        face->Shape(pCharacters, begin, end, glyphs);
    }
    return glyphs;
}

}  // namespace Engine
