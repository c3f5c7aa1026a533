/*
 * Moves falling mid cells one step along their segment and reports to FallDownApi when a segment
 * ends. Grids are visited in board order; for each one Move advances speed and distance in
 * FallingData, sets FallingState and hands the position to ViewApi. On arrival FallingCell is
 * taken off before OnCellFallingArrived runs, so a segment begun there is not wiped out.
 */
#include "board/model/components/Cells.h"
#include "board/model/components/Grids.h"
#include "board/model/components/Managers.h"
#include "board/rules/FallDownApi.h"
#include "board/rules/LogicSystems.h"
#include "board/rules/RuntimeEliLogicCfg.h"

using HMath::HInt;
using HMath::HVector3;

namespace Tolvar::Eliminate {

namespace {

// A grid whose mid cell has neither LogicView nor BigCellRef keeps its FallingCell and waits.
bool CanMove(const Entity& pGrid) {
    const Entity* cell = pGrid.Has<FallingCell>() ? pGrid.CellIn<Mid>() : nullptr;
    return cell && (cell->Has<LogicView>() || cell->Has<BigCellRef>());
}

/// True when it has arrived.
bool Move(EcsEnv& pEnv, Entity& pGrid, HInt pTime) {
    const EliLogicCfg& rules = pEnv.Settings->Logic;
    const RuntimeEliLogicCfg& cfg = *pEnv.RuntimeEliLogicCfg;
    const FallingCell& fall = pGrid.Get<FallingCell>();
    auto& data = pGrid.Get<FallingData>();
    auto& state = pGrid.Get<FallingState>().Value;

    if (rules.UseFallingCurve) {
        data.CurVelocity = cfg.GetFallingVelocity(++data.FallingFrameCount);
    } else {
        data.CurVelocity = HMath::HMathUtil::Min(data.CurVelocity + cfg.Acceleration * pTime, cfg.MaxVelocity);
    }
    const HInt step = data.CurVelocity * pTime;
    data.CurMoveDis += data.IsBevelMoving ? step * cfg.FallingBevelSpeedRatio : step;

    // The last two steps share what is left, so that no piece stops short just before its grid.
    if (rules.EnableFallingSmooth) {
        const HInt next = (data.CurVelocity + cfg.Acceleration * pTime) * pTime;
        if (data.NextFrameArrived) {
            data.NextFrameArrived = false;
            data.CurMoveDis = fall.TotalDis;
        } else if (data.CurMoveDis < fall.TotalDis && data.CurMoveDis + next >= fall.TotalDis) {
            // On a straight fall the next-to-last step covers half of what was left before it:
            // with TotalDis 100 and 60 done, a step of 30 becomes (90 - 30 + 100) / 2 = 80, and
            // the next call sets 100.
            data.CurMoveDis = (data.CurMoveDis - step + fall.TotalDis) / 2;
            data.NextFrameArrived = true;
        }
    }

    const bool hasArrived = data.CurMoveDis >= fall.TotalDis;
    if (hasArrived) {
        data.CurMoveDis = fall.TotalDis;
        state = FallingStateType::FallingCompleted;
        pEnv.ViewApi->SyncFallingPos(pGrid, fall.EndPos);
    } else {
        // The state can reach FallingCompleted short of the end; the piece still moves on and
        // false is returned until the whole distance is done.
        const HInt share = data.CurMoveDis / fall.TotalDis;
        if (share >= cfg.FallingCompletedThreshold) {
            state = FallingStateType::FallingCompleted;
        } else if (share >= cfg.FallingLeftThreshold) {
            state = FallingStateType::FallingLeft;
        }
        pEnv.ViewApi->SyncFallingPos(pGrid, HVector3::Lerp(fall.BeginPos, fall.EndPos, share));
    }
    return hasArrived;
}

}  // namespace

void FallingMoveSystem(EcsEnv& pEnv) {
    if (!pEnv.AllowFalling || pEnv.Context.Count<FallingCell>() == 0) {
        return;
    }
    const HInt time = pEnv.Clock.FallingStepTime();
    const Board& board = pEnv.Context.Get<Board>();
    for (size_t i = 0; i < board.Grids.size(); ++i) {
        Entity* grid = pEnv.Context.Find(board.Grids[i]);
        if (grid && CanMove(*grid) && Move(pEnv, *grid, time)) {
            grid->Remove<FallingCell>();
            pEnv.FallDownApi->OnCellFallingArrived(*grid);
        }
    }
}

}  // namespace Tolvar::Eliminate
