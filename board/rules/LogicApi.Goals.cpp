/*
 * Keeps the remaining count of each goal in the level and reacts when cells are collected. The
 * counts sit in the GoalMgr component, keyed by goal id, and a finished goal stays there with a
 * count of 0. TryCollectGoal lowers a count; when it reaches 0, the completion work runs first,
 * then the completion frame is pushed back, and then comes the test for all goals being done. The
 * other functions read the same counts to find goal cells on a grid or to add up the layers still
 * to clear.
 */
#include "board/rules/LogicApi.h"
#include "board/model/BoardEvents.h"
#include "board/rules/ChargeApi.h"
#include "board/rules/EliminateConfigs.h"
#include "board/rules/EventApi.h"
#include "board/rules/MultiBoardApi.h"
#include "board/rules/kinds/KindRules.h"
#include "board/rules/kinds/Layers.h"
#include "framework/logging/HLog.h"
#include "ids/GlobalEvent.h"

#include <algorithm>
#include <ranges>

using HMath::HInt;
using HMath::HVector3;
using ZelFramework::EliminateEvent;
using ZelFramework::GlobalEvent;
using ZelFramework::HLog;
using ZelFramework::Scheme::CellItem;

namespace Tolvar::Eliminate {

// ---- What is asked for

bool LogicApi::CheckIsValidGoal(int pGoalId) {
    const int* left = mEnv.Context.Get<GoalMgr>().Data.Find(pGoalId);
    return left && *left > 0;
}

bool LogicApi::CheckGoalsAllComplete() {
    // Without a GoalMgr the type count is 0 as well, so the Has check keeps a missing manager from
    // reading as a finished level.
    return mEnv.Context.Has<GoalMgr>() && GetRemainGoalTypeCount() == 0;
}

bool LogicApi::CheckHasGoal(CellType pType) {
    // An entry is enough here: a goal already collected down to 0 still matches, unlike in
    // CheckIsValidGoal.
    return std::ranges::any_of(mEnv.Context.Get<GoalMgr>().Data,
                               [&](const auto& pGoal) { return KindOf(pGoal.first) == pType; });
}

bool LogicApi::CheckHasGoal(CellType pType, ColorType pColor) {
    return std::ranges::any_of(mEnv.Context.Get<GoalMgr>().Data, [&](const auto& pGoal) {
        const CellKind kind = SplitCellId(pGoal.first);
        return kind.Type == pType && kind.Color == pColor;
    });
}

bool LogicApi::CheckConvertGoalCompleted(int pGoalId) {
    // Purple grass counts as finished only once no parterre goal is left open; every other goal is
    // finished as soon as its own count says so.
    return pGoalId != PurpleGrassGoal || !CheckIsValidGoal(ParterreGoal);
}

bool LogicApi::CheckGridHasGoal(const Entity& pGrid, int pGoalId) {
    for (const Entity* cell : CellsOf(pGrid)) {
        if (cell && cell->Get<CellCfg>().Cfg->GoalId == pGoalId) {
            // The first cell with this goal id decides for the grid. Where its kind has no Counts
            // rule, the cell counts.
            const auto counts = cell->Has<Cell>() ? KindRules::Of(cell->Get<Cell>().CellType).Counts : nullptr;
            return !counts || counts(*cell);
        }
    }
    return false;
}

bool LogicApi::CheckGridHasGoal(const Entity& pGrid) {
    for (const Entity* cell : CellsOf(pGrid)) {
        if (cell) {
            // The first occupied layer settles the answer; a goal cell in a later layer is not
            // looked at.
            return CheckIsValidGoal(cell->Get<CellCfg>().Cfg->GoalId);
        }
    }
    return false;
}

void LogicApi::RemoveGoalLevel(Entity& pCell) {
    pCell.Set<IsGoalLevel1>(false);
    pCell.Set<IsGoalLevel2>(false);
}

int LogicApi::GetRemainGoalTotalCnt() {
    uint32_t total = 0;  // open-ended goals make the sum wrap
    for (const auto& [id, left] : mEnv.Context.Get<GoalMgr>().Data) {
        // Unsigned arithmetic makes the wrap well defined; the same overflow in int would be
        // undefined behaviour.
        total += static_cast<uint32_t>(left);
    }
    return static_cast<int>(total);
}

int LogicApi::GetRemainGoalTypeCount() {
    const auto* goals = mEnv.Context.TryGet<GoalMgr>();
    return !goals ? 0 : static_cast<int>(std::ranges::count_if(goals->Data, [](const auto& pGoal) {
        return pGoal.second > 0;
    }));
}

ZelFramework::OrderedMap<int, float> LogicApi::GetGridIncludeGoals(const Entity& pGrid) {
    ZelFramework::OrderedMap<int, float> goals;
    for (const Entity* cell : CellsOf(pGrid)) {
        if (cell && CheckIsValidGoal(cell->Get<CellCfg>().Cfg->GoalId)) {
            const CellItem& row = *cell->Get<CellCfg>().Cfg;
            const Entity* whole = WholeOf(*cell);
            const bool isShared = whole && KindRules::Of(whole->Get<BigCell>().CellType).IsSharedByParts;
            // A shared big cell spreads its goal over its grids: with a ProvideGoalCount of 1 and
            // four positions, each grid gets 0.25, and the four add up to 1 again.
            const size_t parts = isShared ? whole->Get<BigCell>().GPosLst.size() : 1;
            goals[row.GoalId] += static_cast<float>(row.ProvideGoalCount) / static_cast<float>(parts);
        }
    }
    return goals;
}

LogicApi::GoalCell LogicApi::TryGetTopGoalCell(GridPosition pPosition) {
    // The position must hold a grid, since the result is dereferenced unchecked.
    Entity& grid = *GetGrid(pPosition);
    for (Entity* cell : {grid.CellIn<Top>(), grid.CellIn<Mid>(), grid.CellIn<Bottom>()}) {
        // A cell of a kind that hides others ends the search even without an open goal of its own,
        // so nothing beneath it is offered as a target.
        if (cell && !CheckIsHpZero(*cell) &&
            (CheckIsValidGoal(cell->Get<CellCfg>().Cfg->GoalId) ||
             KindRules::Of(cell->Get<Cell>().CellType).HidesOthers)) {
            return {cell, true};
        }
    }
    return {&grid, false};
}

// ---- Collecting

LogicApi::Flight LogicApi::GetFlight(const Entity& pCell) {
    if (const auto* match = pCell.TryGet<NormalEliminateData>()) {
        // A later index waits longer but gets a smaller add order: index 1 gives 2 - 1 = 1 in a
        // normal match and 10 - 1 = 9 otherwise.
        return {match->EliminatePos, match->EliminateIndex, (match->IsNormalMatch ? 2 : 10) - match->EliminateIndex};
    }
    return {pCell.Get<Position>().Value, 0, 0};
}

void LogicApi::TryCollectGoal(Entity& pCell) {
    const int goal = pCell.Get<CellCfg>().Cfg->GoalId;
    if (!CheckIsValidGoal(goal)) {
        return;
    }
    auto& goals = mEnv.Context.Get<GoalMgr>();
    // The check above guarantees a count of at least 1, so this cannot drop below 0.
    const int left = --goals.Data.At(goal);
    mEnv.MultiBoardApi->UpdateMultiBoardGoal(goal, -1);

    // When purple grass reaches 0 while a parterre goal is open, neither branch runs: the icon
    // still flies, but no completion is announced.
    if (left == 0 && CheckConvertGoalCompleted(goal)) {
        OnGoalCollectCompleted(goal);
        UpdateCompleteFrame(pCell);
        if (CheckGoalsAllComplete()) {
            OnGoalsAllCompleted();
        }
    } else if (left != 0 && !CheckHasStep() && !goals.IsNecessary) {
        // The steps are used up with this goal still open, so the completion frame must also cover
        // the flight of this last icon.
        UpdateCompleteFrame(pCell);
    }
    const Flight flight = GetFlight(pCell);
    mEnv.ViewApi->CollectToGoal(goal, flight.Begin, flight.DelayIndex, flight.AddOrder, pCell);
    mEnv.EventApi->Publish(EliminateEvent::Eli_GoalCollect, goal);
}

void LogicApi::OnGoalCollectCompleted(int pGoalId) {
    // Cells whose own id equals the goal id lose their goal level marks before the kind rules and
    // event listeners hear of the completion.
    EachShowingGrid([&](const Entity& pGrid) {
        for (Entity* cell : CellsOf(pGrid)) {
            if (cell && cell->Get<CellCfg>().Id == pGoalId) {
                RemoveGoalLevel(*cell);
            }
        }
    });
    KindRules::Each(&KindRules::OnGoalDone, mEnv, pGoalId);
    mEnv.EventApi->Publish(EliminateEvent::Eli_Goal_Completed, pGoalId);
    if (pGoalId == PurpleGrassGoal) {
        mEnv.EventApi->PublishGlobal(GlobalEvent::Global_EliSetGoalUICompleted, pGoalId);
    }
    mEnv.EventApi->PublishGlobal(GlobalEvent::Global_EliGoalCompleted, pGoalId);
}

void LogicApi::UpdateCompleteFrame(const Entity& pCell) {
    constexpr int WithoutFlight = 15;
    constexpr int AfterFlight = 20;
    constexpr int Longest = 500;
    int wait = WithoutFlight;
    if (!pCell.Get<CellCfg>().Cfg->CollectTemplateName.empty()) {
        // The longest that it can take: where the icons stand is not the board's business.
        const CellType goal = KindOf(pCell.Get<CellCfg>().Cfg->GoalId);
        const CollectGoalConfig& flight = mEnv.Settings->View.GetCollectGoalCfg(goal);
        // If the flight takes 60 ticks, the wait is 80; at 490 ticks the sum of 510 is cut to 500.
        wait = std::min(Ticks(flight.CollectTimeRange[1] + flight.CollectGoalDelayTime) + AfterFlight, Longest);
    }
    int& complete = mEnv.Context.Get<GoalMgr>().CompleteFrame;
    // Taking the maximum means a short flight cannot shorten the wait set by a longer one still
    // under way.
    complete = std::max(complete, GetCurTick() + wait);
}

void LogicApi::OnGoalsAllCompleted() {
    // Set before the event goes out, so listeners already see the finished state.
    mEnv.Context.Get<GoalMgr>().IsAllCompleted = true;
    mEnv.ChargeApi->CallOff();
    mEnv.EventApi->Publish(EliminateEvent::Eli_Goal_AllCompleted);
}

bool LogicApi::TryAddGoal(int pGoalId) {
    int* left = mEnv.Context.Get<GoalMgr>().Data.Find(pGoalId);
    // Only goals the level already has can grow; a finished one at 0 is reopened by this.
    if (!left) {
        return false;
    }
    ++*left;
    mEnv.MultiBoardApi->UpdateMultiBoardGoal(pGoalId, 1);
    mEnv.ViewApi->RefreshGoal(pGoalId, 1);
    return true;
}

// ---- What is left, in layers

int LogicApi::GetRemainGoalsLayers() {
    int layers = 0;
    for (const auto& [id, left] : mEnv.Context.Get<GoalMgr>().Data) {
        layers += GetRemainGoalsLayer(id);
    }
    // Kinds may add layers that belong to no goal entry, so the sum can be above 0 with all goals
    // done.
    for (const KindRules* kind : KindRules::All()) {
        layers += kind->CountOtherLayers ? kind->CountOtherLayers(mEnv) : 0;
    }
    return layers;
}

int LogicApi::GetRemainGoalsLayer(int pGoalId) {
    const int* left = mEnv.Context.Get<GoalMgr>().Data.Find(pGoalId);
    if (!left || *left == 0) {
        return 0;
    }
    const GoalLeft goal = {pGoalId, *left};
    const KindRules& kind = KindRules::Of(goal.Type);
    const GoalLayerCalculateConfig& scores = LayerScores(mEnv);
    // The first rule a kind defines wins: its own counter, then a score per goal, then a score per
    // layer. With 3 left and a goal score of 2, the result is 6.
    return kind.CountLayers  ? kind.CountLayers(mEnv, goal)
           : kind.GoalScore  ? goal.Count * scores.*kind.GoalScore
           : kind.LayerScore ? CountLayers(mEnv, goal, scores.*kind.LayerScore)
                             : 0;
}

}  // namespace Tolvar::Eliminate
