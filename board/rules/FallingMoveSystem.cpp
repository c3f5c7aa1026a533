#include "board/rules/FallingMoveSystem.h"

#include "board/model/components/Cells.h"
#include "board/model/components/Grids.h"
#include "board/model/components/Managers.h"
#include "board/rules/RuntimeEliLogicCfg.h"

using HMath::HInt;
using HMath::HVector3;

namespace Tolvar::Eliminate {

bool FallingMoveSystem::Execute(HInt pDeltaTime) {
    if (!mEnv.AllowFalling || !mEnv.Context.Has<Board>()) {
        return false;
    }
    bool hasMoved = false;
    const Board& board = mEnv.Context.Get<Board>();
    for (size_t i = 0; i < board.Grids.size(); ++i) {
        Entity* grid = mEnv.Context.Find(board.Grids[i]);
        if (grid && CanMove(*grid)) {
            hasMoved = true;
            if (Move(*grid, pDeltaTime)) {
                grid->Remove<FallingCell>();
                mOnArrived(*grid);
            }
        }
    }
    return hasMoved;
}

bool FallingMoveSystem::CanMove(const Entity& pGrid) const {
    const Entity* cell = pGrid.Has<FallingCell>() ? pGrid.CellIn<Mid>() : nullptr;
    return cell && (!mEnv.BindsViews || cell->Has<LogicView>() || cell->Has<BigCellRef>());
}

bool FallingMoveSystem::Move(Entity& pGrid, HInt pDeltaTime) const {
    const Eliminate::RuntimeEliLogicCfg& cfg = *mEnv.RuntimeEliLogicCfg;
    const FallingCell& fall = pGrid.Get<FallingCell>();
    auto& data = pGrid.Get<FallingData>();
    auto& state = pGrid.Get<FallingState>().Value;

    if (cfg.Logic.UseFallingCurve) {
        data.CurVelocity = cfg.GetFallingVelocity(++data.FallingFrameCount);
    } else {
        data.CurVelocity = HMath::HMathUtil::Min(data.CurVelocity + cfg.Acceleration * pDeltaTime, cfg.MaxVelocity);
    }
    const HInt step = data.CurVelocity * pDeltaTime;
    data.CurMoveDis += data.IsBevelMoving ? step * cfg.FallingBevelSpeedRatio : step;

    // The last two steps share what is left, so that no piece stops short just before its grid.
    if (cfg.Logic.EnableFallingSmooth) {
        const HInt next = (data.CurVelocity + cfg.Acceleration * pDeltaTime) * pDeltaTime;
        if (data.NextFrameArrived) {
            data.NextFrameArrived = false;
            data.CurMoveDis = fall.TotalDis;
        } else if (data.CurMoveDis < fall.TotalDis && data.CurMoveDis + next >= fall.TotalDis) {
            data.CurMoveDis = (data.CurMoveDis - step + fall.TotalDis) / 2;
            data.NextFrameArrived = true;
        }
    }

    const bool hasArrived = data.CurMoveDis >= fall.TotalDis;
    if (hasArrived) {
        data.CurMoveDis = fall.TotalDis;
        state = FallingStateType::FallingCompleted;
        mEnv.ViewApi->SyncFallingPos(pGrid, fall.EndPos);
    } else {
        const HInt share = data.CurMoveDis / fall.TotalDis;
        if (share >= cfg.FallingCompletedThreshold) {
            state = FallingStateType::FallingCompleted;
        } else if (share >= cfg.FallingLeftThreshold) {
            state = FallingStateType::FallingLeft;
        }
        mEnv.ViewApi->SyncFallingPos(pGrid, HVector3::Lerp(fall.BeginPos, fall.EndPos, share));
    }
    return hasArrived;
}

}  // namespace Tolvar::Eliminate
