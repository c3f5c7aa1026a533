#pragma once

#include "engine/core/Curve.h"
#include "ui/ConfigAsset.h"

namespace Tolvar {

/// How the interface answers a finger, and the seconds that effects take and until the next one may play.
struct UIEffectCfg : ConfigAsset<UIEffectCfg> {
    float ClickDuration = 0.1f;
    Engine::Curve ClickAnimationCurve = Engine::Curve::EaseInOut(0, 0, 1, 1);
    float WidthScale = 0.95f;  ///< of a button that is pressed
    float CollectGoalSparkleEffectCoolTime = 0, CollectGoalSparkleEffectTime = 0;
    float ChargePopEffectCoolTime = 0, ChargePopEffectTime = 0;
    float CoinBombEffectTime = 0;
    FIELDS(ClickDuration, ClickAnimationCurve, WidthScale, CollectGoalSparkleEffectCoolTime,
           CollectGoalSparkleEffectTime, ChargePopEffectCoolTime, ChargePopEffectTime, CoinBombEffectTime)

    /// The values of the game's own file, or the usual ones where there is none.
    static const UIEffectCfg& Get();
};

}  // namespace Tolvar
