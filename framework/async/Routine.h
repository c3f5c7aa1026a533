#pragma once

#include "engine/async/Task.h"
#include "framework/Delegate.h"

namespace ZelFramework {

/// Small routines without an owner: they run until their end, or until they are stopped by the number that starting
/// them gives. Times count game time.
///
/// Callbacks that Wait() pass a queue which lets a limited number run at once.
class Routine {
public:
    using Action = std::function<void()>;
    using Condition = std::function<bool()>;
    /// A routine that is still to be started; null takes a frame.
    using Later = std::function<Engine::Task<>()>;

    /// How many waiting callbacks may run at once; with 0 they wait until it is raised.
    static inline int MaxWaitCount = 999;

    static int Start(Engine::Task<> pRoutine);
    static void Stop(int pRoutine);
    static void StopAll();

    /// Calls after a time; in the next frame when pMilliseconds is 0 or less.
    static int Delay(Action pCall, int pMilliseconds);
    static int Call(Action pCall, Condition pWhen);
    /// Calls, waits and calls again for as long as the condition holds. Without an interval once a frame.
    static int Loop(Action pCall, Condition pWhile, int pIntervalMilliseconds = 0, int pDelayMilliseconds = 0);

    /// Calls when the condition holds. None counts as met: it calls at once and returns 0, unless pForceWait is set.
    static int Wait(Condition pWhen, Action pCall, bool pForceWait = false);
    /// Calls with the task's result.
    template <class T>
    static int Wait(Engine::Task<T> pTask, std::function<void(T)> pCall) {
        return Start(WaitFor(std::move(pTask), std::move(pCall)));
    }
    static int Wait(Engine::Task<> pTask, Action pCall);

    // Tasks for others to wait for: a time that ends in the frame in which it is used up, and a task with others after
    // it, side by side or one by one. Those side by side pass the queue when they are done.
    static Engine::Task<> WaitTime(float pSeconds);
    static Engine::Task<> Call(Engine::Task<> pFirst, bool pParallel, std::vector<Later> pAfters);

    // What the system tells the program. An equal callback is called once, and those for the end not again after it.
    using Callback = Delegate<void()>;
    static void CallWhenQuit(Callback pCall);
    static void CallWhenFocus(Callback pCall);
    static void CallWhenBlur(Callback pCall);
    static void CallWhenPause(Callback pCall);
    static void CallWhenContinue(Callback pCall);

private:
    template <class T>
    static Engine::Task<> WaitFor(Engine::Task<T> pTask, std::function<void(T)> pCall) {
        T result = co_await pTask;
        co_await CallInQueue([&] { pCall(std::move(result)); });
    }
    static Engine::Task<> CallInQueue(Action pCall);
};

}  // namespace ZelFramework
