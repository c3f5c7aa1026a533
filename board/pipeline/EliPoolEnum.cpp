/*
 * Builds the tables of views and effects from one list, EliPools.def, by including it twice with
 * the other kind of row blanked out, and looks pools up in them by id.
 */
#include "board/pipeline/EliPoolEnum.h"

#include "framework/logging/HLog.h"

#include <algorithm>

namespace Tolvar::Eliminate {

// The comma appears only when a row has further values; without them CellId, Source and AddLayer
// keep their defaults.
#define ROW(ROLE, ID, NAME, ...) {ID, #NAME, PoolRole::ROLE __VA_OPT__(, ) __VA_ARGS__},
#define NONE(...)

static constexpr EliPool AllViews[] = {
#define VIEW ROW
#define EFFECT NONE
#include "board/pipeline/EliPools.def"
#undef VIEW
#undef EFFECT
};
static constexpr EliPool AllEffects[] = {
#define VIEW NONE
#define EFFECT ROW
#include "board/pipeline/EliPools.def"
#undef VIEW
#undef EFFECT
};

const std::span<const EliPool> ViewPools = AllViews;
const std::span<const EliPool> EffectPools = AllEffects;

const EliPool* FindPool(int pPoolId) {
    // A linear search, views first.
    for (const auto& pools : {ViewPools, EffectPools}) {
        if (const auto found = std::ranges::find(pools, pPoolId, &EliPool::Id); found != pools.end()) {
            return &*found;
        }
    }
    return nullptr;
}

std::string_view GetPoolName(int pPoolId) {
    if (const EliPool* pool = FindPool(pPoolId)) {
        return pool->Name;
    }
    ZelFramework::HLog::Error("Pool {0} not found in {1}, 请重新生成 EliPoolEnum", pPoolId, "EliPoolEnum");
    return "Invalid Pool";
}

}  // namespace Tolvar::Eliminate
