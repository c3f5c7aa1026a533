/*
 * Chooses, while a level runs, a move with a special piece that the player should be taught. Board
 * events arm mDelay, OnLateUpdate counts it down, and Search matches the moves on the board
 * against the priority list and leaves its choice in mChosen and CurHintData. The choice holds
 * until the next OnLateUpdate: if a guide is showing by then, CurHintData stays until
 * OnHintCompleted or TakeBack, otherwise the choice is dropped. Counts of moves made are kept in
 * the settings and so outlast the level. RefreshGuideTasks has to come before Add, because mConfig
 * is read as soon as the list holds a task.
 */
#include "guide/DynamicGuideInLevelCtrl.h"

#include "board/model/BoardEvents.h"
#include "board/model/RunningLevel.h"
#include "board/pipeline/EcsController.h"
#include "board/rules/HintApi.h"
#include "board/rules/LogicApi.h"
#include "board/rules/RewardApi.h"
#include "engine/core/Clock.h"
#include "engine/core/NamedEnum.h"
#include "engine/core/Settings.h"
#include "engine/input/Input.h"
#include "framework/core/ZelDriver.h"
#include "guide/GuideApi.h"
#include "ids/GlobalEvent.h"
#include "lua_ui/windows/LuaUIMgr.h"

#include <algorithm>
#include <utility>

using ZelFramework::EliminateEvent;
using ZelFramework::Core::ZelDriver;

