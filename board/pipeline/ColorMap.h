#pragma once

#include "board/model/EcsEnv.h"

namespace Tolvar::Eliminate {

struct LevelData;

/// The colours of the pieces of a whole board while they are chosen.
class ColorMap {
public:
    static constexpr int None = 0;  ///< no piece, or one without a colour
    static constexpr int Random = 7;

    ColorMap(int pRows, int pColumns)
        : mRows(pRows), mColumns(pColumns), mColors(static_cast<size_t>((pRows + 4) * (pColumns + 4)), None) {}

    int& At(int pRow, int pColumn) {
        return mColors[static_cast<size_t>((pRow + 2) * (mColumns + 4) + pColumn + 2)];  // a rim of two without colours
    }

    /// Gives each random place one of pColors, so that it completes no line of three and no square of four. With
    /// pUseStrip2 also another one than to its left and below, where there is a choice. False when pColorCount colours
    /// are out of the question for a place; those after it stay random.
    bool TrySetColorMap(int pColorCount, const std::vector<int>& pColors, EliminateRand& pRand, bool pUseStrip2);

private:
    int mRows;
    int mColumns;
    std::vector<int> mColors;
};

/// Takes a level into the environment: a random source from its seed, and a copy of it with colours for its pieces of
/// any colour.
void PrepareLevelData(EcsEnv& pEnv, const LevelData& pLevel);

}  // namespace Tolvar::Eliminate
