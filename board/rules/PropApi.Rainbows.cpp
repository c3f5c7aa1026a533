/*
 * Runs a rainbow from the choice of its colour to its removal. The colour search retries on a
 * timer; then pieces are reserved while they are still moving and locked once they have arrived,
 * and in some modes turned into props. When it goes off, triggers are set for the selected cells,
 * the neighbours are hit and the rainbow gets a countdown to its end. The steps share
 * RainbowSelectTargetData on the rainbow and BeRainbowSelected marks on cells or grids. Most
 * waiting is done by adding components that carry a target frame, so the steps depend on being
 * called in that order.
 */
#include "board/rules/PropApi.h"
#include "board/model/BoardEvents.h"
#include "board/rules/EliminateApi.h"
#include "board/rules/EventApi.h"
#include "board/rules/FallDownApi.h"
#include "board/rules/GenerateApi.h"
#include "board/rules/LogicApi.h"
#include "board/rules/kinds/KindRules.h"
#include "framework/collections/CollectionsExtension.h"
#include "framework/logging/HLog.h"

#include <algorithm>

using HMath::HInt;
using ZelFramework::HLog;
using ZelFramework::Extension::Contains;

namespace Tolvar::Eliminate {

namespace {

/// Turned into lines, pieces lie this way or that.
CellType DrawDirection(CellType pProp, EcsEnv& pEnv) {
    // A number is drawn just for Row, and a new one on each call, so callers needing one direction
    // twice must keep the result.
    return pProp == CellType::Row && pEnv.EliminateRand.Rand.GetInt(0, 2) != 0 ? CellType::Col : pProp;
}

bool IsSuper(const Entity& pRainbow) {
    return pRainbow.Get<IsSuperProp>().Value;
}

bool IsMarkedBy(const Entity& pTarget, EntityRef pRainbow) {
    const auto* mark = pTarget.TryGet<BeRainbowSelected>();
    return mark && mark->Rainbow == pRainbow;
}

}  // namespace

// Each call takes a new elimination index. Hits that should count as one have to share one result,
// as HitChains does.
EliData PropApi::RainbowLinkData(const Entity& pRainbow) {
    return {.Reason = EliminateReason::RainbowLink,
            .EliType = EliType::Prop,
            .SrcEntity = pRainbow,
            .EliIndex = mEnv.EliminateApi->NextEliminateIndex()};
}

// ---- The colour, and for super rainbows a second one

void PropApi::Target_Selector_RainbowStrategy(Entity& pRainbow) {
    if (!pRainbow.Has<RainbowSelectTargetData>()) {
        return;
    }
    const EliLogicCfg& cfg = Cfg();
    const bool isSuper = IsSuper(pRainbow);
    const auto retry = [&](int pInterval) { pRainbow.Add<FindMaxColor>({.TargetFrame = Ticks(pInterval)}); };
    // TryFindColor has already counted the failure when this is asked. With a limit of 3 and a
    // count starting at 0, the first two failures are retried and the third gives up.
    const auto hasTries = [&](int pLimit) { return pRainbow.Get<CheckCount>().Value < pLimit; };

    // A retry for the second colour comes through here again. The first colour is then already
    // stored, so its search is skipped.
    const bool isFirst = pRainbow.Get<RainbowSelectTargetData>().SelectedColor == ColorType::None;
    if (isFirst && !TryFindColor(pRainbow, false)) {
        if (hasTries(isSuper ? cfg.SuperRainbowFindColorCheckMaxCnt1 : cfg.RainbowFindColorCheckMaxCnt)) {
            retry(isSuper ? cfg.SuperRainbowFindColorCheckMinIntervalTime1 : cfg.RainbowFindColorCheckMinIntervalTime);
        } else {
            ExplodeWithoutTargets(pRainbow, isSuper ? cfg.SuperRainbowAnimMinTime1 : cfg.RainbowAnimMinTime);
        }
        return;
    }
    // A super rainbow that runs out of tries for its second colour goes on with one, whereas a
    // missing first colour ends in an explosion without targets. The flag passed on is true when
    // everything was found in a single call, and it picks the interval.
    const bool hasAll = !isSuper || TryFindColor(pRainbow, true);
    if (!hasAll && hasTries(cfg.SuperRainbowFindColorCheckMaxCnt2)) {
        retry(cfg.SuperRainbowFindColorCheckMinIntervalTime2);
    } else {
        FinishRainbowSelection(pRainbow, isFirst && hasAll);
    }
}

bool PropApi::TryFindColor(Entity& pRainbow, bool pIsSecond) {
    auto& data = pRainbow.Get<RainbowSelectTargetData>();
    const ColorType color = mEnv.LogicApi->TryGetMaxColor(&pRainbow, pIsSecond);
    // Finding the first colour again is a failure for the second search, since the two must
    // differ.
    if (color == ColorType::None || (pIsSecond && color == data.SelectedColor)) {
        ++pRainbow.Get<CheckCount>().Value;
        return false;
    }
    (pIsSecond ? data.SuperSelectedColor : data.SelectedColor) = color;
    return true;
}

void PropApi::FinishRainbowSelection(Entity& pRainbow, bool pIsFirst) {
    pRainbow.Add<CheckSameColorByRainbow>(
        {.TargetFrame = Ticks(!IsSuper(pRainbow) ? Cfg().RainbowSelectMinIntervalTime
                              : pIsFirst         ? Cfg().SuperRainbowSelectMinIntervalTime1
                                                 : Cfg().SuperRainbowSelectMinIntervalTime2)});
    // The count starts afresh because the selection of pieces uses it too; a reserved piece that
    // completes also sets it to 0.
    pRainbow.Get<CheckCount>().Value = 0;
}

// ---- Pieces are selected

void PropApi::SetCellBeSelectedByRainbow(Entity& pCell, Entity& pRainbow, bool pIsBySuper) {
    // A piece that has arrived is selected at once. One that has not gets just the mark, which
    // reserves it until ProcessPendingCellBeSelectedByRainbow completes or drops it.
    const GridPosition place = pCell.Get<GridPos>().Value;
    Entity* grid = mEnv.LogicApi->GetGrid(place);
    if (!grid || !mEnv.LogicApi->CheckCanBeRainbowSelected(pCell) ||
        mEnv.LogicApi->IsGridPosSelectedByOtherRainbow(place, &pRainbow)) {
        return;
    }
    if (mEnv.FallDownApi->CheckGridCellNotArrivedForRainbow(grid)) {
        pCell.Add<BeRainbowSelected>({pRainbow, pIsBySuper});
    } else {
        CompleteCellBeSelectedByRainbow(pCell, pRainbow, pIsBySuper, *grid);
    }
}

// Returns true when the piece is selected, including when it already was. It refuses a piece that
// is no longer the middle cell of this grid or that another rainbow has marked.
bool PropApi::CompleteCellBeSelectedByRainbow(Entity& pCell, Entity& pRainbow, bool pIsBySuper, Entity& pGrid) {
    if (pGrid.CellIn<Mid>() != &pCell || (pCell.Has<BeRainbowSelected>() && !IsMarkedBy(pCell, pRainbow))) {
        return false;
    }
    auto& data = pRainbow.Get<RainbowSelectTargetData>();
    if (data.SelectedCellLst.Contains(pCell)) {
        LockGridBeSelectedByRainbow(pGrid);
        return true;
    }
    const GridPosition place = pCell.Get<GridPos>().Value;
    // A place is used once per rainbow. A piece about to be converted is not added to
    // SelectedCellLst, so this set is what stops it from being taken again.
    if (!data.SelectedGPosSet.Add(place)) {
        return false;
    }

    ColorType color = pCell.Get<CellColor>().Value;
    if (data.CreateProp == CellType::None) {
        LockGridBeSelectedByRainbow(pGrid);
        pCell.GetOrAdd<BeRainbowSelected>({pRainbow, pIsBySuper});
        data.SelectedCellLst.Set(pCell, pIsBySuper);
    } else {
        color = pIsBySuper ? data.SuperSelectedColor : data.SelectedColor;
        // The conversion replaces the cell, so the mark moves from the cell to the grid, where it
        // survives. Unlocking therefore has to look in both.
        pCell.TryRemove<BeRainbowSelected>();
        // The direction is drawn once here, so that the generated prop and the one counted by
        // TryCollect agree.
        const CellType prop = DrawDirection(data.CreateProp, mEnv);
        const EliData hit = RainbowLinkData(pRainbow);
        // A chained piece is not converted. It is kept in the list so that HitChains can find it
        // when the rainbow goes off.
        if (LogicApi::CheckHasChain(pGrid)) {
            data.SelectedCellLst.Set(pCell, pIsBySuper);
            mEnv.ViewApi->BeSelectedByRainbow(pCell);
        } else {
            mEnv.GenerateApi->DelayConvertToOtherCell(Ticks(Cfg().EliminatingTime) - 1, hit,
                                                      CellGeneratingType::GenerateByRainbow, {.Type = prop}, pGrid, 0);
        }
        if (pGrid.Has<BeRainbowSelected>()) {
            HLog::Warning("grid {0} already has BeRainbowSelected", place.ToString());
        } else {
            pGrid.Add<BeRainbowSelected>({pRainbow, pIsBySuper});
        }
        // The cast comes before the division so that the fraction survives: 500 milliseconds
        // become 0.5 seconds.
        mEnv.Game.TryCollect(CellIdOf(prop), 1, place, static_cast<float>(Cfg().EliminatingTime) / 1000);
    }

    // A selected cell is no longer a valid fly target, so flies on it need another. The floor
    // beneath is treated alike when its kind takes all hits from the pieces above.
    ChangeFlyTarget(pCell);
    Entity* bottom = pGrid.CellIn<Bottom>();
    if (bottom && KindRules::Of(bottom->Get<Cell>().CellType).BelowPieces == FloorHits::All) {
        ChangeFlyTarget(*bottom);
    }
    mEnv.ViewApi->PropRainbowLink(pRainbow, pGrid.Get<Position>().Value, pCell, color, pIsBySuper);
    mEnv.EventApi->Publish(ZelFramework::EliminateEvent::Eli_OnRainbowLinkBegin, pRainbow.Get<GridPos>().Value);
    return true;
}

// ---- Pieces that are reserved, and still on their way

template <class Visit>
void PropApi::EachPendingCell(Entity& pRainbow, bool pIsBySuper, Visit&& pVisit) {
    // Pending means marked by this rainbow for the given colour pass but not yet in its list. Both
    // callers may remove the mark from the visited cell, so the walk has to stand that component
    // disappearing on the way.
    const auto& data = pRainbow.Get<RainbowSelectTargetData>();
    for (Entity& cell : mEnv.Context.Each<BeRainbowSelected, Cell>()) {
        if (IsMarkedBy(cell, pRainbow) && cell.Get<BeRainbowSelected>().IsBySuper == pIsBySuper &&
            !data.SelectedCellLst.Contains(cell)) {
            pVisit(cell);
        }
    }
}

bool PropApi::ProcessPendingCellBeSelectedByRainbow(Entity& pRainbow, bool pIsBySuper) {
    bool isWaiting = false;
    EachPendingCell(pRainbow, pIsBySuper, [&](Entity& pCell) {
        Entity* grid = mEnv.LogicApi->GridOf(pCell);
        if (!grid || grid->CellIn<Mid>() != &pCell) {
            pCell.Remove<BeRainbowSelected>();  // it has moved off
        } else {
            // isWaiting stands last on purpose: placed first, it would short-circuit after one
            // waiting piece and later arrivals would not be completed. A piece completed in this
            // call also reports true.
            isWaiting = mEnv.FallDownApi->CheckGridCellNotArrivedForRainbow(grid) ||
                        CompletePendingCellBeSelectedByRainbow(*grid) || isWaiting;
        }
    });
    return isWaiting;
}

bool PropApi::CompletePendingCellBeSelectedByRainbow(Entity& pGrid) {
    Entity* cell = pGrid.CellIn<Mid>();
    if (!cell || !cell->Has<BeRainbowSelected>()) {
        return false;
    }
    // This is a copy, since completing the selection can remove the component from the cell and
    // leave a reference dangling.
    const BeRainbowSelected mark = cell->Get<BeRainbowSelected>();
    Entity* rainbow = mEnv.Context.Find(mark.Rainbow);
    if (rainbow && rainbow->Get<RainbowSelectTargetData>().SelectedCellLst.Contains(*cell)) {
        LockGridBeSelectedByRainbow(pGrid);
        return true;
    }
    // Normal marks are completed while NormalSelectFinish is false and super marks once it is
    // true. Success restarts the pass's timer, which leaves later pieces the full interval.
    auto* pass = rainbow ? rainbow->TryGet<CheckSameColorByRainbow>() : nullptr;
    if (pass && pass->NormalSelectFinish == mark.IsBySuper &&
        !mEnv.LogicApi->IsGridPosSelectedByOtherRainbow(pGrid.Get<GridPos>().Value, rainbow) &&
        CompleteCellBeSelectedByRainbow(*cell, *rainbow, mark.IsBySuper, pGrid)) {
        pass->CurFrame = 0;
        rainbow->Get<CheckCount>().Value = 0;
        return true;
    }
    // Reached when the rainbow is gone, the pass does not fit or the selection was refused. The
    // mark is dropped if it still names the same rainbow, so the piece does not stay reserved.
    if (cell->Has<BeRainbowSelected>() && cell->Get<BeRainbowSelected>().Rainbow == mark.Rainbow) {
        cell->Remove<BeRainbowSelected>();
    }
    return false;
}

// Gives up on pieces that did not arrive in time. It removes just their marks, as a pending piece
// has no lock from this rainbow yet, and returns how many there were.
int PropApi::CancelPendingCellBeSelectedByRainbow(Entity& pRainbow, bool pIsBySuper) {
    int count = 0;
    EachPendingCell(pRainbow, pIsBySuper, [&](Entity& pCell) {
        const Entity* grid = mEnv.LogicApi->GridOf(pCell);
        HLog::Warning("[RainbowPendingTimeout] 取消预约目标，gPos: {0}, gridState: {1}, hasFallingCell: {2}",
                      pCell.Get<GridPos>().Value.ToString(), grid ? grid->Get<GState>().Value : GridState::None,
                      grid && grid->Has<FallingCell>());
        pCell.Remove<BeRainbowSelected>();
        ++count;
    });
    return count;
}

// ---- Locks

void PropApi::LockGridBeSelectedByRainbow(Entity& pGrid) {
    // The lock has no end of its own and lasts until UnlockGridBeSelectedByRainbow. Swapping and
    // matching are switched off on the piece as well, so it cannot leave or be used up in between.
    mEnv.LogicApi->LockGrid(pGrid, GridLockReason::RainbowSelected, LogicApi::Forever);
    if (Entity* cell = pGrid.CellIn<Mid>()) {
        cell->Set<IsSwappable>(false);
        cell->Set<IsJoinMatch>(false);
    } else {
        HLog::Error("LockGridBeSelectedByRainbow error! mid cell is null");
    }
}

void PropApi::UnlockGridBeSelectedByRainbow(Entity& pGrid) {
    RestoreCell(pGrid.CellIn<Mid>());
    LogicApi::Unlock(pGrid, GridLockReason::RainbowSelected);
}

// Takes a cell or a grid, since the mark may sit on either. For a grid, the view is told about the
// middle cell. The mark goes last, and also when no grid is found.
void PropApi::UnlockBeSelectedByRainbow(Entity& pTarget) {
    if (!pTarget.Has<BeRainbowSelected>()) {
        return;
    }
    if (Entity* grid = mEnv.LogicApi->GridOf(pTarget)) {
        UnlockGridBeSelectedByRainbow(*grid);
        if (Entity* cell = pTarget.Is<IsGrid>() ? grid->CellIn<Mid>() : &pTarget) {
            mEnv.ViewApi->Tell(*cell, {ViewCmdType::CancelBeSelectedByRainbow});
        }
    }
    pTarget.Remove<BeRainbowSelected>();
}

/// The second wave of its bombs comes when the rainbow itself has gone.
void PropApi::UnlockRainbowSelectedTarget(EntityRef pRainbow, GridPosition pPosition) {
    Entity* grid = mEnv.LogicApi->GetGrid(pPosition);
    if (!grid) {
        return;
    }
    Entity* cell = grid->CellIn<Mid>();
    // The mark is looked for on the grid first, where conversions put it, and then on the piece. A
    // lock with neither mark is still released, or the grid would stay locked forever.
    if (IsMarkedBy(*grid, pRainbow)) {
        UnlockBeSelectedByRainbow(*grid);
    } else if (cell && IsMarkedBy(*cell, pRainbow)) {
        UnlockBeSelectedByRainbow(*cell);
    } else if (LogicApi::IsLockedFor(*grid, GridLockReason::RainbowSelected)) {
        UnlockGridBeSelectedByRainbow(*grid);
    }
}

void PropApi::CleanupRainbowSelectedState(Entity& pRainbow) {
    const auto& data = pRainbow.Get<RainbowSelectTargetData>();
    std::vector<GridPosition> stillGoOff;
    if (IsSuper(pRainbow) && data.CreateProp == CellType::Bomb) {
        // Places whose second bomb wave is still to come are left locked here;
        // UnlockRainbowSelectedTarget can release them later by position. It takes a reference
        // rather than the entity for that reason.
        for (const Entity& entity : mEnv.Context.Each<DelaySkillTrigger>()) {
            const auto& trigger = entity.Get<DelaySkillTrigger>();
            if (trigger.Deploy == EntityRef(pRainbow) && trigger.IntArg == RainbowBombSecondWaveTriggerArg) {
                stillGoOff.push_back(trigger.TargetGPos);
            }
        }
    }
    for (const GridPosition place : data.SelectedGPosSet) {
        if (!Contains(stillGoOff, place)) {
            UnlockRainbowSelectedTarget(pRainbow, place);
        }
    }
}

void PropApi::UnlockRainbowTriggerLock(GridPosition pPosition) {
    if (Entity* grid = mEnv.LogicApi->GetGrid(pPosition)) {
        LogicApi::Unlock(*grid, GridLockReason::RainbowTrigger);
    }
}

// ---- It goes off

void PropApi::DelayTriggerCellBeSelectedByRainbow(Entity& pRainbow) {
    pRainbow.Add<DelayRainbowTrigger>(
        {.TargetFrame = Ticks(IsSuper(pRainbow) ? Cfg().SuperRainbowTriggerDelayTime : Cfg().RainbowTriggerDelayTime)});
}

void PropApi::TriggerCellBeSelectedByRainbow(Entity& pRainbow) {
    auto& data = pRainbow.Get<RainbowSelectTargetData>();
    // This has to run before DestroyRainbow, which reads the trigger delay that is stored here for
    // the rainbow's own prop. Pieces and bombs go together, other props in turn.
    const HInt pause = data.CreateProp == CellType::None || data.CreateProp == CellType::Bomb
                           ? TriggerTogether(pRainbow, data)
                           : TriggerInTurn(pRainbow, data);
    const HInt time = CalculateRainbowExplodeDelayTime(pRainbow, 0);
    mEnv.ViewApi->Tell(pRainbow, {.Cmd = ViewCmdType::RainbowExplode, .Delay = time.RawFloat() / 1000});
    constexpr int Fading = 250;
    // Both delays include the pause, so neighbours are hit after the last wait. The rainbow stays
    // 250 milliseconds longer, unless it is converted itself and DestroyRainbow shortens that.
    DestroyRainbow(pRainbow, (mEnv.Clock.Time2Frame(time) + pause).RawInt(), pause.RawInt() + Ticks(time + Fading));
}

/// Lines and flies, from the top down; the rainbow's own is one of them. Returns the ticks until the last.
HInt PropApi::TriggerInTurn(Entity& pRainbow, RainbowSelectTargetData& pData) {
    const SkillSequence& skill = *pRainbow.Get<RainbowCfgData>().Cfg;
    const bool isSuper = IsSuper(pRainbow);
    const int begin = Ticks(isSuper ? Cfg().SuperRainbowConvertDelayTime : Cfg().RainbowConvertDelayTime);
    auto interval = static_cast<float>(skill.DirData.TriggerIntervalTime);
    float time = 0;
    int last = 0;
    const auto next = [&] {
        // The step is recorded without the extra tick that the trigger gets, and the next one
        // starts an interval later. With no step at all, last stays 0.
        last = begin + mEnv.Clock.WholeTicks(time);
        // The interval shrinks before it is added, so even the first gap is shorter. Starting from
        // 100 with a decay of 0.9 and a minimum of 85, steps fall at 0, 90 and 175.
        if (isSuper) {  // faster and faster
            interval = std::max(Cfg().SuperRainbowTriggerBombMinIntervalTime,
                                Cfg().SuperRainbowTriggerBombDecayTime * interval);
        }
        time += interval;
        return last + 1;
    };
    for (int row = mEnv.MaxRow - 1; row >= 0; --row) {
        for (int column = 0; column < mEnv.MaxCol; ++column) {
            const Entity* grid = mEnv.LogicApi->GetGrid({row, column});
            Entity* cell = grid ? grid->CellIn<Mid>() : nullptr;
            // The rainbow's own place takes a turn in the sequence like a selected cell, but its
            // delay is stored, because its prop does not exist until DestroyRainbow creates it.
            if (grid && grid->Get<GridPos>().Value == pRainbow.Get<RainbowCfgData>().ToPos) {
                pData.rainbowConvertPropTriggerDelay = next();
            } else if (cell && pData.SelectedCellDict.Contains(*cell)) {
                cell->Set<IsTriggerByRainbow>(true);
                CreateDelaySkillTrigger(next(), pRainbow, mEnv.EliminateApi->NextEliminateIndex(), *cell, skill);
            }
        }
    }
    HitChains(pRainbow, pData);
    return last;
}

/// Pieces and bombs, all at once; the bombs of a super rainbow twice.
HInt PropApi::TriggerTogether(Entity& pRainbow, RainbowSelectTargetData& pData) {
    const SkillSequence& skill = *pRainbow.Get<RainbowCfgData>().Cfg;
    const bool isBomb = pData.CreateProp == CellType::Bomb;
    const bool isTwice = isBomb && IsSuper(pRainbow);
    // Every bomb of a wave shares that wave's index, so a super rainbow needs two. Otherwise each
    // cell gets its own index in the loop below.
    const int firstWave = isTwice ? mEnv.EliminateApi->NextEliminateIndex() : 0;
    const int secondWave = isTwice ? mEnv.EliminateApi->NextEliminateIndex() : 0;
    // Computed before HitChains shortens the list, so chained pieces lengthen the pause too: 6
    // entries at 50 milliseconds make 300, even if one is removed afterwards.
    const HInt pause =
        isBomb
            ? mEnv.Clock.Time2Frame(static_cast<int>(pData.SelectedCellLst.Size()) * skill.DirData.TriggerIntervalTime)
            : HInt(0);
    const int begin =
        isBomb ? Ticks(IsSuper(pRainbow) ? Cfg().SuperRainbowConvertDelayTime : Cfg().RainbowConvertDelayTime) : 0;
    // Without bombs, begin and pause are 0, so pieces go off after one tick.
    const int first = begin + 1 + pause.RawInt();
    const int second = first + Ticks(Cfg().SuperRainbowTriggerBombDelayTime);
    if (isBomb) {
        HitChains(pRainbow, pData);
        if (pData.SelectedCellLst.Size() > 0) {  // its own bomb goes off with the others, or at once
            pData.rainbowConvertPropTriggerDelay = isTwice ? second : first;
        }
    }
    for (const auto& [ref, bySuper] : pData.SelectedCellLst) {
        Entity* cell = mEnv.Context.Find(ref);
        if (!cell) {
            HLog::Warning("TriggerCellBeSelectedByRainbow error! cell is not enabled");
            continue;
        }
        cell->Set<IsTriggerByRainbow>(isBomb);
        if (isTwice) {
            // The lock keeps the bomb in place after the first wave, so that the second still has
            // a cell to trigger.
            cell->Replace<LockCellEliminate>(
                {.TargetFrame = LogicApi::Forever, .LockReason = CellLockReason::SuperRainbowBombBetweenWaves});
            CreateDelaySkillTrigger(first, pRainbow, firstWave, *cell, skill, RainbowBombFirstWaveTriggerArg);
            CreateDelaySkillTrigger(second, pRainbow, secondWave, *cell, skill, RainbowBombSecondWaveTriggerArg);
        } else {
            CreateDelaySkillTrigger(first, pRainbow, mEnv.EliminateApi->NextEliminateIndex(), *cell, skill);
        }
    }
    return pData.SelectedCellLst.Empty() ? HInt(0) : pause;
}

/// What is chained could not turn into anything. The chain takes the hit instead.
void PropApi::HitChains(Entity& pRainbow, RainbowSelectTargetData& pData) {
    const EliData hit = RainbowLinkData(pRainbow);
    // Going backwards lets RemoveAt drop entries without skipping any. Removed pieces get no
    // trigger from TriggerTogether afterwards, as the chain has taken their hit.
    for (size_t i = pData.SelectedCellLst.Size(); i-- > 0;) {
        const Entity* cell = mEnv.Context.Find(pData.SelectedCellLst.begin()[static_cast<std::ptrdiff_t>(i)].first);
        Entity* grid = cell ? mEnv.LogicApi->GridOf(*cell) : nullptr;
        if (grid && LogicApi::CheckHasChain(*grid)) {
            mEnv.EliminateApi->EliminateGrid(*grid, hit);
            pData.SelectedCellLst.RemoveAt(i);
        }
    }
}

HInt PropApi::CalculateRainbowExplodeDelayTime(const Entity& pRainbow, HInt pBefore) {
    const EliLogicCfg& cfg = Cfg();
    const bool isSuper = IsSuper(pRainbow);
    const CellType prop = pRainbow.Get<RainbowSelectTargetData>().CreateProp;
    HInt time = pBefore + (isSuper ? cfg.SuperRainbowExplodeDelayTime : cfg.RainbowExplodeDelayTime);
    if (prop != CellType::None) {
        // Ticks among milliseconds: the explosion has been timed with it.
        time += Ticks(isSuper ? cfg.SuperRainbowConvertDelayTime : cfg.RainbowConvertDelayTime);
    }
    if (prop == CellType::Bomb && isSuper) {
        time += cfg.SuperRainbowTriggerBombDelayTime;
    }
    const int least = isSuper ? cfg.SuperRainbowAnimMinTime1 + cfg.SuperRainbowAnimMinTime2 : cfg.RainbowAnimMinTime;
    // The animation has a minimum length, counted from the rainbow's start. With a minimum of 2000
    // and 1500 elapsed, a computed 300 is raised to 500; once the minimum has passed, the computed
    // time stands.
    return HMath::HMathUtil::Max(time, HInt(least) - Elapsed(pRainbow));
}

// The clock's seconds are turned into milliseconds, to be compared with the configured times.
HInt PropApi::Elapsed(const Entity& pRainbow) const {
    return mEnv.Clock.Frame2TimeFixed(pRainbow.Get<RainbowTimer>().Frame) * 1000;
}

void PropApi::DestroyRainbow(Entity& pRainbow, int pEliDelay, int pDestroyDelay) {
    auto& data = pRainbow.Get<RainbowSelectTargetData>();
    const GridPosition place = pRainbow.Get<RainbowCfgData>().ToPos;
    const EliData hit = {.Reason = EliminateReason::ColorRound,
                         .Color = data.SelectedColor,
                         .EliType = EliType::ColorRound,
                         .EliIndex = mEnv.EliminateApi->NextEliminateIndex()};
    // The four neighbours share one hit and therefore one index. Those outside the board have no
    // grid and are skipped.
    for (const GridPosition step : GridPosition::FourNeighbours) {
        if (Entity* grid = mEnv.LogicApi->GetGrid(place + step)) {
            mEnv.EliminateApi->DelayEliminateGrid(*grid, hit, pEliDelay);
        }
    }
    Entity* grid = mEnv.LogicApi->GetGrid(place);
    if (data.CreateProp != CellType::None && grid) {
        // The delay may still be unset, for example when no bombs were left to trigger, so it is
        // raised to at least one tick.
        data.rainbowConvertPropTriggerDelay = std::max(1, data.rainbowConvertPropTriggerDelay);
        mEnv.GenerateApi->ConvertToOtherCell(RainbowLinkData(pRainbow), CellGeneratingType::GenerateByRainbow,
                                             {.Type = DrawDirection(data.CreateProp, mEnv)}, *grid, 0, 0);
        // The new prop's trigger is prepared through a separate entity one frame later. That is
        // shorter than the two frames the rainbow has left, which matters because the entity
        // refers back to it.
        mEnv.Context.CreateEntity().Add<RainbowSpecialPropData>(
            {.DelayCreateDelaySkillTriggerFrame = 1, .Rainbow = pRainbow, .GPos = place});
        grid->Replace<BeRainbowSelected>({pRainbow, IsSuper(pRainbow)});
        mEnv.ViewApi->Tell(pRainbow, {.Cmd = ViewCmdType::RainbowExplode, .Delay = 0.01f});
        // With its place already taken by the prop, the rainbow has nothing left to show, and the
        // caller's longer delay is replaced.
        pDestroyDelay = 2;
    }
    pRainbow.Add<DestroyEffect>({.TargetFrame = pDestroyDelay});
}

void PropApi::ExplodeWithoutTargets(Entity& pRainbow, int pLeastTime) {
    constexpr int DestroyDelay = 2;
    // Even without a colour the animation gets its minimum time: 1200 required and 900 elapsed
    // leave 300 milliseconds. The result is held at 0 when the time is already over, as delays
    // cannot be negative.
    const HInt wait = HMath::HMathUtil::Max(0, HInt(pLeastTime) - Elapsed(pRainbow));
    mEnv.ViewApi->Tell(pRainbow, {.Cmd = ViewCmdType::RainbowExplode, .Delay = wait.RawFloat() / 1000});
    // The neighbours are hit first and the rainbow goes two ticks later, so it still exists when
    // they are.
    DestroyRainbow(pRainbow, Ticks(wait), Ticks(wait) + DestroyDelay);
}

}  // namespace Tolvar::Eliminate
