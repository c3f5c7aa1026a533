/*
 * Checks that queued tasks run in order, a limited number per late update, and that waiting for
 * completion also runs tasks added on the way.
 */
#include "framework/async/TaskScheduler.h"

#include "engine/core/Clock.h"

#include <gtest/gtest.h>

#include <stdexcept>

namespace ZelFramework::Utils {
namespace {

TEST(TaskScheduler, DoesAFewInEachFrameInTheirOrder) {
    Engine::Clock::StartFixed();
    Engine::Clock::Tick(0.01);
    TaskScheduler tasks;
    std::vector<int> done;
    for (int i = 0; i < 20; ++i) {
        tasks.AddTask([&, i] {
            done.push_back(i);
            if (i == 3) {
                // Thrown after its number is noted, so 3 still counts among the 16 of this update.
                throw std::runtime_error("the others go on");
            }
        });
    }
    EXPECT_TRUE(done.empty());
    tasks.OnLateUpdate();
    EXPECT_EQ(done.size(), 16u);
    // The second function runs after its task, hence 20 before 21.
    tasks.AddTask([&] { tasks.AddTask([&] { done.push_back(20); }, [&] { done.push_back(21); }); });
    tasks.WaitForCompletion();
    EXPECT_EQ(done.size(), 22u);
    EXPECT_TRUE(std::ranges::is_sorted(done));
}

}  // namespace
}  // namespace ZelFramework::Utils
