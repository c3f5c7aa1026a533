#include "framework/collections/CollectionsExtension.h"
#include "framework/collections/PriorityQueue.h"

#include <gmock/gmock.h>

namespace ZelCollections::Custom {
namespace {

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
    EXPECT_EQ(Order(false, {5, 3, 5, 3, 4}), "BDECA");
    EXPECT_EQ(Order(true, {5, 3, 5, 3, 4}), "CAEBD");
}

TEST(PriorityQueue, Empty) {
    IntPriorityQueue queue(true);
    EXPECT_EQ(queue.Peek(), 0);
    EXPECT_THROW(queue.Dequeue(), std::out_of_range);
    queue.Enqueue(4);
    EXPECT_EQ(queue.Peek(), 4);
}

TEST(Shuffle, DrawsOnceForEachButTheFirst) {
    ZelFramework::Utility::HRandom random(7);
    std::vector<int> list = {1, 2, 3, 4, 5};
    ZelFramework::Extension::Shuffle(list, random);
    EXPECT_EQ(random.LastIndex, 4);
    EXPECT_THAT(list, testing::UnorderedElementsAre(1, 2, 3, 4, 5));
    EXPECT_THAT(list, testing::Not(testing::ElementsAre(1, 2, 3, 4, 5)));
    list = {1};
    ZelFramework::Extension::Shuffle(list, random);
    EXPECT_EQ(random.LastIndex, 4);
}

}  // namespace
}  // namespace ZelCollections::Custom
