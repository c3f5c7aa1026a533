/*
 * Checks a swap of two grids and starts it. Swap picks one course: nothing, a blocked view,
 * CombineProps, SwapProp or SwapPieces. These share BeginSwapping, which has to come before any
 * footcloth is tagged, because the tags read their time from the SwappingCell that it sets. A swap
 * that counts goes on to OnSwapSucceeded, which uses up the move before effects are tagged with
 * its number. TrySwapToEnd goes through the same first steps but stops short of that.
 */
#include "board/rules/SwapApi.h"

#include "board/model/BoardEvents.h"
#include "board/model/components/Props.h"
#include "board/rules/EventApi.h"
#include "board/rules/FallDownApi.h"
#include "board/rules/HintApi.h"
#include "board/rules/InputApi.h"
#include "board/rules/LogicApi.h"
#include "board/rules/MatchApi.h"
#include "board/rules/PropPair.h"
#include "ids/GlobalEvent.h"
#include "ids/SoundIds.h"

#include <cstdlib>

using ZelFramework::AutoTestEvent;
using ZelFramework::EliminateEvent;
using ZelFramework::GlobalEvent;

namespace Tolvar::Eliminate {

// Rows grow upwards and the longer leg decides: from row 2 to row 3 in one column gives rows 1,
// columns 0, so Up. Equal legs count as sideways.
static SwapDirection DirectionOf(GridPosition pBegin, GridPosition pEnd) {
    const auto [rows, columns] = pEnd - pBegin;
    if (std::abs(rows) > std::abs(columns)) {
        return rows > 0 ? SwapDirection::Up : SwapDirection::Down;
    }
    return columns > 0 ? SwapDirection::Right : SwapDirection::Left;
}
static SwapDirection DirectionOf(const Entity& pBegin, const Entity& pEnd) {
    return DirectionOf(pBegin.Get<GridPos>().Value, pEnd.Get<GridPos>().Value);
}

// A call that gets past the checks is recorded and published at the end, even if the swap was
// blocked or bounced; one that returns early leaves neither trace.
void SwapApi::Swap(GridPosition pBegin, GridPosition pEnd) {
    LogicApi& logic = *mEnv.LogicApi;
    const auto isFree = [](const Entity& pGrid) {
        return pGrid.Is<IsShowing>() && LogicApi::IsResting(pGrid) && !pGrid.Has<BeRainbowSelected>();
    };
    Entity* begin = logic.GetGrid(pBegin);
    Entity* end = logic.GetGrid(pEnd);
    if ((mEnv.IsEnableView && !logic.CheckHasStep()) || !begin || begin->Is<IsHideGrid>() ||
        !LogicApi::CheckGridIsSwappable(*begin) || !isFree(*begin)) {
        return;
    }
    // There may be no second grid to ask, so the direction comes from the two positions.
    if (!end || end->Is<IsHideGrid>()) {
        if (begin->CellIn<Mid>()) {
            mEnv.ViewApi->CellSwapBlocked(*begin, DirectionOf(pBegin, pEnd));
        }
        return;
    }
    if (!isFree(*end) || !mEnv.ViewApi->CheckIsAllowLevelOperation_Swap(pBegin, pEnd)) {
        return;
    }

    const bool isBeginProp = LogicApi::CheckHasProp(*begin);
    const bool isEndProp = LogicApi::CheckHasProp(*end);
    // An empty begin is sorted out first, so the branches below can rely on a piece there. An
    // empty end passes the next test and can be swapped into.
    if (LogicApi::CheckGridIsEmpty(*begin)) {
        // Nothing moves, but it is remembered like any other swap.
    } else if (!LogicApi::CheckGridIsEmpty(*end) && !LogicApi::CheckGridIsSwappable(*end)) {
        mEnv.ViewApi->CellSwapBlocked(*begin, DirectionOf(*begin, *end));
    } else if (isBeginProp && isEndProp) {
        CombineProps(*begin, *end);
    } else if (isBeginProp || isEndProp) {
        SwapProp(*begin, *end);
    } else {
        SwapPieces(*begin, *end);
    }
    mEnv.RecordData(RecordableOperationDataType::Swap, pBegin, pEnd);
    mEnv.EventApi->PublishGlobal(GlobalEvent::Global_Eli_Swap, pBegin, pEnd);
}

// ---- What can happen

void SwapApi::SwapPieces(Entity& pBegin, Entity& pEnd) {
    const GridPosition begin = pBegin.Get<GridPos>().Value;
    const GridPosition end = pEnd.Get<GridPos>().Value;
    // A match can be tested only with the pieces in their new places, so the data is swapped for
    // the two questions and then swapped back. Without the second swap, Exchange would return the
    // pieces to where they came from.
    FallDownApi::SwapMidCellData(pBegin, pEnd);
    const auto atBegin = mEnv.MatchApi->TryGetMatchResultAtPointAfterSwap(begin);
    const auto atEnd = mEnv.MatchApi->TryGetMatchResultAtPointAfterSwap(end);
    FallDownApi::SwapMidCellData(pBegin, pEnd);
    // A match at either end is enough. A refused swap uses no move.
    if (!atBegin && !atEnd) {
        Bounce(pBegin, pEnd);
        if (!LogicApi::CheckGridIsEmpty(pEnd)) {
            mEnv.ViewApi->PlayVibration(EVibrationType::VibrateMediumShort);
        }
        return;
    }
    mEnv.InputApi->OnValidOperation(RecordableOperationDataType::Swap, begin, end);
    Exchange(pBegin, pEnd);
    // No piece at pBegin now means that pEnd was empty. TakeFootclothAlong passes over a target
    // that has a footcloth already, so the tag is set here for that case too.
    if (!pBegin.CellIn<Mid>() && mEnv.LogicApi->CheckHasFootcloth(pBegin)) {  // even from one footcloth to another
        pEnd.CellIn<Mid>()->Replace<FootclothTempTag>({pBegin.Get<SwappingCell>().TargetFrame});
    }
    OnSwapSucceeded(pBegin, pEnd);
    if (atBegin) {
        OnMatchBySwap(pBegin, *atBegin);
    }
    if (atEnd) {
        OnMatchBySwap(pEnd, *atEnd);
    }
}

/// A special piece and an ordinary one, or none.
void SwapApi::SwapProp(Entity& pBegin, Entity& pEnd) {
    const GridPosition begin = pBegin.Get<GridPos>().Value;
    const GridPosition end = pEnd.Get<GridPos>().Value;
    const bool isBeginProp = LogicApi::CheckHasProp(pBegin);
    // Both grids are named by what they held before the swap. After Exchange the special piece
    // lies in otherGrid and the ordinary one in propGrid, while prop and other still point to the
    // pieces.
    Entity& propGrid = isBeginProp ? pBegin : pEnd;
    Entity& otherGrid = isBeginProp ? pEnd : pBegin;
    Entity& prop = *propGrid.CellIn<Mid>();
    const Entity* other = otherGrid.CellIn<Mid>();
    const ColorType color = other ? other->Get<CellColor>().Value : ColorType::None;
    const bool isRefused = prop.Get<Cell>().CellType == CellType::Rainbow && color == ColorType::None;
    // A rainbow facing an empty grid is not reported as a valid operation; one facing a colourless
    // piece is, and then bounces.
    if (!isRefused || other) {
        mEnv.InputApi->OnValidOperation(RecordableOperationDataType::Swap, begin, end);
    }
    if (isRefused) {  // it would not know what to take
        Bounce(pBegin, pEnd);
        return;
    }

    Exchange(pBegin, pEnd);
    // The ordinary piece may also match where it has landed, in the grid that the special piece
    // has left.
    const auto match = other ? mEnv.MatchApi->TryGetMatchResultAtPointAfterSwap(propGrid.Get<GridPos>().Value)
                             : std::optional<MatchResult>();
    // This marks the grid where the special piece now lies, with the colour of the piece that it
    // changed places with.
    otherGrid.Replace<IsNeedEliminateAfterSwap>({EliminateReason::Swap, color, {}});
    prop.Replace<SwapDir>({DirectionOf(propGrid, otherGrid)});
    OnSwapSucceeded(pBegin, pEnd);
    mEnv.LogicApi->AddOpEffectTag(prop, mEnv.LogicApi->GetUseStep(), 0, EliType::Prop, -1);
    if (match) {
        OnMatchBySwap(propGrid, *match);
    }
}

/// They stay where they are until the swap ends.
void SwapApi::CombineProps(Entity& pBegin, Entity& pEnd) {
    Entity& from = *pBegin.CellIn<Mid>();
    Entity& to = *pEnd.CellIn<Mid>();
    const CellType fromType = from.Get<Cell>().CellType;
    const CellType toType = to.Get<Cell>().CellType;
    const SwapDirection direction = DirectionOf(pBegin, pEnd);
    mEnv.InputApi->OnValidOperation(RecordableOperationDataType::Swap, pBegin.Get<GridPos>().Value,
                                    pEnd.Get<GridPos>().Value);
    // ExchangePieces is not called in this course, so from stays in pBegin and to in pEnd for all
    // that follows.
    const float seconds = BeginSwapping(pBegin, pEnd, mEnv.Settings->Logic.SwappingTime);

    // There must be an entry for the two kinds in this order, since the result is dereferenced
    // here and again at the end.
    const SkillName skill = PropPair::Find(fromType, toType)->Skill;
    if (skill == SkillName::Line2 || skill == SkillName::BombRow || skill == SkillName::BombCol) {
        mEnv.ViewApi->PropSwapToProp(pBegin, pEnd, direction);
    } else {
        mEnv.ViewApi->Tell(from, {.Cmd = ViewCmdType::CellSwap,
                                  .Duration = seconds,
                                  .TargetPos = pEnd.Get<Position>().Value.ConvertViewVector3(),
                                  .IsSwapBegin = true});
    }
    // Both grids get the same pair, first the piece that was moved, then the one that it was moved
    // onto. Only the copy on pEnd has IsEffectPoint set to true.
    PropCombineProp combination{false, fromType, from.Get<IsSuperProp>().Value, toType, to.Get<IsSuperProp>().Value};
    pBegin.Replace<PropCombineProp>(combination);
    combination.IsEffectPoint = true;
    pEnd.Replace<PropCombineProp>(combination);
    to.Replace<SwapDir>({direction});
    from.Replace<SwapDir>({DirectionOf(pEnd, pBegin)});
    // A footcloth under either grid tags both pieces, unlike in Exchange, where a piece takes
    // along only what it has left.
    if (mEnv.LogicApi->CheckHasFootcloth(pBegin) || mEnv.LogicApi->CheckHasFootcloth(pEnd)) {
        const int ticks = pBegin.Get<SwappingCell>().TargetFrame;
        from.Replace<FootclothTempTag>({ticks});
        to.Replace<FootclothTempTag>({ticks});
    }
    OnSwapSucceeded(pBegin, pEnd);
    mEnv.LogicApi->AddOpEffectTag(to, mEnv.LogicApi->GetUseStep(), 0, EliType::Prop, -1);

    mEnv.EventApi->Publish(PropPair::Find(fromType, toType)->OnSwapped);
}

// Only pEnd is checked, so the caller answers for pBegin. No footcloth is carried along, but
// ExchangePieces still records the swap.
bool SwapApi::TrySwapToEnd(Entity& pBegin, Entity& pEnd) {
    if (!LogicApi::CheckGridMidIsSwappable(pEnd)) {
        return false;
    }
    const float seconds = BeginSwapping(pBegin, pEnd, mEnv.Settings->Logic.EasySwappingTime);
    mEnv.ViewApi->CellSwap(pBegin, pEnd, seconds, ViewCmdType::CellEasySwap);
    ExchangePieces(pBegin, pEnd);
    return true;
}

// ---- Steps that they share

/// Returns the seconds that it takes.
float SwapApi::BeginSwapping(Entity& pBegin, Entity& pEnd, int pMilliseconds) {
    // The time goes through ticks and back, so the view gets the length that the logic counts and
    // not the raw milliseconds.
    const int ticks = mEnv.Clock.Ticks(pMilliseconds);
    for (Entity* grid : {&pBegin, &pEnd}) {
        LogicApi::SetGridState(*grid, GridState::Swapping);
        grid->Replace<SwappingCell>({.TargetFrame = ticks});
    }
    return mEnv.Clock.Frame2Time(ticks);
}

// The view is told while both pieces are still in their old places. Footcloths come last, since
// TakeFootclothAlong looks for the moved piece in its new grid.
void SwapApi::Exchange(Entity& pBegin, Entity& pEnd) {
    const float seconds = BeginSwapping(pBegin, pEnd, mEnv.Settings->Logic.SwappingTime);
    mEnv.ViewApi->CellSwap(pBegin, pEnd, seconds, ViewCmdType::CellSwap);
    ExchangePieces(pBegin, pEnd);
    TakeFootclothAlong(pBegin, pEnd);
    TakeFootclothAlong(pEnd, pBegin);
}

/// A match will find out from the record where the player moved them.
void SwapApi::ExchangePieces(Entity& pBegin, Entity& pEnd) {
    FallDownApi::SwapMidCellData(pBegin, pEnd);
    mEnv.Context.CreateEntity().Add<SwapGridData>(
        {.TargetFrame = mEnv.Clock.Ticks(mEnv.Settings->Logic.SwapDataRecordTime),
         .BeginPos = pBegin.Get<GridPos>().Value,
         .EndPos = pEnd.Get<GridPos>().Value});
}

// Only the view moves the pieces; their data stays where it is.
void SwapApi::Bounce(Entity& pBegin, Entity& pEnd) {
    const float seconds = BeginSwapping(pBegin, pEnd, mEnv.Settings->Logic.SwappingPingPongTime);
    mEnv.ViewApi->CellSwap(pBegin, pEnd, seconds, ViewCmdType::CellSwapPingPong);
    mEnv.AudioApi->PlaySound(Sound::SwapInvalid);
    mEnv.Game.Publish(AutoTestEvent::OnSwapInvalid);
}

/// A piece that leaves it spreads it where it is eliminated.
void SwapApi::TakeFootclothAlong(const Entity& pFrom, const Entity& pTo) {
    Entity* moved = pTo.CellIn<Mid>();
    if (moved && mEnv.LogicApi->CheckHasFootcloth(pFrom) && !mEnv.LogicApi->CheckHasFootcloth(pTo)) {
        moved->Replace<FootclothTempTag>({pFrom.Get<SwappingCell>().TargetFrame});
    }
}

void SwapApi::OnSwapSucceeded(Entity& pBegin, Entity& pEnd) {
    LogicApi& logic = *mEnv.LogicApi;
    // UseStep comes before the recorder, which is created for the number that GetUseStep then
    // returns. The callers tag their effects with that number afterwards, so they must call this
    // first.
    logic.UseStep(LogicApi::Prop2InputEffectType(&pBegin, &pEnd));
    mEnv.HintApi->HintCancel();
    logic.CreateOpEffectRecorder(logic.GetUseStep());
    mEnv.AudioApi->PlaySound(Sound::SwapValid);
    const SwapDirection direction = DirectionOf(pBegin, pEnd);
    const bool isVertical = direction == SwapDirection::Up || direction == SwapDirection::Down;
    if (isVertical && mEnv.Context.Has<BunnyCtrl>()) {
        pBegin.Replace<BunnyDataComp>({pBegin, true});
        pEnd.Replace<BunnyDataComp>({pEnd, true});
    }
}

void SwapApi::OnMatchBySwap(const Entity& pGrid, const MatchResult& pMatch) {
    // The grid must hold a piece, as one with a match does. Match types that are not listed below
    // are tagged but publish no event.
    mEnv.LogicApi->AddOpEffectTag(*pGrid.CellIn<Mid>(), mEnv.LogicApi->GetUseStep(), 0, EliType::ColorMatch, 1);
    switch (pMatch.MatchType) {
        case MatchType::Row:
        case MatchType::Col: mEnv.EventApi->Publish(EliminateEvent::Eli_SwapCombineRowCol); break;
        case MatchType::Fly: mEnv.EventApi->Publish(EliminateEvent::Eli_SwapCombineFly); break;
        case MatchType::Bomb: mEnv.EventApi->Publish(EliminateEvent::Eli_SwapCombineBomb); break;
        case MatchType::Rainbow: mEnv.EventApi->Publish(EliminateEvent::Eli_SwapCombineRainbow); break;
        default: break;
    }
}

}  // namespace Tolvar::Eliminate
