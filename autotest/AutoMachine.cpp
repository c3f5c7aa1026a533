/*
 * Plays levels by machine in two ways. The component AutoMachine gathers events as request bits,
 * OnUpdate turns them into at most one change of state a frame, and Running starts the routine
 * Play, which makes moves on the visible board. PlayOut does without frames and states: it ticks a
 * given board in a loop until the level ends, a limit is reached or the caller has enough. Both
 * get their moves from a MovePlayer and hand them to the board's InputApi.
 */
#include "autotest/AutoMachine.h"

#include "autotest/ai/DecisionTreePlayer.h"
#include "board/model/BoardEvents.h"
#include "board/model/components/Managers.h"
#include "board/pipeline/Boards.h"
#include "board/pipeline/EcsController.h"
#include "board/rules/InputApi.h"
#include "board/rules/LogicApi.h"
#include "engine/async/Jobs.h"
#include "engine/async/Wait.h"
#include "framework/core/ZelDriver.h"
#include "framework/events/EventService.h"
#include "game/Managers.h"
#include "widgets/dialogs/TipsUtil.h"

using ZelFramework::AutoTestEvent;
using ZelFramework::Core::ZelDriver;

namespace Tolvar::AutoTestNew {

using namespace Eliminate;
using enum AutoMachineState;

/// Null when no level is being played.
static EcsEnv* LevelInPlay() {
    EcsEnv* env = EcsController::MainEnv();
    return env && env->Context.Has<LevelStateMgr>() && env->LogicApi->GetLevelState() == LevelState::Running ? env
                                                                                                             : nullptr;
}

// ---- From state to state

void AutoMachine::OnWake() {
    sInstance = this;
    Owner().KeepAcrossScenes();
}

/// Once there is somebody to tell of them.
void AutoMachine::HearEvents() {
    // The flag is set only once the service exists, so a frame without it leaves room for another
    // try, and later frames do not subscribe twice.
    if (!ZelDriver::GlobalEventSvc || std::exchange(mHearsEvents, true)) {
        return;
    }
    for (int event = AutoTestEvent::ToInitState; event <= AutoTestEvent::ToReStart; ++event) {
        ZelDriver::GlobalEventSvc->Subscribe<&AutoMachine::OnEvent>(event, *this);
    }
}

void AutoMachine::OnDestroy() {
    // Without a subscription the service may not have existed, so the flag is asked before the
    // pointer is used.
    if (mHearsEvents) {
        ZelDriver::GlobalEventSvc->UnsubscribeByTarget(this);
    }
}

void AutoMachine::OnEvent(int pEventId, const Value&, const Value&) {
    // An event's distance from ToInitState picks the entry, so this list must keep the order of
    // the events.
    constexpr AutoMachineState LeadTo[] = {Init, Running, Pause, AutoMachineState::Stop, Default};
    mRequests.set(static_cast<size_t>(LeadTo[pEventId - AutoTestEvent::ToInitState]));
}

void AutoMachine::OnUpdate() {
    HearEvents();
    struct Way {
        AutoMachineState From, To, Request;
    };
    static constexpr Way Ways[] = {{Default, Init, Init},     {Init, Running, Running},
                                   {Running, Pause, Pause},   {Running, AutoMachineState::Stop, AutoMachineState::Stop},
                                   {Pause, Running, Running}, {AutoMachineState::Stop, Running, Default}};
    // A request that does not fit the present state stays set until it does. If Init and Running
    // are both asked for in Default, this frame enters Init and the next one Running.
    for (const Way& way : Ways) {
        if (way.From == mState && mRequests[static_cast<size_t>(way.Request)]) {
            for (const Way& lead : Ways) {  // what led here is done
                // Clears the requests that can lead to the state being left. Otherwise the Running
                // request that started play would still be set in Pause and resume it at once.
                if (lead.To == mState) {
                    mRequests.reset(static_cast<size_t>(lead.Request));
                }
            }
            return Enter(way.To);
        }
    }
}

void AutoMachine::Enter(AutoMachineState pState) {
    mState = pState;
    // Ends the Play routine of the state being left, so that no two of them make moves at once.
    StopRoutines();
    // A player given by SetPlayer or made earlier is kept.
    if (pState == Init && !mPlayer) {
        mPlayer = std::make_shared<DecisionTreePlayer>(AutoTestCfg::Load(), *Managers::Scheme);
    } else if (pState == Running && LevelInPlay()) {
        TipsUtil::Show("开启自动化测试", TipsColor::Green);
        StartRoutine(Play());
    } else if (pState == AutoMachineState::Stop) {
        TipsUtil::Show("停止自动化测试");
    }
}

void AutoMachine::Start() {
    // Old requests could otherwise move the machine on in the next frame. Init comes before
    // Running because it makes the player that Play needs.
    mRequests.reset();
    Enter(Init);
    Enter(Running);
}

void AutoMachine::Stop() {
    if (mState == Running) {
        mRequests.reset();
        Enter(AutoMachineState::Stop);
    }
}

// ---- A level

/// Players look at a copy, on another thread, so that the game goes on while they think.
Engine::Task<> AutoMachine::Play() {
    constexpr int StableFrames = 10;
    for (int stable = 0; EcsEnv* env = LevelInPlay();) {
        const bool isReady = env->LogicApi->CheckBoardIsStable() && env->InputApi->AllowInputFrameLoop();
        // The frames must be ready in a row: nine ready ones and then a busy one put the count
        // back to 0.
        stable = isReady ? stable + 1 : 0;
        if (stable == StableFrames) {
            stable = 0;
            const std::shared_ptr<EcsEnv> board = CopyBoard(*env);
            // The worker holds its own share of board and player, so both stay alive if the
            // routine is stopped or SetPlayer puts another player in place meanwhile.
            const auto choose = [board, player = mPlayer] { return player->AITurn(*board); };
            auto choosing = Engine::OnWorker(choose);
            const std::optional<OperationModel> move = co_await choosing;
            // While the player was thinking, the level may have ended or given way to another; the
            // move would not belong to that board.
            if (LevelInPlay() != env) {
                break;
            }
            if (move) {  // else the board is about to be rearranged
                env->InputApi->ProcessOperation(move->CurPos, move->Dir);
            }
        }
        co_await Engine::NextFrame();
    }
}

int PlayOut(EcsEnv& pEnv, MovePlayer& pPlayer, const std::function<bool()>& pGoesOn) {
    constexpr int MostTicks = 3600, MostMoves = 300;
    // A level already running goes on as it stands. Any other is put to Before and ticked until it
    // runs, 3600 ticks at most.
    if (pEnv.LogicApi->GetLevelState() != LevelState::Running) {
        pEnv.LogicApi->SetLevelState(LevelState::Before);
    }
    for (int tick = 0; tick < MostTicks && pEnv.LogicApi->GetLevelState() != LevelState::Running; ++tick) {
        pEnv.LogicUpdate();
    }
    int moves = 0, waits = 0;
    WaitUntilBoardStable(pEnv);
    // Turns with and without a move have their own limits, so a board that offers none still ends
    // the loop. Twelve moves and two empty turns return 12.
    while (!IsOver(pEnv.LogicApi->GetLevelState()) && moves < MostMoves && waits < MostTicks) {
        const std::optional<OperationModel> move = pPlayer.AITurn(pEnv);
        if (move) {
            pEnv.InputApi->ProcessOperation(move->CurPos, move->Dir);
        }
        WaitUntilBoardStable(pEnv);
        ++(move ? moves : waits);  // without one, the board is about to be rearranged
        // Asked once the board is at rest again, so pGoesOn sees all that the move has caused.
        if (move && !pGoesOn()) {
            break;
        }
    }
    return moves;
}

}  // namespace Tolvar::AutoTestNew
