#include "board/rules/kinds/Hit.h"

namespace Tolvar::Eliminate {
namespace {

bool HitJellyFish(Hit& pHit) {
    Entity& whole = pHit.Whole();
    const BigCellRules& rules = pHit.Cfg.Cells.JellyFishCfg;
    if (!pHit.Accept(whole, rules)) {
        return false;
    }
    JellyFishData& data = whole.Get<JellyFishData>();
    if (pHit.Data.Reason == EliminateReason::ColorRound) {
        // A rainbow takes many pieces around it, which count as one.
        const EntityRef rainbow = pHit.Data.ParentEntity;
        if (pHit.Data.Color != data.Color || (rainbow && !data.logicEntities.Add(rainbow))) {
            return false;
        }
    }
    const int hp = pHit.Damage(whole);
    pHit.Logic.TryCollectGoal(pHit.Cell);
    if (hp > 0) {
        pHit.ShowStage(whole, hp);
        pHit.Env.ViewApi->Tell(whole, {.Cmd = ViewCmdType::DestroyColor, .TargetColor = pHit.Data.Color});
        pHit.Vibrate();
        return false;
    }
    pHit.Logic.OnCellDestroy(whole, true);
    pHit.Vibrate(EVibrationType::VibrateHeavyShort);
    return pHit.Remove(whole, pHit.Ticks(rules.DestroyCellTime), false);
}

}  // namespace

constinit const KindRules kJellyFishRules = {.Hit = HitJellyFish, .KnowsConversion = false};

}  // namespace Tolvar::Eliminate
