/*
 * These tests settle who hears an event while subscribers come and go, even in the middle of its
 * delivery. Listeners add their letter to mHeard, and an entry in mActs makes one of them run code
 * from inside its callback. Tell() publishes at once and returns the letters, so an expected
 * string is a trace of the calls. Events sent with Publish() wait for OnLateUpdate() instead.
 */
#include "framework/events/EventService.h"
#include "tests/LogLines.h"

#include <gmock/gmock.h>

#include <stdexcept>
#include <thread>

namespace ZelFramework::Core {
namespace {

class Events : public testing::Test {
protected:
    struct Listener {
        Events& mTest;
        char mName;
        void Hear(int, const Value&, const Value&) { mTest.Hear(mName); }
        // The upper-case letter tells this callback from Hear() when one listener has subscribed
        // both.
        void HearToo(int, const Value&, const Value&) { mTest.Hear(static_cast<char>(std::toupper(mName))); }
    };

    Events() { mEvents.Init(HEnum::ContextType::Test); }

    void Hear(char pName) {
        mHeard += pName;
        // The act is taken out before it runs, so it happens once. An act that publishes the same
        // event would otherwise call itself without end.
        if (auto act = std::exchange(mActs[pName], nullptr)) {
            act();
        }
    }

    std::string Tell(int pEvent = 1) {
        mHeard.clear();
        mEvents.PublishImmediately(pEvent);
        return mHeard;
    }

    void Add(Listener& pListener, int pEvent = 1) { mEvents.Subscribe<&Listener::Hear>(pEvent, pListener); }
    void AddToo(Listener& pListener, int pEvent = 1) { mEvents.Subscribe<&Listener::HearToo>(pEvent, pListener); }

    EventService mEvents;
    std::string mHeard;
    std::map<char, std::function<void()>> mActs;
    Listener a{*this, 'a'}, b{*this, 'b'}, c{*this, 'c'};
};

TEST_F(Events, ReachSubscribersInTheirOrder) {
    Add(b);
    Add(a);
    Add(b);
    AddToo(b);
    mEvents.Subscribe(1, EventCallback([this](int, const Value&, const Value&) { mHeard += "nobody"; }));
    // The second Add(b) changes nothing and b keeps its first place, while HearToo counts as a
    // subscription of its own. The callback without a target is not called.
    EXPECT_EQ(Tell(), "baB");
    EXPECT_EQ(Tell(2), "");
}

TEST_F(Events, RemovalsHoldAtOnceAlsoAfterAnEventInsideTheEvent) {
    Add(a);
    Add(b);
    Add(c);
    mActs['a'] = [&] {
        mEvents.Unsubscribe(1, &b);
        mEvents.PublishImmediately(1);
    };
    // The outer event reaches a, which removes b and publishes again. The inner event reaches a
    // and c, then the outer one goes on with c.
    EXPECT_EQ(Tell(), "aacc");
    EXPECT_EQ(Tell(), "ac");
}

TEST_F(Events, ATargetLeavesWithEverythingItSubscribed) {
    Add(a);
    AddToo(a);
    Add(b);
    Add(a, 2);
    mActs['b'] = [&] { mEvents.UnsubscribeByTarget(&a); };
    EXPECT_EQ(Tell(), "aAb");
    EXPECT_EQ(Tell() + Tell(2), "b");
}

TEST_F(Events, ComingBackBeforeTheRemovalIsAppliedKeepsThePlace) {
    Add(a);
    Add(b);
    mEvents.Unsubscribe(1, &a);
    // The removal is still pending here, so subscribing again cancels it and a stays ahead of b.
    // After OnLateUpdate() the removal has taken effect, and a joins at the end.
    Add(a);
    EXPECT_EQ(Tell(), "ab");
    mEvents.Unsubscribe(1, &a);
    mEvents.OnLateUpdate();
    Add(a);
    EXPECT_EQ(Tell(), "ba");
}

TEST_F(Events, RemovingAnEventLeavesTheRunningOneAndWhatComesAfter) {
    Add(a);
    Add(b);
    Add(c);
    mActs['a'] = [&] {
        mEvents.Unsubscribe(1, &b);
        mEvents.UnsubscribeByEventId(1);
        // This new subscription comes after the removal of the event, so the running delivery
        // passes it by and the next one reaches b alone.
        Add(b);
        mEvents.UnsubscribeByTarget(&c);
    };
    EXPECT_EQ(Tell(), "a");
    EXPECT_EQ(Tell(), "b");
}

TEST_F(Events, SubscribersOfTheMomentHearTheNextOne) {
    Add(a);
    mActs['a'] = [&] {
        for (Listener* listener : {&b, &c}) {
            // Subscribers added during a delivery are not part of it; they hear the next one.
            Add(*listener);
        }
    };
    EXPECT_EQ(Tell(), "a");
    EXPECT_EQ(Tell(), "abc");
}

TEST_F(Events, WaitForTheLateUpdateAndComeInOrder) {
    std::vector<std::pair<int, int>> heard;
    auto hear = [&](int pEvent, const Value& pParam, const Value&) {
        heard.emplace_back(pEvent, pParam.Or(0));
        if (pEvent == 1) {
            mEvents.Publish(3);
        }
    };
    for (int event : {1, 2, 3}) {
        mEvents.Subscribe(event, EventCallback(hear, this));
    }
    // Joining the thread at once fixes the order: 10 is queued before 20, though from another
    // thread.
    std::thread([&] { mEvents.Publish(1, 10); }).join();
    mEvents.Publish(2, 20);
    EXPECT_TRUE(heard.empty());
    mEvents.OnLateUpdate();
    // Event 3 is published while the queue is being worked off and is still delivered by the same
    // OnLateUpdate(), behind event 2. It carries no parameter, so Or(0) gives 0.
    EXPECT_EQ(heard, (std::vector<std::pair<int, int>>{{1, 10}, {2, 20}, {3, 0}}));
}

TEST_F(Events, AFailingCallbackIsLoggedAndTheOthersHear) {
    const Engine::LogLines log;
    Add(a);
    Add(b);
    mActs['a'] = [] { throw std::runtime_error("no luck"); };
    EXPECT_EQ(Tell(), "ab");
    EXPECT_THAT(log, testing::ElementsAre("TriggerEvent error! eventId : 1\nexception:no luck"));
}

TEST_F(Events, MayEndInsideAnEventAndBeginAgain) {
    Add(a);
    Add(b);
    mActs['a'] = [&] { mEvents.Dispose(); };
    EXPECT_EQ(Tell(), "a");
    EXPECT_EQ(EventService::Find(HEnum::ContextType::Test), nullptr);
    // What is subscribed or published between Dispose() and Init() does not last; only b, added
    // after Init(), hears the event at the end.
    Add(a);
    mEvents.Publish(1);
    mEvents.Init(HEnum::ContextType::Test);
    EXPECT_EQ(EventService::Find(HEnum::ContextType::Test), &mEvents);
    mEvents.OnLateUpdate();
    Add(b);
    EXPECT_EQ(Tell(), "b");
}

}  // namespace
}  // namespace ZelFramework::Core
