/*
 * Keeps the tallies of cells and carries out what happens to a cell that is not simply matched: it
 * flies to a collector, leaves through an exit, passes a slide or is told to close. Collectors
 * wait in queues filed by cell id. A cell with a CollectorRef lowers its collector's RemainCount
 * when it goes, and once that count reaches zero its other cells are handed on or set free. Scores
 * are the other shared thread: code here raises, lowers and restores them. The booster functions
 * at the end share one MagicMgr, in which a selected index of -1 means that nothing is chosen.
 */
#include "board/rules/LogicApi.h"
#include "board/model/Boosters.h"
#include "board/rules/EliminateApi.h"
#include "board/rules/EliminateConfigs.h"
#include "board/rules/EventApi.h"
#include "board/rules/InputApi.h"
#include "board/rules/PropApi.h"
#include "board/rules/kinds/KindRules.h"
#include "framework/logging/HLog.h"
#include "ids/GlobalEvent.h"

#include <algorithm>

using HMath::HInt;
using HMath::HVector3;
using ZelFramework::HLog;
using ZelFramework::Scheme::CellItem;

namespace Tolvar::Eliminate {

// ---- Statistics

void LogicApi::RemoveCellFromBoard(int pCellId) {
    // An id that has no entry is left alone, so taking a cell away never creates a count. An entry
    // that drops to zero stays in the map until RefreshBoardState clears it.
    if (int* count = State.BoardState.Find(pCellId)) {
        --*count;
    }
}

// Counts anew from the Mid slots of the grids that EachShowingGrid visits. Between such recounts
// CreateCell, UpdateCell and OnCellHpZero keep the numbers current one cell at a time.
void LogicApi::RefreshBoardState() {
    State.BoardState.Clear();
    EachShowingGrid([&](const Entity& pGrid) {
        if (const Entity* cell = pGrid.CellIn<Mid>()) {
            AddCellToBoard(cell->Get<CellCfg>().Id);
        }
    });
}

// pIsBigCell must match the entity: CreateBigCell gives the whole a BigCell component and no Cell,
// so the type has to be read from the right one.
void LogicApi::OnCellDestroy(Entity& pCell, bool pIsBigCell) {
    RecordEliminateCell(pIsBigCell ? pCell.Get<BigCell>().CellType : pCell.Get<Cell>().CellType,
                        pCell.Get<CellColor>().Value);
}

void LogicApi::RecordEliminateCell(CellType pType, ColorType pColor) {
    // The recorder is optional; without it nothing is counted.
    auto* recorder = mEnv.Context.TryGet<EliminateDataRecorder>();
    if (!recorder) {
        return;
    }
    auto& counts = recorder->EliminateCells;
    ++counts[pType];
    // Row and Col count twice, once under their own type and once under the shared RowColMerge.
    if (pType == CellType::Row || pType == CellType::Col) {
        ++counts[CellType::RowColMerge];
    } else if (pType == CellType::Normal && pColor != ColorType::RandColor) {
        // The colour is folded into a CellType key so that one map holds both tallies: a colour
        // with the number 3 is counted under 1 - 30 = -29, and colours from 1 up give negative
        // keys.
        ++counts[static_cast<CellType>(1 - 10 * static_cast<int>(pColor))];  // by colour, too
    }
}

// ---- Collectors

LogicApi::CollectorQueue LogicApi::TryFindCollectorMgrQueueByCollectedCellId(int pCellId) {
    // The result carries the key as well as the holder, because the queue may be filed under
    // another id than pCellId and can only be removed by its own key.
    const auto* collectors = mEnv.Context.TryGet<CollectorMgr>();
    if (!collectors) {
        return {};
    }
    const auto& queues = collectors->Data;
    const auto keyOf = [&]() -> std::optional<int> {
        if (queues.Contains(pCellId)) {
            return pCellId;
        }
        // A GoalId of 0 ends the search here; otherwise all cells of one type without a goal would
        // match each other below.
        if (queues.Empty() || !mEnv.Config->HasCell(pCellId) || mEnv.Config->GetCell(pCellId).GoalId == 0) {
            return {};
        }
        // One that collects another stage of the same kind.
        const CellItem& row = mEnv.Config->GetCell(pCellId);
        // The first queue with the same goal and the same type wins, in the order in which the map
        // is walked.
        for (const auto& [key, holder] : queues) {
            if (mEnv.Config->HasCell(key) && mEnv.Config->GetCell(key).GoalId == row.GoalId &&
                mEnv.Config->GetCell(key).CellType == row.CellType) {
                return key;
            }
        }
        return {};
    };
    const std::optional<int> key = keyOf();
    // Holder is the result of a lookup and may be null even when a key was found, so callers test
    // Holder and not the key.
    return key ? CollectorQueue{mEnv.Context.Find(queues.At(*key)), *key} : CollectorQueue();
}

// Gives the first collector in the queue that still wants something and stands on a showing grid.
// Null means that the cell has no collector to aim at, and CreateCell then leaves its score as it
// is.
Entity* LogicApi::TryGetValidCollector(int pCellId) {
    if (!KindRules::Of(KindOf(pCellId)).IsCollected) {
        return nullptr;
    }
    const Entity* holder = TryFindCollectorMgrQueueByCollectedCellId(pCellId).Holder;
    // Without a holder the loop runs over an empty list. Mixing the stored list with a temporary
    // makes this a copy, so the loop does not depend on the stored one.
    for (EntityRef waiting : holder ? holder->Get<CollectorQue>().Lst : std::vector<EntityRef>()) {
        Entity* collector = mEnv.Context.Find(waiting);
        if (collector && collector->Get<CollectorData>().RemainCount >= 1 && GridOf(*collector)->Is<IsShowing>()) {
            return collector;
        }
    }
    return nullptr;
}

/// What was on its way to a collector that has all it wants goes to the next one in view, wherever it lies.
void LogicApi::PassOnCollected(const Entity& pCollector, int pCellId) {
    const auto [holder, key] = TryFindCollectorMgrQueueByCollectedCellId(pCellId);
    if (!holder) {
        return;
    }
    auto& waiting = holder->Get<CollectorQue>().Lst;
    // The finished collector leaves the queue first, otherwise the search below could pick it
    // again.
    std::erase(waiting, EntityRef(pCollector));
    const auto next = std::ranges::find_if(waiting, [&](EntityRef pOther) {
        const Entity* other = mEnv.Context.Find(pOther);
        return other && GridOf(*other)->Is<IsShowing>();
    });
    const Entity* taker = next != waiting.end() ? mEnv.Context.Find(*next) : nullptr;
    // No taker does not mean that the queue is empty: collectors may still wait on grids that are
    // out of view. The two cases are treated differently below.
    const bool isLast = waiting.empty();
    if (isLast) {
        mEnv.Context.Get<CollectorMgr>().Data.Remove(key);
    }
    EachGrid([&](const Entity& pGrid) {
        for (Entity* cell : CellsOf(pGrid)) {
            // Cells aimed at other collectors keep their aim.
            if (!cell || cell->CellIn<CollectorRef>() != &pCollector) {
                continue;
            }
            if (taker) {
                cell->Get<CollectorRef>().Cell = *taker;
                UpdateCellScore(*cell, taker->Get<CellCfg>().Cfg->Score);
                continue;
            }
            cell->Remove<CollectorRef>();
            if (isLast) {
                // Nobody will want this kind any more, so the cell falls back to the plain score
                // of its table row.
                UpdateCellScore(*cell, cell->Get<CellCfg>().Cfg->Score);
            } else {
                // Collectors still wait out of view, so the cell is marked with -1 for now. It is
                // written directly because UpdateCellScore takes a negative number as a request
                // for the table's score.
                cell->Replace<Score>({-1});
            }
        }
    });
}

// Returns true when the cell flies to its collector. OnCellHpZero then skips the goal flags, so a
// cell is counted by the collector or as a goal, not both. On several boards the collector has to
// be in view as well.
bool LogicApi::TryCollectCellForCollector(Entity& pCell) {
    Entity* collector = pCell.CellIn<CollectorRef>();
    Entity* target = collector ? GridOf(*collector) : nullptr;
    if (!target || (CheckIsMultiBoard() && !target->Is<IsShowing>())) {
        return false;
    }
    // The count drops when the cell sets off, not when it lands, so cells already in flight are
    // not promised twice. From 1 it goes to 0 and the remaining cells are passed on at once.
    if (--collector->Get<CollectorData>().RemainCount == 0) {
        PassOnCollected(*collector, pCell.Get<CellCfg>().Id);
    }
    // This comes after PassOnCollected, which may have given this very cell a new collector or
    // already removed the reference. TryRemove copes with both.
    pCell.TryRemove<CollectorRef>();

    const CollectGoalConfig& cfg = mEnv.Settings->Cells.PersiennesCfg.CollectGoalCfg;
    const Flight flight = GetFlight(pCell);
    const HVector3 end = collector->Get<Position>().Value;
    // The time is held in thousandths: a distance of 6 at velocity 4 gives 1500, which is then
    // kept within CollectTimeRange. The view gets it divided by 1000, here 1.5. The first bound
    // must not exceed the second, as std::clamp requires.
    const HInt time = std::clamp(HVector3::Distance(end, flight.Begin) / cfg.CollectGoalVelocity * 1000,
                                 HInt(cfg.CollectTimeRange[0]), HInt(cfg.CollectTimeRange[1]));
    mEnv.ViewApi->Collect(flight.Begin, end, (time / 1000).RawFloat(), flight.DelayIndex, flight.AddOrder, pCell);
    // It counts when it lands.
    mEnv.EliminateApi->DelayEliminateGrid(*target,
                                          {.Reason = EliminateReason::Collect,
                                           .EliType = EliType::Collect,
                                           .EliIndex = mEnv.EliminateApi->NextEliminateIndex()},
                                          mEnv.Clock.WholeTicks(time.RawFloat()));
    return true;
}

// ---- Cells that leave or move on

bool LogicApi::CheckIsNoEliminate(CellType pType) {
    // A type counts as one that is not eliminated exactly when its kind has an OnExit rule.
    // OnCellArrivedExit relies on this check before it calls that rule.
    return KindRules::Of(pType).OnExit;
}

// The piece goes on as pNew. What flies at pOld is turned to pNew, and pOld gives up its goal
// level and its entry among the colour cells so that one piece is not held twice.
void LogicApi::OnCellThroughSlideEnter(Entity& pOld, Entity& pNew) {
    mEnv.PropApi->ChangeFlyTargetToNewTarget(pOld, pNew);
    RemoveGoalLevel(pOld);
    RemoveColorCell(pOld, pOld.Get<CellColor>().Value);
}

bool LogicApi::OnCellArrivedExit(Entity* pCell) {
    if (!pCell || !CheckIsNoEliminate(pCell->Get<Cell>().CellType)) {
        return false;
    }
    // The type is copied before the exit rule runs, so nothing here depends on what that rule does
    // to the cell.
    const CellType type = pCell->Get<Cell>().CellType;
    mEnv.RecordEliDataItem(EliDataItemType::Eliminate, type, ColorType::None, 0);
    mEnv.PropApi->ChangeFlyTarget(*pCell);
    // The flag goes before the goal is collected, so a later OnCellHpZero on the same cell does
    // not collect it again.
    pCell->Set<IsGoalLevel2>(false);
    TryCollectGoal(*pCell);
    RemoveColorCell(*pCell, pCell->Get<CellColor>().Value);

    KindRules::Of(type).OnExit(mEnv, *pCell);
    const auto* exit = GridOf(*pCell)->TryGet<BirdExitComp>();
    // The grid may have no exit component and the gate entity may be gone; either way only the
    // gate's own signal is left out.
    if (Entity* gate = exit ? mEnv.Context.Find(exit->Comp) : nullptr) {
        mEnv.ViewApi->Tell(*gate, {ViewCmdType::ArrivedExit});
    }
    mEnv.ViewApi->PlayVibration(EVibrationType::VibrateMediumShort);
    return true;
}

// Takes the cell out of play without destroying it: no elimination reason is accepted, the lock
// has no end, and the view is told to close it after pDelay.
void LogicApi::CloseCell(Entity& pCell, float pDelay) {
    pCell.Replace<EliminateReasonCfg>({EliminateConfigs::EmptyEliminateReason});
    pCell.Replace<LockCellEliminate>({.TargetFrame = Forever, .LockReason = CellLockReason::ToClose});
    // Written directly, since UpdateCellScore would replace a negative score with the one from the
    // table.
    pCell.Replace<Score>({-2});
    mEnv.ViewApi->Tell(pCell, {.Cmd = ViewCmdType::ToClose, .Delay = pDelay});
}

// ---- Birds and bunnies want what lies below them gone

int LogicApi::UpdateScoreByGoalLv2(Entity& pGoalCell, bool pIsAreaStrategy, std::vector<EntityRef>& pProps) {
    // Bounds the walk, so it ends after 40 steps even if slides lead back to a place already
    // visited.
    constexpr int Farthest = 40;
    const CellItem& row = *pGoalCell.Get<CellCfg>().Cfg;
    const int score = pIsAreaStrategy ? row.GoalScoreArea : row.GoalScore;
    GridPosition place = pGoalCell.Get<GridPos>().Value;
    bool isBlocked = false;
    int raised = 0;
    for (int i = 0; i < Farthest; ++i) {
        // The path is the one a falling piece takes: from a slide's entry it goes on at the exit,
        // otherwise one grid down.
        place = CheckIsSlideEnter(place) ? GetSlideExit(place) : place + GridPosition::Down;
        const Entity* grid = GetGrid(place);
        if (!grid || !grid->Is<IsShowing>()) {
            break;
        }
        Entity* cell = grid->CellIn<Mid>();
        if (!cell || grid->Is<IsHideGrid>() || grid->Has<LockingGrid>()) {
            continue;
        }
        const CellType type = MidType(*grid);
        // Once something that cannot move has been met, the next piece ends the walk. With a
        // piece, an obstacle and a piece below the goal, the first is raised, the obstacle sets
        // the flag and the second stops the loop. A piece that cannot move itself stops it at
        // once.
        isBlocked |= !CheckGridIsMovable(*grid);
        if (isBlocked && CheckIsPiece(type)) {
            break;
        }
        if (CheckIsProp(type)) {
            // Props are handed to the caller and are not part of the returned number, which counts
            // raised normal cells only.
            pProps.push_back(*cell);
        } else if (type == CellType::Normal) {
            cell->GetOrAdd<ScoreUpdateByGoalLevel2>({true, score});
            UpdateCellScore(*cell, score);
            ++raised;
        }
    }
    return raised;
}

void LogicApi::ResetScoreChangeByGoalLevel2() {
    for (Entity& cell : mEnv.Context.Each<ScoreUpdateByGoalLevel2>()) {
        // SrcScore lives in the component that is removed next, so it has to be read first.
        UpdateCellScore(cell, cell.Get<ScoreUpdateByGoalLevel2>().SrcScore);
        cell.Remove<ScoreUpdateByGoalLevel2>();
    }
}

// ---- Boosters

void LogicApi::SelectMagic(int pIndex) {
    auto& magic = mEnv.Context.Get<MagicMgr>();
    // A selection is taken only while none is held; a second choice is ignored until the first is
    // cleared.
    if (magic.IsEnable && magic.CurSelectedMagicIndex == -1) {
        magic.CurSelectedMagicIndex = pIndex;
        HLog::Warning("选中付费道具：{0}", pIndex);
    }
}

void LogicApi::UseMagic(GridPosition pPosition) {
    auto& magic = mEnv.Context.Get<MagicMgr>();
    const int index = magic.CurSelectedMagicIndex;
    if (!magic.IsEnable || index == -1) {
        return;
    }
    // Input that is not allowed at the moment and an effect that could not be triggered both end
    // as an empty time, so one failure path serves both.
    const std::optional<HInt> time = mEnv.InputApi->AllowInputFrameLoop()
                                         ? mEnv.PropApi->Trigger_PropEffect(BoosterOf(index).Skill, pPosition)
                                         : std::nullopt;
    if (!time) {
        mEnv.EventApi->PublishGlobal(ZelFramework::GlobalEvent::Global_ClickGuideMask);
        HLog::Info("道具使用失败自动取消");
        return;
    }
    // The time is at least one tick: the end of the last tick drops the selection.
    magic.UsingTime = std::max(1, Ticks(*time));
}

// A booster can be put back only before it takes effect. UseMagic sets UsingTime to at least 1,
// and from then on this does nothing.
void LogicApi::CancleUseMagic() {
    auto& magic = mEnv.Context.Get<MagicMgr>();
    if (magic.IsEnable && magic.CurSelectedMagicIndex != -1 && magic.UsingTime < 1) {
        HLog::Warning("取消使用道具 {0}", magic.CurSelectedMagicIndex);
        magic.CurSelectedMagicIndex = -1;
        magic.UsingTime = -1;
    }
}

}  // namespace Tolvar::Eliminate
