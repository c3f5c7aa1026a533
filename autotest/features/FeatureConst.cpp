/*
 * Translates kinds and moves into the numbers that the model uses, and numbers back into moves.
 * Two sorted tables hold the numbering: Runs for kinds and Blocks for moves. A lookup finds the
 * last entry that does not begin after the value and adds the distance from there. Both directions
 * for moves read the same Blocks, so a move inside the window survives the way there and back.
 * Trained models and recorded samples depend on these numbers.
 */
#include "autotest/features/FeatureConst.h"

#include "replay/ATLog.h"

#include <algorithm>
#include <iterator>

namespace Tolvar::AutoTestNew::Feature {

using namespace Eliminate;
using enum RecordableOperationDataType;

namespace {

/// Kinds that follow each other have numbers that do, too.
struct Run {
    CellType First;
    int Number;
    bool HasColors = false;  // a number for each of the five
};
// Must be sorted by First for the binary search. A run reaches up to the next one, and Number 0
// marks kinds that have no number. The last run is open, so a kind added at the end gets the next
// number.
constexpr Run Runs[] = {{CellType::None, 0},       {CellType::Normal, 1, true},
                        {CellType::Row, 6},        {CellType::BombSpecial, 0},
                        {CellType::Coin, 11},      {CellType::Cloud, 56},
                        {CellType::Rocket, 31},    {CellType::WoodboxColorful, 32, true},
                        {CellType::Footcloth, 37}, {CellType::MagicDove, 57}};

/// Moves that differ only in their place: they are numbered row by row.
struct Block {
    int First;
    int Columns;
    GridPosition Begin, End;  // from the place that the number names
};
// Swaps to the right, left, up and down, then double clicks. A swap sideways has 11 * 8 = 88
// places, one up or down 10 * 9 = 90, and a click 11 * 9 = 99, so the last number is 356 + 98 =
// 454.
constexpr Block Blocks[] = {{0, WIDTH - 1, {0, 0}, {0, 1}},
                            {88, WIDTH - 1, {0, 1}, {0, 0}},
                            {176, WIDTH, {0, 0}, {1, 0}},
                            {266, WIDTH, {1, 0}, {0, 0}},
                            {356, WIDTH, {0, 0}, {0, 0}}};
// Compared by address below, so it has to name the block of double clicks if the table is
// rearranged.
constexpr const Block& Click = Blocks[4];

}  // namespace

int GetEmbeddingId(CellType pType, ColorType pColor) {
    if (pType < CellType::None) {
        return 0;
    }
    // The test above makes sure that there is a run before the one found.
    const Run& run = *std::prev(std::ranges::upper_bound(Runs, pType, {}, &Run::First));
    // Only the colour is added here, not the distance from First, so kinds that shared such a run
    // would share numbers.
    if (run.HasColors) {
        return pColor >= ColorType::Color1 && pColor <= ColorType::Color5 ? run.Number + static_cast<int>(pColor) - 1
                                                                          : 0;
    }
    return run.Number ? run.Number + static_cast<int>(pType) - static_cast<int>(run.First) : 0;
}

int TransformOperationType(const Operation& pOperation, GridPosition pWindow) {
    if (pOperation.Type != Swap && pOperation.Type != DoubleClick) {
        return -1;
    }
    const GridPosition way = pOperation.Type == Swap ? pOperation.Pos2 - pOperation.Pos1 : GridPosition::Zero;
    for (const Block& block : Blocks) {
        // A swap of a place with itself has the same way as a click, so the type is compared too.
        // Diagonal or longer swaps match no block.
        if (block.End - block.Begin == way && (&block == &Click) == (pOperation.Type == DoubleClick)) {
            // From (2, 3) to (2, 4) gives 0 + 2 * 8 + 3 = 19, and the way back gives 88 + 19 =
            // 107. The place is not tested, so both cells must lie in the window.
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
    // For 107 this is the block at 88 with 19 left over: row 19 / 8 = 2, column 19 % 8 = 3, hence
    // the swap from (2, 4) to (2, 3), moved by the window's place.
    const Block& block = *std::prev(std::ranges::upper_bound(Blocks, pActionIndex, {}, &Block::First));
    const int number = pActionIndex - block.First;
    const GridPosition place = pWindow + GridPosition{number / block.Columns, number % block.Columns};
    return Operation{&block == &Click ? DoubleClick : Swap, place + block.Begin, place + block.End};
}

}  // namespace Tolvar::AutoTestNew::Feature
