/*
 * Checks the arithmetic on small grids of alpha and colour cells and on textures, with sizes small
 * enough to reckon by hand. Maps are grown, averaged and converted, and then compared cell by cell
 * or as a whole. Fractional sizes and unsuitable arguments are tried as well.
 */
#include "engine/scene/Scene.h"
#include "ui/images/ImageExtension.h"
#include "ui/images/ImageMap.h"

#include <gmock/gmock.h>

using testing::Each;
using testing::ElementsAre;

namespace ParticleShadow2D::Core {

TEST(ImageMap, GrowsShrinksAndBlurs) {
    AlphaMap map({1, 2, 3, 4, 5, 6, 7, 8, 9}, 3, 3);
    const AlphaMap larger = map.ExpandEdge(2);
    EXPECT_EQ(larger.Width, 6);
    EXPECT_EQ(larger.Get(1, 1), 1);
    EXPECT_EQ(larger.Get(3, 3), 9);
    EXPECT_EQ(larger.Get(0, 3), 0);
    EXPECT_THAT(AlphaMap(5, 5).ExpandEdge(0.5f).Width, 2);  // halves to even

    EXPECT_THAT(map.GetNeighbours(0, 0, 3, -1).Cells, ElementsAre(-1, -1, -1, -1, 1, 2, -1, 4, 5));
    // A window of 2 by 2 at the corner: three of its cells lie outside and count as 0, so the
    // average is 1 / 4.
    EXPECT_EQ(map.GetAverage(0, 0, 2), 0.25f);
    EXPECT_EQ(map.GetAverage(1, 1, 0), 5);
    // Weights are divided by their sum, so a lone 4 in the middle gives back each cell unchanged.
    EXPECT_EQ(map.GetAverageMap(AlphaMap({0, 0, 0, 0, 4, 0, 0, 0, 0}, 3, 3)).Cells, map.Cells);
    EXPECT_EQ(map.GetAverage(1, 1, AlphaMap(3, 2), -1), -1);
    EXPECT_EQ(map.GetEdgeMaxAlpha(), 7);
}

TEST(ImageMap, ColoursKeepTheirTone) {
    ColorMap map({{0.5f, 0, 0, 0.5f}, {1, 0, 0, 0}}, 2, 1);
    map.ChangeAllAlpha(0.75f, 1, 0);
    EXPECT_THAT(map.Cells, ElementsAre(glm::vec4(0.5f, 0, 0, 1), glm::vec4(1, 0, 0, 0)));
    EXPECT_THAT(ConvertToAlphaMap(map).Cells, ElementsAre(1, 0));
    EXPECT_EQ(ConvertToColorMap(ConvertToAlphaMap(map)).GetMaxAlpha(), 1);
}

}  // namespace ParticleShadow2D::Core

TEST(ImageExtension, TexturesGrowAroundTheirPicture) {
    auto texture = Engine::Texture::Create(1, 1);
    texture->Write(std::vector<uint8_t>{1, 2, 3, 4});
    // The width 2.9 is cut to 2, giving the old pixel and one of zeros beside it.
    const auto larger = Tolvar::Texture2DExtensions::ReSizeAndUseOriPixels(*texture, {2.9f, 1});
    EXPECT_THAT(larger->ReadPixels(), ElementsAre(1, 2, 3, 4, 0, 0, 0, 0));
    EXPECT_THROW(Tolvar::Texture2DExtensions::ReSizeAndUseOriPixels(*larger, {1, 1}), std::invalid_argument);
}
