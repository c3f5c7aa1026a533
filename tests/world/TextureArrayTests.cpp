/*
 * Packs rectangles onto pages of a fixed size and checks their places, first for three squares
 * whose layout is known, then for 120 random ones by comparing every pair. ScaleToFit is tested by
 * itself, with sources larger and smaller than a page.
 */
#include "world/texture_array/TextureArrayPacker.h"

#include <gtest/gtest.h>

#include <random>
#include <stdexcept>

using namespace TextureArrayBuilder;
using TextureArrayPacker::Pack;
using TextureArrayPacker::ScaleToFit;

TEST(TextureArrayPacker, FillsPagesWithoutOverlaps) {
    const std::vector<TextureArrayPackingSource> squares(3, {"", {256, 256}});
    const TextureArrayPackingResult packed = Pack(squares, {512, 512}, 0);
    EXPECT_EQ(packed.Pages, 1);
    EXPECT_EQ(packed.Entries[1].Place, (PixelRect{256, 0, 256, 256}));
    // The third square starts the next row at {0, 256}; divided by the page's 512 that is {0,
    // 0.5}.
    EXPECT_EQ(packed.Entries[2].UvRect, glm::vec4(0, 0.5f, 0.5f, 0.5f));

    std::mt19937 random(7);
    std::vector<TextureArrayPackingSource> sources;
    for (int i = 0; i < 120; ++i) {
        sources.push_back({"", {1 + random() % 90, 1 + random() % 90}});
    }
    const std::vector<TextureArrayPackingEntry> entries = Pack(sources, {256, 256}, 2).Entries;
    for (size_t i = 0; i < entries.size(); ++i) {
        const PixelRect& one = entries[i].Place;
        ASSERT_TRUE(one.X >= 0 && one.Y >= 0 && one.Right() <= 256 && one.Top() <= 256) << i;
        for (size_t j = 0; j < i; ++j) {
            const PixelRect& other = entries[j].Place;
            // Rectangles may touch, as Right and Top are the first pixels outside.
            const bool isApart =
                one.X >= other.Right() || other.X >= one.Right() || one.Y >= other.Top() || other.Y >= one.Top();
            ASSERT_TRUE(isApart || entries[i].SliceIndex != entries[j].SliceIndex) << i << " and " << j;
        }
    }
}

TEST(TextureArrayPacker, ShrinksWhatIsLargerThanAPage) {
    EXPECT_EQ(ScaleToFit({1024, 512}, {512, 512}), glm::ivec2(512, 256));
    // The factor 256 / 4000 would make the width 0.064, which is kept at 1 pixel.
    EXPECT_EQ(ScaleToFit({1, 4000}, {256, 256}), glm::ivec2(1, 256));
    EXPECT_EQ(ScaleToFit({30, 20}, {256, 256}), glm::ivec2(30, 20));
    const std::vector<TextureArrayPackingSource> empty = {{"", {0, 5}}};
    EXPECT_THROW(Pack(empty, {256, 256}, 0), std::invalid_argument);
    // Page and padding are checked even when there is nothing to pack.
    EXPECT_THROW(Pack({}, {0, 256}, 0), std::invalid_argument);
    EXPECT_THROW(Pack({}, {256, 256}, -1), std::invalid_argument);
}
