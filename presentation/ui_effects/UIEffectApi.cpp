/*
 * Plays pooled interface effects at the position of a node, with durations and pauses from the
 * effect settings. Two of them go through a cooldown, so a swarm of arrivals does not start one
 * for every piece; the other two play on each call.
 */
#include "presentation/ui_effects/UIEffectApi.h"

#include "engine/core/Clock.h"
#include "engine/scene/SceneObject.h"
#include "presentation/ui_effects/UIEffectPool.h"
#include "widgets/effects/UIEffectCfg.h"

using Engine::SceneObject;

namespace Tolvar::Eliminate::UIEffectApi {
namespace {

// The caller owns pReadyAt. With a pause of 0.1, an effect played at 5.0 seconds drops calls until
// 5.1; dropped calls are not made up for.
void PlayRarely(UIEffect pEffect, const SceneObject& pParent, int pAddOrder, float pSeconds, float pCoolTime,
                double& pReadyAt) {
    const double now = Engine::Clock::Time();
    if (now >= pReadyAt) {
        pReadyAt = now + pCoolTime;
        UIEffectPool::Play(pEffect, {.Position = pParent.Position(), .AddOrder = pAddOrder, .Seconds = pSeconds});
    }
}

}  // namespace

void PlaySparkle(const SceneObject& pParent, int pAddOrderInLayer) {
    // One time for all nodes: a sparkle at one also holds back those at others.
    static double sReadyAt = 0;
    const UIEffectCfg& config = UIEffectCfg::Get();
    PlayRarely(UIEffect::Sparkle, pParent, pAddOrderInLayer, config.CollectGoalSparkleEffectTime,
               config.CollectGoalSparkleEffectCoolTime, sReadyAt);
}

void PlayGoalComplete(const SceneObject& pParent, int pAddOrderInLayer) {
    // Zero seconds keeps the effect until UIEffectPool::CleanLevelRes().
    UIEffectPool::Play(UIEffect::GoalComplete,
                       {.Position = pParent.Position(), .AddOrder = pAddOrderInLayer, .Seconds = 0});
}

void PlayChargePop(const SceneObject& pParent, int pAddOrderInLayer) {
    static double sReadyAt = 0;
    const UIEffectCfg& config = UIEffectCfg::Get();
    PlayRarely(UIEffect::ChargePop, pParent, pAddOrderInLayer, config.ChargePopEffectTime,
               config.ChargePopEffectCoolTime, sReadyAt);
}

void PlayCoinBomb(const SceneObject& pParent, int pOrderInLayer) {
    UIEffectPool::Play(
        UIEffect::CoinBomb,
        {.Position = pParent.Position(), .Order = pOrderInLayer, .Seconds = UIEffectCfg::Get().CoinBombEffectTime});
}

}  // namespace Tolvar::Eliminate::UIEffectApi
