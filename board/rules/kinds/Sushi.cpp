/*
 * Treats neighbouring pieces as one plate with a shared count of hits left. Single hits in
 * HitSushi lower RemainCount, which SetUpSushi raised by one per piece. At zero all pieces are
 * released and hit again with the reason Sushi, which clears each through ClearSushi.
 */
#include "board/rules/kinds/Hit.h"
#include "board/rules/kinds/Layers.h"
#include "board/rules/kinds/SetUp.h"
#include "config/tables/Board.h"

namespace Tolvar::Eliminate {
namespace {

bool ClearSushi(const Hit& pHit, const SushiCtrl& pPlate) {
    // A piece is at the edge if at least one of its four neighbours is not in Children.
    const bool isEdge = !std::ranges::all_of(GridPosition::FourNeighbours, [&](GridPosition pStep) {
        return Contains(pPlate.Children, pHit.Place() + pStep);
    });
    pHit.Tell({.Cmd = ViewCmdType::CellDestroy_Sushi, .BoolArg = isEdge, .IntArg = pPlate.Index});
    pHit.Destroy(pHit.Ticks(pHit.Cfg.Cells.SushiCfg.DestroyCellTime));
    pHit.AddToFootclothFilter();
    return true;
}

bool HitSushi(Hit& pHit) {
    SushiCtrl& plate = pHit.GroupOf<SushiCtrl>();
    const bool isWholePlate = pHit.Data.Reason == EliminateReason::Sushi;
    // A used-up plate ignores ordinary hits and waits for its closing ones.
    if (!isWholePlate && plate.RemainCount <= 0) {
        return false;
    }
    pHit.Count();
    int& hp = pHit.Cell.Get<Hp>().Value;
    hp = isWholePlate ? 0 : hp - 1;
    // Returns before RemainCount is lowered, so clearing a piece does not use up a hit of the
    // plate.
    if (hp == 0) {
        return ClearSushi(pHit, plate);
    }
    pHit.Logic.TryCollectGoal(pHit.Cell);
    pHit.Logic.SetHp(pHit.Cell, hp);

    const auto midOf = [&](GridPosition pPlace) { return pHit.Logic.GetGrid(pPlace)->CellIn<Mid>(); };
    for (const GridPosition place : plate.Children) {
        if (Entity* sushi = midOf(place)) {
            pHit.Env.ViewApi->Tell(*sushi, {.Cmd = ViewCmdType::CellShake_Sushi});
        }
    }
    // One hit from the end, the remaining pieces take their group scores, which changes their rank
    // wherever targets are compared by Score.
    if (--plate.RemainCount == 1) {
        for (const GridPosition place : plate.Children) {
            Entity* sushi = midOf(place);
            if (sushi && sushi->Get<Cell>().CellType == CellType::Sushi && sushi->Get<Hp>().Value >= 1) {
                sushi->Replace<Score>({sushi->Get<CellCfg>().Cfg->GoalScore_Group});
                sushi->Replace<ScoreAreaInGroup>({sushi->Get<CellCfg>().Cfg->GoalScoreArea_Group});
            }
        }
    }
    const auto release = [&](GridPosition pPlace) {
        pHit.Release(midOf(pPlace));
        pHit.FreeOfFlies(pHit.Logic.GetGrid(pPlace)->CellIn<Bottom>());
    };
    // With hits left, only the piece just struck is released; the others keep their state.
    if (plate.RemainCount >= 1) {
        release(pHit.Place());
        return false;
    }
    // Children is emptied before the loop, which runs over the old list, so nothing done inside
    // can disturb it.
    for (const GridPosition place : std::exchange(plate.Children, {})) {
        release(place);
        pHit.HitLater(place, EliminateReason::Sushi, EliType::Sushi, 0);
    }
    return false;
}

void SetUpSushi(EcsEnv& pEnv, Entity& pCell) {
    ++JoinGroup<SushiCtrl>(pEnv, pCell, ParamsOf(pCell).Dir).RemainCount;
}

int CountLayersOfSushi(EcsEnv& pEnv, const GoalLeft&) {
    int layers = 0;
    for (const Entity& plate : pEnv.Context.Each<SushiCtrl>()) {
        // Plates with 3 and 1 hits left at a score of 5 give 15 + 5 = 20.
        layers += plate.Get<SushiCtrl>().RemainCount * LayerScores(pEnv).SushiScore;
    }
    return layers;
}

}  // namespace

constinit const KindRules SushiRules = {.Hit = HitSushi,
                                        .KnowsConversion = false,
                                        .SetUp = SetUpSushi,
                                        .CountLayers = CountLayersOfSushi,
                                        .FillsItsGrid = true};

}  // namespace Tolvar::Eliminate
