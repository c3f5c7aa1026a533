#include "difficulty/DataRecorder.h"

#include <gtest/gtest.h>

using namespace Tolvar::DynamicDifficultyAdjustment;

TEST(CompleteStep, FollowsTheSpeedOfTheGoals) {
    const auto predict = [](std::vector<int> pRemaining) { return PredictCompleteStep({20, 100, pRemaining}); };
    EXPECT_EQ(predict({}), 20);
    EXPECT_EQ(predict({90}), 20) << "one move tells nothing";
    // 10 a move on the whole; 5/9 of the one difference that is known: 80 left at 7.8 a move
    EXPECT_EQ(predict({90, 80}), 2 + 11 - 1);
    EXPECT_EQ(predict({90, 80, 70, 60, 50, 40, 30, 20, 10, 0}), 10 - 1);
    EXPECT_GT(predict({50, 40, 40, 40, 40, 40, 40}), predict({90, 80, 70, 60, 55, 50, 40}))
        << "the last moves count more";
    EXPECT_EQ(predict({100, 100, 100}), 20 + 30) << "never more than thirty above";
    EXPECT_EQ(PredictCompleteStep({20, 0, {0, 0}}), 20) << "nothing can be said without goals";
}
