#pragma once

#include "board/model/GridPosition.h"
#include "board/model/Vocabulary.h"

#include <algorithm>
#include <vector>

namespace Tolvar::Eliminate {

/// What a level file packs into one number for a big cell: its size or direction, colours, what it gives.
struct BigCellSize {
    int Value1 = 0;
    int Value2 = 0;
};
constexpr BigCellSize UnpackSize(CellType pKind, int pPackedSize) {
    const int base = pPackedSize < (pKind == CellType::Rocket ? 100'000 : 100) ? 10 : 100;
    return {pPackedSize / base, pPackedSize % base};
}

/// A rectangle of grids. They are counted from Begin, which is seen from the anchor, row by row in steps.
struct BigCellShape {
    int Rows = 0;
    int Columns = 0;
    GridPosition Begin = {};
    int RowStep = 1;
    int ColumnStep = 1;
};

/// No rows for a kind that is no big cell.
constexpr BigCellShape ShapeOf(CellType pKind, BigCellSize pSize) {
    const auto [first, second] = pSize;
    switch (pKind) {
        case CellType::Cabinet:
        case CellType::Nest:
        case CellType::LightBox:
        case CellType::Parterre:
        case CellType::SharkCage: return {2, 2};
        case CellType::Rocket: return {2, 2, {1, 0}, -1};
        case CellType::JellyFish: return {3, 3};
        case CellType::PunchStrengthTester: return {2, 3};
        case CellType::Dolphin: return second ? BigCellShape{1, 2} : BigCellShape{2, 1};
        case CellType::Persiennes: return {first, second};
        case CellType::Mermaid: return second ? BigCellShape{first, 2 * first} : BigCellShape{2 * first, first};
        case CellType::Sunflower: {  // it grows up, right, down or left
            const int length = first % 10 + 2;
            const BigCellShape directions[] = {{length, 1}, {1, length}, {length, 1, {}, -1}, {1, length, {}, 1, -1}};
            return directions[std::clamp(second, 0, 3)];
        }
        default: return {};
    }
}

/// The grids that a big cell covers, in the order of its parts.
inline std::vector<GridPosition> GridsOf(const BigCellShape& pShape, GridPosition pAnchor) {
    std::vector<GridPosition> grids;
    for (int row = 0; row < pShape.Rows; ++row) {
        for (int column = 0; column < pShape.Columns; ++column) {
            grids.push_back(pAnchor + pShape.Begin + GridPosition{row * pShape.RowStep, column * pShape.ColumnStep});
        }
    }
    return grids;
}

constexpr bool IsBigKind(CellType pKind) {
    return ShapeOf(pKind, {1, 1}).Rows > 0;
}

}  // namespace Tolvar::Eliminate
