#pragma once

#include "board/model/EcsEnv.h"

/// The smaller way to show a board to a model: 11 rows of 9 cells from the board's lowest row and leftmost column on,
/// each with 52 flags, and moves where a swap is the same in both directions. FeatureConst.h has the other one.
namespace Tolvar::AutoTestNew {

namespace FeatureConst2 {

constexpr int WIDTH = 9, HEIGHT = 11;
constexpr int OFFSET_V_SWAP = 88, OFFSET_CLICK = 178, MAX_OPERATION_INDEX = 276;
constexpr size_t DISK_KEY_BYTES = 32;

/// The flags of a cell: two of the place, then goals of the whole level, then what lies in any of its layers.
namespace MatrixIndex {

constexpr int BoardShape = 0, OperationSpace = 1, FirstGoal = 2, FirstPiece = 14, Count = 52;

struct ChannelInfo {
    Eliminate::CellType Cell = Eliminate::CellType::None;
    Eliminate::ColorType Color = Eliminate::ColorType::None;
    int Hp = 0;
    bool operator==(const ChannelInfo&) const = default;
};
const ChannelInfo& GetChannelInfo(int pIndex);

// -1 for what has no flag. Names are like "Woodbox_0_3", the type with its color and hit points, and "GoalIce_0_1".
int GetIndex(std::string_view pName);
int GetIndex(const ChannelInfo& pCell);

}  // namespace MatrixIndex

constexpr size_t MatrixLength = size_t{HEIGHT} * WIDTH * MatrixIndex::Count;  // row by row, cell by cell

}  // namespace FeatureConst2

/// A move, and the board that it is made on.
struct FeatureData {
    bool IsValid = false, IsSuccess = false;
    std::string Key;  ///< at most 32 characters
    int Level = 0, Step = 0, Frame = 0;
    int OperationType = -1;  ///< its number
    std::vector<uint8_t> MatrixData;
};

namespace FeatureDataMgr2 {

using Eliminate::GridPosition;
using Type = Eliminate::RecordableOperationDataType;

struct Operation {
    Type OperationType;
    GridPosition Pos1, Pos2;
};
/// The number of a move, or -1. pWindow is the board's place of the first cell.
int TransformOperationType(const Operation& pOperation, GridPosition pWindow);
/// Nothing, and a line in the log, for a number that no move has.
std::optional<Operation> TransformOperationType(int pActionIndex, GridPosition pWindow);

/// Throws std::invalid_argument when the key is too long. All else that goes wrong is in the log, and the result
/// invalid: a level may have goals for which there is no flag.
FeatureData GetFeatureData(Eliminate::EcsEnv& pEnv, const Operation& pOperation, std::string pKey);

}  // namespace FeatureDataMgr2

}  // namespace Tolvar::AutoTestNew
