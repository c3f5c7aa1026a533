#pragma once

#include "autotest/features/ArrayPool.h"
#include "autotest/features/FeatureConst.h"
#include "replay/snapshot/LevelStateData.pb.h"

#include <memory>
#include <vector>

namespace Tolvar::Eliminate {
class EliminateConfigs;
}

namespace Tolvar::AutoTestNew::Feature {

using ByteArrayPool = ArrayPool<uint8_t, ByteMatrixLength>;
using IntArrayPool = ArrayPool<int32_t, IntMatrixLength>;

/// A board as the model sees it; see FeatureConst.h. Its arrays are lent, and hold anything until GetData fills them.
struct MatrixData {
    std::vector<uint8_t> Bytes = ByteArrayPool::Instance().Get();
    std::vector<int32_t> Ints = IntArrayPool::Instance().Get();

    MatrixData() = default;
    MatrixData(MatrixData&&) = default;
    MatrixData& operator=(MatrixData&&) = default;
    ~MatrixData() {
        ByteArrayPool::Instance().Return(std::move(Bytes));
        IntArrayPool::Instance().Return(std::move(Ints));
    }
};

/// Names the level in messages.
struct LevelIds {
    int Level = 0, EditorLevel = 0, LevelVersion = 0;
};

/// False, with the reasons in the log, when the board does not fit together; the matrices are filled all the same. From
/// any thread. Throws for cells that the tables do not know.
bool GetData(const ReshowLevel::VirtualContext& pBoard, const Eliminate::EliminateConfigs& pConfig,
             const LevelIds& pLevel, MatrixData& pData);

/// A move of a replayed level, and the board that it was made on.
struct FeatureData {
    bool IsValid = false;
    std::string Key;  ///< of the record, at most 32 characters
    LevelIds Level;
    int Step = 0;            ///< moves used before it
    int Frame = 0;           ///< the board's tick
    int OperationType = -1;  ///< its number
    MatrixData Matrix;
};
/// What goes wrong is in the log, and the result invalid. From any thread.
FeatureData GetFeatureData(const ReshowLevel::LevelStateDatas& pLevel, const ReshowLevel::LevelStateData& pMove,
                           const Eliminate::EliminateConfigs& pConfig);

}  // namespace Tolvar::AutoTestNew::Feature
