/*
 * Keeps a list of callbacks for each event number and calls them at once or, for queued events, in
 * the late update. Unsubscribing a target only marks its entries; they are erased when no event is
 * being told, so that the indices of a running loop stay right. The mutex guards the queue alone,
 * which is why subscribing and telling belong to one thread. Initialised services are also entered
 * in a table by context, through which others find them.
 */
#include "framework/events/EventService.h"

#include "engine/core/Log.h"
#include "framework/logging/HLog.h"

#include <algorithm>
#include <array>

namespace ZelFramework::Core {
namespace {

std::array<std::atomic<EventService*>, HEnum::ContextCount> sServices;  // by context

}  // namespace

EventService* EventService::Find(HEnum::ContextType pContext) {
    return sServices[static_cast<size_t>(pContext)];
}

void EventService::Init(HEnum::ContextType pContext) {
    // A second call has no effect, even for another context, until Dispose() resets the flag.
    if (!mHasInit.exchange(true)) {
        EventService* none = nullptr;
        sServices[static_cast<size_t>(pContext)].compare_exchange_strong(none, this);
    }
}

void EventService::Dispose() {
    // Lets the destructor run after an explicit Dispose() without doing the work twice.
    if (!mHasInit.exchange(false)) {
        return;
    }
    for (std::atomic<EventService*>& service : sServices) {
        // Set anew for each slot, because a failed exchange overwrites it with the service found
        // there. Slots of other services stay as they are.
        EventService* self = this;
        service.compare_exchange_strong(self, nullptr);
    }
    // A callback may dispose the service while its event is being told. That loop still holds its
    // list, and the marks silence the remaining entries.
    VisitAll([](auto&, Subscription& pOne) { pOne.mState = State::Gone; });
    mSubscriptions.clear();
    mWithRemovals.clear();
    std::lock_guard lock(mQueueMutex);
    mQueue.clear();
    mNext = 0;
}

// Also those of an id that was taken away while its event is being told.
template <class Visitor>
void EventService::VisitAll(Visitor pVisitor) {
    // A list that is both registered and being told is visited twice, so a visitor must bear
    // seeing an entry again.
    for (auto& [id, list] : mSubscriptions) {
        std::for_each(list->begin(), list->end(), [&](Subscription& pOne) { pVisitor(list, pOne); });
    }
    for (auto& list : mBeingTold) {
        std::for_each(list->begin(), list->end(), [&](Subscription& pOne) { pVisitor(list, pOne); });
    }
}

void EventService::Subscribe(int pEventId, EventCallback pCallback) {
    if (!mHasInit || !pCallback.Target()) {
        return;
    }
    auto& list = mSubscriptions[pEventId];
    if (!list) {
        list = std::make_shared<Subscriptions>();
    }
    Subscription* same = nullptr;
    bool targetIsThere = false;
    for (Subscription& one : *list) {
        // A removed entry that resembles the callback is taken over in its old place: if A is
        // removed and added again before the removals are applied, it still comes before B.
        if (one.mState == State::Live ? one.mCallback == pCallback
                                      : one.mState == State::Removed && one.mCallback.Resembles(pCallback)) {
            same = &one;
        }
        targetIsThere |= one.mState == State::Live && one.mCallback.Target() == pCallback.Target();
    }
    // Only a warning: a different callback of the same target is added all the same.
    if (targetIsThere) {
        HLog::Warning("{0} already addEvent : {1}", pCallback.Target(), pEventId);
    }
    // Assigning a whole new entry also sets its state back to Live.
    if (same) {
        *same = {std::move(pCallback)};
    } else {
        list->push_back({std::move(pCallback)});
    }
}

void EventService::Unsubscribe(int pEventId, const void* pTarget) {
    auto found = mSubscriptions.find(pEventId);
    if (!pTarget || found == mSubscriptions.end()) {
        return;
    }
    bool removedBefore = false;
    for (Subscription& one : *found->second) {
        if (one.mCallback.Target() != pTarget) {
            continue;
        }
        if (one.mState == State::Live) {
            one.mState = State::Removed;
            mWithRemovals.push_back(found->second);
            return;
        }
        // Entries marked earlier are passed over, so a repeated call takes the target's next
        // subscription. The error is logged only if the target has no entry at all in the list.
        removedBefore = true;
    }
    if (!removedBefore) {
        HLog::Error("RemoveEvent error! target : {0}, eventId : {1}", pTarget, pEventId);
    }
}

void EventService::UnsubscribeByEventId(int pEventId) {
    // Drops only the map's share of the list; a running loop keeps its own. Later subscribers
    // start a new list.
    mSubscriptions.erase(pEventId);
}

void EventService::UnsubscribeByTarget(const void* pTarget) {
    VisitAll([&](auto& pList, Subscription& pOne) {
        if (pOne.mState == State::Live && pOne.mCallback.Target() == pTarget) {
            pOne.mState = State::Removed;
            mWithRemovals.push_back(pList);
        }
    });
}

void EventService::ApplyRemovals() {
    for (auto& list : mWithRemovals) {
        for (Subscription& one : *list) {
            if (one.mState == State::Removed) {
                one.mState = State::Gone;
            }
        }
    }
    // A nested event ends while the outer one is still in mBeingTold, so the erasing is left to
    // the outermost.
    if (mBeingTold.empty()) {
        for (auto& list : mWithRemovals) {
            std::erase_if(*list, [](const Subscription& pOne) { return pOne.mState == State::Gone; });
        }
        mWithRemovals.clear();
    }
}

void EventService::PublishImmediately(int pEventId, const Value& pParam1, const Value& pParam2) {
    auto found = mSubscriptions.find(pEventId);
    if (found == mSubscriptions.end() || found->second->empty()) {
        return;
    }
    // The reference points to the list itself, not into mBeingTold, so it survives nested events
    // that make that vector grow.
    Subscriptions& list = *mBeingTold.emplace_back(found->second);
    // The count is fixed beforehand, so entries appended by callbacks are not reached.
    for (size_t i = 0, count = list.size(); i < count; ++i) {
        if (list[i].mState != State::Live) {
            continue;
        }
        EventCallback callback = list[i].mCallback;  // the list may grow meanwhile
        // An exception that got out would skip the pop below, and lists would never be shortened
        // again.
        try {
            callback(pEventId, pParam1, pParam2);
        } catch (...) {
            Engine::Log::Error(
                Format("TriggerEvent error! eventId : {0}\nexception:{1}", pEventId, Engine::CurrentExceptionText()));
        }
    }
    mBeingTold.pop_back();
    ApplyRemovals();
}

void EventService::Publish(int pEventId, Value pParam1, Value pParam2) {
    if (mHasInit) {
        std::lock_guard lock(mQueueMutex);
        mQueue.push_back({pEventId, std::move(pParam1), std::move(pParam2)});
    }
}

void EventService::OnLateUpdate() {
    // Needed even with an empty queue, for removals made since the last event was told.
    ApplyRemovals();
    while (true) {
        Event event;
        {
            // Held only while one event is taken out. Callbacks may call Publish(), which locks
            // the same mutex and would otherwise block forever.
            std::lock_guard lock(mQueueMutex);
            if (mNext == mQueue.size()) {
                mQueue.clear();
                mNext = 0;
                return;
            }
            event = std::move(mQueue[mNext++]);
        }
        PublishImmediately(event.mId, event.mParam1, event.mParam2);
    }
}

}  // namespace ZelFramework::Core
