/*
 * Holds a grid of floats or colours in one vector and derives other grids from it. Reads go
 * through Get, which answers for places outside too, so cropping, padding and blurring need no
 * edge cases of their own. The methods that return a map fill a new one through Made and leave the
 * source as it was, while TrySet, SetSub and ChangeAllAlpha work in place. Cells, Width and Height
 * are public but belong together: whoever changes one must keep Cells at Width * Height entries.
 */
#pragma once

#include "engine/core/Log.h"

#include <glm/common.hpp>
#include <glm/vec2.hpp>
#include <glm/vec4.hpp>

#include <algorithm>
#include <cmath>
#include <concepts>
#include <numeric>
#include <vector>

namespace ParticleShadow2D::Core {

// These overloads let the template reach the alpha of either cell type: a float is its own alpha,
// a colour has it in a.
inline float& AlphaOf(float& pCell) {
    return pCell;
}
inline float& AlphaOf(glm::vec4& pCell) {
    return pCell.a;
}

/// A picture in numbers, row by row, to measure, pad, crop and blur. Cells outside count as empty, unless another value
/// is given for them.
template <class Cell>
class ImageMap {
public:
    std::vector<Cell> Cells;
    int Width = 0;
    int Height = 0;

    ImageMap(int pWidth, int pHeight) : ImageMap({}, pWidth, pHeight) {}
    ImageMap(std::vector<Cell> pCells, int pWidth, int pHeight)
        : Cells(std::move(pCells)), Width(pWidth), Height(pHeight) {
        // Makes the vector fit the size: missing cells become zero and surplus ones are dropped,
        // so an index that passed IsValidPos is in range.
        Cells.resize(static_cast<size_t>(pWidth * pHeight), Cell(0));
    }

    bool IsValidPos(int pX, int pY) const { return pX >= 0 && pY >= 0 && pX < Width && pY < Height; }
    Cell Get(int pX, int pY, const Cell& pOutside = Cell(0)) const {
        return IsValidPos(pX, pY) ? Cells[static_cast<size_t>(pX + pY * Width)] : pOutside;
    }
    /// False outside.
    bool TrySet(const Cell& pCell, int pX, int pY) {
        if (IsValidPos(pX, pY)) {
            Cells[static_cast<size_t>(pX + pY * Width)] = pCell;
        }
        return IsValidPos(pX, pY);
    }

    /// Without some of the colours.
    Cell Get(int pX, int pY, bool pRed, bool pGreen, bool pBlue,
             bool pAlpha) const requires std::same_as<Cell, glm::vec4> {
        return Get(pX, pY) * Cell(pRed, pGreen, pBlue, pAlpha);
    }
    /// Puts cells over a part of it, row by row; what lies outside is left out.
    void SetSub(const std::vector<Cell>& pCells, int pX, int pY, int pWidth, int pHeight) {
        // The smaller count wins, so a short list fills only its first cells. With pWidth 3, entry
        // 4 goes to column 1 of row 1. A pWidth of 0 gives no rounds and so no division by zero.
        for (int i = 0; i < std::min(pWidth * pHeight, static_cast<int>(pCells.size())); ++i) {
            TrySet(pCells[static_cast<size_t>(i)], pX + i % pWidth, pY + i / pWidth);
        }
    }

    float GetMaxAlpha() const {
        return MaxAlpha([](int, int) { return true; });
    }
    /// The most alpha in the first row and the first column.
    float GetEdgeMaxAlpha() const {
        return MaxAlpha([](int pX, int pY) { return pX == 0 || pY == 0; });
    }
    /// Where there is more than pFilterAlpha.
    void ChangeAllAlpha(float pAdd, float pMultiply, float pFilterAlpha) {
        for (Cell& cell : Cells) {
            float& alpha = AlphaOf(cell);
            // Cells at or below the filter keep their alpha, so with a filter of 0 empty cells
            // stay empty even when pAdd is positive. An alpha of 0.5 times 2 plus 0.1 ends at 1.
            alpha = alpha > pFilterAlpha ? std::clamp(alpha * pMultiply + pAdd, 0.0f, 1.0f) : alpha;
        }
    }

