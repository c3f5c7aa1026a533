#include "framework/async/Routine.h"

namespace ZelFramework {
namespace {

// Never destroyed: routines may hold what ends before static objects do.
Engine::Routines& sRoutines = *new Engine::Routines;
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
        while (pTest()) {
            if (pEach) {
                pEach();
            }
            co_await WaitMilliseconds(pInterval);
        }
    };
    return pWhile ? Start(routine(std::move(pCall), std::move(pWhile), pIntervalMilliseconds, pDelayMilliseconds)) : 0;
}

int Routine::Wait(Condition pWhen, Action pCall, bool pForceWait) {
    if (!pWhen && !pForceWait) {
        if (pCall) {
            pCall();
        }
        return 0;
    }
    auto routine = [](Condition pTest, Action pThen) -> Engine::Task<> {
        co_await WaitUntil(std::move(pTest));
        co_await CallInQueue(std::move(pThen));
    };
    return Start(routine(std::move(pWhen), std::move(pCall)));
}

Engine::Task<> Routine::CallInQueue(Action pCall) {
    while (sCalling >= MaxWaitCount) {
        co_await Engine::Frames(2);
    }
    struct Place {
        Place() { ++sCalling; }
        ~Place() { --sCalling; }  // also when the callback throws
    } place;
    if (pCall) {
        pCall();
    }
}

}  // namespace ZelFramework
