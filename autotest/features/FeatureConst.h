#pragma once

#include "board/model/GridPosition.h"
#include "board/model/Vocabulary.h"

#include <optional>

/// How a board is shown to the model that chooses moves, and how its moves are numbered. The model sees a window of 11
/// rows and 9 columns from the board's lowest row and leftmost column on.
namespace Tolvar::AutoTestNew::Feature {

constexpr int WIDTH = 9, HEIGHT = 11;

/// What a cell of the window has as bytes, mostly 0 or 255. Three groups say the same of the three upper layers.
enum ByteMatrixIndex : int {
    GlobalMoves,
    GlobalGoal,
    GlobalOperationSpace,
    GlobalBoardShape,
    ColDropHint,
    ColCollectHint,
    SlotTop,
    SlotMid = 17,
    SlotBottom = 28,  ///< see ByteSlotIndex
    Color1 = 39,
    Color2,
    Color3,
    Color4,
    Color5,
    SkillRow,
    SkillCol,
    SkillFly,
    SkillBomb,
    SkillRainbow,
    SkillThrow,
    SkillLightBox,
    SkillRocket,
    SkillBarrelBomb,
    DestRowNorm,
    DestColNorm,
    CoordRowNorm,
    CoordColNorm,
    ByteMatrixCount
};
/// What a group has, from its first channel on.
enum ByteSlotIndex : int {
    AffinityColor1,
    AffinityColor2,
    AffinityColor3,
    AffinityColor4,
    AffinityColor5,
    Prop,
    PropRound,
    SlotHp,
    IsGoal,
    LinkRight,
    LinkUp
};
/// What a cell of the window has as numbers of GetEmbeddingId: what lies in each layer.
enum IntMatrixIndex : int {
    EmbeddingSlotTop,
    EmbeddingSlotMid,
    EmbeddingSlotBottom,
    EmbeddingSlotBottomCollection,
    IntMatrixCount
};

// Row by row, cell by cell, channel by channel.
constexpr int ByteMatrixLength = HEIGHT * WIDTH * ByteMatrixCount;
constexpr int IntMatrixLength = HEIGHT * WIDTH * IntMatrixCount;
static_assert(ByteMatrixLength == 5643 && IntMatrixLength == 396);

/// The number of a kind in a colour, 0 for what has none. New kinds at the end of CellType have the next ones.
int GetEmbeddingId(Eliminate::CellType pType, Eliminate::ColorType pColor);

constexpr int MAX_OPERATION_INDEX = 454;

/// A swap, or a double click with the same place twice.
struct Operation {
    Eliminate::RecordableOperationDataType Type;
    Eliminate::GridPosition Pos1, Pos2;
};
/// The number of a move, or -1. pWindow is the board's place of the window's first cell.
int TransformOperationType(const Operation& pOperation, Eliminate::GridPosition pWindow);
/// Nothing, and a line in the log, for a number that no move has.
std::optional<Operation> TransformOperationType(int pActionIndex, Eliminate::GridPosition pWindow);

}  // namespace Tolvar::AutoTestNew::Feature
