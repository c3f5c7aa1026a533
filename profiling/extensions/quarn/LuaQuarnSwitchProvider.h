/*
 * Gives the land switching interface an implementation that is backed by scripts. The four getters
 * each fetch a whole State and pick one field from it.
 */
#pragma once

#include "profiling/extensions/quarn/QuarnProviders.h"

namespace GamePerformanceProfiling::Extensions::Quarn::ProjectAdapter {

/// Asks the scripts, which rule the home world, through their table "QuarnPerformanceAuditBridge".
class LuaQuarnSwitchProvider : public IQuarnSwitchProvider {
public:
    std::vector<QuarnInfo> GetQuarnCatalog() override;
    // Nothing is cached: this and the next three getters each make a script call and throw when it
    // fails. Code that needs several fields of the same moment should call GetState once.
    int GetCurrentLandId() override { return GetState().CurrentLandId; }
    bool IsSwitching() override { return GetState().IsSwitching; }
    bool IsLoadComplete() override { return GetState().LoadComplete; }
    bool IsFmodLoadComplete() override { return GetState().FmodLoadComplete; }
    bool SwitchQuarn(int pLandId) override;
    bool PrepareFullProgress(int pLandId) override;
    bool FocusQuarn(int pLandId) override;
    bool SetCameraMoveEnabled(bool pEnabled) override;

    struct State {
        int CurrentLandId = -1;
        bool IsSwitching = false;
        bool LoadComplete = false;
        bool FmodLoadComplete = false;
    };
    static State GetState();
    /// None while the scripts cannot answer.
    static std::optional<State> TryGetQuarnState();
};

}  // namespace GamePerformanceProfiling::Extensions::Quarn::ProjectAdapter
