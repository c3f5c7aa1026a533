/*
 * Turns item ids and win streak stages into special pieces and puts them on the board. An id or
 * stage first becomes a list of pieces, then TryFindValidPos lists the free places and
 * GetOptimalPosLst picks among them, and last each piece is recorded and its conversion is handed
 * to GenerateApi. Whether something is waiting or under way is read from RewardMgr and
 * WinStreakReward in the shared context. Piece kinds are drawn from EliminateRand.Aside, while the
 * choice among places shuffles with EliminateRand itself.
 */
#include "board/rules/RewardApi.h"

#include "board/model/components/Props.h"
#include "board/rules/EliminateApi.h"
#include "board/rules/GenerateApi.h"
#include "board/rules/HintApi.h"
#include "board/rules/LogicApi.h"
#include "engine/core/Call.h"
#include "engine/core/NamedEnum.h"
#include "framework/logging/HLog.h"
#include "ids/SoundIds.h"

#include <algorithm>
#include <map>

using ZelFramework::HLog;
using ZelFramework::Utility::HRandom;

namespace Tolvar::Eliminate {

// ---- What is waiting

static CellType RandomLine(HRandom& pRandom) {
    // The upper bound is exclusive, as the index draws further down rely on, so this yields 0 or
    // 1: a row or a column.
    return pRandom.GetInt(0, 2) == 0 ? CellType::Row : CellType::Col;
}

/// Each piece is an item as a booster, with bought moves, and as a booster for a limited time.
std::optional<RewardApi::Reward> RewardApi::RewardOf(int pItemId, HRandom& pRandom) {
    // Only 1004 to 1006 set IsForSteps, which later decides how the piece is recorded. For
    // example, 1005 and 10020 both give a bomb, but only 1005 counts as one that came with moves.
    switch (pItemId) {
        case 1001:
        case 1004:
        case 10010: return Reward{RandomLine(pRandom), pItemId == 1004};
        case 1002:
        case 1005:
        case 10020: return Reward{CellType::Bomb, pItemId == 1005};
        case 1003:
        case 1006:
        case 10030: return Reward{CellType::Rainbow, pItemId == 1006};
        // An unknown id is logged and gives no reward. Callers skip it, so it takes up no place
        // either.
        default: HLog::Error("GetRewardCellCount error! 尚未实现的奖励发放，itemId：{0}", pItemId); return {};
    }
}

// Counts the ids that RewardOf knows: of 1001, 1002 and 7 it counts two, and logs an error for 7.
// The throwaway generator keeps mere counting from drawing on the board's own random numbers.
int RewardApi::GetRewardCellCount(const std::vector<int>& pItemIds) {
    HRandom unused(0);
    return static_cast<int>(
        std::ranges::count_if(pItemIds, [&](int pId) { return RewardOf(pId, unused).has_value(); }));
}

bool RewardApi::CheckHasBoosterReward() {
    return !mEnv.Context.Get<RewardMgr>().BoosterReward.empty();
}
bool RewardApi::CheckHasAddStepReward() {
    return !mEnv.Context.Get<RewardMgr>().AddStepReward.empty();
}
// Stage 0 means that there is no streak to reward, and IsGiveRewardDone keeps the same streak from
// paying out twice.
bool RewardApi::CheckHasWinStreakReward() {
    const auto& reward = mEnv.Context.Get<WinStreakReward>();
    return reward.Stage >= 1 && !reward.IsGiveRewardDone;
}
// Only raises the flag; the pieces themselves are given by TryGiveWinStreakReward.
void RewardApi::EnableToGiveWinStreakReward() {
    mEnv.Context.Get<WinStreakReward>().ReadyToGiveWinStreakReward = true;
}

// All three signs are read from the one entity that holds RewardMgr, so WinStreakReward has to sit
// on it as well. Any single one of them is enough to keep the player waiting.
bool RewardApi::CheckIsGivingReward() {
    const Entity& manager = *mEnv.Context.EntityOf<RewardMgr>();
    return manager.Get<RewardMgr>().IsLockedInputForWaitingGiveReward || manager.Has<DelayCompleteRewardGive>() ||
           manager.Get<WinStreakReward>().IsLockedInputForWaitingGiveReward;
}

std::vector<CellType> RewardApi::GetWinStreakReward() {
    const int stage = mEnv.Context.Get<WinStreakReward>().Stage;
    // Drawn anew on each call, even for stage 0. Two calls may therefore differ in the line piece,
    // so a caller must keep the list that it got and not ask again.
    const CellType line = RandomLine(mEnv.EliminateRand.Aside);
    switch (stage) {
        case 0: return {};
        case 1: return {CellType::Fly, line};
        case 2: return {CellType::Fly, CellType::Bomb, line};
        case 3: return {CellType::Fly, CellType::Bomb, line, CellType::Rainbow};
        default: HLog::Error("GetWinStreakReward error! 尚未实现的连胜阶段：{0}", stage); return {};
    }
}
// Must agree with the lengths of the lists in GetWinStreakReward: stages 1, 2 and 3 give 2, 3 and
// 4 pieces. Counting here spares the random draw that building the list would cost.
int RewardApi::GetWinStreakRewardCount() {
    const int stage = mEnv.Context.Get<WinStreakReward>().Stage;
    if (stage < 0 || stage > 3) {
        HLog::Error("GetWinStreakRewardCount error! 尚未实现的连胜阶段：{0}", stage);
        return 0;
    }
    return stage == 0 ? 0 : stage + 1;
}

// ---- Where there is room

bool RewardApi::TryFindValidPos(int pCount, std::vector<GridPosition>& pPlaces) {
    // The list is started afresh, so what the caller had in it is lost.
    pPlaces.clear();
    mEnv.LogicApi->EachGrid([&](const Entity& pGrid) {
        const Entity* cell = pGrid.CellIn<Mid>();
        // The middle piece must be a shown, resting, ordinary one with a colour of its own and
        // nothing on top. It must also not be locked or already picked by a rainbow or a fly, as
        // converting it would take away the target of an effect under way.
        if (cell && pGrid.Is<IsShowing>() && LogicApi::IsResting(pGrid) && !pGrid.CellIn<Top>() &&
            LogicApi::MidType(pGrid) == CellType::Normal && cell->Get<CellColor>().Value != ColorType::Colorful &&
            !cell->Has<BeRainbowSelected>() && !cell->Has<LockCellEliminate>() && !cell->Has<BeFlySelectedData>() &&
            cell->Has<LogicView>()) {
            pPlaces.push_back(pGrid.Get<GridPos>().Value);
        }
    });
    // The list is complete even when the answer is false. A count of 0 is met by an empty list
    // too.
    return static_cast<int>(pPlaces.size()) >= pCount;
}

bool RewardApi::CheckHasEnoughGrid(const std::vector<int>& pItemIds) {
    std::vector<GridPosition> places;
    return TryFindValidPos(GetRewardCellCount(pItemIds), places);
}

bool RewardApi::CheckHasGridToGiveWinStreakReward() {
    std::vector<GridPosition> places;
    return TryFindValidPos(GetWinStreakRewardCount(), places);
}

std::vector<GridPosition> RewardApi::GetOptimalPosLst(const std::vector<GridPosition>& pPlaces, int pCount) {
    // What a place is good for, from the least to the best; 0 for those that no move needs.
    constexpr HintType Worths[] = {HintType::Synthetise_Normal, HintType::Synthetise_Col,
                                   HintType::Synthetise_Row,    HintType::Synthetise_Fly,
                                   HintType::Synthetise_Bomb,   HintType::Synthetise_Rainbow};
    // Starting every candidate at 0 also marks which places are allowed, since the hints below may
    // name others.
    std::map<GridPosition, std::ptrdiff_t> worth;
    for (GridPosition place : pPlaces) {
        worth[place] = 0;
    }
    for (const HintData& hint : mEnv.HintApi->TryFindHints({})) {
        const auto* kind = std::ranges::find(Worths, hint.HintType);
        // Hints of other kinds say nothing about worth, and a hint whose moving piece is chained
        // is left out, so it protects no place.
        if (kind == std::end(Worths) || LogicApi::CheckHasChain(*mEnv.LogicApi->GetGrid(hint.CurPos))) {
            continue;
        }
        // The moved piece matters to a move as much as those it joins.
        std::vector<GridPosition> needed = hint.Points;
        needed.push_back(hint.CurPos);
        for (GridPosition place : needed) {
            if (const auto known = worth.find(place); known != worth.end()) {
                // A place in several moves keeps its highest worth. Synthetise_Bomb is at index 4
                // and counts 5, so a place that also serves a normal match, worth 1, stays at 5.
                // The added 1 keeps 0 free for places without a move.
                known->second = std::max(known->second, kind - std::begin(Worths) + 1);
            }
        }
    }
    std::vector<GridPosition> chosen = pPlaces;
    // The sort below is stable, so shuffling first makes the choice random among places of equal
    // worth.
    mEnv.EliminateRand.Shuffle(chosen);
    std::ranges::stable_sort(chosen, {}, [&](GridPosition pPlace) { return worth[pPlace]; });
    // A negative count gives an empty list, and one beyond the places gives them all.
    chosen.resize(std::min(chosen.size(), static_cast<size_t>(std::max(pCount, 0))));
    // Without this second shuffle the first reward of the list would land on the least needed
    // place each time.
    mEnv.EliminateRand.Shuffle(chosen);
    return chosen;
}

// ---- Giving

bool RewardApi::TryGiveRewards(const std::vector<int>& pItemIds) {
    // All or nothing: either every known reward gets a place or none is given. The kinds are drawn
    // before the room is checked, so a failed call has used up random numbers, and a retry may
    // turn a row into a column. With no known id it succeeds and gives nothing.
    std::vector<Reward> rewards;
    for (int id : pItemIds) {
        if (const auto reward = RewardOf(id, mEnv.EliminateRand.Aside)) {
            rewards.push_back(*reward);
        }
    }
    std::vector<GridPosition> places;
    if (!TryFindValidPos(static_cast<int>(rewards.size()), places)) {
        return false;
    }
    places = GetOptimalPosLst(places, static_cast<int>(rewards.size()));
    // The room was checked for this very number, so places and rewards are equally long and can
    // share an index.
    for (size_t i = 0; i < rewards.size(); ++i) {
        Give(places[i], rewards[i]);
    }
    return true;
}

void RewardApi::Give(GridPosition pPosition, const Reward& pReward) {
    if (pReward.IsForSteps) {
        GiveAddStepProp(pPosition, pReward.Prop);
    } else {
        GiveBoosterProp(pPosition, pReward.Prop);
    }
}

// The place is drawn evenly from the caller's list, without weighing hints or checking that it is
// still free. Erasing it keeps the next call from landing on the same grid. An unknown id leaves
// the list as it was.
void RewardApi::GiveReward(int pItemId, std::vector<GridPosition>& pPlaces) {
    HRandom& chance = mEnv.EliminateRand.Aside;
    const auto reward = RewardOf(pItemId, chance);
    if (pPlaces.empty()) {
        HLog::Error("GiveReward error! posLst is null or empty!");
    } else if (reward) {
        const auto place = pPlaces.begin() + chance.GetInt(0, static_cast<int>(pPlaces.size()));
        Give(*place, *reward);
        pPlaces.erase(place);
    }
}

// When there is no room, nothing is given and pCompleted is not called, so the caller can try
// again later.
bool RewardApi::TryGiveWinStreakReward(std::function<void()> pCompleted) {
    const std::vector<CellType> props = GetWinStreakReward();
    std::vector<GridPosition> places;
    if (!TryFindValidPos(static_cast<int>(props.size()), places)) {
        return false;
    }
    places = GetOptimalPosLst(places, static_cast<int>(props.size()));
    // The view is asked first and gets the pieces, the places and the callback. If it answers
    // true, nothing is placed here and the callback is left to it; otherwise the pieces are placed
    // directly below.
    if (mEnv.ViewApi->WinStreakGiveReward(mEnv.Context.Get<WinStreakReward>().Stage, props, places, pCompleted)) {
        return true;
    }
    for (size_t i = 0; i < props.size(); ++i) {
        GiveWinStreakProp(places[i], props[i]);
    }
    Engine::Call(pCompleted);
    return true;
}

/// pTypes stand in the order Row, Col, Fly, Bomb, Rainbow.
void RewardApi::Record(GridPosition pPosition, CellType pProp, const RecordableOperationDataType (&pTypes)[5]) {
    if (!LogicApi::CheckIsProp(pProp)) {
        throw std::invalid_argument("Only special pieces are given, not " + Engine::NameOf(pProp));
    }
    // The position in the array is the distance from Row, so Row to Rainbow must stay consecutive
    // in CellType. The check above keeps other kinds from indexing outside the five.
    mEnv.RecordData(pTypes[static_cast<int>(pProp) - static_cast<int>(CellType::Row)], pPosition);
}

void RewardApi::GiveBoosterProp(GridPosition pPosition, CellType pProp) {
    using enum RecordableOperationDataType;
    Record(pPosition, pProp, {BoosterPropRow, BoosterPropCol, BoosterPropFly, BoosterPropBomb, BoosterPropRainbow});
    ReleasePropCell(pPosition, pProp, {});
}

void RewardApi::GiveAddStepProp(GridPosition pPosition, CellType pProp) {
    using enum RecordableOperationDataType;
    Record(pPosition, pProp, {AddStepPropRow, AddStepPropCol, AddStepPropFly, AddStepPropBomb, AddStepPropRainbow});
    ReleasePropCell(pPosition, pProp, {});
}

static EliData ByReward(EcsEnv& pEnv) {
    // Each call takes a new index, so every given piece counts as an elimination of its own.
    return {.Reason = EliminateReason::ConvertToOtherCell,
            .EliType = EliType::Reward,
            .EliIndex = pEnv.EliminateApi->NextEliminateIndex()};
}

void RewardApi::GiveWinStreakProp(GridPosition pPosition, CellType pProp) {
    using enum RecordableOperationDataType;
    Record(pPosition, pProp,
           {WinStreakPropRow, WinStreakPropCol, WinStreakPropFly, WinStreakPropBomb, WinStreakPropRainbow});
    mEnv.AudioApi->PlaySound(Sound::BoosterFalling);
    if (Entity* grid = mEnv.LogicApi->GetGrid(pPosition)) {
        // Converts directly, without the delay and the lock that ReleasePropCell uses for its
        // flight.
        mEnv.GenerateApi->ConvertToOtherCell(ByReward(mEnv), CellGeneratingType::GenerateAnywhere, {pProp}, *grid, 0);
    }
}

// With a default Arrival the piece is shown flying in, and the grid converts after PropGenFlyTime.
// A position without a grid is ignored.
void RewardApi::ReleasePropCell(GridPosition pPosition, CellType pProp, const Arrival& pArrival) {
    Entity* grid = mEnv.LogicApi->GetGrid(pPosition);
    if (!grid) {
        return;
    }
    if (pArrival.IsShown) {
        mEnv.ViewApi->GenRewardProp(pPosition, pProp, pArrival.FlyFrom, true);
    }
    // A delay of 0 is a real value and means no wait; only negative ones fall back to the setting.
    const int delay =
        pArrival.DelayFrame >= 0 ? pArrival.DelayFrame : mEnv.Clock.Ticks(mEnv.Settings->Logic.PropGenFlyTime);
    mEnv.GenerateApi->DelayConvertToOtherCell(delay, ByReward(mEnv), CellGeneratingType::GenerateAnywhere, {pProp},
                                              *grid, 0);
    if (pArrival.IsShown) {
        // The lock gets no end time here, so the grid stays closed while the piece is in flight
        // until something lifts it.
        mEnv.LogicApi->LockGrid(*grid, GridLockReason::GenThrowing, LogicApi::Forever);
    }
}

void RewardApi::GiveProp(CellType pProp) {
    std::vector<GridPosition> places;
    // Without a free place the piece is silently dropped. The draw is even over all places, unlike
    // the weighed choice for rewards.
    if (TryFindValidPos(1, places)) {
        const int drawn = mEnv.EliminateRand.Aside.GetInt(0, static_cast<int>(places.size()));
        ReleasePropCell(places[static_cast<size_t>(drawn)], pProp, {});
    }
}

// ---- The end of a won level

void RewardApi::ProcessSuccess(int pLockTime, int pAnimTime) {
    mEnv.LogicApi->ResetColorLst();
    const int flyTicks = mEnv.Clock.Ticks(pAnimTime);
    const int lockTicks = mEnv.Clock.Ticks(pLockTime);
    // Special pieces are only collected during the walk and set off after it. By then the ordinary
    // pieces have left their grids, and the walk is not disturbed by what the eliminations change.
    std::vector<Entity*> props;
    mEnv.LogicApi->EachGrid([&](Entity& pGrid) {
        Entity* cell = pGrid.CellIn<Mid>();
        if (!cell || !pGrid.Is<IsShowing>() || !cell->Has<LogicView>()) {
            return;
        }
        // A special piece on a grid that is not idle does not go off, but flies away like the
        // ordinary ones.
        if (LogicApi::CheckHasProp(pGrid) && pGrid.Get<GState>().Value == GridState::Idle) {
            props.push_back(&pGrid);
            return;
        }
        // The view counts in seconds and the logic in ticks: 1500 milliseconds become 1.5 here,
        // while DestroyCell gets flyTicks.
        mEnv.ViewApi->Tell(*cell, {.Cmd = ViewCmdType::FlyCellOnLevelSuccess,
                                   .Duration = static_cast<float>(pAnimTime) / 1000,
                                   .IntArg = pGrid.Get<GridPos>().Value.Column});
        // The grid lets go of the piece at once, though the piece itself lives on until its
        // DestroyCell is due, so that it can be seen flying.
        pGrid.Replace<Mid>();
        cell->Replace<DestroyCell>({.TargetFrame = flyTicks});
        LogicApi::SetGridState(pGrid, GridState::Idle);
        mEnv.LogicApi->LockGrid(pGrid, GridLockReason::Default, lockTicks, true);
    });
    for (Entity* grid : props) {
        mEnv.EliminateApi->EliminateGrid(*grid, {.Reason = EliminateReason::OnLevelSuccess,
                                                 .EliType = EliType::OnLevelSuccess,
                                                 .EliIndex = mEnv.EliminateApi->NextEliminateIndex()});
    }
}

}  // namespace Tolvar::Eliminate
