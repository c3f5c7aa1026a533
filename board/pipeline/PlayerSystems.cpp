/*
 * Hands out rewards, ends a turn once the effects of its move are over, and searches for and shows
 * hints. Nothing is kept here between ticks: progress lies in components such as RewardMgr,
 * WinStreakReward and HintMgr, with counters that IsDue tests. Work that takes time is split, so
 * that one tick starts it and adds a delay component, and a later tick finds that component due,
 * removes it and finishes.
 */
#include "board/model/BoardEvents.h"
#include "board/model/LevelData.h"
#include "board/pipeline/LevelStages.h"
#include "board/rules/ChargeApi.h"
#include "board/rules/EventApi.h"
#include "board/rules/FallDownApi.h"
#include "board/rules/HintApi.h"
#include "board/rules/InputApi.h"
#include "board/rules/LogicApi.h"
#include "board/rules/LogicSystems.h"
#include "board/rules/MatchApi.h"
#include "board/rules/MultiBoardApi.h"
#include "board/rules/RewardApi.h"
#include "framework/logging/HLog.h"
#include "ids/GlobalEvent.h"

#include <algorithm>
#include <optional>

using ZelFramework::AutoTestEvent;
using ZelFramework::EliminateEvent;
using ZelFramework::GlobalEvent;
using ZelFramework::HLog;

