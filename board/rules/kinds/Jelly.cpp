/*
 * Damages jelly in the Top layer and clears a whole group once its last octopus is out.
 * InhabitJelly marks which cells hold an octopus, and SetUpJelly, which relies on that mark, joins
 * each cell to a JellyCtrl that counts them. HitJelly lowers the count and at zero sends delayed
 * hits to the other cells, which come back through HitJelly with the reason Jelly. The scoring
 * functions rate plain jelly lower unless it is thick.
 */
#include "board/rules/kinds/Hit.h"
#include "board/rules/kinds/SetUp.h"

namespace Tolvar::Eliminate {
namespace {

bool HitJelly(Hit& pHit) {
    if (!pHit.Accept()) {
        return false;
    }
    const bool isByOctopus = pHit.Data.Reason == EliminateReason::Jelly;
    if (!pHit.Damage(isByOctopus)) {
        return false;
    }
    JellyCtrl& jelly = pHit.GroupOf<JellyCtrl>();
    std::erase(jelly.Children, pHit.Place());
    // Jelly without an octopus leaves the count alone, as the decrement is reached just for those
    // that have one.
    if (pHit.Cell.Is<IsHasOctopus>() && --jelly.OctopusCount == 0) {
        int delay = 0;
        for (const Entity* rest : pHit.RestOf<Top>(jelly.Children)) {
            // The delay grows before its first use, so even the first cell waits: an interval of 3
            // ticks gives 3, 6 and 9.
            delay += pHit.Ticks(pHit.Cfg.Cells.JellyCfg.EliminatingTime_Interval);
            pHit.HitLater(rest->Get<GridPos>().Value, EliminateReason::Jelly, EliType::Jelly, delay);
        }
    }
    if (isByOctopus) {
        pHit.Env.ViewApi->Env_Shake(ShakeType::Jelly);
    }
    return pHit.Leave(pHit.DestroyTicks());
}

// ---- Only jelly with an octopus in it counts

void InhabitJelly(EcsEnv&, Entity& pCell) {
    const bool isInhabited = ParamsOf(pCell).Dir == 1;
    const auto& row = *pCell.Get<CellCfg>().Cfg;
    pCell.Set<IsHasOctopus>(isInhabited);
    // Without an octopus, 3 hit points earn GoalScore and 2 earn Score. AppraiseJelly draws the
    // same line, so the two must change together.
    pCell.Get<Score>().Value = isInhabited || pCell.Get<Hp>().Value > 2 ? row.GoalScore : row.Score;
}

void SetUpJelly(EcsEnv& pEnv, Entity& pCell) {
    // On a multi-board level nothing is added here; CountOctopuses sets the number for the part in
    // view instead. The cell joins its group either way.
    JoinGroup<JellyCtrl>(pEnv, pCell).OctopusCount += pCell.Is<IsHasOctopus>() && !pEnv.LogicApi->CheckIsMultiBoard();
}

void AppraiseJelly(EcsEnv& pEnv, Entity& pCell) {
    const auto& row = *pCell.Get<CellCfg>().Cfg;
    if (pCell.Is<IsHasOctopus>()) {
        pEnv.LogicApi->UpdateCellScore(pCell, -1);
    } else {
        pCell.Replace<Score>({pCell.Get<Hp>().Value < 3 ? row.Score : row.GoalScore});
    }
}

bool CountsJelly(const Entity& pCell) {
    return pCell.Is<IsHasOctopus>();
}
int AreaScoreOfJelly(const Entity& pCell) {
    const bool isPoor = !pCell.Is<IsHasOctopus>() && pCell.Get<Hp>().Value < 3;
    return isPoor ? pCell.Get<Score>().Value : pCell.Get<CellCfg>().Cfg->GoalScoreArea;
}

void CountOctopuses(EcsEnv& pEnv, ZelFramework::OrderedMap<int, int>& pGoals) {
    int count = 0;
    if (pGoals.Contains(GoalOf(pEnv, CellType::Jelly, 1))) {
        pEnv.LogicApi->EachGrid([&](const Entity& pGrid) {
            const Entity* cover = pGrid.CellIn<Top>();
            // The sum takes 1 for a showing grid whose cover has an octopus, so those out of view
            // do not hold back the chain.
            count += pGrid.Is<IsShowing>() && cover && cover->Is<IsHasOctopus>();
        });
    }
    for (Entity& jelly : pEnv.Context.Each<JellyCtrl>()) {
        jelly.Get<JellyCtrl>().OctopusCount = count;
        break;
    }
}

}  // namespace

constinit const KindRules JellyRules = {.Hit = HitJelly,
                                        .Inhabit = InhabitJelly,
                                        .SetUp = SetUpJelly,
                                        .Counts = CountsJelly,
                                        .Appraise = AppraiseJelly,
                                        .AreaScore = AreaScoreOfJelly,
                                        .LayerScore = &GoalLayerCalculateConfig::JellyScore,
                                        .OnPartInView = CountOctopuses};

}  // namespace Tolvar::Eliminate
