/*
 * These tests check three kinds of pool: which item is lent next, when the handlers run and what
 * is left after items are destroyed. The handlers write a sign and the item's letter into mNotes:
 * + for lending, - for giving back and x for destroying, so "-axa" is a sequence of calls. Letters
 * follow the order of creation. Some handlers call the pool again while it is at work.
 */
#include "framework/pools/FasterObjectPool.h"
#include "framework/pools/ObjectPool.h"
#include "framework/pools/SimpleObjectPool.h"

#include <gmock/gmock.h>

namespace ZelFramework::Core {
namespace {

using testing::ElementsAre;

class Pools : public testing::Test {
protected:
    struct Item : IPoolable {
        char mName;
    };

    std::string Notes() { return std::exchange(mNotes, ""); }

    std::string mNotes;
    char mNext = 'a';
};

class ObjectPools : public Pools {
protected:
    ObjectPool<Item>::Setup Setup(int pCapacity) {
        // Only literals are passed in, so the view captured by the returned handler stays valid.
        auto note = [this](std::string_view pWhat) {
            return [this, pWhat](Item& pItem) { mNotes += pWhat, mNotes += pItem.mName; };
        };
        return {.InitialCapacity = pCapacity,
                .Creator =
                    [this] {
                        auto item = std::make_unique<Item>();
                        item->mName = mNext++;
                        return item;
                    },
                .Initializer = note("+"),
                .Deinitializer = note("-"),
                .Disposer = note("x")};
    }
};

TEST_F(ObjectPools, LendWhatCameBackLast) {
    ObjectPool<Item> pool(Setup(3));
    Item* a = pool.Spawn();
    pool.Spawn();
    Item* c = pool.Spawn(false);
    // With false the pool does not grow: all three items are lent, so the result is null.
    EXPECT_EQ(pool.Spawn(false), nullptr);

    pool.Despawn(a);
    // Giving back an item twice, or null, does nothing, so the notes hold "-a" once.
    pool.Despawn(a);
    pool.Despawn(nullptr);
    EXPECT_EQ(Notes(), "+a+b+c-a");
    // Lent items stay in front: a changes places with c, the last lent one, and so moves from 0 to
    // 2 while c moves to 0.
    EXPECT_THAT((std::vector{a->ObjectPoolIndex, c->ObjectPoolIndex}), ElementsAre(2, 0));
    EXPECT_EQ(pool.Spawn(), a);
    EXPECT_EQ(pool.Spawn()->mName, 'd');
    EXPECT_EQ(pool.GetCount(), 4u);
    EXPECT_EQ(pool.UsingCount(), 4u);
}

TEST_F(ObjectPools, DestroyOneOrAll) {
    ObjectPool<Item> pool(Setup(5));
    Item* a = pool.Spawn();
    pool.Spawn();
    pool.Spawn();
    Notes();
    pool.Despawn(a, true);
    EXPECT_EQ(Notes(), "-axa");
    EXPECT_EQ(pool.GetCount(), 4u);

    pool.DespawnAll(true);
    // Only the lent items b and c are destroyed; the two that were never lent remain.
    EXPECT_EQ(Notes(), "-cxc-bxb");
    EXPECT_EQ(pool.GetCount(), 2u);
    Item* first = pool.Spawn();
    Item* second = pool.Spawn();
    pool.Despawn(first);
    pool.Despawn(second);
    EXPECT_EQ(pool.UsingCount(), 0u);
    EXPECT_EQ(pool.Spawn(), second);

    // A negative number shrinks the pool, but only idle items can go: of two items one is lent, so
    // one remains.
    pool.ExpandPool(-5);
    EXPECT_EQ(pool.GetCount(), 1u) << "what is lent stays";
}

TEST_F(ObjectPools, CleanUpWhenTheyEnd) {
    {
        ObjectPool<Item> pool(Setup(2));
        pool.Spawn();
    }
    // The lent item is cleaned before it is destroyed, while the idle b is only destroyed.
    EXPECT_EQ(Notes(), "+a-axaxb");
}

TEST_F(ObjectPools, HandlersMayUseThePool) {
    auto setup = Setup(0);
    setup.ThreadSafe = true;
    ObjectPool<Item>* self = nullptr;
    setup.Initializer = [&](Item& pItem) {
        if (pItem.mName == 'a') {
            // The inner call runs while the outer Spawn() is still at work, so a lock that cannot
            // be taken twice by one thread would hang here. The check for 'a' ends the recursion.
            self->Spawn();
        }
    };
    ObjectPool<Item> pool(std::move(setup));
    self = &pool;
    EXPECT_EQ(pool.Spawn()->mName, 'a');
    EXPECT_EQ(pool.UsingCount(), 2u);
}

TEST_F(ObjectPools, ACleanUpMayGiveBackOthers) {
    auto setup = Setup(3);
    ObjectPool<Item>* self = nullptr;
    Item* friends[3];
    setup.Deinitializer = [&](Item& pItem) {
        mNotes += pItem.mName;
        if (pItem.mName == 'a') {
            // This gives back a second item while the first is still on its way, so the pool must
            // not rely on positions it read before the handler ran.
            self->Despawn(friends[1]);
        }
    };
    ObjectPool<Item> pool(std::move(setup));
    self = &pool;
    for (Item*& one : friends) {
        one = pool.Spawn();
    }
    Notes();
    pool.Despawn(friends[0]);
    EXPECT_EQ(Notes(), "ab");
    EXPECT_EQ(pool.UsingCount(), 1u);
    // Only the third friend is still lent. Had the nested return mixed up the places, it could be
    // lent a second time.
    EXPECT_NE(pool.Spawn(), friends[2]) << "it is still lent";
    pool.Spawn();
    Notes();
    pool.DespawnAll();
    // The handler may give back b before DespawnAll() gets to it, and b must not be cleaned again.
    EXPECT_EQ(Notes().size(), 3u) << "each is cleaned once";
    EXPECT_EQ(pool.UsingCount(), 0u);
    EXPECT_EQ(pool.Spawn()->ObjectPoolIndex, 0) << "they stay in their places";
}

TEST_F(Pools, OfListsKeepWhatTheyGrewTo) {
    FasterObjectPool<std::vector<int>> pool({.Deinitializer = [](auto& pList) { pList.clear(); }});
    // This pool holds values, so with nothing to lend it gives a new empty list even with false.
    EXPECT_EQ(pool.Spawn(false).capacity(), 0u);
    std::vector<int> list = pool.Spawn();
    list.assign(100, 1);
    // Moving the list in keeps its memory, and clear() drops the elements but not the capacity, so
    // the next borrower need not allocate.
    pool.Despawn(std::move(list));
    EXPECT_EQ(pool.GetCount(), 1u);
    list = pool.Spawn(false);
    EXPECT_THAT(list, testing::IsEmpty());
    EXPECT_GE(list.capacity(), 100u);
    // With true the list is dropped instead of kept, so the count stays at 0.
    pool.Despawn(std::move(list), true);
    EXPECT_EQ(pool.GetCount(), 0u);
}

TEST_F(Pools, SimpleOnesTakeTheOldestAway) {
    auto note = [this](std::string_view pWhat) {
        return [this, pWhat](char& pItem) { mNotes += pWhat, mNotes += pItem; };
    };
    {
        SimpleObjectPool<char> pool({.InitialCapacity = 2,
                                     .Creator = [this] { return mNext++; },
                                     .Initializer = note("+"),
                                     .Deinitializer = note("-"),
                                     .Disposer = note("x")});
        EXPECT_EQ(pool.Spawn(false), 'b');
        EXPECT_EQ(pool.Spawn(false), 'a');
        // Both items are lent and the pool may not grow, so it takes back b, the one lent longest,
        // and lends it again: "-b+b".
        EXPECT_EQ(pool.Spawn(false), 'b');
        EXPECT_EQ(Notes(), "+b+a-b+b");
        EXPECT_TRUE(pool.Despawn('a'));
        EXPECT_FALSE(pool.Despawn('a'));
        Notes();
    }
    // Only b is still lent and gets cleaned first; a, already given back, is just destroyed.
    EXPECT_EQ(Notes(), "-bxbxa");
    // Without a creator the pool gives a default value.
    EXPECT_EQ(SimpleObjectPool<char>({}).Spawn(false), '\0');
}

}  // namespace
}  // namespace ZelFramework::Core
