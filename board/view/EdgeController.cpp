/*
 * Compares the joined cells of each layer with those of the last frame and tells the views whose
 * surroundings differ. JointOf turns a cell into a comparable record, OnLateUpdate gathers these
 * in mNow and marks the places around each difference, and Tell passes the news on to the view. It
 * relies on a grid's index in Board::Grids being the one that IndexOf gives for its position.
 */
#include "board/view/EdgeController.h"

#include "board/rules/LogicApi.h"
#include "board/view/EliminatePool.h"
#include "config/tables/Board.h"

namespace Tolvar::Eliminate {

/// Some belong to a group of their kind, the others all together.
EdgeController::Joint EdgeController::JointOf(const Entity* pCell) const {
    const auto* link = pCell ? pCell->TryGet<LogicView>() : nullptr;
    if (!link || !link->CellView || !link->CellView->IsJoined()) {
        return {};
    }
    const auto* group = pCell->TryGet<CombineCell>();
    const auto kind = static_cast<size_t>(pCell->Get<Cell>().CellType);
    const bool isCounted = pCell->Get<CellCfg>().Cfg->Hp > 0;
    // Ungrouped cells of kind 7 get area 7, those of the group with index 0 get 1007, so kinds
    // must stay below 1000 to keep areas apart.
    return {*pCell, kind + 1000 * (group ? group->Ctrl.Index + 1 : 0),
            link->CellView->JointHp(isCounted ? pCell->Get<Hp>().Value : 1)};
}

void EdgeController::OnLateUpdate() {
    if (!mPool.Env.Context.Has<Board>()) {
        return;
    }
    const Board& board = mPool.Env.Context.Get<Board>();
    for (size_t i = 0; i < mLayers.size(); ++i) {
        mNow.assign(board.Grids.size(), {});
        for (size_t at = 0; at < mNow.size(); ++at) {
            if (const Entity* grid = mPool.Env.Context.Find(board.Grids[at])) {
                // Entry 0 of CellsOf is left out: mLayers[0] follows entry 1.
                mNow[at] = JointOf(LogicApi::CellsOf(*grid)[i + 1]);
            }
        }
        if (mNow == mLayers[i]) {
            continue;
        }
        // After Reset the old layer is empty. Default joints fill it, so that each joined cell
        // counts as changed.
        mLayers[i].resize(mNow.size());
        mChanged.assign(mNow.size(), false);
        const auto eachPlace = [&](auto&& pVisit) {
            for (size_t at = 0; at < mNow.size(); ++at) {
                if (const Entity* grid = mPool.Env.Context.Find(board.Grids[at])) {
                    pVisit(at, grid->Get<GridPos>().Value);
                }
            }
        };
        eachPlace([&](size_t pAt, GridPosition pPlace) {
            for (int step = 0; step < 9 && mNow[pAt] != mLayers[i][pAt]; ++step) {
                const GridPosition near = pPlace + GridPosition(step / 3 - 1, step % 3 - 1);
                if (board.Contains(near)) {
                    mChanged[board.IndexOf(near)] = true;
                }
            }
        });
        // Tell has to read the new joints, so they are swapped in before the first call.
        mLayers[i].swap(mNow);
        eachPlace([&](size_t pAt, GridPosition pPlace) {
            if (mChanged[pAt]) {
                Tell(board, mLayers[i], pPlace);
            }
        });
    }
}

void EdgeController::Tell(const Board& pBoard, const Layer& pJoints, GridPosition pPlace) const {
    const Joint& joint = pJoints[pBoard.IndexOf(pPlace)];
    const Entity* cell = mPool.Env.Context.Find(joint.Cell);
    if (!cell) {
        return;
    }
    Neighbours around;
    for (int step = 0; step < 9 && joint.Hp > 0; ++step) {
        const GridPosition way(step / 3 - 1, step % 3 - 1);
        if (pBoard.Contains(pPlace + way)) {
            const Joint& other = pJoints[pBoard.IndexOf(pPlace + way)];
            // A place without a joint has 0 hit points, so it yields 0 even where the areas match.
            around[way] = other.Area == joint.Area ? other.Hp : 0;
        }
    }
    cell->Get<LogicView>().CellView->OnNeighboursChanged(around);
}

}  // namespace Tolvar::Eliminate
