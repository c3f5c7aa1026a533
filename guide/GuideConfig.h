#pragma once

#include "engine/core/Data.h"

namespace Tolvar::Guide {

/// Something that players are taught once, at the start of a level.
struct GuideTaskConfig {
    int GuideId = 0;              ///< by which it is remembered
    int LevelId = 0;              ///< 0 for any
    std::vector<int> ABTestIds;   ///< the test groups that are taught it; all when empty
    std::string TxtContent;       ///< what is said, as a term
    std::string HighlightUIPath;  ///< a part of the interface that it is about
    /// It is over when the screen was touched, or when the player has made the move that is shown.
    enum class Finish { ClickMask, Swap } FinishCondition = Finish::ClickMask;

    void Describe(Engine::Fields& pFields) {
        LIST_FIELDS(GuideId, LevelId, ABTestIds, TxtContent, HighlightUIPath);
        pFields("FinishCondition", FinishCondition, {"ClickMask", "Swap"});
    }
};

struct GuideConfig {
    std::vector<GuideTaskConfig> TaskCfg;
    FIELDS(TaskCfg)
};

}  // namespace Tolvar::Guide
