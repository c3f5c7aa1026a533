/*
 * Carries hits from the moment they are asked for until the grid is free again. The waiting
 * systems hand hits that are due to EliminateApi, mostly by EliminateGrid; EliminateSystem then
 * works through the list in a grid's EliminateCellData, layer by layer, and marks the grid busy
 * with EliminatingCell. EliminatingSystem ends that time, sets the grid idle and brings the piece
 * that was ordered in its place. The last two systems only let counts and records of recent hits
 * run out.
 */
#include "board/model/components/Props.h"
#include "board/rules/EliminateApi.h"
#include "board/rules/FallDownApi.h"
#include "board/rules/GenerateApi.h"
#include "board/rules/LogicApi.h"
#include "board/rules/LogicSystems.h"
#include "board/rules/MatchApi.h"
#include "board/rules/kinds/KindRules.h"
#include "framework/logging/HLog.h"

#include <algorithm>
#include <utility>

/// Hits that wait, hits that arrive, and grids that are busy with them.
namespace Tolvar::Eliminate {

// ---- Waiting

/// A piece that is free again may complete a match.
static void SearchMatches(EcsEnv& pEnv, const Entity& pGrid) {
    if (pGrid.CellIn<Mid>()) {
        pEnv.MatchApi->TryMatchInCurFrame();
    }
}

void LockingGridSystem(EcsEnv& pEnv) {
    for (Entity& grid : pEnv.Context.Each<LockingGrid>()) {
        if (IsDue(grid.Get<LockingGrid>())) {
            grid.Remove<LockingGrid>();
            SearchMatches(pEnv, grid);
        }
    }
}
void LockingCellEliminateSystem(EcsEnv& pEnv) {
    RemoveDue<LockCellEliminate>(pEnv);
}

// Each request is an entity of its own that names its grid by position. The lock is lifted before
// the hit is handed on, and the request is destroyed even when no grid is found there.
void LockAndDelayEliminateSystem(EcsEnv& pEnv) {
    for (Entity& request : pEnv.Context.Each<LockAndDelayEliminate>()) {
        auto& data = request.Get<LockAndDelayEliminate>();
        if (!IsDue(data)) {
            continue;
        }
        if (Entity* grid = pEnv.Context.Find(data.Grid)) {
            grid->TryRemove<LockingGrid>();
            pEnv.EliminateApi->EliminateGrid(*grid, data.EliData);
        }
        request.Destroy();
    }
}

void DelayEliminateCellSystem(EcsEnv& pEnv) {
    for (Entity& cell : pEnv.Context.Each<DelayEliminateCell>()) {
        if (!IsDue(cell.Get<DelayEliminateCell>())) {
            continue;
        }
        // Copied, because the component that holds the data is removed before the hit is handed
        // on.
        const EliData data = cell.Get<DelayEliminateCell>().Data;
        cell.Remove<DelayEliminateCell>();
        Entity* grid = pEnv.LogicApi->GridOf(cell);
        if (grid && !cell.Has<DestroyCell>()) {
            pEnv.EliminateApi->EliminateGrid(*grid, data);
        }
    }
}

// HasDelayedHits spares the walk over the grids while nothing waits. It is cleared before the loop
// and put together again from the lists that are not empty, so a hit that is still waiting keeps
// the system running next time.
void DelayEliminateGridSystem(EcsEnv& pEnv) {
    bool& hasDelayedHits = pEnv.EliminateApi->State.HasDelayedHits;
    if (!std::exchange(hasDelayedHits, false)) {
        return;
    }
    for (Entity& grid : pEnv.Context.Each<DelayEliminateGrid>()) {
        auto& waiting = grid.Get<DelayEliminateGrid>().EliDataLst;
        // From the back, so that erasing an entry moves only those already looked at. Of two hits
        // due together, the later one is therefore handed on first.
        for (size_t i = waiting.size(); i-- > 0;) {
            if (IsDue(waiting[i])) {
                pEnv.EliminateApi->EliminateGrid(grid, waiting[i].Data);
                waiting.erase(waiting.begin() + static_cast<std::ptrdiff_t>(i));
            }
        }
        hasDelayedHits |= !waiting.empty();
    }
}

// Hits the cell at once instead of going through the grid's list, so the grid does not become busy
// here. The cell must still be the bottom one of its grid; if the hit removes it, the layer is
// emptied here as well.
void DirectEliminateSystem(EcsEnv& pEnv) {
    for (Entity& cell : pEnv.Context.Each<DirectEliminateCell>()) {
        if (!IsDue(cell.Get<DirectEliminateCell>())) {
            continue;
        }
        const EliData data = cell.Get<DirectEliminateCell>().EliData;
        cell.Remove<DirectEliminateCell>();
        Entity* grid = pEnv.LogicApi->GridOf(cell);
        if (grid && grid->CellIn<Bottom>() == &cell && pEnv.EliminateApi->EliminateCell(cell, data, false).HasLeft) {
            grid->Replace<Bottom>();
        }
    }
}

// ---- Arriving

namespace {

/// What hits do to one grid, from the top down.
struct GridHits {
    EcsEnv& Env;
    Entity& Grid;
    int Ticks = -1;  ///< that the grid will be busy