    /// This picture with more room around it, or less.
    ImageMap ExpandEdge(float pMultiply) const {
        const auto sized = [pMultiply](int pSize) {
            return static_cast<int>(std::nearbyint(static_cast<float>(pSize) * pMultiply));
        };
        const int width = sized(Width), height = sized(Height);
        // A negative start adds room, a positive one crops. Width 10 times 1.5 is 15 and starts at
        // -2, as the division drops the half: two new columns on the left, three on the right.
        return GetSub((Width - width) / 2, (Height - height) / 2, width, height);
    }
    ImageMap GetSub(int pX, int pY, int pWidth, int pHeight, const Cell& pOutside = Cell(0)) const {
        return Made(pWidth, pHeight, [&](int x, int y) { return Get(pX + x, pY + y, pOutside); });
    }
    /// The cells around one.
    ImageMap GetNeighbours(int pX, int pY, int pSize, const Cell& pOutside = Cell(0)) const {
        // An even size leans to the low side: size 4 takes two cells before pX and one after it,
        // size 3 takes one on each side.
        return GetSub(pX - pSize / 2, pY - pSize / 2, pSize, pSize, pOutside);
    }

    Cell GetAverage(int pX, int pY, int pSize, const Cell& pOutside = Cell(0)) const {
        // Equal weights that add up to 1, so size 3 gives each cell 1/9. Size 0 returns the cell
        // itself and avoids the division by zero.
        return pSize ? GetAverage(pX, pY,
                                  ImageMap<float>(std::vector<float>(static_cast<size_t>(pSize * pSize),
                                                                     1 / static_cast<float>(pSize * pSize)),
                                                  pSize, pSize),
                                  pOutside)
                     : Get(pX, pY, pOutside);
    }
    /// The average by weights, which must be a square.
    Cell GetAverage(int pX, int pY, const ImageMap<float>& pWeights, const Cell& pOutside = Cell(0)) const {
        if (pWeights.Width != pWeights.Height) {
            Engine::Log::Error("GetAverage error! weight size is invalid!");
            return pOutside;
        }
        Cell sum(0);
        for (int y = 0; y < pWeights.Height; ++y) {
            for (int x = 0; x < pWeights.Width; ++x) {
                // The weights are used as they are, so for a true average they must add up to 1.
                // Cells outside count with pOutside: in a picture full of ones, a 3 by 3 average
                // at the corner gives 4/9 with the default.
                sum += Get(pX - pWeights.Width / 2 + x, pY - pWeights.Height / 2 + y, pOutside) * pWeights.Get(x, y);
            }
        }
        return sum;
    }
    ImageMap GetAverageMap(int pSize) const {
        return Made(Width, Height, [&](int x, int y) { return GetAverage(x, y, pSize); });
    }
    ImageMap GetAverageMap(ImageMap<float> pWeights) const {
        // The weights are a copy, scaled here to add up to 1, so callers may pass any proportions
        // whose sum is not 0. Nine ones become 1/9 each.
        const float sum = std::accumulate(pWeights.Cells.begin(), pWeights.Cells.end(), 0.0f);
        for (float& weight : pWeights.Cells) {
            weight /= sum;
        }
        return Made(Width, Height, [&](int x, int y) { return GetAverage(x, y, pWeights); });
    }

private:
    template <class Make>
    static ImageMap Made(int pWidth, int pHeight, Make pMake) {
        // The result is a separate map, so a blur reads unblurred neighbours throughout.
        ImageMap made(pWidth, pHeight);
        for (int y = 0; y < pHeight; ++y) {
            for (int x = 0; x < pWidth; ++x) {
                made.TrySet(pMake(x, y), x, y);
            }
        }
        return made;
    }
    template <class Where>
    float MaxAlpha(Where pWhere) const {
        // Starting at 0 makes an empty map, or one where pWhere picks nothing, answer 0.
        float most = 0;
        for (int y = 0; y < Height; ++y) {
            for (int x = 0; x < Width; ++x) {
                Cell cell = Get(x, y);
                most = pWhere(x, y) ? std::max(most, AlphaOf(cell)) : most;
            }
        }
        return most;
    }
};

using AlphaMap = ImageMap<float>;
using ColorMap = ImageMap<glm::vec4>;

inline AlphaMap ConvertToAlphaMap(ColorMap pColors) {
    AlphaMap alphas(pColors.Width, pColors.Height);
    std::ranges::transform(pColors.Cells, alphas.Cells.begin(), [](const glm::vec4& pCell) { return pCell.a; });
    return alphas;
}
inline ColorMap ConvertToColorMap(const AlphaMap& pAlphas) {
    ColorMap colors(pAlphas.Width, pAlphas.Height);
    // The colour becomes black, so going to an AlphaMap and back keeps only the alpha.
    std::ranges::transform(pAlphas.Cells, colors.Cells.begin(),
                           [](float pAlpha) { return glm::vec4(0, 0, 0, pAlpha); });
    return colors;
}

}  // namespace ParticleShadow2D::Core
