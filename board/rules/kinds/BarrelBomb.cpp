/*
 * Lets a barrel bomb that has been hit and used up leave the board and fire its own skill from its
 * place.
 */
#include "board/rules/PropApi.h"
#include "board/rules/kinds/Hit.h"

namespace Tolvar::Eliminate {
namespace {

bool HitBarrelBomb(Hit& pHit) {
    if (!pHit.Accept() || !pHit.Damage()) {
        return false;
    }
    const BarrelBombConfig& cfg = pHit.Cfg.Cells.BarrelBombCfg;
    pHit.EliminateFrame = pHit.Ticks(cfg.EliminateTime);
    // When it turns into another cell it leaves at once, without waiting for DestroyTime.
    pHit.Leave(pHit.IsConvertToOtherCell ? 0 : pHit.Ticks(cfg.DestroyTime));
    pHit.Env.PropApi->Process_Prop(pHit.Cell, pHit.Env.Settings->Skill(SkillName::BarrelBomb));
    return true;
}

}  // namespace

constinit const KindRules BarrelBombRules = {.Hit = HitBarrelBomb,
                                             .LayerScore = &GoalLayerCalculateConfig::BarrelBombLayerScore};

}  // namespace Tolvar::Eliminate
