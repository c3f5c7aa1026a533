/*
 * Moves the charge bar from filling to release and back. ChargeScoreSyncSystem lets the shown
 * score run after the gained one, and ChargeSystem compares that shown score with the target, so a
 * release waits for the bar and not just for the points. While the bar is off, ChargeSystem only
 * waits for its time to come on again. ApplyChargeEffectSystem carries out the effect once it is
 * due.
 */
#include "board/rules/ChargeApi.h"
#include "board/rules/EventApi.h"
#include "board/rules/LogicApi.h"
#include "board/rules/LogicSystems.h"
#include "ids/GlobalEvent.h"

#include <algorithm>

using HMath::HInt;
using ZelFramework::GlobalEvent;

/// The charge bar fills, is released, and fills again. Where levels have none, nothing happens here.
namespace Tolvar::Eliminate {

static void ShowProgress(EcsEnv& pEnv, HInt pScore) {
    // The view gets a share of the target: 50 of 200 gives 0.25.
    pEnv.ViewApi->UpdateChargeProgress((pScore / pEnv.Context.Get<ChargeMgr>().TargetScore).RawFloat());
}

/// What is shown follows what has been gained.
void ChargeScoreSyncSystem(EcsEnv& pEnv) {
    if (!pEnv.ChargeApi->State.Enable) {
        return;
    }
    const EliChargeCfg& cfg = pEnv.Settings->Charge;
    auto& bar = pEnv.Context.Get<ChargeMgr>();
    const HInt score = pEnv.Context.Get<ChargeScore>().Value;
    if (bar.Enable && score > bar.CurScore) {
        // SliderSpeed is in thousandths of MaxScore: with 500, a MaxScore of 1000 and an EcsFrame
        // of 50, a call adds 0.5 * 1000 / 50 = 10. The min below keeps the bar from passing the
        // gained score.
        const HInt speed = HInt(static_cast<float>(cfg.SliderSpeed) / 1000) * cfg.MaxScore;
        bar.CurScore = std::min(score, bar.CurScore + speed / pEnv.Clock.EcsFrame);
        ShowProgress(pEnv, bar.CurScore);
    }
}

void ChargeSystem(EcsEnv& pEnv) {
    enum : int { Charging = 1, Releasing };
    ChargeApi& charge = *pEnv.ChargeApi;
    if (!charge.State.Enable) {
        return;
    }
    for (Entity& item : pEnv.Context.Each<ChargeItem>()) {
        if (IsDue(item.Get<ChargeItem>())) {
            pEnv.ViewApi->ChargeItemFly(item.Get<ChargeItem>().TargetPos,
                                        static_cast<float>(pEnv.Settings->Charge.ChargeItemFlyTime) / 1000);
            item.Destroy();
        }
    }
    auto& bar = pEnv.Context.Get<ChargeMgr>();
    if (!bar.Enable) {
        if (IsDue(bar)) {
            bar.Enable = true;
            // Set back so that the next pause is counted from the start.
            bar.CurFrame = 0;
            if (const HInt score = pEnv.Context.Get<ChargeScore>().Value; score < bar.TargetScore) {
                ShowProgress(pEnv, score);
            }
            pEnv.EventApi->PublishGlobal(GlobalEvent::Global_ChangeChargeState, Charging);
        }
        // A bar that has just come on is not checked for release until the next tick.
        return;
    }
    if (std::vector<MatchResult> groups = charge.CheckCanReleaseCharge(); !groups.empty()) {
        pEnv.EventApi->PublishGlobal(GlobalEvent::Global_BeforeChangeRelease);
        charge.ReleaseCharge(std::move(groups));
        pEnv.EventApi->PublishGlobal(GlobalEvent::Global_ChangeChargeState, Releasing);
    } else if (bar.CurScore >= bar.TargetScore && !charge.CheckChargeReadyOverTime()) {
        ++pEnv.Context.Get<ReadyChargeTimer>().CurFrame;
    }
}

void ApplyChargeEffectSystem(EcsEnv& pEnv) {
    const LevelState state = pEnv.LogicApi->GetLevelState();
    auto* effect = pEnv.Context.TryGet<ApplyChargeEffect>();
    // The order matters: IsDue is asked only in these two states and only when there is an effect
    // to look at.
    if ((state == LevelState::Running || state == LevelState::Success) && effect && IsDue(*effect)) {
        pEnv.ChargeApi->ApplyChargeEffect();
    }
}

}  // namespace Tolvar::Eliminate
