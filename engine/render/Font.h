#pragma once

#include "engine/assets/Assets.h"

#include <memory>
#include <string>
#include <vector>

namespace Engine {

class Texture;

/// Shapes of characters. A character is taken from the first of the font's files that has it, so one font serves
/// several scripts. As an asset it is a JSON file, {"files": ["fonts/Quicksand-Bold.ttf", "fonts/wqy-microhei.ttc"]}.
///
/// Glyphs are drawn once, as distances to their outline, into textures that all fonts share; with those the shader
/// "Text" makes them sharp at any size and gives them outlines.
class Font : public Asset {
public:
    static std::shared_ptr<Font> Read(const std::string& pBytes, const std::string& pAddress);
    /// "fonts/main.json".
    static std::shared_ptr<Font> Default();

    /// A glyph with the sizes of a font of size 1, from its place on the baseline.
    struct Glyph {
        int Character = 0;  ///< which of the given ones it shows
        float Advance = 0;
        float X = 0, Y = 0, Width = 0, Height = 0;
        /// Null for a glyph without shape.
        const Texture* Page = nullptr;
        float UvX = 0, UvY = 0, UvWidth = 0, UvHeight = 0;
    };
    /// The glyphs of a run of characters without line breaks, kerned and joined as their script wants it.
    std::vector<Glyph> Shape(std::u32string_view pCharacters) const;

    float Ascent() const { return mAscent; }
    float Descent() const { return mDescent; }  ///< positive
    float LineHeight() const { return mLineHeight; }

private:
    Font() = default;
    struct Face;
    std::vector<std::shared_ptr<Face>> mFaces;
    float mAscent = 0;
    float mDescent = 0;
    float mLineHeight = 0;
};

}  // namespace Engine
