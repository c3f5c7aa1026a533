#include "board/rules/kinds/Hit.h"
#include "board/rules/kinds/SetUp.h"

namespace Tolvar::Eliminate {
namespace {

bool HitCrab(Hit& pHit) {
    if (pHit.Cell.Get<Hp>().Value <= 0 || !pHit.Accept()) {
        return false;
    }
    Entity* all = pHit.Env.Context.EntityOf<CrabCtrl>();  // where crabs are a goal
    if (all && pHit.Cell.Is<IsHasCrab>()) {
        --pHit.Cell.Get<Hp>().Value;
        all->Get<CrabCtrl>().NeedMove = true;
        pHit.Cell.Set<IsNeedMove>(true);
        pHit.AddToFootclothFilter();
        return false;
    }
    if (!pHit.Damage()) {
        return false;
    }
    if (all) {
        std::erase(all->Get<CrabCtrl>().Children, pHit.Place());
    }
    return pHit.Leave(pHit.DestroyTicks());
}

// ---- Only places with a crab count

void PrepareCrabs(EcsEnv& pEnv, const LevelData& pLevel) {
    if (const auto count = CountOf(pLevel, GoalOf(pEnv, CellType::Crab, 1))) {
        pEnv.Context.Replace<CrabCtrl>({.CrabCount = *count});
    }
}

void InhabitCrab(EcsEnv& pEnv, Entity& pCell) {
    const bool isInhabited = ParamsOf(pCell).Dir == 1;
    const auto& row = *pCell.Get<CellCfg>().Cfg;
    pCell.Set<IsHasCrab>(isInhabited);
    pCell.Get<Score>().Value = isInhabited ? row.GoalScore : row.Score;
    if (pEnv.Context.Has<CrabCtrl>()) {
        pEnv.Context.Get<CrabCtrl>().Children.push_back(pCell.Get<GridPos>().Value);
    }
}

void AppraiseCrab(EcsEnv& pEnv, Entity& pCell) {
    if (pCell.Is<IsHasCrab>()) {
        pEnv.LogicApi->UpdateCellScore(pCell, -1);
    } else {
        pCell.Replace<Score>({pCell.Get<CellCfg>().Cfg->Score});
    }
}

bool CountsCrab(const Entity& pCell) {
    return pCell.Is<IsHasCrab>();
}

}  // namespace

constinit const KindRules kCrabRules = {.Hit = HitCrab,
                                        .KnowsConversion = false,
                                        .Prepare = PrepareCrabs,
                                        .Inhabit = InhabitCrab,
                                        .Counts = CountsCrab,
                                        .Appraise = AppraiseCrab};

}  // namespace Tolvar::Eliminate
