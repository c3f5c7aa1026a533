#pragma once

#include "board/model/components/Records.h"

#include <optional>
#include <vector>

namespace Tolvar::Eliminate {

/// The colours of a board, by row and column: 1 to 6, Colorful, or less than 1 for what no match takes. Outside the
/// board there is none of them, for some steps around it.
class ColorGrid {
public:
    static constexpr int Colorful = static_cast<int>(ColorType::Colorful);

    ColorGrid() = default;
    ColorGrid(int pRows, int pColumns)
        : mRows(pRows), mColumns(pColumns), mColors(static_cast<size_t>((pRows + 2 * Rim) * (pColumns + 2 * Rim))) {}

    int Rows() const { return mRows; }
    int Columns() const { return mColumns; }
    int& At(int pRow, int pColumn) {
        return mColors[static_cast<size_t>((pRow + Rim) * (mColumns + 2 * Rim) + pColumn + Rim)];
    }
    int& At(GridPosition pPosition) { return At(pPosition.Row, pPosition.Column); }
    const int& At(GridPosition pPosition) const { return const_cast<ColorGrid*>(this)->At(pPosition); }
    /// How far the place of a neighbour is in memory.
    int Offset(GridPosition pStep) const { return pStep.Row * (mColumns + 2 * Rim) + pStep.Column; }

private:
    static constexpr int Rim = 4;

    int mRows = 0;
    int mColumns = 0;
    std::vector<int> mColors;
};

/// Finds matches in colours alone. In the order of their worth: five in a line make a Rainbow, a T or L a Bomb, four in
/// a line a Row or Col, a square a Fly, three in a line nothing. Colorful joins any of them.
struct MatchUtil {
    /// All matches of a board. A piece is in one of them at most; it is taken out of the grid.
    static std::vector<MatchResult> GetMatchResult(ColorGrid& pColors);
    /// The best one through a place, which is also where its pieces meet.
    static std::optional<MatchResult> TryGetMatchResultAtPointAfterSwap(GridPosition pPosition,
                                                                        const ColorGrid& pColors);
    /// The one of all matches that a place is in.
    static std::optional<MatchResult> TryGetMatchResultAtPointByAllMatch(GridPosition pPosition, ColorGrid pColors);

    /// Whether there are three pieces of one of the first five colours.
    static bool CheckHas3SameColor(const ColorGrid& pColors);
    /// Whether three pieces, of whatever colours, lie in a line, or would after one step of a fourth.
    static bool CheckHas3Grids(const ColorGrid& pColors);
};

}  // namespace Tolvar::Eliminate
