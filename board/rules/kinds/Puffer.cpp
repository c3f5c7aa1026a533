#include "board/rules/kinds/Hit.h"
#include "board/rules/kinds/SetUp.h"

namespace Tolvar::Eliminate {
namespace {

bool HitPuffer(Hit& pHit) {
    constexpr int FirstWaveDelay = 24;
    const PufferConfig& cfg = pHit.Cfg.Cells.PufferCfg;
    const bool isByNeighbour = pHit.Data.Reason == EliminateReason::Puffer;
    if (!pHit.Accept()) {
        return false;
    }
    pHit.EliminateFrame = pHit.Ticks(isByNeighbour ? cfg.EliminatingTime_Adjacent : cfg.EliminatingTime);
    if (!pHit.Damage(isByNeighbour)) {
        return false;
    }
    PufferCtrl& shoal = pHit.GroupOf<PufferCtrl>();
    std::erase(shoal.Children, pHit.Place());
    for (const GridPosition place : shoal.Children) {
        pHit.Release(pHit.Logic.GetGrid(place)->CellIn<Mid>());
    }
    pHit.Tell({.Cmd = ViewCmdType::CellDestroy_Puffer, .BoolArg = isByNeighbour, .IntArg = shoal.Index});
    for (const GridPosition step : GridPosition::FourNeighbours) {
        if (Contains(shoal.Children, pHit.Place() + step)) {
            pHit.HitLater(pHit.Place() + step, EliminateReason::Puffer, EliType::Puffer,
                          isByNeighbour ? cfg.DestroyAdjacentPufferDelayFrame : FirstWaveDelay);
        }
    }
    pHit.Destroy(pHit.DestroyTicks());
    pHit.AddToFootclothFilter();
    return true;
}

void SetUpPuffer(EcsEnv& pEnv, Entity& pCell) {
    JoinGroup<PufferCtrl>(pEnv, pCell, ParamsOf(pCell).Dir);
}

}  // namespace

constinit const KindRules kPufferRules = {.Hit = HitPuffer, .KnowsConversion = false, .SetUp = SetUpPuffer};

}  // namespace Tolvar::Eliminate
