#pragma once

#include "board/model/GridPosition.h"
#include "board/model/Vocabulary.h"

#include <algorithm>

namespace Tolvar::Eliminate {

/// The grids that a big cell covers: a rectangle, which begins at its anchor or a step from it.
struct BigCellShape {
    int Rows = 0;
    int Columns = 0;
    GridPosition Begin = {};
};

/// No rows for a kind that is no big cell. The size is packed as in level files.
constexpr BigCellShape ShapeOf(CellType pKind, int pPackedSize) {
    const int base = pPackedSize < 100 ? 10 : 100;
    const int first = pPackedSize / base;
    const int second = pPackedSize % base;
    switch (pKind) {
        case CellType::Cabinet:
        case CellType::Nest:
        case CellType::LightBox:
        case CellType::Rocket:
        case CellType::Parterre:
        case CellType::SharkCage:
            return {2, 2};
        case CellType::JellyFish:
            return {3, 3};
        case CellType::PunchStrengthTester:
            return {2, 3};
        case CellType::Dolphin:
            return second ? BigCellShape{1, 2} : BigCellShape{2, 1};
        case CellType::Persiennes:
            return {first, second};
        case CellType::Mermaid:
            return second ? BigCellShape{first, 2 * first} : BigCellShape{2 * first, first};
        case CellType::Sunflower: {  // it grows up, right, down or left
            const int length = first % 10 + 2;
            const BigCellShape directions[] = {
                {length, 1}, {1, length}, {length, 1, {1 - length, 0}}, {1, length, {0, 1 - length}}};
            return directions[std::clamp(second, 0, 3)];
        }
        default:
            return {};
    }
}

constexpr bool IsBigCell(CellType pKind) {
    return ShapeOf(pKind, 11).Rows > 0;
}

}  // namespace Tolvar::Eliminate
