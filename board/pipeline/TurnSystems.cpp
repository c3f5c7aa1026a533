/*
 * Moves the obstacles that act by themselves: cells that open and close, fish that change colour,
 * bunnies that climb, and footcloth that is laid and collected. The systems start from flags,
 * frame counts and tags found on the board, and clear them or run them down as they go, so that a
 * request is served once. Changes to the cells go through LogicApi and SwapApi, and ViewApi is
 * told what to show.
 */
#include "board/pipeline/LogicSystems.h"
#include "board/rules/LogicApi.h"
#include "board/rules/PropApi.h"
#include "board/rules/SwapApi.h"

#include <algorithm>

/// Obstacles that do something of their own after each move, and footcloth on its way.
namespace Tolvar::Eliminate {

// ---- Tortoises and doves: closed with two hit points, open with one

static void SetClosed(EcsEnv& pEnv, Entity& pCell, bool pIsClosed) {
    const int hp = pIsClosed ? 2 : 1;
    pEnv.LogicApi->UpdateCell(pCell, pCell.Get<Cell>().CellType, pCell.Get<CellColor>().Value, hp,
                              pCell.Get<GridPos>().Value);
    pEnv.ViewApi->OnHpChanged(pCell, hp, -1);
    if (pIsClosed) {
        pEnv.PropApi->ChangeFlyTarget(pCell);
    }
}

/// Those without a cover turn, or only open.
static void TurnAll(EcsEnv& pEnv, CellType pType, bool pOnlyOpen) {
    pEnv.LogicApi->EachGrid([&](const Entity& pGrid) {
        if (pGrid.Is<IsShowing>() && !pGrid.CellIn<Top>() && LogicApi::MidType(pGrid) == pType) {
            Entity& cell = *pGrid.CellIn<Mid>();
            // Hit points tell the state: 2 is closed and turns to 1, while 1 is open and turns to
            // 2 unless only opening is asked for.
            const bool isClosed = cell.Get<Hp>().Value == 2;
            if (isClosed || !pOnlyOpen) {
                SetClosed(pEnv, cell, !isClosed);
            }
        }
    });
}

void TortoiseSystem(EcsEnv& pEnv) {
    if (!pEnv.Context.Has<TortoiseCtrl>()) {
        return;
    }
    auto& all = pEnv.Context.Get<TortoiseCtrl>();
    // Opening all goes first. If both flags are set, this call clears only this one, and the
    // change of state waits for the next call.
    if (std::exchange(all.IsNeedOpenAll, false)) {
        TurnAll(pEnv, CellType::Tortoise, true);
    } else if (std::exchange(all.IsNeedChangeState, false)) {
        TurnAll(pEnv, CellType::Tortoise, false);
    }
}

void MagicDoveSystem(EcsEnv& pEnv) {
    // The goal is looked at before the flag is cleared, so a complete goal leaves the flag as it
    // is.
    if (pEnv.Context.Has<MagicDoveCtrl>() && !pEnv.Context.Get<MagicDoveCtrl>().IsGoalComplete &&
        std::exchange(pEnv.Context.Get<MagicDoveCtrl>().IsNeedChangeState, false)) {
        TurnAll(pEnv, CellType::MagicDove, false);
    }
}

// ---- Jellyfish: another colour after each move

void JellyFishSystem(EcsEnv& pEnv) {
    // A count below 1 is at rest. From 3 it takes three calls: 2 and 1 return here, and 0 goes on
    // to the colours.
    if (!pEnv.Context.Has<JellyFishCtrl>() || pEnv.Context.Get<JellyFishCtrl>().CompleteFrame < 1 ||
        --pEnv.Context.Get<JellyFishCtrl>().CompleteFrame > 0) {
        return;
    }
    for (Entity& fish : pEnv.Context.Each<JellyFishData>()) {
        // The first part stands for the whole fish: if it is gone or covered, the fish keeps its
        // colour this time.
        const Entity* part = pEnv.Context.Find(fish.Get<BigCell>().CellLst.front());
        if (!part || pEnv.LogicApi->GetGrid(part->Get<GridPos>().Value)->CellIn<Top>()) {
            continue;
        }
        auto& data = fish.Get<JellyFishData>();
        const auto& colors = data.ContainColors;
        const auto now = std::ranges::find(colors, data.Color);
        // The last colour leads back to the first, and so does a colour that is not in the list.
        // An empty list gives None and must be tested first, as it has no front.
        data.Color = colors.empty()                                   ? ColorType::None
                     : now == colors.end() || now + 1 == colors.end() ? colors.front()
                                                                      : *(now + 1);
        pEnv.ViewApi->Tell(fish, {.Cmd = ViewCmdType::ChangeColor, .TargetColor = data.Color});
    }
}

// ---- Bunnies: up one row after each move, unless something below them has moved

static void FindBunnies(EcsEnv& pEnv, BunnyCtrl& pAll) {
    LogicApi& logic = *pEnv.LogicApi;
    for (int column = 0; column < pEnv.MaxCol; ++column) {
        // Carried up the column, past missing and hidden grids. With the flag set in row 2 and
        // rows 3 and 4 movable, bunnies in 3 and 4 stay; a grid in row 5 that cannot move ends the
        // gap, and a bunny in row 6 may hop.
        bool isGapBelow = false;
        for (int row = 0; row < pEnv.MaxRow - 1; ++row) {
            Entity* grid = logic.GetGrid({row, column});
            if (!grid || grid->Is<IsHideGrid>()) {
                continue;
            }
            auto* data = grid->TryGet<BunnyDataComp>();
            if (data && std::exchange(data->TurnDestroyFlag, false)) {
                isGapBelow = true;
            } else if (!LogicApi::CheckGridIsMovable(*grid)) {
                isGapBelow = false;
            } else if (!isGapBelow && LogicApi::MidType(*grid) == CellType::Bunny &&
                       std::ranges::find(pAll.Hopping, GridPosition{row, column}) == pAll.Hopping.end()) {
                pAll.Hopping.push_back({row, column});
            }
        }
    }
}

/// True when there is nothing to wait for any more.
static bool TryHop(EcsEnv& pEnv, GridPosition pPlace) {
    Entity& grid = *pEnv.LogicApi->GetGrid(pPlace);
    Entity* above = pEnv.LogicApi->GetGrid(pPlace + GridPosition::Up);
    if (LogicApi::MidType(grid) != CellType::Bunny || !grid.Has<LogicView>() || grid.Has<SlideExitComp>() ||
        grid.Has<FallingCell>() || !above) {
        return true;
    }
    const Entity* cover = above->CellIn<Top>();
    if ((cover && cover->Is<IsLockGridMovable>()) || !LogicApi::CheckGridMidIsSwappable(*above)) {
        return true;
    }
    if (LogicApi::CheckGridIsEmpty(*above) || above->Get<GState>().Value != GridState::Idle ||
        above->Has<LockingGrid>() || above->Has<FallingCell>() || above->Has<BeRainbowSelected>() ||
        above->Has<BeFlySelectedData>() || above->Has<EliminateAndGenerateCellData>() || above->Has<GeneratingCell>()) {
        // The grid above is empty or busy for now, so the place stays in the list and is tried
        // again at the next call.
        return false;
    }
    // Another bunny above, or a swap that fails, ends the waiting as well: the place is dropped
    // without a hop.
    if (LogicApi::MidType(*above) != CellType::Bunny && pEnv.SwapApi->TrySwapToEnd(grid, *above)) {
        pEnv.ViewApi->Tell(*above->CellIn<Mid>(), {ViewCmdType::OnCellUp});
    }
    return true;
}

void BunnySystem(EcsEnv& pEnv) {
    if (!pEnv.Context.Has<BunnyCtrl>()) {
        return;
    }
    auto& all = pEnv.Context.Get<BunnyCtrl>();
    if (all.CompleteFrame > 0 && --all.CompleteFrame == 0) {
        FindBunnies(pEnv, all);
    }
    // Runs even when no count ends in this call, since bunnies found earlier may still be waiting
    // for the grid above.
    std::erase_if(all.Hopping, [&](GridPosition pPlace) { return TryHop(pEnv, pPlace); });
}

// ---- Footcloth: laid, and collected when it has been seen

void FootclothSystem(EcsEnv& pEnv) {
    // Collecting comes before laying, so a new cloth is not counted down in its first call:
    // DelayFrame 1 goes to 0 in the next call and to -1, which collects, in the one after.
    for (Entity& cloth : pEnv.Context.Each<DelayCollectFootcloth>()) {
        if (--cloth.Get<DelayCollectFootcloth>().DelayFrame < 0) {
            cloth.Remove<DelayCollectFootcloth>();
            pEnv.LogicApi->TryCollectGoal(cloth);
        }
    }
    for (Entity& grid : pEnv.Context.Each<NeedGenerateFootcloth>()) {
        // Copied, because the request is removed before its fields are used.
        const auto request = grid.Get<NeedGenerateFootcloth>();
        grid.Remove<NeedGenerateFootcloth>();
        if (grid.CellIn<Bottom>()) {
            continue;  // it would bury another floor
        }
        Entity& cloth = pEnv.LogicApi->CreateCell(CellType::Footcloth, ColorType::None, 0, grid.Get<GridPos>().Value,
                                                  request.GenerateType);
        grid.Replace<Bottom>({cloth});
        if (request.IsCollectGoal) {
            cloth.Add<DelayCollectFootcloth>({.DelayFrame = 1});
        }
    }
    for (Entity& carrier : pEnv.Context.Each<FootclothTempTag>()) {
        if (--carrier.Get<FootclothTempTag>().ValidFrameCount < 0) {
            carrier.Remove<FootclothTempTag>();
        }
    }
}

}  // namespace Tolvar::Eliminate
