/*
 * Starts coroutines that call something later, repeatedly or after a condition, and passes system
 * events on to callbacks. Everything started here lives in one shared set, so the numbers returned
 * by the starting methods serve Stop(), and 0 stands for nothing started. Both Wait() methods make
 * their delayed calls through CallInQueue(), which holds them back while too many are under way.
 */
#include "framework/async/Routine.h"

#include "engine/core/Application.h"
#include "engine/core/AtEnd.h"
#include "engine/core/Call.h"
#include "engine/core/Clock.h"

namespace ZelFramework {
namespace {

// Never destroyed: routines may hold what ends before static objects do.
Engine::Routines& sRoutines = *new Engine::Routines;
// Callbacks that CallInQueue() is running right now.
int sCalling = 0;

Engine::Task<> WaitMilliseconds(int pMilliseconds) {
    co_await Engine::Seconds(static_cast<float>(pMilliseconds) * 0.001f);
}

// One frame without a condition.
Engine::Task<> WaitUntil(Routine::Condition pWhen) {
    if (pWhen) {
        co_await Engine::Until(std::move(pWhen));
    } else {
        co_await Engine::NextFrame();
    }
}

/// Listens to the system from its first use to the end of the program.
struct Listeners {
    using List = std::vector<Routine::Callback>;
    List mQuit, mFocus, mBlur, mPause, mContinue;

    Listeners() {
        Engine::Application& system = Engine::Application::Get();
        // The list is emptied before the calls, so each quit callback runs once at most, while the
        // lists for the other events are kept.
        system.Quitting.Add([this] { CallAll(std::exchange(mQuit, {})); });
        system.Focused.Add([this](bool pHasFocus) { CallAll(pHasFocus ? mFocus : mBlur); });
        system.Paused.Add([this](bool pIsPaused) { CallAll(pIsPaused ? mPause : mContinue); });
    }

    // Callbacks may register others meanwhile; those are first called at the next event.
    static void CallAll(List pCalls) {  // a copy, which stays as it is
        for (const Routine::Callback& call : pCalls) {
            call();
        }
    }
    static void Add(List Listeners::*pList, Routine::Callback pCall) {
        // Made by the first registration, so events before that are not heard. It is never
        // destroyed, as the handlers hold its address.
        static Listeners& sListeners = *new Listeners;
        List& calls = sListeners.*pList;
        // Registering an equal callback again moves it to the end instead of having it called
        // twice.
        std::erase(calls, pCall);
        calls.push_back(std::move(pCall));
    }
};

}  // namespace

int Routine::Start(Engine::Task<> pRoutine) {
    return sRoutines.Start(std::move(pRoutine));
}

void Routine::Stop(int pRoutine) {
    sRoutines.Stop(pRoutine);
}

void Routine::StopAll() {
    sRoutines.StopAll();
}

int Routine::Delay(Action pCall, int pMilliseconds) {
    // The lambda captures nothing on purpose: parameters are kept in the coroutine's frame, while
    // captures would die with the lambda object when this method returns.
    auto routine = [](Action pThen, int pTime) -> Engine::Task<> {
        co_await WaitMilliseconds(pTime);
        pThen();
    };
    return pCall ? Start(routine(std::move(pCall), pMilliseconds)) : 0;
}

int Routine::Call(Action pCall, Condition pWhen) {
    auto routine = [](Action pThen, Condition pTest) -> Engine::Task<> {
        co_await WaitUntil(std::move(pTest));
        pThen();
    };
    return pCall ? Start(routine(std::move(pCall), std::move(pWhen))) : 0;
}

int Routine::Loop(Action pCall, Condition pWhile, int pIntervalMilliseconds, int pDelayMilliseconds) {
    auto routine = [](Action pEach, Condition pTest, int pInterval, int pDelay) -> Engine::Task<> {
        if (pDelay > 0) {
            co_await WaitMilliseconds(pDelay);
        }
        // The condition is asked after the delay and before each call, so there may be no call at
        // all. The interval starts when the call has returned.
        while (pTest()) {
            Engine::Call(pEach);
            co_await WaitMilliseconds(pInterval);
        }
    };
    return pWhile ? Start(routine(std::move(pCall), std::move(pWhile), pIntervalMilliseconds, pDelayMilliseconds)) : 0;
}

int Routine::Wait(Condition pWhen, Action pCall, bool pForceWait) {
    // Without a condition the call happens before this returns, unless pForceWait asks for the one
    // frame that WaitUntil() then takes.
    if (!pWhen && !pForceWait) {
        Engine::Call(pCall);
        return 0;
    }
    auto routine = [](Condition pTest, Action pThen) -> Engine::Task<> {
        co_await WaitUntil(std::move(pTest));
        co_await CallInQueue(std::move(pThen));
    };
    return Start(routine(std::move(pWhen), std::move(pCall)));
}

int Routine::Wait(Engine::Task<> pTask, Action pCall) {
    auto routine = [](Engine::Task<> pFirst, Action pThen) -> Engine::Task<> {
        co_await pFirst;
        co_await CallInQueue(std::move(pThen));
    };
    return Start(routine(std::move(pTask), std::move(pCall)));
}

Engine::Task<> Routine::WaitTime(float pSeconds) {
    // The current frame's time is subtracted before the first test: 0.05 s with frames of 0.02 s
    // leaves 0.03, then 0.01, then less than nothing, which makes two waits.
    while ((pSeconds -= Engine::Clock::DeltaTime()) > 0) {
        co_await Engine::NextFrame();
    }
}

Engine::Task<> Routine::Call(Engine::Task<> pFirst, bool pParallel, std::vector<Later> pAfters) {
    co_await pFirst;
    // Only its use count matters. With three tasks beside this one it is 4, and it falls back to 1
    // as their callbacks are destroyed.
    const auto running = std::make_shared<char>();  // whoever runs beside this task holds it until the end
    for (const Later& after : pAfters) {
        if (after && pParallel) {
            // The callback does nothing; it is there to hold a copy of running for as long as the
            // task lasts.
            Wait(after(), [running] {});
        } else if (after) {
            co_await after();
        } else if (!pParallel) {
            // In a sequence an empty entry stands for a pause of one frame; in parallel it is
            // skipped.
            co_await Engine::NextFrame();
        }
    }
    while (running.use_count() > 1) {
        co_await Engine::NextFrame();
    }
}

void Routine::CallWhenQuit(Callback pCall) {
    Listeners::Add(&Listeners::mQuit, std::move(pCall));
}
void Routine::CallWhenFocus(Callback pCall) {
    Listeners::Add(&Listeners::mFocus, std::move(pCall));
}
void Routine::CallWhenBlur(Callback pCall) {
    Listeners::Add(&Listeners::mBlur, std::move(pCall));
}
void Routine::CallWhenPause(Callback pCall) {
    Listeners::Add(&Listeners::mPause, std::move(pCall));
}
void Routine::CallWhenContinue(Callback pCall) {
    Listeners::Add(&Listeners::mContinue, std::move(pCall));
}

Engine::Task<> Routine::CallInQueue(Action pCall) {
    // Asked again after each pause, since others that waited may have taken the free places first.
    while (sCalling >= MaxWaitCount) {
        co_await Engine::Frames(2);
    }
    ++sCalling;
    // The count has to fall again after every call; otherwise it would stay at MaxWaitCount one
    // day and hold back all later calls.
    const Engine::AtEnd called([] { --sCalling; });
    Engine::Call(pCall);
}

}  // namespace ZelFramework
