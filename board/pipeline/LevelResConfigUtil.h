#pragma once

#include "board/pipeline/LevelDataLoader.h"
#include "framework/OrderedMap.h"

namespace Tolvar::Eliminate {

/// How many views and effects to keep ready in the pools, by pool id.
struct LevelResData {
    ZelFramework::OrderedMap<int, int> ViewData;
    ZelFramework::OrderedMap<int, int> EffectData;
};

/// The lists of what the pools hold for every level, and what one level needs besides.
class LevelResConfigUtil {
public:
    /// Reads the common list.
    explicit LevelResConfigUtil(const LevelDataLoader& pLoader);

    /// Null when it could not be read.
    const LevelResData* GetCommonResData() const { return mCommonResData ? &*mCommonResData : nullptr; }
    std::optional<LevelResData> GetSpecialResData(int pLevel, ELevelMode pMode) const;

private:
    const LevelDataLoader& mLoader;
    std::optional<LevelResData> mCommonResData;
};

}  // namespace Tolvar::Eliminate
