/*
 * Pins down the behaviour of the containers, sorting helpers and spatial tree that callers can
 * come to depend on: order among equals, growth steps, and what empty or out-of-range access does.
 * Small cases state exact results, while the hash map and the tree are checked against a std::map
 * and a plain search over the same random data. The random generators have fixed seeds, so each
 * run sees the same numbers.
 */
#include "framework/collections/CollectionsExtension.h"
#include "framework/collections/DoubleLinkedList.h"
#include "framework/collections/Sorting.h"
#include "framework/collections/UnsafeCollections.h"

#include <gmock/gmock.h>

namespace ZelCollections::Custom {
namespace {

using testing::ElementsAre;

template <class List>
auto Items(const List& pList) {
    // The parentheses matter: with braces this would be a vector holding the two iterators.
    return std::vector(pList.begin(), pList.end());
}

// Names the entries A, B, C and so on as they are added, then returns the names in the order they
// come out.
std::string Order(bool pIsDescending, std::initializer_list<int> pPriorities) {
    PriorityQueue<char> queue(pIsDescending);
    char name = 'A';
    for (const int priority : pPriorities) {
        queue.Enqueue(name++, priority);
    }
    std::string order;
    while (queue.Length() > 0) {
        order += queue.Dequeue();
    }
    return order;
}

// Rules of the board depend on the order of equal priorities.
TEST(PriorityQueue, OrderOfEqualPriorities) {
    EXPECT_EQ(Order(false, {1, 1, 1}), "ACB");
    EXPECT_EQ(Order(true, {1, 1, 1}), "CAB");
    // The entries are A5, B3, C5, D3 and E4. Both 3s come first, then 4, then the 5s with C before
    // A, so equal priorities leave in neither the order of adding nor its reverse throughout.
    // Changing how ties are compared changes these strings.
    EXPECT_EQ(Order(false, {5, 3, 5, 3, 4}), "BDECA");
    EXPECT_EQ(Order(true, {5, 3, 5, 3, 4}), "CAEBD");
}

TEST(PriorityQueue, Empty) {
    IntPriorityQueue queue(true);
    // An empty queue peeks as 0, which looks like a stored 0; only Length tells them apart. Taking
    // from it throws.
    EXPECT_EQ(queue.Peek(), 0);
    EXPECT_THROW(queue.Dequeue(), std::out_of_range);
    queue.Enqueue(4);
    EXPECT_EQ(queue.Peek(), 4);
}

TEST(Shuffle, DrawsOnceForEachButTheFirst) {
    ZelFramework::Utility::HRandom random(7);
    std::vector<int> list = {1, 2, 3, 4, 5};
    ZelFramework::Extension::Shuffle(list, random);
    // Five items take four draws and a single one takes none. An extra draw would shift all
    // numbers that later users of the same generator get.
    EXPECT_EQ(random.LastIndex, 4);
    EXPECT_THAT(list, testing::UnorderedElementsAre(1, 2, 3, 4, 5));
    // Holds for this seed; another could happen to leave the order unchanged.
    EXPECT_THAT(list, testing::Not(ElementsAre(1, 2, 3, 4, 5)));
    list = {1};
    ZelFramework::Extension::Shuffle(list, random);
    EXPECT_EQ(random.LastIndex, 4);
}

FastList<int> List(std::initializer_list<int> pValues) {
    FastList<int> list;
    for (const int value : pValues) {
        list.Add(value);
    }
    return list;
}

TEST(FastList, GrowsByTheTable) {
    FastList<int> list = List({1, 2, 3, 4});
    EXPECT_EQ(list.Capacity(), 4);
    // Add returns the index of the new item, and the fifth one finds the room of 4 used up.
    EXPECT_EQ(list.Add(5), 4);
    EXPECT_EQ(list.Capacity(), 16);
    list.AddRange(FastList<int>(list));
    EXPECT_THAT(Items(list), ElementsAre(1, 2, 3, 4, 5, 1, 2, 3, 4, 5));
    // A size that is itself a step yields the next one. Doubling 2^30 would no longer fit a 32-bit
    // int, so it throws.
    EXPECT_EQ(ArrayUtil::GetCapacity(1'024), 2'048);
    EXPECT_THROW(ArrayUtil::GetCapacity(1 << 30), std::length_error);
}

TEST(FastList, RemovesTheFirstAndKeepsTheOrder) {
    FastList<int> list = List({1, 2, 3, 2});
    EXPECT_TRUE(list.Remove(2));
    EXPECT_FALSE(list.Remove(7));
    // Three items are left, so index 3 is just past the end and is refused without an exception.
    EXPECT_FALSE(list.RemoveAt(3));
    EXPECT_THAT(Items(list), ElementsAre(1, 3, 2));
}

TEST(FastHashMap, HoldsWhatWasAddedAndNotRemoved) {
    FastHashMap<int, int> map;
    std::map<int, int> expected;
    ZelFramework::Utility::HRandom random(3);
    // Many operations on few keys make most of them come and go repeatedly. Adding a key that is
    // present must fail and keep the old value, as emplace does.
    for (int i = 0; i < 5'000; ++i) {
        const int key = random.GetInt(-100, 100);
        if (random.GetInt(0, 2) == 0) {
            EXPECT_EQ(map.Add(key, i), expected.emplace(key, i).second);
        } else {
            EXPECT_EQ(map.Remove(key), expected.erase(key) > 0);
        }
    }
    std::map<int, int> found;
    for (const auto& entry : map) {
        found.emplace(entry.Key, entry.Value);
    }
    EXPECT_EQ(found, expected);
    EXPECT_EQ(map.Length(), static_cast<int>(expected.size()));
    // Lies outside the keys used. Reading an absent key throws and, unlike with std::map, inserts
    // nothing.
    EXPECT_THROW(map[1'000], std::out_of_range);
}

TEST(FastHashMap, GrowsBeforeItIsFull) {
    FastHashMap<int, int> map;
    Unsafe::UnsafeHashMap<int, int> doubling;
    for (int i = 0; i < 3; ++i) {
        map.Add(i, i);
        doubling.Add(i, i);
    }
    EXPECT_EQ(map.BucketSize(), 16);
    EXPECT_EQ(doubling.BucketSize(), 8);
}

TEST(Sorting, KeepsEqualOnesOrNot) {
    // A comparer answers whether the left item belongs after the right one, so "greater" sorts
    // upwards and std::less downwards. This one sees only the tens, so 21 and 22 are equal and
    // must keep their order.
    const auto tens = [](int pLeft, int pRight) { return pLeft / 10 > pRight / 10; };
    FastList<int> list = List({21, 11, 22, 12});
    Unsafe::Sort_Bubble(list, tens);
    EXPECT_THAT(Items(list), ElementsAre(11, 12, 21, 22));

    list = List({3, 1, 4, 1, 5});
    // The 3 ends at index 2 with the smaller items before it and the larger behind.
    EXPECT_EQ(Unsafe::Partition_Quick(list, 0, 4, std::greater()), 2);
    EXPECT_THAT(Items(list), ElementsAre(1, 1, 3, 4, 5));
    // Each expected number is the index of the middle value, not the value: in 5, 1, 3 the 3 is at
    // index 2.
    for (auto [items, middle] : {std::pair(List({5, 1, 3}), 2), {List({1, 5, 3}), 2}, {List({1, 3, 5}), 1}}) {
        EXPECT_EQ(Unsafe::GetMidIndex_Quick(items, 0, 2, std::greater()), middle);
    }
    Unsafe::UnsafeArray<int> array = list.ToArray();
    Unsafe::Sort_Quick(array, std::less());
    EXPECT_THAT(array, ElementsAre(5, 4, 3, 1, 1));
    EXPECT_THROW(list[5], std::out_of_range);
}

TEST(DoubleLinkedList, TakesFromBothEnds) {
    ZelFramework::Core::DoubleLinkedList<int> list(1);
    EXPECT_EQ(list.Pop_Front(), 0);
    list.Push_Front(1);
    // The returned handles stay valid while items move. The list goes from 2, 1, 3 to 3, 2, 1 and
    // then to 3, 1, 2.
    const auto two = list.Push_Front(2);
    const auto three = list.Push_Back(3);
    list.Move_Front(three);
    list.Move_Back(two);
    EXPECT_THAT(Items(list), ElementsAre(3, 1, 2));
    EXPECT_EQ(list.Remove(two), 2);
    EXPECT_EQ(list.Peek_Back(), 1);
    EXPECT_EQ(list.Pop_Front(), 3);
    list.Clear();
    EXPECT_EQ(list.Size(), 0u);
}

TEST(KdTree2D, FindsWhatAFullSearchFinds) {
    ZelFramework::Utility::HRandom random(5);
    const auto coordinate = [&] { return static_cast<float>(random.GetInt(0, 30)); };
    std::vector<glm::vec3> points(300);
    for (size_t i = 0; i < points.size(); ++i) {
        points[i].x = coordinate();
        points[i].y = coordinate();
        // Whole coordinates make points share places, so z holds the number that tells them apart.
        points[i].z = static_cast<float>(i);
    }
    KdTree2D tree(4);
    std::vector<glm::vec3> near, inside;
    tree.QueryNeighborList(glm::vec2(15), 5, near);
    EXPECT_EQ(tree.QueryNearest(glm::vec2(15), 5), -1) << "nothing is built yet";
    tree.Build(points);
    tree.QueryNeighborList(glm::vec2(15), 5, near);
    tree.QueryNeighborList(glm::vec4(10, 12, 20, 13), inside);

    std::vector<glm::vec3> expectedNear, expectedInside;
    for (const glm::vec3& point : points) {
        const glm::vec2 way = glm::vec2(point) - glm::vec2(15);
        // The circle excludes its edge: (18, 19) is 3 and 4 away, 9 + 16 = 25, and stays out. The
        // rectangle, given as lowest x and y, then highest, includes its edges.
        if (way.x * way.x + way.y * way.y < 25) {
            expectedNear.push_back(point);
        }
        if (point.x >= 10 && point.x <= 20 && (point.y == 12 || point.y == 13)) {
            expectedInside.push_back(point);
        }
    }
    EXPECT_THAT(near, testing::UnorderedElementsAreArray(expectedNear));
    EXPECT_THAT(inside, testing::UnorderedElementsAreArray(expectedInside));

    // The index refers to the tree's own points, not to the vector it was built from. A miss would
    // give -1, which the cast makes so large that at() throws.
    const glm::vec3 nearest = tree.Points().at(static_cast<size_t>(tree.QueryNearest({40, 15}, 20)));
    EXPECT_EQ(nearest.x, 29);
    EXPECT_EQ(tree.QueryNearest({40, 15}, 11), -1) << "a point at the range is out of it";
}

TEST(KdTree2D, LivesWithPointsInOnePlace) {
    KdTree2D tree(8);
    // No split by coordinate can part nine equal points, so building has to end without one. The
    // rectangle searched has no area and still finds them all, because its edges count.
    tree.Build(std::vector<glm::vec3>(9, {1, 2, 3}));
    std::vector<glm::vec3> found;
    tree.QueryNeighborList(glm::vec4(1, 2, 1, 2), found);
    EXPECT_EQ(found.size(), 9u);
}

}  // namespace
}  // namespace ZelCollections::Custom