    LogicApi& Logic = *Env.LogicApi;
    // Read once when the grid's turn begins, so all hits of this pass see the same answer.
    const bool IsConverting = Grid.Is<IsConvertToOtherCell>();

    bool CanHit(const Entity& pCell, const EliData& pData) const {
        return EliminateApi::CheckCanEliminateCell(pCell, pData.Reason, pData.Color);
    }

    /// True when the cell has left its layer.
    template <class Layer>
    bool HitCell(Entity& pCell, const EliData& pData, bool pIsConverting) {
        // Kept from before the hit, to tell a top cell that lost a layer but stayed from one that
        // the hit left unchanged.
        const int hp = pCell.Get<Hp>().Value;
        const auto [hasLeft, ticks] = Env.EliminateApi->EliminateCell(pCell, pData, pIsConverting);
        if (hasLeft) {
            Grid.Replace<Layer>();
            // The longest removal decides: after hits of 5 and 3 ticks the grid is busy for 5.
            Ticks = std::max(Ticks, ticks);
        } else if (std::is_same_v<Layer, Top> && pCell.Get<Hp>().Value != hp) {
            Env.MatchApi->TryMatchInDelayFrame(ticks + 1);  // chained pieces match once for each layer
        }
        return hasLeft;
    }

    /// What lies under a piece takes only certain hits.
    void HitFloor(CellType pMid, const EliData& pData) {
        Entity* floor = Grid.CellIn<Bottom>();
        if (!floor || IsConverting) {
            return;
        }
        // The kind of the floor decides: All takes whatever hits the piece above, Own only what
        // the floor could also be hit by directly. Other values take nothing.
        const FloorHits hits = KindRules::Of(floor->Get<Cell>().CellType).BelowPieces;
        if ((LogicApi::CheckIsPiece(pMid) || LogicApi::CheckIsNoEliminate(pMid)) &&
            (hits == FloorHits::All || (hits == FloorHits::Own && CanHit(*floor, pData)))) {
            HitCell<Bottom>(*floor, pData, false);
        }
    }

    /// True when a layer has been emptied.
    bool Apply(const EliData& pData) {
        // A top cell shields what lies below: the hit ends with it, whether it takes effect or
        // not. The exception is a cover that lets swaps through, where a Swap or PropWithProp hit
        // goes on to the piece, while a Rainbow hit still stops at the cover.
        if (Entity* top = Grid.CellIn<Top>()) {
            const bool isCloudSwapped =
                KindRules::Of(top->Get<Cell>().CellType).LetsSwapsThrough &&
                (pData.Reason == EliminateReason::Swap || pData.Reason == EliminateReason::PropWithProp);
            if (!isCloudSwapped) {
                return CanHit(*top, pData) && HitCell<Top>(*top, pData, IsConverting);
            }
        }
        Entity* mid = Grid.CellIn<Mid>();
        if (!mid) {
            Entity* floor = Grid.CellIn<Bottom>();
            return floor && CanHit(*floor, pData) && HitCell<Bottom>(*floor, pData, IsConverting);
        }
        // Read before the hit, because HitFloor needs the kind after the piece has left its layer.
        const CellType type = mid->Get<Cell>().CellType;
        if (CanHit(*mid, pData)) {
            if (!HitCell<Mid>(*mid, pData, IsConverting)) {
                return false;
            }
            // A hit that removes a piece goes on to the floor only when the piece carries this
            // mark.
            if (mid->Is<NeedEliminateIce>()) {
                HitFloor(type, pData);
            }
            return true;
        }
        if (LogicApi::CheckIsNoEliminate(type)) {
            // Hits that merely come from a neighbouring match or prop do not go through such a
            // piece to the floor.
            if (pData.Reason != EliminateReason::ColorRound && pData.Reason != EliminateReason::PropRound) {
                // Taken before the floor is hit, since that may empty it; the cloth spreads only
                // where no floor lay beforehand.
                const bool isBare = !Grid.CellIn<Bottom>();
                HitFloor(type, pData);
                if (isBare) {
                    Logic.SpreadFootcloth(pData, Grid);
                }
            }
        }
        return false;
    }

