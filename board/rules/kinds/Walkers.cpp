/*
 * Moves birds and bunnies towards their exits and scores the way still to go; hits do not remove
 * them. After a turn StartHopping arms a countdown in BunnyCtrl. When it runs out, BunnySystem has
 * FindBunnies collect the places of bunnies that may hop, and TryHop then tries each place on
 * every run until it is settled. CountSteps measures the way down for both kinds.
 */
#include "board/rules/LogicSystems.h"
#include "board/rules/SwapApi.h"
#include "board/rules/kinds/Hit.h"
#include "board/rules/kinds/Layers.h"
#include "board/rules/kinds/SetUp.h"

namespace Tolvar::Eliminate {
namespace {

/// They leave through exits only.
bool HitWalker(Hit& pHit) {
    pHit.ShowHp();
    return false;
}

void SetUpBunny(EcsEnv& pEnv, Entity& pCell) {
    const int skin = ParamsOf(pCell).Cnt;
    // A Cnt of 0 leaves the skin to chance; other values are taken as the skin itself.
    pCell.Add<BunnyCellDataComp>({pCell, skin == 0 ? pEnv.EliminateRand.Rand.GetInt(1, 3) : skin});
}

void StartHopping(EcsEnv& pEnv) {
    if (auto* all = pEnv.Context.TryGet<BunnyCtrl>()) {
        // The next run of BunnySystem takes this to 0 and starts the search. At 0 the countdown is
        // idle.
        all->CompleteFrame = 1;
    }
}

/// All steps down to the exit.
template <int GoalLayerCalculateConfig::*Score>
int CountSteps(EcsEnv& pEnv, const GoalLeft& pGoal) {
    constexpr int StepsToCome = 8;  // of one that is not on the board yet
    int steps = 0;
    int count = 0;
    pEnv.LogicApi->EachGrid([&](const Entity& pGrid) {
        if (LogicApi::MidType(pGrid) != pGoal.Type) {
            return;
        }
        ++count;
        for (const Entity* next = &pGrid; next;) {
            const GridPosition place = next->Get<GridPos>().Value;
            next = nullptr;
            for (GridPosition step : {GridPosition::Down, GridPosition::DownLeft, GridPosition::DownRight}) {
                // The first grid found is kept, so straight down is preferred to down left, and
                // that to down right. When none exists the walk ends.
                next = next ? next : pEnv.LogicApi->GetGrid(place + step);
            }
            steps += next != nullptr;
        }
    });
    // With a goal of 3 and two walkers on the board that are 3 and 5 steps from the end, this is 8
    // + 1 * 8 = 16 steps.
    return LayerScores(pEnv).*Score * (steps + (pGoal.Count - count) * StepsToCome);
}

void BirdGoes(EcsEnv& pEnv, Entity& pCell) {
    pCell.Replace<DestroyCell>({.TargetFrame = pEnv.Clock.Ticks(pEnv.Settings->Logic.DestroyCellTime)});
    pEnv.ViewApi->Tell(pCell, {.Cmd = ViewCmdType::CellDestroy, .Duration = 0.01f});
}
/// It hops away.
void BunnyGoes(EcsEnv& pEnv, Entity& pCell) {
    constexpr int StaysTime = 3000;
    // Unlike BirdGoes this sends no view command; it only puts off the removal.
    pCell.Replace<DestroyCell>({.TargetFrame = pEnv.Clock.Ticks(StaysTime)});
}

// ---- Bunnies hop up one row after each move, unless something below them has moved

void FindBunnies(EcsEnv& pEnv, BunnyCtrl& pAll) {
    LogicApi& logic = *pEnv.LogicApi;
    for (int column = 0; column < pEnv.MaxCol; ++column) {
        bool isGapBelow = false;
        // Goes from the bottom up, so that a gap is known before the grids above it. The top row
        // is left out, as nothing lies above it to hop to.
        for (int row = 0; row < pEnv.MaxRow - 1; ++row) {
            Entity* grid = logic.GetGrid({row, column});
            if (!grid || grid->Is<IsHideGrid>()) {
                continue;
            }
            auto* data = grid->TryGet<BunnyDataComp>();
            if (data && std::exchange(data->TurnDestroyFlag, false)) {
                // The flag is cleared as it is read. The gap holds back the bunnies above it up to
                // the next grid that cannot move: with a gap in row 1 and such a grid in row 4, a
                // bunny in row 3 stays and one in row 5 may hop.
                isGapBelow = true;
            } else if (!LogicApi::CheckGridIsMovable(*grid)) {
                isGapBelow = false;
            } else if (!isGapBelow && LogicApi::MidType(*grid) == CellType::Bunny &&
                       !Contains(pAll.Hopping, GridPosition{row, column})) {
                pAll.Hopping.push_back({row, column});
            }
        }
    }
}

/// True when there is nothing to wait for any more.
bool TryHop(EcsEnv& pEnv, GridPosition pPlace) {
    Entity& grid = *pEnv.LogicApi->GetGrid(pPlace);
    Entity* above = pEnv.LogicApi->GetGrid(pPlace + GridPosition::Up);
    // Here the hop is given up for good: the bunny is gone, on its way elsewhere, or has no grid
    // above it.
    if (LogicApi::MidType(grid) != CellType::Bunny || !grid.Has<LogicView>() || grid.Has<SlideExitComp>() ||
        grid.Has<FallingCell>() || !above) {
        return true;
    }
    const Entity* cover = above->CellIn<Top>();
    if ((cover && cover->Is<IsLockGridMovable>()) || !LogicApi::CheckGridMidIsSwappable(*above)) {
        return true;
    }
    // These states pass, so the place stays in Hopping and is tried again on the next run.
    if (LogicApi::CheckGridIsEmpty(*above) || !LogicApi::IsResting(*above) || above->Has<FallingCell>() ||
        above->Has<BeRainbowSelected>() || above->Has<BeFlySelectedData>() ||
        above->Has<EliminateAndGenerateCellData>() || above->Has<GeneratingCell>()) {
        return false;
    }
    // Two bunnies do not trade places. The place is settled even when the swap is refused.
    if (LogicApi::MidType(*above) != CellType::Bunny && pEnv.SwapApi->TrySwapToEnd(grid, *above)) {
        pEnv.ViewApi->Tell(*above->CellIn<Mid>(), {ViewCmdType::OnCellUp});
    }
    return true;
}

}  // namespace

void BunnySystem(EcsEnv& pEnv) {
    auto* all = pEnv.Context.TryGet<BunnyCtrl>();
    if (!all) {
        return;
    }
    if (all->CompleteFrame > 0 && --all->CompleteFrame == 0) {
        FindBunnies(pEnv, *all);
    }
    // Runs after the search, so places just found are tried at once.
    std::erase_if(all->Hopping, [&](GridPosition pPlace) { return TryHop(pEnv, pPlace); });
}

constinit const KindRules BirdRules = {.Hit = HitWalker,
                                       .KnowsConversion = false,
                                       .CanLeave = false,
                                       .CountLayers = CountSteps<&GoalLayerCalculateConfig::BirdScore>,
                                       .OnExit = BirdGoes};
constinit const KindRules BunnyRules = {.Hit = HitWalker,
                                        .KnowsConversion = false,
                                        .CanLeave = false,
                                        .Prepare = PrepareForGoal<BunnyCtrl, CellType::Bunny, 0>,
                                        .SetUp = SetUpBunny,
                                        .CountLayers = CountSteps<&GoalLayerCalculateConfig::BunnyScore>,
                                        .OnTurnEnd = StartHopping,
                                        .OnExit = BunnyGoes};

}  // namespace Tolvar::Eliminate
