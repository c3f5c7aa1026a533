#pragma once

#include "engine/async/Task.h"
#include "framework/timers/TimerService.h"

namespace ZelFramework::Core {

class AsyncService;

enum class AsyncActionState { Waiting, Running, Pause, Success, Fail };

/// How far an action of a sequence is. Whoever sets Pause holds the sequence up there until the state changes again.
struct AsyncAction {
    AsyncActionState State = AsyncActionState::Waiting;
};

/// A sequence of small actions that run one after another, over as many frames as they need; what is over at once runs
/// in the same frame. Lent by an AsyncService:
///
///     service.CreateAsyncOperatorOnUpdate()
///         .Until([this] { return mLoaded; }).DelayFrame(2).Do([this] { Show(); })
///         .Execute(true);
///
/// An action that throws is logged and ends its sequence.
class AsyncOperator {
public:
    using Action = std::function<void()>;
    using Predicate = std::function<bool()>;

    virtual ~AsyncOperator() = default;

    /// Real time, whatever the time scale.
    AsyncOperator& DelayTime(float pTime, TimeUnit pUnit);
    /// Over in the pFrames-th frame, the first included.
    AsyncOperator& DelayFrame(uint32_t pFrames);
    AsyncOperator& Do(Action pAction);
    /// Asks at once and after every interval of real time, once for each that has passed, until it hears true.
    AsyncOperator& DoUntil(float pInterval, TimeUnit pUnit, Predicate pPredicate);
    AsyncOperator& DoUntil(int pIntervalFrames, Predicate pPredicate);
    AsyncOperator& Until(Predicate pPredicate);

    /// Has the actions so far run pCount times in all.
    AsyncOperator& Repeat(int pCount);
    /// Appends copies of the other's actions.
    AsyncOperator& Merge(const AsyncOperator& pOther);

    /// Runs the first frame's part at once. With pAutoDelete the operator goes back to its service when it is done.
    virtual void Execute(bool pAutoDelete, Action pOnCompleted = {}) = 0;
    /// Runs a task that ends with the operator.
    virtual void StartRoutine(Engine::Task<> pRoutine) = 0;
    /// Stops and empties it; it can be filled again. Its service still lends it.
    virtual void Delete();

    /// The operator's actions, in their order.
    std::vector<std::shared_ptr<AsyncAction>> GetModel() const;

protected:
    struct Step;

    explicit AsyncOperator(AsyncService& pService) : mService(pService) {}
    bool HasNext() const { return mNext < mSteps.size(); }
    /// Runs the actions of one frame and after the last one pOnCompleted. True when the sequence is over and still
    /// belongs to who has begun it.
    bool Run(const Action& pOnCompleted);

    AsyncService& mService;
    Engine::Routines mRoutines;
    int mLife = 0;  ///< ends with Delete()

private:
    friend class AsyncService;
    AsyncOperator& Append(Step pStep);
    void AppendCopies(const AsyncOperator& pOther, size_t pCount);

    std::vector<std::shared_ptr<Step>> mSteps;
    size_t mNext = 0;
    int mLending = 0;  // how often it has been lent
};

/// Goes on in the timer step of its service. Executed again without new actions, it is done at once.
class AsyncOperator_OnUpdate : public AsyncOperator {
public:
    explicit AsyncOperator_OnUpdate(AsyncService& pService) : AsyncOperator(pService) {}
    void Execute(bool pAutoDelete, Action pOnCompleted = {}) override;
    void StartRoutine(Engine::Task<> pRoutine) override;
    void Delete() override;
    void OnUpdate();

private:
    bool mIsRunning = false;
    bool mAutoDelete = false;
    Action mOnCompleted;
};

/// Goes on where tasks do. It runs until it is deleted: actions appended after the end run, too, and end it again.
class AsyncOperator_OnRoutine : public AsyncOperator {
public:
    explicit AsyncOperator_OnRoutine(AsyncService& pService) : AsyncOperator(pService) {}
    void Execute(bool pAutoDelete, Action pOnCompleted = {}) override;
    /// Runs a routine in place of the sequence.
    void StartRoutine(Engine::Task<> pRoutine) override;

private:
    Engine::Task<> Sequence(bool pAutoDelete, Action pOnCompleted);
};

}  // namespace ZelFramework::Core