    bool ApplyAll() {
        bool hasLeft = false;
        // Rules may add to the list.
        auto& hits = Grid.Get<EliminateCellData>().EliDataLst;
        // By index and with the size asked for each time, so that hits added on the way are
        // applied in the same pass.
        for (size_t i = 0; i < hits.size(); ++i) {
            // A copy, because adding to the vector may move its elements while Apply still uses
            // this one.
            const EliData hit = hits[i];
            if (hit.Reason == EliminateReason::RainbowLink && LogicApi::CheckHasChain(Grid) &&
                Grid.Has<BeRainbowSelected>()) {
                Grid.Remove<BeRainbowSelected>();
            }
            Entity* mid = Grid.CellIn<Mid>();
            if (mid && (hit.Reason == EliminateReason::Rainbow || hit.Reason == EliminateReason::RainbowLink)) {
                Env.ViewApi->Tell(*mid, {ViewCmdType::CancelBeSelectedByRainbow});
            }
            // The hit is applied even when a layer has already gone. With two hits on a chained
            // piece, the first may take the chain and the second then reaches the piece.
            hasLeft |= Apply(hit);
        }
        return hasLeft;
    }
};

/// A new piece does not come when nothing makes room for it.
void DropHits(EcsEnv& pEnv, Entity& pGrid) {
    // While the grid is still busy from an earlier hit, the ordered piece is kept, because
    // EliminatingSystem will bring it when that time is over.
    if (const auto* next = pGrid.Has<EliminatingCell>() ? nullptr : pGrid.TryGet<EliminateAndGenerateCellData>()) {
        ZelFramework::HLog::Warning("{0} finds no room at {1}", next->GenerateCell,
                                    pGrid.Get<GridPos>().Value.ToString());
        pGrid.Remove<EliminateAndGenerateCellData>();
    }
    pEnv.EliminateApi->StopEliminateGrid(pGrid);
}

// Ends the movement of a piece that was hit on its way. One that was already on the board has its
// view brought to the end of its fall; one just being generated has its generating state cleared
// instead, and may lack a FallingCell without an error.
void StopFalling(EcsEnv& pEnv, Entity& pGrid, bool pIsNew) {
    if (const auto* falling = pGrid.TryGet<FallingCell>()) {
        if (!pIsNew) {
            pEnv.ViewApi->SyncFallingPos(pGrid, falling->EndPos);
        }
        pGrid.Remove<FallingCell>();
    } else if (!pIsNew) {
        ZelFramework::HLog::Error("{0} 消除下落中的棋子 error!", pGrid.Get<GridPos>().Value.ToString());
    }
    pGrid.TryRemove<ChangeFallingState>();
    if (pIsNew) {
        pGrid.Get<CellGeneratingData>().GeneratingType = CellGeneratingType::None;
        pGrid.TryRemove<GeneratingCell>();
    }
    pEnv.FallDownApi->EndFall(pGrid);
}

}  // namespace

// Takes each grid with hits through the same steps: check its state, apply the hits, stop a fall,
// then set the time it is busy. A grid that refuses hits, is hidden or loses no layer leaves early
// through DropHits and keeps its state.
void EliminateSystem(EcsEnv& pEnv) {
    LogicApi& logic = *pEnv.LogicApi;
    for (Entity& grid : pEnv.Context.Each<IsEliminateCell>()) {
        const LogicApi::EliminateState state = logic.CheckGridStateCanEliminate(grid);
        if (!state.CanEliminate || grid.Is<IsHideGrid>()) {
            DropHits(pEnv, grid);
            continue;
        }
        const Entity* mid = grid.CellIn<Mid>();
        const Entity* whole = mid ? LogicApi::WholeOf(*mid) : nullptr;
        // Collected before the hits, since a big piece may be gone after them. One that covers
        // four grids gives four places, any other just this grid.
        const std::vector<GridPosition> places =
            whole ? whole->Get<BigCell>().GPosLst : std::vector{grid.Get<GridPos>().Value};

        GridHits hits{pEnv, grid};
        if (!LogicApi::CheckGridHasCanEliCell(grid)) {
            // Nothing here can be hit, but the hits still spread the cloth, except for PropRound.
            // The loop runs over a copy, so hits added meanwhile cannot disturb it.
            const std::vector<EliData> requests = grid.Get<EliminateCellData>().EliDataLst;
            for (const EliData& hit : requests) {
                if (hit.Reason != EliminateReason::PropRound) {
                    logic.SpreadFootcloth(hit, grid);
                }
            }
            // A lone ColorRound hit has spread its cloth by now and does not make the grid busy.
            if (requests.size() == 1 && requests.front().Reason == EliminateReason::ColorRound) {
                DropHits(pEnv, grid);
                continue;
            }
            // No cell was hit that could tell how long this takes, so the general time from the
            // settings is used.
            hits.Ticks = pEnv.Clock.Ticks(pEnv.Settings->Logic.EliminatingTime);
        } else {
            if (!hits.ApplyAll()) {
                DropHits(pEnv, grid);
                continue;
            }
            // Only after a layer has gone: a piece that withstood its hits goes on falling.
            if (state.IsFalling || state.IsGeneratingNew) {
                StopFalling(pEnv, grid, state.IsGeneratingNew);
            }
            if (pEnv.Context.Has<BunnyCtrl>() && LogicApi::CheckGridIsEmpty(grid) && logic.GetBoard().IsInTurn()) {
                // All places of a big piece get the component, not only the grid that was hit.
                for (GridPosition place : places) {
                    Entity& emptied = *logic.GetGrid(place);
                    emptied.Replace<BunnyDataComp>({emptied, true});
                }
            }
        }

        if (grid.CellIn<Mid>()) {  // the old piece is still there, under a chain for instance
            grid.TryRemove<EliminateAndGenerateCellData>();
        }
        LogicApi::SetGridState(grid, GridState::Eliminating);
        if (const auto* next = grid.TryGet<EliminateAndGenerateCellData>()) {
            // A piece that waits to come in sets the time itself, in place of what the hits asked
            // for.
            hits.Ticks = next->EliminatingFrame;
        }
        const auto* busy = grid.TryGet<EliminatingCell>();
        // A running time is never shortened. With a target of 10 and 4 gone, 6 are left: a hit of
        // 5 changes nothing, one of 8 starts a new count to 8.
        if (!busy || busy->TargetFrame - busy->CurFrame < hits.Ticks) {
            grid.Replace<EliminatingCell>({.TargetFrame = hits.Ticks});
        }
        pEnv.EliminateApi->StopEliminateGrid(grid);
    }
}

// Frees the grid first and searches for matches with the piece that may still be there; only then
// does an ordered piece come in.
void EliminatingSystem(EcsEnv& pEnv) {
    for (Entity& grid : pEnv.Context.Each<EliminatingCell>()) {
        if (!IsDue(grid.Get<EliminatingCell>())) {
            continue;
        }
        LogicApi::SetGridState(grid, GridState::Idle);
        grid.Remove<EliminatingCell>();
        SearchMatches(pEnv, grid);  // a cover has left it
        if (!grid.Has<EliminateAndGenerateCellData>()) {
            continue;
        }
        // A copy, so that it can still be read after GenerateMidCell has worked on the grid.
        const auto next = grid.Get<EliminateAndGenerateCellData>();
        pEnv.GenerateApi->GenerateMidCell(
            next.GeneratingType, {next.GenerateCell, next.Color, next.Hp, next.CellParams}, grid, next.GeneratingFrame);
        // Props made by a rainbow are tagged with the current step; another Rainbow is left out.
        if (next.GeneratingType == CellGeneratingType::GenerateByRainbow && LogicApi::CheckIsProp(next.GenerateCell) &&
            next.GenerateCell != CellType::Rainbow) {
            pEnv.LogicApi->AddOpEffectTag(*grid.CellIn<Mid>(), pEnv.LogicApi->GetUseStep(), 0, EliType::Prop, -1);
        }
        grid.Remove<EliminateAndGenerateCellData>();
    }
}

// ---- What hit lately

void CheckValidEliminateData_Bomb(EcsEnv& pEnv) {
    // The window opens with the first counted hit and stands still while Count is 0. With a
    // TargetFrame of 3, three calls raise CurFrame to 3 and the fourth sets both back to 0.
    for (Entity& cell : pEnv.Context.Each<ValidEliminateData_Bomb>()) {
        auto& window = cell.Get<ValidEliminateData_Bomb>();
        if (window.CurFrame >= window.TargetFrame) {
            window.Count = window.CurFrame = 0;
        } else if (window.Count >= 1) {
            ++window.CurFrame;
        }
    }
}

void EliDataRecordSystem(EcsEnv& pEnv) {
    for (Entity& cell : pEnv.Context.Each<EliDataRecord>()) {
        auto& record = cell.Get<EliDataRecord>();
        // The component stays on the cell; only its list is emptied and its count begins anew.
        if (IsDue(record)) {
            record.EliIndexLst.clear();
            record.CurFrame = 0;
        }
    }
}

}  // namespace Tolvar::Eliminate
