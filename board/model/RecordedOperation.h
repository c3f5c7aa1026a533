#pragma once

#include "board/model/GridPosition.h"
#include "board/model/Vector4Int.h"
#include "board/model/Vocabulary.h"

#include <deque>
#include <optional>
#include <vector>

namespace Tolvar::Eliminate {

/// One thing that the player did, as it is recorded and played again.
struct RecordableOperationDataItem {
    int Frame = 0;
    RecordableOperationDataType DataType{};
    GridPosition Pos1;
    GridPosition Pos2;
};

// The difficulty that is set is one operation with a ratio in each number, or -1 in all of them when it is switched off.
// Records have room for two digits in most places: there it takes four lines, numbered from 1, or an empty one.

/// Ratios that do not fit are cut, and told of in the log.
std::vector<RecordableOperationDataItem> SplitDifficulty(const RecordableOperationDataItem& pSet);
/// The ratios that begin with pFirst, all 0 for an empty line. Their other lines are taken from pNext. Nothing, with the
/// reason in the log, when they do not belong together.
std::optional<Vector4Int> JoinDifficulty(const RecordableOperationDataItem& pFirst,
                                         std::deque<RecordableOperationDataItem>& pNext);

}  // namespace Tolvar::Eliminate
