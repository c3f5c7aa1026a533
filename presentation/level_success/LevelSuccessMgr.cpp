#include "presentation/level_success/LevelSuccessMgr.h"

#include "framework/logging/HLog.h"
#include "lua_ui/windows/LuaUIMgr.h"

namespace Tolvar {

LevelSuccessMgr::LevelSuccessMgr(LevelSuccess::LevelSuccessGame pGame)
    : mCfg(LevelSuccess::LevelSuccessConfig::Load()), mGetRewards(pGame.GetRewards), mSteps(pGame.Steps) {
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

void LevelSuccessMgr::Process(int pInitialCoinCount, int pTotalCoinCount, int pRemainStep, int pTotalCashCount,
                              std::function<void()> pCompleted, std::optional<int> pForm) {
    if (mAgent) {
        mAgent->Process(pInitialCoinCount, pTotalCoinCount, pRemainStep, pTotalCashCount, std::move(pCompleted),
                        static_cast<LevelSuccess::ShowForm>(std::clamp(pForm.value_or(0), 0, 2)));
        return;
    }
    ZelFramework::HLog::Error("LevelSuccessMgr Process: there are no settings, so the show is left out");
    if (pCompleted) {
        pCompleted();
    }
    ZelFramework::Core::LuaUIMgr::Instance()->CloseWindow("Level", false);
}

void LevelSuccessMgr::SkipProcess() {
    if (mAgent) {
        mAgent->SkipProcess();
    }
}

int LevelSuccessMgr::CalculateTriggerPropCoinRewardCountInBonusTime() {
    return mAgent ? mAgent->CalculateTriggerPropCoinRewardCountInBonusTime() : 0;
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
