/*
 * Takes a cabinet apart hit by hit, as one whole made of several parts that share their hit
 * points. HitCabinet reports true at most for the hit that removes the whole.
 */
#include "board/rules/kinds/Hit.h"
#include "board/rules/kinds/SetUp.h"

namespace Tolvar::Eliminate {
namespace {

/// A door, then eight things in it.
bool HitCabinet(Hit& pHit) {
    constexpr int ClosedHp = 9, ShelfHp = 7;
    Entity& whole = pHit.Whole();
    const CabinetConfig& cfg = pHit.Cfg.Cells.CabinetCfg;
    if (!pHit.Accept(whole, cfg)) {
        return false;
    }
    const int hp = pHit.Damage(whole);
    if (hp == 0) {
        pHit.Vibrate();
        pHit.Logic.OnCellDestroy(whole, true);
        return pHit.Remove(whole, pHit.Ticks(cfg.DestroyCellTime), true, cfg.Cabinet_DestroyAnimTime);
    }
    if (hp < 0) {
        return false;
    }
    pHit.ChangeStage(whole, hp);
    // The parts react to a different set of reasons while the door is shut, so the set is renewed
    // after each hit. FormOfCabinet makes the same choice at the start.
    LogicApi::EachPart(whole, [&](Entity& pPart) {
        pPart.Replace<EliminateReasonCfg>({hp == ClosedHp ? cfg.EliReasonSet_9 : cfg.EliReasonSet});
    });
    // The hit from 9 to 8 only opens the door. From 8 to 7 the first thing is collected, and so on
    // down.
    if (hp <= ShelfHp) {
        pHit.Logic.TryCollectGoal(pHit.Cell);
    }
    if (hp < ClosedHp) {
        pHit.Vibrate();
    }
    pHit.Env.ViewApi->OnHpChanged(whole, hp, hp + 1);
    // The door has just opened, so the parts are locked for a while.
    if (hp == ClosedHp - 1) {
        pHit.LockParts(whole, cfg.DestroyCabinetDoorLockTime);
    }
    return false;
}

BigForm FormOfCabinet(const CellConfigs& pCells, const Entity& pWhole) {
    const CabinetConfig& cfg = pCells.CabinetCfg;
    return {&cfg, pWhole.Get<Hp>().Value == 9 ? cfg.EliReasonSet_9 : cfg.EliReasonSet, false};
}

}  // namespace

constinit const KindRules CabinetRules = {.Hit = HitCabinet,
                                          .KnowsConversion = false,
                                          .Form = FormOfCabinet,
                                          .LayerScore = &GoalLayerCalculateConfig::CabinetLayerScore,
                                          .CountsInView = true};

}  // namespace Tolvar::Eliminate
