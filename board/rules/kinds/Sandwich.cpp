/*
 * Takes a cell down by one hit point per hit, throws something when one point is left and removes
 * the cell at zero. The goal estimate weighs the same hit points by score.
 */
#include "board/rules/PropApi.h"
#include "board/rules/kinds/Hit.h"
#include "board/rules/kinds/Layers.h"
#include "board/rules/kinds/SetUp.h"
#include "engine/core/NamedEnum.h"
#include "framework/logging/HLog.h"

namespace Tolvar::Eliminate {
namespace {

bool HitSandwich(Hit& pHit) {
    const SandwichConfig& cfg = pHit.Cfg.Cells.SandwichCfg;
    pHit.Count();
    pHit.ShowHit();
    // Starting from 2, this hit leaves 1 and throws; starting from 1, the cell leaves at once
    // without a throw.
    const int hp = --pHit.Cell.Get<Hp>().Value;
    if (hp == 0) {
        return pHit.Leave(pHit.DestroyTicks(), cfg.DestroyAnimTime);
    }
    if (hp == 1) {
        // The lock gets no end frame, so it does not run out by itself while the throw is under
        // way.
        pHit.Cell.Replace<LockCellEliminate>({.TargetFrame = LogicApi::Forever});
        pHit.ShowHp();
        ThrowCellData data = pHit.Throw(pHit.Cell, cfg, ThrowingTargetSelector::Sandwich);
        // Must be set before StartThrowing receives the data.
        data.IsDelayDestroySrcCell = true;
        pHit.Env.PropApi->StartThrowing(data);
        pHit.AddToFootclothFilter();
        pHit.Env.PropApi->ChangeFlyTarget(pHit.Cell);
    }
    return false;
}

/// They weigh by their size.
int CountLayersOfSandwiches(EcsEnv& pEnv, const GoalLeft& pGoal) {
    const GoalLayerCalculateConfig& scores = LayerScores(pEnv);
    const Layers layers =
        CountPieces(pEnv, pGoal, [&](int pHp) { return pHp == 2 ? scores.Sandwich2Score : scores.Sandwich1Score; });
    // A shortfall is only logged, as found/wanted: 5 wanted with 2 missing reads 3/5. The sum is
    // returned all the same.
    if (layers.Missing > 0) {
        ZelFramework::HLog::Warning("计算可能掉落目标({0})出错：CellType:{1}, Color:{2}, count:{3}/{4}", pGoal.Id,
                                    Engine::NameOf(pGoal.Type), Engine::NameOf(pGoal.Color),
                                    pGoal.Count - layers.Missing, pGoal.Count);
    }
    return layers.Sum;
}

}  // namespace

constinit const KindRules SandwichRules = {
    .Hit = HitSandwich, .CountLayers = CountLayersOfSandwiches, .Throws = ThrowsFrom<&CellConfigs::SandwichCfg>};

}  // namespace Tolvar::Eliminate
