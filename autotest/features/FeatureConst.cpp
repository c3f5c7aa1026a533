#include "autotest/features/FeatureConst.h"

#include "replay/ATLog.h"

#include <algorithm>
#include <iterator>

namespace Tolvar::AutoTestNew::Feature {

using namespace Eliminate;
using enum RecordableOperationDataType;

int GetEmbeddingId(CellType pType, ColorType pColor) {
    const int type = static_cast<int>(pType), color = static_cast<int>(pColor);
    const bool isPlain = color >= 1 && color <= 5;
    switch (pType) {
        case CellType::Normal: return isPlain ? color : 0;
        case CellType::WoodboxColorful: return isPlain ? color + 31 : 0;
        case CellType::Rocket: return 31;
        case CellType::Cloud: return 56;
        case CellType::MagicDove: return 57;
        case CellType::PunchStrengthTester: return 58;
        case CellType::BombSpecial: return 0;
        default:
            return type >= static_cast<int>(CellType::Footcloth)
                       ? (type <= static_cast<int>(CellType::Chain) ? type + 6 : 0)
                   : type >= static_cast<int>(CellType::Coin) ? type + 3
                   : type >= static_cast<int>(CellType::Row)  ? type + 4
                                                              : 0;
    }
}

namespace {

/// Moves that differ only in their place: they are numbered row by row.
struct Block {
    int First;
    int Columns;
    GridPosition Begin, End;  // from the place that the number names
};
constexpr Block Blocks[] = {{0, WIDTH - 1, {0, 0}, {0, 1}},
                            {88, WIDTH - 1, {0, 1}, {0, 0}},
                            {176, WIDTH, {0, 0}, {1, 0}},
                            {266, WIDTH, {1, 0}, {0, 0}},
                            {356, WIDTH, {0, 0}, {0, 0}}};
constexpr const Block& Click = Blocks[4];

}  // namespace

int TransformOperationType(const Operation& pOperation, GridPosition pWindow) {
    if (pOperation.Type != Swap && pOperation.Type != DoubleClick) {
        return -1;
    }
    const GridPosition way = pOperation.Type == Swap ? pOperation.Pos2 - pOperation.Pos1 : GridPosition::Zero;
    for (const Block& block : Blocks) {
        if (block.End - block.Begin == way && (&block == &Click) == (pOperation.Type == DoubleClick)) {
            const GridPosition place = pOperation.Pos1 - pWindow - block.Begin;
            return block.First + place.Row * block.Columns + place.Column;
        }
    }
    return -1;
}

std::optional<Operation> TransformOperationType(int pActionIndex, GridPosition pWindow) {
    if (pActionIndex < 0 || pActionIndex > MAX_OPERATION_INDEX) {
        ATLog::Error("TransformOperationType error! Action Index 不合法! actionIndex : {0}", pActionIndex);
        return {};
    }
    const Block& block = *std::prev(std::ranges::upper_bound(Blocks, pActionIndex, {}, &Block::First));
    const int number = pActionIndex - block.First;
    const GridPosition place = pWindow + GridPosition{number / block.Columns, number % block.Columns};
    return Operation{&block == &Click ? DoubleClick : Swap, place + block.Begin, place + block.End};
}

}  // namespace Tolvar::AutoTestNew::Feature
