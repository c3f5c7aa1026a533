#include "presentation/ui_effects/UIEffectApi.h"

#include "engine/core/Clock.h"
#include "engine/scene/SceneObject.h"
#include "framework/core/ZelDriver.h"
#include "presentation/ui_effects/UIEffectPool.h"
#include "resources/IResService.h"
#include "ui/ConfigAsset.h"

using Engine::SceneObject;
using ZelFramework::Core::ZelDriver;

namespace Tolvar::Eliminate::UIEffectApi {
namespace {

/// Seconds that the effects take, and until the next one may play.
struct UIEffectCfg : ConfigAsset<UIEffectCfg> {
    float CollectGoalSparkleEffectCoolTime = 0, CollectGoalSparkleEffectTime = 0;
    float ChargePopEffectCoolTime = 0, ChargePopEffectTime = 0;
    float CoinBombEffectTime = 0;
    FIELDS(CollectGoalSparkleEffectCoolTime, CollectGoalSparkleEffectTime, ChargePopEffectCoolTime, ChargePopEffectTime,
           CoinBombEffectTime)

    static const UIEffectCfg& Get() {
        static const std::shared_ptr<UIEffectCfg> config =
            ZelDriver::GlobalResSvc->LoadAsset<UIEffectCfg>("UIEffectCfg");
        static const UIEffectCfg none;
        return config ? *config : none;
    }
};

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
    static double sReadyAt = 0;
    const UIEffectCfg& config = UIEffectCfg::Get();
    PlayRarely(UIEffect::Sparkle, pParent, pAddOrderInLayer, config.CollectGoalSparkleEffectTime,
               config.CollectGoalSparkleEffectCoolTime, sReadyAt);
}

void PlayGoalComplete(const SceneObject& pParent, int pAddOrderInLayer) {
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
