/*
 * Registers this folder's components by name and makes its functions callable from scripts.
 * RegisterPresentation hands the binders to LuaMgr as function pointers, and each adds its
 * functions to the Engine::Script that it is given. Those of the won level go through a wrapper
 * that copes with a missing LevelSuccessMgr, while the effects are bound directly.
 */
#include "presentation/Bindings.h"

#include "lua/LuaEnum.h"
#include "lua/LuaMgr.h"
#include "presentation/level_success/LevelSuccessMgr.h"
#include "presentation/rewards/ConfigurableFlyController.h"
#include "presentation/rewards/LevelRewardView.h"
#include "presentation/rewards/PuzzFlyAnim.h"
#include "presentation/ui_effects/UIEffectApi.h"

namespace Tolvar {
namespace {

/// The show after a won level. Without a level its functions do nothing and give nothing.
void BindLevelSuccess(Engine::Script& pScript) {
    // Result and Args are deduced from the method pointer, so the script function takes and gives
    // what the method does. Only methods that are not const fit this pointer type.
    const auto offer = [&]<class Result, class... Args>(const char* pName,
                                                        Result (LevelSuccessMgr::*pMethod)(Args...)) {
        pScript.Function(pName, [pMethod](Args... pArgs) {
            // Looked up at each call and not while binding, since the level may come later or be
            // gone again. Without one the script gets Result(): 0 for an int, an empty container
            // for a vector, nothing for void.
            LevelSuccessMgr* success = LevelSuccessMgr::Instance();
            return success ? (success->*pMethod)(std::move(pArgs)...) : Result();
        });
    };
    BindEnum<LevelSuccess::ShowForm>(pScript, "ShowForm");
    offer("LevelSuccessMgr.Process", &LevelSuccessMgr::Process);
    offer("LevelSuccessMgr.SkipProcess", &LevelSuccessMgr::SkipProcess);
    offer("LuaHelper.GetMoveCoins", &LevelSuccessMgr::GetMoveCoins);
    offer("LuaHelper.GetLevelRewards", &LevelSuccessMgr::GetLevelRewards);
    offer("LuaHelper.CalculateTriggerPropCoinRewardCountInBonusTime",
          &LevelSuccessMgr::CalculateTriggerPropCoinRewardCountInBonusTime);
    offer("LuaHelper.GetTriggerPropCoinRewardCountInBonusTime",
          &LevelSuccessMgr::GetTriggerPropCoinRewardCountInBonusTime);
}

// These are free functions that need no LevelSuccessMgr, so they do without the wrapper.
void BindEffects(Engine::Script& pScript) {
    using namespace Eliminate::UIEffectApi;
    pScript.Function("LuaHelper.PlayUISparkle", &PlaySparkle);
    pScript.Function("LuaHelper.PlayUIGoalComplete", &PlayGoalComplete);
    pScript.Function("LuaHelper.PlayUIChargePop", &PlayChargePop);
}

}  // namespace

void RegisterPresentation() {
    Engine::RegisterComponent<Eliminate::LevelRewardView>("LevelRewardView");
    Engine::RegisterComponent<ConfigurableFlyController>("ConfigurableFlyController");
    Engine::RegisterComponent<TweenCurveConfig>("TweenCurveConfig");
    Engine::RegisterComponent<PuzzFlyAnim>("PuzzFlyAnim");
    LuaMgr::Offer(&BindLevelSuccess);
    LuaMgr::Offer(&BindEffects);
    LuaMgr::Offer(&BindRewards);
}

}  // namespace Tolvar
