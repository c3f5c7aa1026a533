/*
 * Checks the parts from which state machines are built. A blackboard stores values by key and
 * type, some with a lifetime in game time, and the decisions of a machine read it to choose the
 * next state. The machine runs the actions of its current state at each update and then follows at
 * most one transition. The fixture's states write letters into shared notes, so the order of these
 * calls can be compared as text.
 */
#include "framework/fsm/ReactiveProperty.h"
#include "framework/fsm/StateMachine.h"

#include <gmock/gmock.h>

namespace ZelFramework::Fsm {
namespace {

enum class Key { Go, Level, Place };

TEST(Blackboard, KeepsOneValueOfEachKind) {
    Utility::Blackboard<Key> blackboard;
    // The values under one key do not replace each other as long as their types differ. Deleting
    // the int therefore leaves the other four.
    blackboard.SetValue(Key::Level, 1);
    blackboard.SetValue(Key::Level, 1.5f);
    blackboard.SetValue(Key::Level, true);
    blackboard.SetValue(Key::Level, "one");
    blackboard.SetValue(Key::Level, std::make_shared<char>('c'));
    EXPECT_TRUE(blackboard.DeleteValue<int>(Key::Level));
    EXPECT_FALSE(blackboard.DeleteValue<int>(Key::Level));

    // The type of the fallback selects the value: 7 finds no int any more, while 7.0f finds the
    // float 1.5.
    EXPECT_EQ(blackboard.GetValue(Key::Level, 7), 7);
    EXPECT_EQ(blackboard.GetValue(Key::Level, 7.0f), 1.5f);
    EXPECT_TRUE(blackboard.GetValue(Key::Level, false));
    EXPECT_EQ(blackboard.GetValue(Key::Level, "none"), "one");
    EXPECT_EQ(**blackboard.TryGetValue<std::shared_ptr<char>>(Key::Level), 'c');
    // Asking for an object of another type than the stored one throws instead of returning
    // nothing.
    EXPECT_ANY_THROW(blackboard.TryGetValue<std::shared_ptr<int>>(Key::Level));
    EXPECT_FALSE(blackboard.TryGetValue<int>(Key::Go));
}

TEST(Blackboard, ForgetsWithTheGameTime) {
    Engine::Clock::StartFixed();
    Utility::Blackboard<Key> blackboard;
    // The last argument is the lifetime in seconds. With 0 the value is there until the clock
    // moves.
    blackboard.SetValue(Key::Go, true, 0);
    blackboard.SetValue(Key::Level, 5, 2);
    EXPECT_TRUE(blackboard.ContainsValue<bool>(Key::Go));
    Engine::Clock::Tick(2);
    EXPECT_FALSE(blackboard.ContainsValue<bool>(Key::Go));
    // At exactly 2 seconds the value still counts; at 2.5 the fallback is returned.
    EXPECT_EQ(blackboard.GetValue(Key::Level, 0), 5);
    Engine::Clock::Tick(0.5);
    EXPECT_EQ(blackboard.GetValue(Key::Level, 0), 0);
    // The expired value is hidden but still stored, so there is something to delete.
    EXPECT_TRUE(blackboard.DeleteValue<int>(Key::Level));
}

class Machine : public testing::Test {
protected:
    using Controller = StateController<char, Key>;
    // Notes its letter when its action runs, with '+' before it on entry and '-' on exit.
    struct State : StateBase<char, Key> {
        State(char pName, std::string& pNotes) : mName(pName), mNotes(pNotes) {
            AddAction([this](Controller&) { mNotes += mName; });
        }
        char GetStateType() const override { return mName; }
        void DoOnBefore(Controller&) override { (mNotes += '+') += mName; }
        void DoOnExit(Controller&) override { (mNotes += '-') += mName; }

        char mName;
        std::string& mNotes;
    };
    static bool Go(Controller& pMachine) { return pMachine.Blackboard.GetValue(Key::Go, false); }

    std::string mNotes;
    State a{'a', mNotes}, b{'b', mNotes}, c{'c', mNotes};
};

TEST_F(Machine, FollowsTheFirstTrueDecisionOncePerUpdate) {
    const State::Transition toB{Go, b};
    // All three decisions are true together, so the first must win and the others must not fire in
    // the same update.
    a.AddTransition(toB).AddTransition(toB).AddTransition({Go, c});
    b.AddTransition({Go, b});
    Controller machine(a);
    machine.OnUpdate();
    machine.Blackboard.SetValue(Key::Go, true);
    machine.Setup(false);
    machine.OnUpdate();
    // The single "a" comes from the update before Setup(false). The update after it does nothing,
    // although Go is already true.
    EXPECT_EQ(std::exchange(mNotes, ""), "a");

    machine.Setup(true);
    machine.OnUpdate();
    EXPECT_EQ(machine.CurrentState(), 'b');
    EXPECT_EQ(std::exchange(mNotes, ""), "a-a+b");
    machine.OnUpdate();
    // A transition from b to itself also leaves and enters the state again.
    EXPECT_EQ(mNotes, "b-b+b");
}

TEST(ReactiveProperty, TellsOfChangesOnly) {
    Utility::ReactiveProperty<int> property(3);
    std::vector<int> heard;
    property.OnValueChanged = [&](int pValue) {
        heard.push_back(pValue);
        // Setting 0 calls this handler once more, and the next SetValue(0) is no change and ends
        // the recursion. That needs the new value to be stored before the handler is called.
        property.SetValue(0);
    };
    property.SetValue(3);
    property.SetValue(4);
    EXPECT_THAT(heard, testing::ElementsAre(4, 0));
}

}  // namespace
}  // namespace ZelFramework::Fsm
