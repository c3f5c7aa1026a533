/*
 * Wears down a nest and makes it throw when it is finished. SetUpNest first brings the direction
 * into range, and HitNest later packs it into the throw. The nest's hit points count as work left
 * besides the goals.
 */
#include "board/rules/PropApi.h"
#include "board/rules/kinds/Hit.h"
#include "board/rules/kinds/Layers.h"
#include "board/rules/kinds/SetUp.h"
#include "framework/logging/HLog.h"

namespace Tolvar::Eliminate {
namespace {

/// It throws birds and goes when they have.
bool HitNest(Hit& pHit) {
    Entity& whole = pHit.Whole();
    const NestConfig& cfg = pHit.Cfg.Cells.NestCfg;
    // A nest with no hit points left may still be there while it throws; the first test keeps
    // further hits from starting a second throw.
    if (whole.Get<Hp>().Value != 0 && pHit.HitWhole(whole, cfg)) {
        const BigCellSize& size = whole.Get<BigCellSize>();
        ThrowCellData data = pHit.Throw(whole, cfg.Throw, ThrowingTargetSelector::Nest);
        data.CellParams = PackageParams(size.Value2, size.Value1);
        // The throw takes over removing the nest, which is why HitNest returns false even for the
        // last hit.
        data.IsDelayDestroySrcCell = true;
        pHit.Env.PropApi->StartThrowing(data);
        pHit.Logic.OnCellDestroy(whole, true);
    }
    return false;
}

void SetUpNest(EcsEnv&, Entity& pWhole, const TopBigCellParam*) {
    int& direction = pWhole.Get<BigCellSize>().Value2;
    if (direction == 0) {
        ZelFramework::HLog::Warning("冰屋参数不能为0, 已被设置为1");
    } else if (direction >= 5) {
        ZelFramework::HLog::Error("冰屋参数不能大于4, dir : {0}, 已被设置为1", direction);
    }
    // Runs after the logging, so the error shows the value as it was given. Values 1 to 4 stay; 0,
    // 7 or -2 become 1.
    direction = direction >= 1 && direction <= 4 ? direction : 1;
}

int CountLayersOfNests(EcsEnv& pEnv) {
    // Nests with 2 and 3 hit points and a layer score of 4 give 5 * 4 = 20.
    return SumBigCells(pEnv, CellType::Nest).Hp * LayerScores(pEnv).NestLayerScore;
}

const ThrowRules* ThrownByNest(const CellConfigs& pCells) {
    return &pCells.NestCfg.Throw;
}

}  // namespace

constinit const KindRules NestRules = {.Hit = HitNest,
                                       .KnowsConversion = false,
                                       .CanLeave = false,
                                       .SetUpWhole = SetUpNest,
                                       .Form = FormFrom<&CellConfigs::NestCfg>,
                                       .IsSharedByParts = true,
                                       .CountOtherLayers = CountLayersOfNests,
                                       .Throws = ThrownByNest};

}  // namespace Tolvar::Eliminate
