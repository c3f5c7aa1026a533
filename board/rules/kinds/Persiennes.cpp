#include "board/rules/kinds/Hit.h"

namespace Tolvar::Eliminate {
namespace {

bool HitPersiennes(Hit& pHit) {
    Entity& whole = pHit.Whole();
    const PersiennesConfig& cfg = pHit.Cfg.Cells.PersiennesCfg;
    int& hp = whole.Get<Hp>().Value;
    if (hp == 0) {
        return false;
    }
    pHit.Record(hp);
    if (--hp != 0) {
        pHit.Env.ViewApi->OnHpChanged(whole, hp, -1);
        pHit.Vibrate();
        return false;
    }
    pHit.EliminateFrame = pHit.Ticks(cfg.LockTimeAfterOpen);
    pHit.EachPart(whole, [&](Entity& pPart) {
        pHit.Logic.OnCellHpZero(pPart);
        pPart.Replace<DestroyCell>();
        Entity& grid = *pHit.Logic.GetGrid(pPart.Get<GridPos>().Value);
        grid.Replace<Top>();
        pHit.Logic.LockGrid(grid, GridLockReason::PersiennesOpen, pHit.EliminateFrame);
    });
    whole.Replace<DestroyCell>({.TargetFrame = pHit.Ticks(cfg.DestroyTime)});
    pHit.Logic.TryCollectGoal(pHit.Cell);
    pHit.Logic.OnCellDestroy(whole, true);
    pHit.Env.ViewApi->Tell(whole, {ViewCmdType::CellDestroy});
    pHit.Vibrate();
    return true;
}

}  // namespace

constinit const KindRules kPersiennesRules = {.Hit = HitPersiennes, .KnowsConversion = false};

}  // namespace Tolvar::Eliminate
