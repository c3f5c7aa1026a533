#pragma once

#include "board/model/GridPosition.h"

#include <algorithm>
#include <vector>

namespace Tolvar::Eliminate {

/// A number for each grid of a board, added up so that the sum over any rectangle takes four look-ups.
class GridSums {
public:
    /// The values are in the order of Board::Grids.
    GridSums(int pColumns, const std::vector<int>& pValues)
        : mRows(static_cast<int>(pValues.size()) / pColumns),
          mColumns(pColumns),
          mSums(static_cast<size_t>((mRows + 1) * (mColumns + 1))) {
        auto value = pValues.begin();
        for (int row = 1; row <= mRows; ++row) {
            int line = 0;
            for (int column = 1; column <= mColumns; ++column) {
                line += *value++;
                Below(row, column) = Below(row - 1, column) + line;
            }
        }
    }

    /// The sum of a rectangle, with both corners. What lies outside the board is nothing.
    int Sum(GridPosition pLow, GridPosition pHigh) const {
        const int row = std::clamp(pLow.Row, 0, mRows), endRow = std::clamp(pHigh.Row + 1, row, mRows);
        const int column = std::clamp(pLow.Column, 0, mColumns),
                  endColumn = std::clamp(pHigh.Column + 1, column, mColumns);
        return Below(endRow, endColumn) - Below(row, endColumn) - Below(endRow, column) + Below(row, column);
    }

private:
    /// The sum of all grids below the row and left of the column.
    int& Below(int pRow, int pColumn) { return mSums[static_cast<size_t>(pRow * (mColumns + 1) + pColumn)]; }
    int Below(int pRow, int pColumn) const { return const_cast<GridSums*>(this)->Below(pRow, pColumn); }

    int mRows;
    int mColumns;
    std::vector<int> mSums;
};

}  // namespace Tolvar::Eliminate
