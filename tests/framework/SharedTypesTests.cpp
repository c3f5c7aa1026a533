/*
 * Checks the containers and small value types that other code builds on. The focus is on promises
 * that are easy to break: the order in which a container is walked, what happens when it changes
 * during the walk, and when two delegates, values or references are equal. One test compares
 * SlotSet with std::set over many random steps to catch errors in its lookup.
 */
#include "framework/Delegate.h"
#include "framework/OrderedMap.h"
#include "framework/Ref.h"
#include "framework/SlotSet.h"
#include "framework/Value.h"

#include <gmock/gmock.h>

#include <random>
#include <set>

using namespace ZelFramework;
using testing::ElementsAre;

TEST(SlotSet, FillsTheSlotFreedLastAndStartsAgainWhenEmpty) {
    SlotSet<int> set;
    for (int item : {10, 20, 30, 40}) {
        EXPECT_TRUE(set.Add(item));
    }
    EXPECT_FALSE(set.Add(20));
    // 20 leaves slot 1 and then 40 leaves slot 3. The slot freed last is filled first, so 50 goes
    // to slot 3 and 60 to slot 1, which puts 60 before 30.
    set.Remove(20);
    set.Remove(40);
    set.Add(50);
    EXPECT_THAT(set, ElementsAre(10, 30, 50));
    set.Add(60);
    EXPECT_THAT(set, ElementsAre(10, 60, 30, 50));

    // The copy has slots of its own: 70 takes the place of 30 in it, while the original still
    // holds 30 to be removed below.
    SlotSet<int> copy = set;
    copy.Remove(30);
    copy.Add(70);
    EXPECT_THAT(copy, ElementsAre(10, 60, 70, 50));

    for (int item : {60, 10, 50, 30}) {
        set.Remove(item);
    }
    set.Add(2);
    set.Add(1);
    EXPECT_THAT(set, ElementsAre(2, 1));
}

TEST(SlotSet, MayChangeWhileItIsWalked) {
    SlotSet<int> set;
    for (int item : {1, 2, 3}) {
        set.Add(item);
    }
    std::vector<int> seen;
    for (int item : set) {
        seen.push_back(item);
        set.Remove(item);
        if (item == 1) {
            // 4 lands in slot 0, just freed by 1 and already passed by the walk, so it is not seen
            // and survives. 5 goes behind the 3 and is still visited.
            set.Add(4);
            set.Add(5);
        }
    }
    EXPECT_THAT(seen, ElementsAre(1, 2, 3, 5));
    EXPECT_THAT(set, ElementsAre(4));
}

TEST(SlotSet, FindsItsItemsAfterManyChanges) {
    SlotSet<int> set;
    std::set<int> expected;
    // The fixed seed repeats the same steps in each run, so a failure can be reproduced.
    std::mt19937 random(1);
    for (int i = 0; i < 20000; ++i) {
        // Multiples of 64 share their six low bits, which makes a weak hash collide. With 300
        // different items, 20,000 steps often meet duplicates and missing ones.
        const int item = static_cast<int>(random() % 300) * 64;
        EXPECT_EQ(random() % 2 ? set.Add(item) == expected.insert(item).second
                               : set.Remove(item) == (expected.erase(item) == 1),
                  true);
    }
    EXPECT_EQ(std::set<int>(set.begin(), set.end()), expected);
}

TEST(OrderedMap, KeepsTheOrderOfFirstArrival) {
    for (int extra : {0, 20}) {  // small maps scan, large ones hash
        // The second "c" replaces the value but keeps the first place.
        OrderedMap<std::string, int> map = {{"c", 1}, {"a", 2}, {"b", 3}, {"c", 4}};
        for (int i = 0; i < extra; ++i) {
            map[std::to_string(i)] = i;
        }
        EXPECT_EQ(map.At("c"), 4);
        EXPECT_FALSE(map.TryAdd("a", 9));
        EXPECT_TRUE(map.Remove("a"));
        EXPECT_FALSE(map.Remove("a"));
        // After its removal "a" counts as new and goes to the end, behind the extra entries, while
        // "b" has moved up to index 1.
        map["a"] = 5;
        EXPECT_EQ(map.EntryAt(0).first, "c");
        EXPECT_EQ(map.EntryAt(1).first, "b");
        EXPECT_EQ(map.EntryAt(map.Size() - 1), std::make_pair(std::string("a"), 5));
        EXPECT_EQ(map.Size(), 3u + static_cast<size_t>(extra));
        EXPECT_THROW(map.At("x"), std::out_of_range);
    }
}

TEST(Delegate, IsEqualWhenTargetAndRoutineAre) {
    struct Counter {
        int Count = 0;
        int Add(int pValue) { return Count += pValue; }
        int Subtract(int pValue) { return Count -= pValue; }
    } first, second;
    using Call = Delegate<int(int)>;
    const Call add = Call::Of<&Counter::Add>(first);
    EXPECT_EQ(add(3), 3);
    EXPECT_EQ(add, Call::Of<&Counter::Add>(first));
    EXPECT_NE(add, Call::Of<&Counter::Add>(second));
    EXPECT_NE(add, Call::Of<&Counter::Subtract>(first));

    const Call lambda = [&](int pValue) { return second.Count = pValue; };
    const Call copy = lambda;
    EXPECT_EQ(copy(7), 7);
    EXPECT_EQ(lambda, copy);
    // A lambda equals its copies but not another lambda with the same text, since each expression
    // is a routine of its own.
    EXPECT_NE(lambda, Call([&](int pValue) { return second.Count = pValue; }));
    EXPECT_FALSE(Call());
}

TEST(Value, GivesBackWhatItHolds) {
    struct Position {
        int Row, Column;
        bool operator==(const Position&) const = default;
    };
    const auto shared = std::make_shared<std::string>("shared");
    EXPECT_TRUE(Value().IsNone());
    EXPECT_EQ(Value("text").As<std::string>(), "text");
    EXPECT_EQ(Value(7).As<double>(), 7.0);
    EXPECT_EQ(Value(int64_t{1} << 40).As<int64_t>(), int64_t{1} << 40);
    EXPECT_EQ(Value(Position{2, 3}).As<Position>(), (Position{2, 3}));
    EXPECT_EQ(Value(shared).As<std::shared_ptr<std::string>>(), shared);
    EXPECT_EQ(Value(Position{2, 3}), Value(Position{2, 3}));
    EXPECT_NE(Value(Position{2, 3}), Value(Position{3, 2}));
    // An int may be read as a double, but a bool is not taken for a number. As throws on such a
    // mismatch, while Or falls back to its argument.
    EXPECT_THROW(Value(true).As<int>(), std::invalid_argument);
    EXPECT_EQ(Value("text").Or(5), 5);
}

TEST(Ref, IsNoneByDefaultAndTellsLivesApart) {
    EXPECT_FALSE(Ref<int>());
    // Same first number but a different second one: a reference to an earlier life must not match
    // a later one.
    EXPECT_NE((Ref<int>{3, 1}), (Ref<int>{3, 2}));
}
