/*
 * Starts levels on the game's own board and drives their logic by hand, with as many ticks a frame
 * as the speed asks for. The constructor silences log and sounds, OnBuilt applies the switches
 * again to the built level, and Run waits for the beginning and then ticks until the caller, an
 * exception or the time limit ends it. The destructor gives back frame loop, game speed and log.
 * Machine time limits the wait, the thread's processor time the play.
 */
#include "autotest/UnattendedLevel.h"

#include "audio/AudioController.h"
#include "board/model/BoardEvents.h"
#include "board/view/BoardView.h"
#include "engine/async/Wait.h"
#include "framework/core/ZelDriver.h"
#include "framework/events/EventService.h"
#include "framework/logging/HLog.h"
#include "framework/util/TimeTickUtil.h"
#include "level/EliminateModule.h"
#include "level/GameFacts.h"

#include <cmath>
#include <ctime>

using ZelFramework::Core::ZelDriver;

namespace Tolvar::AutoTestNew {

using namespace Eliminate;

double MachineTime() {
    return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count();
}

std::string MachineTimeAfter(double pSeconds) {
    // Fractions of a second are cut off, so 90.7 adds 90. The time is passed on in milliseconds.
    const int64_t time = std::time(nullptr) + static_cast<int64_t>(pSeconds);
    return ZelFramework::LocalTimeText("%Y-%m-%d %H:%M:%S", 1000 * time);
}

Engine::Task<> UntilInHall() {
    const std::function<bool()> isThere = [] { return GameFacts::Get().State == GameState::Hall; };
    co_await Engine::Until(isThere);
}

/// What this thread has had of the processor, so that nothing is out of time because the machine does other things.
static double ProcessorTime() {
    // Each thread has its own count, so two readings can be compared only when the same thread
    // took them.
    timespec time = {};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return static_cast<double>(time.tv_sec) + static_cast<double>(time.tv_nsec) / 1e9;
}

/// The search for moves stays as it is: a board without any is rearranged.
void EnableBoardView(bool pEnable, bool pEnableEvents) {
    // The main board must exist by now. A board that is seen has its events, whatever
    // pEnableEvents says.
    EcsEnv& env = *EcsController::MainEnv();
    env.EnableView(pEnable ? EliminateModule::Instance().View.get() : nullptr);
    env.IsEnableEvent = pEnable || pEnableEvents;
    env.AllowHintAnim = pEnable;
    EliminateModule::Instance().EnableAudio(pEnable);
}

UnattendedLevel::UnattendedLevel(float pSpeed, const Way& pWay) : mSpeed(std::clamp(pSpeed, 1.0f, 150.0f)), mWay(pWay) {
    ZelFramework::HLog::Enable(false);
    EnableBoardView(mWay.EnableView, mWay.EnableEvents);
    AudioController::Instance().StopAll();
}

UnattendedLevel::~UnattendedLevel() {
    EliminateModule::Instance().Board->AllowLogicFrameLoop = true;
    EliminateModule::Instance().SetGameRatio(1);
    ZelFramework::HLog::Enable(true);
}

bool UnattendedLevel::Request(int pLevel, LevelProcessMode pMode) {
    EliminateModule& module = EliminateModule::Instance();
    // An unknown level is refused before anything in the game is changed.
    if (!module.Levels->IsValidLevel(pLevel)) {
        return false;
    }
    module.SetLevel(pLevel, false);
    ZelDriver::GlobalEventSvc->Publish(ZelFramework::AutoTestEvent::SetShowLevelHeadSkeletal, false);
    module.PublishStartOrRestart(pLevel, pMode, {});
    return true;
}

void UnattendedLevel::OnBuilt() {
    EnableBoardView(mWay.EnableView, mWay.EnableEvents);
    // The limit of 99 holds for the game's ratio alone; Run still makes up to 150 ticks a frame.
    EliminateModule::Instance().SetGameRatio(std::min(mSpeed, 99.0f));
}

Engine::Task<UnattendedLevel::End> UnattendedLevel::Run(std::function<bool()> pHasBegun,
                                                        std::function<bool()> pGoesOn) {
    const double latestBegin = MachineTime() + 60;
    const auto isDecided = [&] { return mIsStopped || pHasBegun() || MachineTime() > latestBegin; };
    co_await Engine::Until(isDecided);
    // Stop counts only here. A level that has begun is played even if Stop was called during the
    // wait, and from then on pGoesOn has to end it.
    if (!pHasBegun()) {
        co_return mIsStopped ? End::Over : End::OutOfTime;
    }
    EcsController& board = *EliminateModule::Instance().Board;
    // The loop below makes the ticks from here on; the board's own frame loop would add more.
    board.AllowLogicFrameLoop = false;
    const int ticks = static_cast<int>(std::nearbyint(mSpeed));
    // The limit falls evenly from 60 seconds at speed 1 to LeastSeconds at speed 150. With
    // LeastSeconds 10, speed 150 gives 60 + 149 * (10 - 60) / 149 = 10.
    const double deadline = ProcessorTime() + 60 + (mSpeed - 1) * (mWay.LeastSeconds - 60) / 149;
    while (true) {
        co_await Engine::NextFrame();
        for (int i = 0; i < ticks; ++i) {
            try {
                board.ProcessLogicFrame();
                // Inside the try as well, so an exception from the caller's check also ends the
                // level with its text in Error.
                if (!pGoesOn()) {
                    co_return End::Over;
                }
            } catch (const std::exception& error) {
                Error = error.what();
                co_return End::Exception;
            }
            // Looked at after every tick, so that a frame of 150 slow ticks does not run far past
            // the limit.
            if (ProcessorTime() > deadline) {
                co_return End::OutOfTime;
            }
        }
    }
}

}  // namespace Tolvar::AutoTestNew
