/*
 * Holds the settings and the agent that plays the show, and hands calls on to that agent. When the
 * settings can't be loaded there is no agent: the calls that need one then do nothing or give 0,
 * while Process() still reports completion and closes the level's window.
 */
#include "presentation/level_success/LevelSuccessMgr.h"

#include "engine/core/Call.h"
#include "framework/logging/HLog.h"
#include "lua_ui/windows/LuaUIMgr.h"

namespace Tolvar {

// mCfg is declared before mAgent, so the agent is destroyed before the settings it was built from.
// If Load() gives null, no agent is made.
LevelSuccessMgr::LevelSuccessMgr(LevelSuccess::LevelSuccessGame pGame)
    : mCfg(LevelSuccess::LevelSuccessConfig::Load()), mGetRewards(pGame.GetRewards), mTables(pGame.Tables) {
    sInstance = this;
    if (mCfg) {
        mAgent = std::make_unique<LevelSuccess::LSAgent>(*mCfg, pGame);
    }
}

LevelSuccessMgr::~LevelSuccessMgr() {
    sInstance = nullptr;
}

void LevelSuccessMgr::InitAgent() {
    if (mAgent) {
        mAgent->Init();
    }
}

void LevelSuccessMgr::OnEngineUpdate() {
    if (mAgent) {
        mAgent->OnEngineUpdate();
    }
}

bool LevelSuccessMgr::IsInLevel() const {
    return mAgent && mAgent->Env().Context.Has<Eliminate::Board>();
}

void LevelSuccessMgr::Process(int pInitialCoinCount, int pTotalCoinCount, int pRemainStep, int pTotalCashCount,
                              std::function<void()> pCompleted, std::optional<int> pForm,
                              std::optional<int> pLevelStepEarn) {
    // The form is limited to 0..2 before the cast, so 7 plays form 2 and -1 plays form 0.
    // pCompleted is moved into the agent here, so this branch must return before the call below.
    if (IsInLevel()) {
        mAgent->Process(pInitialCoinCount, pTotalCoinCount, pRemainStep, pTotalCashCount, std::move(pCompleted),
                        static_cast<LevelSuccess::ShowForm>(std::clamp(pForm.value_or(0), 0, 2)),
                        pLevelStepEarn.value_or(0));
        return;
    }
    // Only missing settings are logged; an agent without a board ends the show silently.
    if (!mAgent) {
        ZelFramework::HLog::Error("LevelSuccessMgr Process: there are no settings, so the show is left out");
    }
    Engine::Call(pCompleted);
    ZelFramework::Core::LuaUIMgr::Instance()->CloseWindow("Level", false);
}

void LevelSuccessMgr::SkipProcess() {
    if (mAgent) {
        mAgent->SkipProcess();
    }
}

int LevelSuccessMgr::CalculateTriggerPropCoinRewardCountInBonusTime() {
    return IsInLevel() ? mAgent->CalculateTriggerPropCoinRewardCountInBonusTime() : 0;
}

std::map<int, int> LevelSuccessMgr::GetLevelRewards(int pCoins) {
    std::map<int, int> counts;
    for (const Eliminate::LevelReward& reward : mGetRewards(pCoins).Items) {
        counts[reward.ItemId] = reward.FinalCount();
    }
    return counts;
}

int LevelSuccessMgr::GetTriggerPropCoinRewardCountInBonusTime() {
    return mAgent ? mAgent->GetTriggerPropCoinRewardCountInBonusTime() : 0;
}

}  // namespace Tolvar
