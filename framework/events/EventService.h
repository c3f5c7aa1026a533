#pragma once

#include "framework/Delegate.h"
#include "framework/Value.h"
#include "framework/core/Contracts.h"

#include <atomic>
#include <mutex>
#include <unordered_map>
#include <vector>

namespace ZelFramework::Core {

using EventCallback = Delegate<void(int pEventId, const Value& pParam1, const Value& pParam2)>;

/// Tells events by number (framework/events/EventIds.h) to whoever subscribed, in the order of subscribing. A
/// subscriber names itself as the target and takes all its subscriptions away before it dies:
///
///     events.Subscribe<&ScoreLabel::OnStep>(EliminateEvent::Eli_Step_Use, *this);
///     events.UnsubscribeByTarget(this);
///
/// While an event is being told, new subscribers wait for the next one and removed ones hear nothing more. What a
/// callback throws is logged, the others still hear the event. Only Publish() may be called from other threads.
class EventService : public IService, public ILateUpdate {
public:
    EventService() = default;
    ~EventService() override { Dispose(); }

    /// Everything else does nothing before it.
    void Init(HEnum::ContextType pContext) override;
    void Dispose() override;

    /// A callback without a target is ignored, and so is one that is there already.
    void Subscribe(int pEventId, EventCallback pCallback);
    template <auto Method, class Target>
    void Subscribe(int pEventId, Target& pTarget) {
        Subscribe(pEventId, EventCallback::Of<Method>(pTarget));
    }

    /// Takes away the first subscription of the target to this event.
    void Unsubscribe(int pEventId, const void* pTarget);
    /// Takes all subscribers away at once; an event that is being told still reaches them.
    void UnsubscribeByEventId(int pEventId);
    void UnsubscribeByTarget(const void* pTarget);

    /// Returns when everybody has heard it.
    void PublishImmediately(int pEventId, const Value& pParam1 = {}, const Value& pParam2 = {});
    /// Tells it in the next late update. From any thread.
    void Publish(int pEventId, Value pParam1 = {}, Value pParam2 = {});

    /// Tells what was published, and what is published meanwhile.
    void OnLateUpdate() override;

    /// The first living service that was initialised for a context, or null.
    static EventService* Find(HEnum::ContextType pContext);

private:
    // A removed one keeps its place, and may come back to it, until the removals are applied.
    enum class State { Live, Removed, Gone };
    struct Subscription {
        EventCallback mCallback;
        State mState = State::Live;
    };
    using Subscriptions = std::vector<Subscription>;

    struct Event {
        int mId;
        Value mParam1, mParam2;
    };

    template <class Visitor>
    void VisitAll(Visitor pVisitor);
    void ApplyRemovals();

    std::atomic<bool> mHasInit = false;
    std::unordered_map<int, std::shared_ptr<Subscriptions>> mSubscriptions;
    std::vector<std::shared_ptr<Subscriptions>> mBeingTold;  // while there are some, no list gets shorter
    std::vector<std::shared_ptr<Subscriptions>> mWithRemovals;

    std::mutex mQueueMutex;
    std::vector<Event> mQueue;
    size_t mNext = 0;  // in the queue
};

}  // namespace ZelFramework::Core
