#pragma once

#include <glm/vec2.hpp>
#include <glm/vec4.hpp>

#include <span>
#include <string>
#include <vector>

/// Many small pictures as parts of the pages of one texture array, so that all of them are drawn with one material.
namespace TextureArrayBuilder {

/// A part of a page, in pixels from its corner.
struct PixelRect {
    int X = 0, Y = 0, Width = 0, Height = 0;
    int Right() const { return X + Width; }
    int Top() const { return Y + Height; }
    bool operator==(const PixelRect&) const = default;
};

struct TextureArrayPackingSource {
    std::string Name;
    glm::ivec2 Size = glm::ivec2(0);
};

/// The place of a source on its page.
struct TextureArrayPackingEntry {
    int SliceIndex = 0;               ///< the page
    PixelRect Place;                  ///< smaller than the source where that is larger than a page
    glm::vec4 UvRect = glm::vec4(0);  ///< the same in parts of the page: x, y, width, height
};

struct TextureArrayPackingResult {
    int Pages = 0;
    std::vector<TextureArrayPackingEntry> Entries;  ///< one for each source, in their order
};

/// Lays sources out on pages of one size, large ones first, each where it leaves the least room beside it. Throws
/// std::invalid_argument for sizes below 1 and a padding below 0.
namespace TextureArrayPacker {

TextureArrayPackingResult Pack(std::span<const TextureArrayPackingSource> pSources, const glm::ivec2& pPageSize,
                               int pPadding);
/// Smaller in its own proportions where it has to be.
glm::ivec2 ScaleToFit(const glm::ivec2& pSize, const glm::ivec2& pPageSize);

}  // namespace TextureArrayPacker
}  // namespace TextureArrayBuilder