namespace Tolvar::Guide {

using namespace Eliminate;

namespace {

/// The board tells of each kind of move with an event; they have one order.
constexpr int FirstEvent = EliminateEvent::Eli_SwapCombineRowCol, LastEvent = EliminateEvent::Eli_SwapRainbow2;

// Converts by offset, so the events and the enumerators must keep the same order. FirstEvent gives
// CombineRowCol (1000), and the event four after it gives 1004, which is Line2.
DynamicGuideType TypeOfEvent(int pEventId) {
    return static_cast<DynamicGuideType>(static_cast<int>(DynamicGuideType::CombineRowCol) + pEventId - FirstEvent);
}

// Row and column hints share one type. A kind of hint that is not taught gives nullopt, and Search
// passes over it.
std::optional<DynamicGuideType> TypeOfHint(HintType pHint) {
    switch (pHint) {
        case HintType::Synthetise_Row:
        case HintType::Synthetise_Col: return DynamicGuideType::CombineRowCol;
        case HintType::Synthetise_Fly: return DynamicGuideType::CombineFly;
        case HintType::Synthetise_Bomb: return DynamicGuideType::CombineBomb;
        case HintType::Synthetise_Rainbow: return DynamicGuideType::CombineRainbow;
        case HintType::Trigger_Line2: return DynamicGuideType::Line2;
        case HintType::Trigger_FlyLine: return DynamicGuideType::LineFly;
        case HintType::Trigger_LineBomb: return DynamicGuideType::LineBomb;
        case HintType::Trigger_RainbowLine: return DynamicGuideType::LineRainbow;
        case HintType::Trigger_Fly2: return DynamicGuideType::Fly2;
        case HintType::Trigger_FlyBomb: return DynamicGuideType::FlyBomb;
        case HintType::Trigger_RainbowFly: return DynamicGuideType::FlyRainbow;
        case HintType::Trigger_Bomb2: return DynamicGuideType::Bomb2;
        case HintType::Trigger_RainbowBomb: return DynamicGuideType::BombRainbow;
        case HintType::Trigger_Rainbow2: return DynamicGuideType::Rainbow2;
        default: return std::nullopt;
    }
}

// The enumerator's number is part of the key: Line2 is saved under
// "SaveKey_DynamicGuideType_1004". Renumbering the types would part players from their counts.
std::string SaveKey(DynamicGuideType pType) {
    return "SaveKey_DynamicGuideType_" + std::to_string(static_cast<int>(pType));
}

// The two cells of the swap come first, CurPos and the one that Dir leads to, then the other cells
// of the hint. Nothing is sorted or made unique.
std::vector<GridPosition> GridsOf(const HintData& pHint) {
    std::vector<GridPosition> grids = {pHint.CurPos, pHint.CurPos + pHint.Dir};
    grids.insert(grids.end(), pHint.Points.begin(), pHint.Points.end());
    return grids;
}

}  // namespace

void DynamicGuideInLevelCtrl::Init() {
    using This = DynamicGuideInLevelCtrl;
    ZelDriver::GlobalEventSvc->Subscribe<&This::OnLevelState>(ZelFramework::GlobalEvent::Global_ChangeLevelState,
                                                              *this);
    // Level states come from the global service, moves from the running level's own one. That
    // service is used here and again in Dispose, so it has to exist at both times.
    ZelFramework::Core::EventService& board = *RunningLevel::Get().EventSvc;
    board.Subscribe<&This::OnBoardStable>(EliminateEvent::Eli_Board_Stable, *this);
    board.Subscribe<&This::OnStepUse>(EliminateEvent::Eli_Step_Use, *this);
    for (int event = FirstEvent; event <= LastEvent; ++event) {
        board.Subscribe<&This::OnOperation>(event, *this);
    }
}

void DynamicGuideInLevelCtrl::Dispose() {
    ZelDriver::GlobalEventSvc->UnsubscribeByTarget(this);
    RunningLevel::Get().EventSvc->UnsubscribeByTarget(this);
}

void DynamicGuideInLevelCtrl::RefreshGuideTasks(const GuideConfig& pConfig,
                                                const std::vector<const GuideTaskConfig*>& pTasks) {
    mConfig = &pConfig;
    mChosen = nullptr;
    // A move left from the old tasks would make Search return early. The count for this level and
    // the cool-down are kept, so a refresh in mid-level grants no extra guides.
    CurHintData.reset();
    mDelay.reset();
    mPriorityList.clear();
    for (const GuideTaskConfig* task : pTasks) {
        Add(*task);
    }
}

void DynamicGuideInLevelCtrl::Add(const GuideTaskConfig& pTask) {
    // Tasks are compared by address, so one that is offered twice stands in the list once.
    if (pTask.ActivateCondition == GuideCondition::DynamicGuideInLevel &&
        std::ranges::count(mPriorityList, &pTask) == 0) {
        const int priority = pTask.DynamicGuidePriority;
        // Keeps the list sorted, with equal priorities in the order they were added: into 1, 2, 5
        // a new 2 goes just before the 5.
        mPriorityList.insert(
            std::ranges::upper_bound(mPriorityList, priority, {}, &GuideTaskConfig::DynamicGuidePriority), &pTask);
    }
}

std::vector<GridPosition> DynamicGuideInLevelCtrl::FillHintGPos() const {
    return CurHintData ? GridsOf(*CurHintData) : std::vector<GridPosition>();
}

// ---- What happens in the level

void DynamicGuideInLevelCtrl::OnLevelState(int, const Value& pState, const Value&) {
    const auto state = pState.As<LevelState>();
    if (state == LevelState::Before) {
        mLevelCount = mCoolDownStepCount = 0;
        IsCanProcessDynamicGuide = true;
    } else if (state == LevelState::Running) {
        mDelay = 0;  // unless a finger is on the board
    }
}

void DynamicGuideInLevelCtrl::OnBoardStable(int, const Value&, const Value&) {
    constexpr float AtOnce = 0.0001f;
    if (mPriorityList.empty()) {
        return;
    }
    // Each time the board comes to rest the countdown starts again from its full length.
    if (mConfig->AfterStableTime > AtOnce) {
        mDelay = mConfig->AfterStableTime;
    } else {
        // This way skips OnLateUpdate and with it the test for a held finger.
        Search();
    }
}

void DynamicGuideInLevelCtrl::OnStepUse(int, const Value&, const Value&) {
    // A move ends the countdown; the board's next rest arms it again.
    mDelay.reset();
    // With a count of 3, the third move brings it to 0 and allows guides again. At 0 the flag is
    // left alone, so a step of the guide that forbids them is not overruled by moves.
    if (mCoolDownStepCount > 0 && --mCoolDownStepCount == 0) {
        IsCanProcessDynamicGuide = true;
    }
}

/// Counted only until it is no longer taught.
void DynamicGuideInLevelCtrl::OnOperation(int pEventId, const Value&, const Value&) {
    const DynamicGuideType type = TypeOfEvent(pEventId);
    const int count = Engine::Settings::Get().GetInt(SaveKey(type));
    // The count stops at the limit: with a limit of 3, a saved 2 becomes 3 and stays there. Where
    // several tasks share the type, the highest limit decides.
    if (std::ranges::any_of(mPriorityList, [&](const GuideTaskConfig* pTask) {
            return pTask->DynamicGuideType == type && count < pTask->MaxOperationCount();
        })) {
        Engine::Settings::Get().SetInt(SaveKey(type), count + 1);
    }
}

void DynamicGuideInLevelCtrl::ClearGuideData() {
    Engine::VisitEnumerators<DynamicGuideType>(
        [](std::string_view, DynamicGuideType pType) { Engine::Settings::Get().SetInt(SaveKey(pType), 0); });
    mLevelCount = 0;
}

// ---- The choice

bool DynamicGuideInLevelCtrl::IsWanted(const GuideTaskConfig& pTask) const {
    const int level = GuideApi::GetLevel();
    // Both ends of the range belong to it: 5 and 10 admit levels 5 to 10.
    return level >= pTask.LevelRange[0] && level <= pTask.LevelRange[1] &&
           Engine::Settings::Get().GetInt(SaveKey(pTask.DynamicGuideType)) < pTask.MaxOperationCount();
}

bool DynamicGuideInLevelCtrl::IsChosen(const GuideTaskConfig& pTask) const {
    return mChosen == &pTask && ZelFramework::Core::LuaUIMgr::Instance()->IsOnTop("Level") &&
           RunningLevel::Get().GetLevelState() == LevelState::Running;
}

void DynamicGuideInLevelCtrl::Search() {
    // Cleared before the checks, so a search that gives up is not repeated in each update but
    // waits for the next event.
    mDelay.reset();
    EcsEnv* env = EcsController::MainEnv();
    // The order matters: the context is checked before the rules are asked, and the empty list
    // before mConfig is read. CurHintData bars a second choice while a move is still being shown.
    // With a maximum of 2, counts 0 and 1 pass and 2 stops.
    if (!env->Context.Has<RewardMgr>() ||  // the level has been left meanwhile
        mPriorityList.empty() || mConfig->TriggerDynamicGuideMaxCountInLevel <= static_cast<float>(mLevelCount) ||
        CurHintData || !IsCanProcessDynamicGuide || env->RewardApi->CheckHasBoosterReward() ||
        env->RewardApi->CheckHasWinStreakReward() || env->RewardApi->CheckIsGivingReward() ||
        env->LogicApi->CheckGoalIsAllCompleted() || env->LogicApi->CheckIsSelectedMagic()) {
        return;
    }
    std::map<DynamicGuideType, HintData> moves;
    for (HintData& hint : env->HintApi->TryFindHints({.SingleProps = true, .TwoProps = true})) {
        const auto type = TypeOfHint(hint.HintType);
        // A move that would make a special piece is left out if one of its cells already holds
        // such a piece.
        if (type &&
            (!hint.IsSynthetiseSingleProp() || std::ranges::none_of(GridsOf(hint), &GuideApi::HasSpecialPiece))) {
            // One move is kept for each type; a later hint replaces an earlier one.
            moves[*type] = std::move(hint);
        }
    }
    // The list is sorted, so the first match is the one with the lowest priority number.
    const auto chosen = std::ranges::find_if(mPriorityList, [&](const GuideTaskConfig* pTask) {
        return moves.contains(pTask->DynamicGuideType) && IsWanted(*pTask);
    });
    if (chosen != mPriorityList.end()) {
        mChosen = *chosen;
        CurHintData = std::move(moves[mChosen->DynamicGuideType]);
        ++mLevelCount;
    }
}

void DynamicGuideInLevelCtrl::OnHintCompleted(const GuideTaskConfig& pTask) {
    // Without a current move this does nothing, so a second call neither restarts the cool-down
    // nor removes a task.
    if (CurHintData) {
        CurHintData.reset();
        CoolDown();
        std::erase(mPriorityList, &pTask);
    }
}

void DynamicGuideInLevelCtrl::CoolDown() {
    // With 3 steps, guides are barred until OnStepUse has counted three moves; with 0 they stay
    // allowed.
    mCoolDownStepCount = mConfig->DynamicGuideCoolDownStepCount;
    IsCanProcessDynamicGuide = mCoolDownStepCount < 1;
}

void DynamicGuideInLevelCtrl::TakeBack() {
    // mChosen is still set if the task has not begun, and then no cool-down follows. Either way
    // the guide no longer counts towards the level's maximum.
    if (!std::exchange(mChosen, nullptr)) {
        CoolDown();  // it was there for a moment, and would flicker if quick players met it at each move
    }
    CurHintData.reset();
    --mLevelCount;
}

void DynamicGuideInLevelCtrl::OnLateUpdate(bool pIsShowing) {
    if (mChosen && !pIsShowing) {
        TakeBack();
    }
    // Cleared before the search below, whose own choice has to last until the next call.
    mChosen = nullptr;
    // A finger on the board may be about to move a piece.
    if (mDelay && (*mDelay -= Engine::Clock::DeltaTime()) <= 0 && !Engine::Input::ButtonHeld()) {
        // While a button is held the delay runs on below zero, so the search comes in the first
        // update after the release, unless a move has cancelled it.
        Search();
    }
}

}  // namespace Tolvar::Guide