/// What the player is given, is shown, and has to wait for.
namespace Tolvar::Eliminate {

// ---- Rewards

/// Not while the camera moves: what is in view then is not what will be. What is given to a level that comes back to
/// where it was stopped would be in no record.
static bool CanGiveRewards(EcsEnv& pEnv) {
    const LevelState state = pEnv.LogicApi->GetLevelState();
    // RewardMgr has to exist, since both reward systems dereference its entity without another
    // check.
    return pEnv.ProcessMode != LevelProcessMode::Recover && pEnv.Context.Has<RewardMgr>() &&
           !pEnv.MultiBoardApi->CheckMultiBoardMoving() &&
           (state == LevelState::Before || state == LevelState::Running || state == LevelState::NoStep ||
            state == LevelState::CameraMoving);
}

/// The board has to come to rest with room for them.
static void KeepPlayerWaiting(EcsEnv& pEnv, bool& pIsLockedInput) {
    // The flag remembers that a reward disabled the button, so that the caller can enable it again
    // once if the wait ends without a gift.
    pIsLockedInput = true;
    pEnv.Game.SetLevelSettingButtonInteractable(false);
}

/// Counts a tick. True every time the wait is over.
template <class Counter>
static bool IsTimeToCheck(Counter& pCounter) {
    if (!IsDue(pCounter)) {
        return false;
    }
    pCounter.CurFrame = 0;
    return true;
}

// Gives booster and step rewards in two phases. One tick places them and adds
// DelayCompleteRewardGive; when that is due, the two Completed flags tell which stage to report.
void RewardSystem(EcsEnv& pEnv) {
    RewardApi& api = *pEnv.RewardApi;
    if (!api.State.EnableGiveReward || !CanGiveRewards(pEnv)) {
        return;
    }
    Entity& manager = *pEnv.Context.EntityOf<RewardMgr>();
    auto& rewards = manager.Get<RewardMgr>();
    if (manager.Has<DelayCompleteRewardGive>()) {
        if (!IsDue(manager.Get<DelayCompleteRewardGive>())) {
            return;
        }
        manager.Remove<DelayCompleteRewardGive>();
        if (std::exchange(rewards.GiveBoosterRewardCompleted, false)) {
            LevelStages::OnGiveBoosterRewardStageCompleted(pEnv);
            pEnv.EventApi->Publish(EliminateEvent::Eli_OnGiveBoosterRewardCompleted);
        }
        if (std::exchange(rewards.GiveStepRewardCompleted, false)) {
            pEnv.Game.SetLevelSettingButtonInteractable(true);
            pEnv.LogicApi->SetLevelState(LevelState::Running);
        }
        return;
    }
    if (!IsTimeToCheck(rewards)) {
        return;
    }
    const auto hasRoom = [&](const std::vector<int>& pItems) {
        return !pItems.empty() && api.CheckHasEnoughGrid(pItems);
    };
    // An empty list does not count as room, so a level with nothing to give does not lock the
    // player.
    const bool isRoom = hasRoom(rewards.BoosterReward) || hasRoom(rewards.AddStepReward);
    if (isRoom) {
        KeepPlayerWaiting(pEnv, rewards.IsLockedInputForWaitingGiveReward);
    }
    if (!pEnv.FallDownApi->State.IsBoardStable) {
        return;
    }
    // Either nothing is left to give, or the room has gone while the board settled. A lock set
    // earlier is lifted, and a later check tries again.
    if (!isRoom) {
        if (std::exchange(rewards.IsLockedInputForWaitingGiveReward, false)) {
            pEnv.Game.SetLevelSettingButtonInteractable(true);
        }
        return;
    }
    // A list is cleared only when its gift succeeded; a failed one stays for the next check.
    const auto give = [&](std::vector<int>& pItems) {
        const bool isGiven = !pItems.empty() && api.TryGiveRewards(pItems);
        if (isGiven) {
            pItems.clear();
        }
        return isGiven;
    };
    rewards.GiveBoosterRewardCompleted = give(rewards.BoosterReward);
    rewards.GiveStepRewardCompleted = give(rewards.AddStepReward);
    if (rewards.GiveBoosterRewardCompleted || rewards.GiveStepRewardCompleted) {
        manager.Add<DelayCompleteRewardGive>(
            {.TargetFrame = pEnv.Clock.Ticks(pEnv.Settings->Logic.PropGenFlyTime) + 1});
        // Cleared because the delay takes over the wait. Otherwise the next check, finding the
        // lists empty, would enable the button.
        rewards.IsLockedInputForWaitingGiveReward = false;
    }
}

void WinStreakRewardSystem(EcsEnv& pEnv) {
    RewardApi& api = *pEnv.RewardApi;
    if (!CanGiveRewards(pEnv) || !pEnv.Context.Get<WinStreakReward>().ReadyToGiveWinStreakReward) {
        return;
    }
    auto& reward = pEnv.Context.Get<WinStreakReward>();
    if (!IsTimeToCheck(reward) || !api.CheckHasWinStreakReward()) {
        return;
    }
    const bool isStable = pEnv.FallDownApi->State.IsBoardStable;
    if (!api.CheckHasGridToGiveWinStreakReward()) {
        // While pieces still move, room may yet appear, so the lock stays until the board is
        // stable.
        if (isStable && std::exchange(reward.IsLockedInputForWaitingGiveReward, false)) {
            pEnv.Game.SetLevelSettingButtonInteractable(true);
            pEnv.Game.Publish(AutoTestEvent::SetAIInputActive, true);
        }
        return;
    }
    KeepPlayerWaiting(pEnv, reward.IsLockedInputForWaitingGiveReward);
    pEnv.Game.Publish(AutoTestEvent::SetAIInputActive, false);
    if (!isStable) {
        return;
    }
    // The pieces may arrive when this level is over.
    const auto onGiven = [&pEnv, level = EntityRef(*pEnv.Context.EntityOf<RewardMgr>()), data = pEnv.CurLevelData] {
        // The entity is looked up again because it may be gone by now, and the comparison of the
        // data rejects a level that has replaced this one.
        if (pEnv.Context.Find(level) && pEnv.CurLevelData == data) {
            pEnv.Context.Get<WinStreakReward>().IsLockedInputForWaitingGiveReward = false;
            LevelStages::OnGiveWinStreakRewardStageCompleted(pEnv);
            pEnv.EventApi->Publish(EliminateEvent::Eli_OnGiveWinStreakRewardCompleted);
        }
    };
    // Both flags change before the call, so code that it runs at once already sees the reward as
    // given. A failure restores them, and the next check tries again.
    reward.IsGiveRewardDone = true;
    reward.ReadyToGiveWinStreakReward = false;
    if (!api.TryGiveWinStreakReward(onGiven)) {
        reward.IsGiveRewardDone = false;
        reward.ReadyToGiveWinStreakReward = true;
    }
}

// ---- What a move has started

void OpEffectRecorderSystem(EcsEnv& pEnv) {
    // Drops the effects that are over from the recorder of each move, then the empty recorders,
    // and ends the turn when none has been left for a number of ticks.
    auto* ctrl = pEnv.Context.TryGet<OpEffectRecorderCtrl>();
    if (!ctrl) {
        return;
    }
    // Goes backwards, since RemoveAt would shift the entries not yet visited.
    for (size_t i = ctrl->Recorders.Size(); i-- > 0;) {
        auto& [step, recorder] = ctrl->Recorders.EntryAt(i);
        std::erase_if(recorder.OpEffectTags, [&, move = step](EntityRef pTagged) {
            Entity* entity = pEnv.Context.Find(pTagged);
            auto* tag = entity ? entity->TryGet<OpEffectTag>() : nullptr;
            // The tag is gone or belongs to another move by now. Only this recorder's reference
            // goes; a tag of another move stays on its entity.
            if (!tag || tag->Recorder != move) {
                return true;
            }
            if (tag->ValidFrame == 0) {
                entity->Remove<OpEffectTag>();
                return true;
            }
            // A positive count falls by one a tick: 2 becomes 1, then 0, and the third tick
            // removes the tag. A negative count does not run out here.
            tag->ValidFrame -= tag->ValidFrame > 0;
            return false;
        });
        if (recorder.OpEffectTags.empty()) {
            ctrl->Recorders.RemoveAt(i);
        }
    }
    // CurFrame rises only when a step was used and no recorder is left. With 3 frames to wait and
    // a count from 0, three ticks return and the fourth goes on.
    if (!ctrl->IsUseStep || !ctrl->Recorders.Empty() || ctrl->CurFrame++ < ctrl->CheckCompleteFrameCount) {
        return;
    }
    ctrl->IsUseStep = false;
    if (pEnv.Settings->Logic.TurnSwitchType == ETurnSwitchType::OpEffectComplete) {
        pEnv.LogicApi->OnTurnCompleted();
    }
}

// ---- Hints

static void OnNoHints(EcsEnv& pEnv) {
    constexpr int TriesWithoutMatches = 32;
    // A board that cannot be shuffled is dead only if it has no prop either; with a prop, the
    // level state is left as it is.
    if (const auto arrangement = pEnv.HintApi->TryGetShuffleDatas(TriesWithoutMatches)) {
        pEnv.HintApi->ShuffleBoard(*arrangement, true);
        pEnv.EventApi->PublishGlobal(GlobalEvent::Global_ReshuffleSuccess);
        pEnv.Game.Publish(AutoTestEvent::ShuffleOnNoHints);
    } else if (!pEnv.LogicApi->CheckBoardHasProp(false)) {
        pEnv.EventApi->PublishGlobal(GlobalEvent::Global_ReshuffleFailed);
        HLog::Warning("Call level designer, Game dead! LevelId：{0}", pEnv.CurLevelData->Level);
        pEnv.LogicApi->SetLevelState(LevelState::DeadGame);
    }
}

static bool CanHint(EcsEnv& pEnv) {
    const auto* hints = pEnv.Context.TryGet<HintMgr>();
    return pEnv.AllowHint && hints && hints->Enable && pEnv.InputApi->AllowInputFrameLoop();
}

/// All hints of the board; none if the search fails, which begins anew then.
static std::optional<std::vector<HintData>> FindHints(EcsEnv& pEnv) {
    // No value and an empty list differ: an empty list makes HintSystem shuffle or end the level,
    // which a failed search must not do.
    try {
        return pEnv.HintApi->TryFindHints({.SingleProps = true, .TwoProps = true, .All = true});
    } catch (const std::exception& error) {
        HLog::Error("HintSystem Execute TryFindHints error! Exception: {0}", error.what());
        pEnv.Context.Get<HintMgr>().CurFrame = 0;
        return std::nullopt;
    }
}

void HintSystem(EcsEnv& pEnv) {
    if (!CanHint(pEnv)) {
        return;
    }
    Entity* manager = pEnv.Context.EntityOf<HintMgr>();
    // Comes before the test of IsHinting, which is set when this delay is added. The search is
    // repeated, since the result of the first one is not kept.
    if (auto* delay = manager->TryGet<DelayHintComp>(); delay && IsDue(*delay)) {
        manager->Remove<DelayHintComp>();
        const auto found = FindHints(pEnv);
        if (found && pEnv.HintApi->SelectHints(*found)) {
            pEnv.HintApi->PlayHintAnim();
        }
    }
    auto& hint = manager->Get<HintMgr>();
    if (hint.IsHinting) {
        return;
    }
    const ChargeApi& charge = *pEnv.ChargeApi;
    // The idle time starts from zero again while the board moves, or while the charge is full and
    // not yet over its time.
    if (!pEnv.FallDownApi->State.IsBoardStable || (charge.CheckIsChargeFull() && !charge.CheckChargeReadyOverTime())) {
        hint.CurFrame = 0;
        return;
    }
    if (!IsDue(hint)) {
        return;
    }
    // Set before the search, so that later ticks stop above and do not search again after each
    // interval.
    hint.IsHinting = true;
    const auto found = FindHints(pEnv);
    if (!found) {
        return;
    }
    if (found->empty()) {
        OnNoHints(pEnv);
        return;
    }
    const bool isSpecial = std::ranges::any_of(*found, HintApi::IsSpecialHint, &HintData::HintType);
    const EliLogicCfg& cfg = pEnv.Settings->Logic;
    manager->Replace<DelayHintComp>(
        {.TargetFrame = pEnv.Clock.Ticks(isSpecial ? cfg.HintIntervalTime : cfg.HintIntervalTime2)});
}

void RandomHintSystem(EcsEnv& pEnv) {
    // IsDue stands last, so the counter rests while hints are not allowed.
    if (auto* next = pEnv.Context.TryGet<NextHintData>(); next && CanHint(pEnv) && IsDue(*next)) {
        pEnv.HintApi->SelectNextHint();
        pEnv.HintApi->PlayHintAnim();
    }
}

void ShufflingBoardSystem(EcsEnv& pEnv) {
    for (Entity& board : pEnv.Context.Each<ShufflingBoard>()) {
        if (!IsDue(board.Get<ShufflingBoard>())) {
            continue;
        }
        for (EntityRef grid : board.Get<ShufflingBoard>().Grids) {
            LogicApi::SetGridState(*pEnv.Context.Find(grid), GridState::Idle);
        }
        board.Remove<ShufflingBoard>();
        // Matching waits until the grids of this board are Idle and its shuffle mark is gone.
        pEnv.MatchApi->TryMatchInCurFrame();
    }
}

}  // namespace Tolvar::Eliminate
