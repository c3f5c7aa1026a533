/*
 * Breaks parterres and keeps the purple grass they leave behind. A parterre that breaks plants
 * grass on and around itself: Plant claims places in the shared PurpleGrassCtrl and starts delayed
 * conversions, and LayGrass has a branch for those that find the floor already taken. A hit that
 * removes grass gives its place back. The layer counts weigh what is left of both goals, including
 * grass that is still to come.
 */
#include "board/rules/GenerateApi.h"
#include "board/rules/kinds/Hit.h"
#include "board/rules/kinds/Layers.h"
#include "board/rules/kinds/SetUp.h"
#include "framework/logging/HLog.h"

namespace Tolvar::Eliminate {
namespace {

constexpr int GrassHp = 2;

bool HitPurpleGrass(Hit& pHit) {
    if (!pHit.HitFloor()) {
        return false;
    }
    // Gives the place back, so that Plant can claim it again for a later parterre.
    pHit.Logic.GetPurpleGrassCtrl().Children.Remove(pHit.Place());
    return true;
}

/// Grass that is there already grows.
void LayGrass(EcsEnv& pEnv, CellGeneratingType pType, const NewCell& pNew, Entity& pGrid) {
    LogicApi& logic = *pEnv.LogicApi;
    const GridPosition place = pGrid.Get<GridPos>().Value;
    Entity* bottom = pGrid.CellIn<Bottom>();
    if (!bottom) {
        pEnv.GenerateApi->GenerateBottomCell(pType, pNew, pGrid);
    } else if (bottom->Get<Cell>().CellType == CellType::PurpleGrass) {
        // Worn grass returns to 2 hp; full grass skips the update. The goal is tried in both
        // cases.
        if (bottom->Get<Hp>().Value != GrassHp) {
            logic.SetHp(*bottom, GrassHp);
        }
        logic.TryCollectGoal(*bottom);
    } else if (pType == CellGeneratingType::GenerateByParterreConvert) {
        // A carpet was laid there before the grass could grow. The goal counts the grass, so it is collected at once.
        logic.GetPurpleGrassCtrl().Children.Remove(place);
        // This grass exists just long enough to be credited to the goal. Plant had claimed the
        // place, which is given up above because no grass stays here.
        Entity& grass = logic.CreateCell(pNew.Type, pNew.Color, 1, place, 0);
        logic.TryCollectGoal(grass);
        grass.Destroy();
    } else {
        ZelFramework::HLog::Error(
            "ConvertToOtherCell error! 尚未处理bottom层不为空时的棋子转换, cellType:{0}, gridPos:{1}", pNew.Type,
            place.ToString());
    }
}

/// Grass all around it.
void Plant(const Hit& pHit, Entity& pWhole) {
    const PurpleGrassConfig& cfg = pHit.Cfg.Cells.PurpleGrassCfg;
    const GridPosition anchor = pWhole.Get<GridPos>().Value;
    // Runs from one before the anchor to two after it, a 4 by 4 area: anchor (3, 3) gives rows and
    // columns 2 to 5. Places outside the current board are skipped.
    for (int row = anchor.Row - 1; row <= anchor.Row + 2; ++row) {
        for (int column = anchor.Column - 1; column <= anchor.Column + 2; ++column) {
            const GridPosition place = {row, column};
            Entity* grid = pHit.Logic.GetGrid(place);
            if (!grid || !LogicApi::IsInCurBoard(*grid)) {
                continue;
            }
            Entity* floor = grid->CellIn<Bottom>();
            if (floor && floor->Get<Cell>().CellType != CellType::PurpleGrass) {
                continue;  // nothing grows on tiles or ice
            }
            // Add both claims the place and tells whether it was free. A free one gets its
            // conversion and a goal entry; a place whose grass is still on its way is refused
            // here, so it is not ordered twice.
            if (pHit.Logic.GetPurpleGrassCtrl().Children.Add(place)) {
                EliData data = pHit.NewHit(EliminateReason::ConvertToOtherCell, EliType::ParterreConvert);
                data.SrcEntity = pWhole;
                pHit.Env.GenerateApi->DelayConvertToOtherCell(
                    pHit.Ticks(cfg.GenTime), data, CellGeneratingType::GenerateByParterreConvert,
                    {.Type = CellType::PurpleGrass, .Hp = GrassHp}, *grid, 0, pHit.Ticks(cfg.LockTime));
                pHit.Logic.TryAddGoal(LogicApi::PurpleGrassGoal);
                continue;
            }
            // Other floors were skipped above, so this is grass worn down to 1 hp, which is
            // restored to 2. Where the grass has not been laid yet there is no floor to heal.
            if (floor && floor->Get<Hp>().Value == 1) {
                pHit.Logic.SetHp(*floor, GrassHp);
            }
        }
    }
}

bool HitParterre(Hit& pHit) {
    Entity& whole = pHit.Whole();
    const BigCellRules& rules = pHit.Cfg.Cells.ParterreCfg;
    if (!pHit.HitWhole(whole, rules)) {
        return false;
    }
    // Planting comes before the removal because it reads the anchor from the whole and names it as
    // the source of the conversions.
    Plant(pHit, whole);
    return pHit.Remove(whole, pHit.Ticks(rules.DestroyCellTime));
}

void TieParterre(EcsEnv& pEnv, Entity&) {
    pEnv.LogicApi->TryAdd2PurpleGrassCtrl();
}

int CountLayersOfParterres(EcsEnv& pEnv, const GoalLeft&) {
    const GoalLayerCalculateConfig& scores = LayerScores(pEnv);
    const BigCells all = SumBigCells(pEnv, CellType::Parterre);
    // What standing parterres will provide is weighed apart from their own hp: 2 parterres with 5
    // hp in all give 2 * ParterreProvideLayer * SandScoreE + 5 * ParterreScore.
    return all.Count * scores.ParterreProvideLayer * scores.SandScoreE + all.Hp * scores.ParterreScore;
}

/// Moles throw what is not there yet.
int CountLayersOfGrass(EcsEnv& pEnv, const GoalLeft& pGoal) {
    const int layers = SumHp<Bottom>(pEnv, pGoal.Type, pGoal.Color);
    // With a parterre goal, grass to come is already part of CountLayersOfParterres, so just the
    // hp on the floor counts here.
    if (pEnv.LogicApi->CheckHasGoal(CellType::Parterre)) {
        return layers * LayerScores(pEnv).SandScore;
    }
    int count = 0;
    pEnv.LogicApi->EachGrid([&](const Entity& pGrid) {
        const Entity* cell = pGrid.CellIn<Bottom>();
        count += cell && cell->Get<Cell>().CellType == pGoal.Type && cell->Get<CellColor>().Value == pGoal.Color;
    });
    // Grass that is missing from the goal counts with two layers a piece. A goal of 10 with 4
    // cells on the board holding 6 hp gives 6 + (10 - 4) * 2 = 18 layers, times the score.
    return (layers + (pGoal.Count - count) * 2) * LayerScores(pEnv).MoleSandLayerScore;
}

}  // namespace

constinit const KindRules ParterreRules = {.Hit = HitParterre,
                                           .KnowsConversion = false,
                                           .Form = FormFrom<&CellConfigs::ParterreCfg>,
                                           .Tie = TieParterre,
                                           .CountLayers = CountLayersOfParterres,
                                           .CountsInView = true};
constinit const KindRules PurpleGrassRules = {.Hit = HitPurpleGrass,
                                              .BelowPieces = FloorHits::All,
                                              .IsEndless = true,
                                              .CountLayers = CountLayersOfGrass,
                                              .LayOnFloor = LayGrass};

}  // namespace Tolvar::Eliminate
