/*
 * Leads a level of several boards from one part in view to the next. UpdateMultiBoardGoal counts
 * the goals of the part in view and, when none is left, only sets a state; TryMoveToNextBoard or
 * MoveToNextStep then queues camera targets in CameraMovingTask. UpdateCamera works through that
 * queue, and after the last target OnCameraMovingEnd marks the grids in view and sets up
 * collectors and goals from them. CurFocusPos and State.LastShowingMaxRow carry the position from
 * one part to the next. Levels with a bird exit scroll by rows, others go board by board.
 */
#include "board/rules/MultiBoardApi.h"

#include "board/model/LevelData.h"
#include "board/model/components/Props.h"
#include "board/rules/EliminateConfigs.h"
#include "board/rules/FallDownApi.h"
#include "board/rules/LogicApi.h"
#include "board/rules/MatchApi.h"
#include "board/rules/kinds/KindRules.h"
#include "framework/logging/HLog.h"

#include <set>

using HMath::HInt;
using HMath::HVector3;
using ZelFramework::HLog;

namespace Tolvar::Eliminate {

namespace {

/// The middle of a grid in rows and columns.
HVector3 FocusOn(GridPosition pGrid) {
    // x carries the row and y the column, so row 4 becomes an x of 4.5. Code that reads the focus
    // back as a grid uses RawInt.
    return {HInt(pGrid.Row) + HInt(0.5f), HInt(pGrid.Column) + HInt(0.5f), 0};
}

}  // namespace

bool MultiBoardApi::IsStepByStep() const {
    // One board with a bird exit is enough to make the whole level go step by step.
    return std::ranges::any_of(mEnv.CurLevelData->BoardDatas, &BoardData::HasBirdExit);
}

void MultiBoardApi::SetMultiBoardState(MultiBoardState pState) {
    if (mEnv.LogicApi->CheckIsMultiBoard()) {
        mEnv.Context.Get<MultiBoardMgr>().State = pState;
    }
}

bool MultiBoardApi::CheckMultiBoardMoving() {
    const MultiBoardState state = mEnv.Context.Get<MultiBoardMgr>().State;
    // The states that wait for the next step or board count as moving too, not only the trip
    // itself.
    return mEnv.LogicApi->CheckIsMultiBoard() && state != MultiBoardState::None && state != MultiBoardState::Idle;
}

// With the targets gone, the next call of MovingCameraTo is a first one again and starts a leg.
// The goals and State stay as they are.
void MultiBoardApi::Reset() {
    SetMultiBoardState(MultiBoardState::Idle);
    Entity& manager = *mEnv.Context.EntityOf<MultiBoardMgr>();
    manager.TryRemove<DelayCameraMoving>();
    manager.Get<CameraMovingTask>().Targets.clear();
}

int MultiBoardApi::BoardInView() {
    // x counts rows over all boards. If BoardRows were 10, a focus in row 23 would be on board 2.
    return mEnv.Context.Get<MultiBoardMgr>().CurFocusPos.x.RawInt() / LevelData::BoardRows;
}

const BoardData& MultiBoardApi::BoardAt(int pBoard) const {
    // Boards are numbered from the end of BoardDatas: 0 is its last entry, size - 1 its first.
    // pBoard has to lie in that range, as nothing checks it here.
    return *(mEnv.CurLevelData->BoardDatas.rbegin() + pBoard);
}

// ---- Goals

void MultiBoardApi::UpdateMultiBoardGoal(int pGoalId, int pChange) {
    auto* goals = mEnv.LogicApi->CheckIsMultiBoard() ? mEnv.Context.TryGet<MultiBoardGoals>() : nullptr;
    int* count = goals ? goals->Data.Find(pGoalId) : nullptr;
    if (!count) {
        return;
    }
    *count += pChange;
    // Kinds hear of the footcloth goal when a change brings it to exactly 0, and before the check
    // below can ask for the next part.
    if (*count == 0 && pGoalId == LogicApi::FootclothGoal && mEnv.LogicApi->CheckIsFootclothLevel()) {
        KindRules::Each(&KindRules::OnGoalDone, mEnv, pGoalId);
    }
    if (CheckMultiBoardGoalsCompleted()) {
        OnMultiBoardGoalsCompleted();
    }
}

bool MultiBoardApi::CheckMultiBoardGoalCompleted(int pGoalId) {
    if (!mEnv.LogicApi->CheckIsMultiBoard()) {
        return true;
    }
    const int* count = mEnv.Context.Get<MultiBoardGoals>().Data.Find(pGoalId);
    // A goal that is not counted for this part is not completed, and neither is one below 0. The
    // check of all goals differs: there, none may be above 0.
    return count && *count == 0;
}

bool MultiBoardApi::CheckMultiBoardGoalsCompleted() {
    if (!mEnv.LogicApi->CheckIsMultiBoard()) {
        return true;
    }
    const auto* goals = mEnv.Context.TryGet<MultiBoardGoals>();
    const bool isDone = !goals || std::ranges::none_of(goals->Data, [](const auto& pGoal) { return pGoal.second > 0; });
    // The order counts, because TryUpdateShowingMaxRow changes State and may run only once the
    // goals are done. Step by step, finished goals are not enough while there are no new rows to
    // show.
    return isDone && (!IsStepByStep() || TryUpdateShowingMaxRow());
}

void MultiBoardApi::OnMultiBoardGoalsCompleted() {
    // Moves nothing itself; the camera starts when MoveToNextStep or TryMoveToNextBoard is called.
    State.CurStepCompleteCurGoals = true;
    SetMultiBoardState(IsStepByStep() ? MultiBoardState::OnToNextStep : MultiBoardState::OnToNextBoard);
}

/// The part in view follows the highest bird; without one the next part is that below it. Asked again before the camera
/// has moved, it is the same.
bool MultiBoardApi::TryUpdateShowingMaxRow() {
    const int height = mEnv.CurLevelData->SingleBoardHeight;
    // The top row of the lowest view: height 9 and MinValidRow 0 give 8. Once the view is there,
    // nothing is left to scroll to.
    const int lowest = height + mEnv.MinValidRow - 1;
    if (State.LastShowingMaxRow <= lowest) {
        return false;
    }
    int highest = -1;
    for (Entity& cell : mEnv.Context.Each<IsGoalLevel2>()) {
        const GridPosition place = cell.Get<GridPos>().Value;
        const Entity* grid = mEnv.LogicApi->GetGrid(place);
        if (grid && grid->Is<IsShowing>()) {
            highest = std::max(highest, place.Row);
        }
    }
    if (highest < 0) {
        // Reckoned from the focus and not from the last result, which is why asking twice does no
        // harm. Focus row 22 and height 9 give a top row of 26, so the next one is 17, or lowest
        // if that is higher.
        const int inView = mEnv.Context.Get<MultiBoardMgr>().CurFocusPos.x.RawInt() + (height - 1) / 2;
        State.LastShowingMaxRow = std::max(inView - height, lowest);
        return true;
    }

    constexpr int UpperBirdRowCount = 2;
    // Higher than the rows the loop visits. It stays so if no showing grid lies in the two rows
    // above the bird, and the comparison below then keeps the view, as long as LastShowingMaxRow
    // is not above it.
    int top = mEnv.MaxRow;
    for (int row = highest + 1; row <= highest + UpperBirdRowCount && row < mEnv.MaxRow; ++row) {
        for (int column = 0; column < mEnv.MaxCol; ++column) {
            if (const Entity* grid = mEnv.LogicApi->GetGrid({row, column})) {
                if (!grid->Is<IsShowing>()) {
                    break;
                }
                top = row;
            }
        }
    }
    // The view only goes down. If the last top row is 26, a bird in row 25 gives 26 and the view
    // stays; one in row 18 gives 20 and it moves.
    if (top >= State.LastShowingMaxRow) {
        return false;
    }
    State.LastShowingMaxRow = std::max(top, lowest);
    return true;
}

// Needs the focus and the IsShowing marks to be up to date: the focus picks the board whose goals
// are used, the marks decide what is counted on a field that scrolls.
void MultiBoardApi::SetupMultiBoardGoals() {
    auto& goals = mEnv.Context.EntityOf<MultiBoardMgr>()->Replace<MultiBoardGoals>().Data;
    if (IsStepByStep()) {
        CountGoalsInView(goals);
    } else {
        for (const GoalItem& goal : BoardAt(BoardInView()).GoalDatas) {
            if (goal.CellId >= 1) {
                goals.Set(goal.CellId, goal.Count);
            }
        }
    }
    KindRules::Each(&KindRules::OnPartInView, mEnv, goals);
}

/// The level's goals that a field that scrolls shows now. Birds are no reason to stay.
void MultiBoardApi::CountGoalsInView(ZelFramework::OrderedMap<int, int>& pGoals) {
    LogicApi& logic = *mEnv.LogicApi;
    for (const auto& [id, count] : mEnv.Context.Get<GoalMgr>().Data) {
        if ((count > 0 || LogicApi::CheckIsSpecialGoal(id)) && !LogicApi::CheckIsNoEliminate(KindOf(id))) {
            // Begins at 0, so that a goal with nothing in view is completed from the start and not
            // unknown.
            pGoals.Set(id, 0);
        }
    }
    std::set<std::pair<int, EntityRef>> counted;  // big cells
    // A big cell is met on each grid it covers, so it is remembered with the goal and is new only
    // once. Over four grids with a ProvideGoalCount of 1 it adds 1, not 4.
    const auto isNew = [&](const Entity& pGrid, int pGoalId, const auto& pRow) {
        const Entity* part =
            pRow.LogicLayer == EliminateConst::Mid ? pGrid.CellIn<Mid>() : pGrid.CellIn<BottomCollection>();
        return part && part->Has<BigCellRef>() && counted.emplace(pGoalId, part->Get<BigCellRef>().BigCell).second;
    };
    logic.EachGrid([&](const Entity& pGrid) {
        if (!pGrid.Is<IsShowing>()) {
            return;
        }
        for (auto& [id, count] : pGoals) {
            if (logic.CheckGridHasGoal(pGrid, id)) {
                const auto& row = mEnv.Config->GetCell(id);
                // Cells that are not big count on each grid; big ones count once, and only if
                // their kind counts in view.
                const bool counts =
                    !row.IsBigCell ||
                    (KindRules::Of(static_cast<CellType>(row.CellType)).CountsInView && isNew(pGrid, id, row));
                count += counts ? row.ProvideGoalCount : 0;
            }
        }
    });
}

/// What waits for a collector waits for one in view.
void MultiBoardApi::SetupCollector() {
    LogicApi& logic = *mEnv.LogicApi;
    for (Entity& cell : mEnv.Context.Each<Cell>()) {
        if (cell.Has<PropEffect>()) {
            continue;
        }
        const bool hasRef = cell.Has<CollectorRef>();
        if (hasRef) {
            const Entity* collector = cell.CellIn<CollectorRef>();
            const Entity* grid = collector ? logic.GridOf(*collector) : nullptr;
            // A collector that is still in view is kept without looking for another.
            if (grid && grid->Is<IsShowing>()) {
                continue;
            }
            if (!collector) {
                HLog::Warning("MultiBoard SetupCollector error! cell collectorRef is null, cell : {0}, pos : {1}",
                              cell.Get<CellCfg>().Id, cell.Get<GridPos>().Value.ToString());
            }
        }
        // Cells without a collector, with a lost one or with one out of view all come here and get
        // a valid one if there is any.
        if (const Entity* collector = logic.TryGetValidCollector(cell.Get<CellCfg>().Id)) {
            cell.Replace<CollectorRef>({*collector});
            logic.UpdateCellScore(cell, collector->Get<CellCfg>().Cfg->Score);
        } else if (hasRef) {
            // Only a cell that had a collector is reset; the score of the others is left alone.
            cell.Remove<CollectorRef>();
            logic.UpdateCellScore(cell, -1);
        }
    }
}

// ---- The camera

void MultiBoardApi::ProcessMultiBoardAnimOnBegin() {
    if (!mEnv.LogicApi->CheckIsMultiBoard()) {
        return;
    }
    const int middle = (mEnv.CurLevelData->SingleBoardHeight - 1) / 2;
    // Board 0 is no target. Of three boards, 1 and then 2 are queued, so the trip ends on the
    // first entry of BoardDatas.
    for (int i = 1; i < static_cast<int>(mEnv.CurLevelData->BoardDatas.size()); ++i) {
        const BoardData& board = BoardAt(i);
        MovingCameraTo({i * LevelData::BoardRows + middle, (board.ColMinIndex + board.ColMaxIndex) / 2});
    }
    // Later steps scroll down from here, so the count begins at the highest valid row.
    State.LastShowingMaxRow = mEnv.MaxValidRow;
}

bool MultiBoardApi::TryMoveToNextBoard() {
    // The focus already belongs to the newest target, so a second call before the camera arrives
    // goes one board further.
    const int next = BoardInView() - 1;
    if (next < 0) {
        return false;
    }
    const BoardData& board = BoardAt(next);
    MovingCameraTo({next * LevelData::BoardRows + (board.RowMinIndex + board.RowMaxIndex) / 2,
                    (board.ColMinIndex + board.ColMaxIndex) / 2});
    return true;
}

void MultiBoardApi::MoveToNextStep() {
    // The result does not matter: if the rows were worked out when the goals were completed, State
    // still has them.
    TryUpdateShowingMaxRow();
    const LevelData& level = *mEnv.CurLevelData;
    // Turns a top row into a middle one: 20 with height 9 gives 16.
    MovingCameraTo({State.LastShowingMaxRow - (level.SingleBoardHeight - 1) / 2, (level.SingleBoardWidth - 1) / 2});
}

void MultiBoardApi::MovingCameraTo(GridPosition pCenter) {
    auto& manager = mEnv.Context.Get<MultiBoardMgr>();
    auto& task = mEnv.Context.Get<CameraMovingTask>();
    const HVector3 focus = FocusOn(pCenter);
    const HVector3 target = mEnv.LogicApi->CalculateCameraPos(focus);
    task.Targets.push_back(target);
    if (task.Targets.size() == 1) {
        // The leg begins at the old focus, so CurFocusPos may be overwritten only at the end of
        // this method. No grid counts as showing until the camera arrives.
        StartLeg(mEnv.LogicApi->CalculateCameraPos(manager.CurFocusPos), target, false);
        mEnv.LogicApi->EachGrid([](Entity& pGrid) { pGrid.Set<IsShowing>(false); });
        SetMultiBoardState(MultiBoardState::Moving);
        mEnv.LogicApi->SetLevelState(LevelState::CameraMoving);
    } else if (task.Targets.size() == 2) {
        // The first leg began without a pause because no second target was known yet. Later legs
        // get theirs in UpdateCamera.
        task.TargetFrame += mEnv.Clock.Ticks(mEnv.Settings->MultiBoard.CameraMoveIntervalTime);
    }
    manager.CurFocusPos = focus;
}

void MultiBoardApi::StartLeg(const HVector3& pFrom, const HVector3& pTo, bool pPauses) {
    const MultiBoardCfg& cfg = mEnv.Settings->MultiBoard;
    // The velocity is in hundredths of a unit per second and must not be 0: 500 over 20 units
    // takes 4 seconds. The task then waits for 4000 ms and the pause, while the view is told only
    // the travel time.
    const HInt seconds = HVector3::Distance(pFrom, pTo) / (HInt(cfg.CameraMoveVelocity) / 100);
    auto& task = mEnv.Context.Get<CameraMovingTask>();
    task.TargetFrame = mEnv.Clock.Ticks(seconds * 1000 + (pPauses ? cfg.CameraMoveIntervalTime : 0));
    task.CurFrame = 0;
    mEnv.ViewApi->Env_CameraMoving(pTo, seconds.RawFloat());
}

bool MultiBoardApi::UpdateCamera() {
    Entity& manager = *mEnv.Context.EntityOf<MultiBoardMgr>();
    // Comes first, so that a delay that is due queues its targets before the task is looked at in
    // the same call.
    if (auto* delay = manager.TryGet<DelayCameraMoving>(); delay && IsDue(*delay)) {
        manager.Remove<DelayCameraMoving>();
        ProcessMultiBoardAnimOnBegin();
    }
    auto& task = manager.Get<CameraMovingTask>();
    if (!IsDue(task) || task.Targets.empty()) {
        return false;
    }
    task.CurFrame = 0;
    task.CurPos = task.Targets.front();
    task.Targets.pop_front();
    if (!task.Targets.empty()) {
        // The pause comes at the end of a leg and is given only if another target follows, so the
        // last leg ends without one.
        StartLeg(task.CurPos, task.Targets.front(), task.Targets.size() > 1);
        return false;
    }
    mEnv.ViewApi->SetCameraPos(task.CurPos);
    OnCameraMovingEnd();
    // True only in the call that reaches the last target, after the new part has been set up.
    return true;
}

void MultiBoardApi::OnCameraMovingEnd() {
    mEnv.MatchApi->TryMatchInCurFrame();
    mEnv.FallDownApi->WakeAll();
    const HVector3& focus = mEnv.Context.Get<MultiBoardMgr>().CurFocusPos;
    const GridPosition center = {focus.x.RawInt(), focus.y.RawInt()};
    const BoardData& board = BoardAt(BoardInView());
    // A field that scrolls is seen in parts of one size, whatever board they lie on.
    const LevelData& level = *mEnv.CurLevelData;
    const bool isField = IsStepByStep();
    // Counted outwards from the centre: 9 rows give 4, so the rows from centre - 4 to centre + 4
    // are shown.
    const int halfHeight = (isField ? level.SingleBoardHeight : board.RowMaxIndex - board.RowMinIndex + 1) / 2;
    const int halfWidth = (isField ? level.SingleBoardWidth : board.ColMaxIndex - board.ColMinIndex + 1) / 2;
    for (int row = center.Row - halfHeight; row <= center.Row + halfHeight; ++row) {
        for (int column = center.Column - halfWidth; column <= center.Column + halfWidth; ++column) {
            if (Entity* grid = mEnv.LogicApi->GetGrid({row, column})) {
                grid->Set<IsShowing>(true);
            }
        }
    }
    mEnv.ViewApi->InitGoalPos();
    SetMultiBoardState(MultiBoardState::Idle);
    // Collectors and the goals of a scrolling field are picked by IsShowing, so both calls have to
    // follow the loop that sets it.
    SetupCollector();
    SetupMultiBoardGoals();
}

}  // namespace Tolvar::Eliminate
