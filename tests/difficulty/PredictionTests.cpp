/*
 * Checks the ways of guessing at which move a level will be completed: from the speed so far, by
 * drawing again from the moves made, and by a decision tree. A table of known errors then turns
 * one guess into a range. The play data comes from one helper that needs just the layers left
 * after each move. Where a guess is refused, the tests fix what comes back instead: the initial
 * moves for the first way, 0 for the next two, the guess itself for the range.
 */
#include "difficulty/prediction/DDAUtil.h"
#include "difficulty/prediction/DecisionTreeModel.h"
#include "difficulty/prediction/ErrorStatsMap.h"

#include <gtest/gtest.h>

namespace Tolvar::DynamicDifficultyAdjustment {

using Emotion::LevelPlayData;
using testing::ElementsAre;

/// 20 moves for 100 layers, of which so many were left after each move.
static LevelPlayData After(std::vector<int> pRemaining, int pGoals = 100) {
    LevelPlayData data;
    data.InitialStepCount = 20;
    data.InitialGoalLayer = pGoals;
    for (const int layers : pRemaining) {
        // The new item is filled in two steps; the index is raised first, so moves count from 1
        // and UseStepCount ends as the number of moves.
        data.StepDataList.emplace_back().RemainGoalLayer = layers;
        data.StepDataList.back().StepIndex = ++data.UseStepCount;
    }
    return data;
}

TEST(CompleteStep, FollowsTheSpeedOfTheGoals) {
    const auto predict = [](std::vector<int> pRemaining, int pGoals = 100) {
        LevelPlayData data = After(std::move(pRemaining), pGoals);
        return DDAUtil::PredictCompleteStep(data);
    };
    EXPECT_EQ(predict({}), 20);
    EXPECT_EQ(predict({90}), 20) << "one move tells nothing";
    // 10 a move on the whole; 5/9 of the one difference that is known: 80 left at 7.8 a move
    EXPECT_EQ(predict({90, 80}), 2 + 11 - 1);
    // Nothing is left to add after ten moves, but the 1 is still taken off.
    EXPECT_EQ(predict({90, 80, 70, 60, 50, 40, 30, 20, 10, 0}), 10 - 1);
    // Both tries have 40 layers left after seven moves. The first cleared nothing in its last
    // five, so it must be expected to take longer, although its total is the same.
    EXPECT_GT(predict({50, 40, 40, 40, 40, 40, 40}), predict({90, 80, 70, 60, 55, 50, 40}))
        << "the last moves count more";
    EXPECT_EQ(predict({100, 100, 100}), 20 + 30) << "never more than thirty above";
    EXPECT_EQ(predict({0, 0}, 0), 20) << "nothing can be said without goals";
}

TEST(Bootstrap, PlaysOnWithTheMovesThatWereMade) {
    DDAUtil util(1);
    const auto predict = [&](std::vector<int> pRemaining, EQuantile pQuantile = EQuantile::Q80) {
        const auto [low, middle, high] =
            util.PredictCompleteStepByBootstrap(After(std::move(pRemaining)), pQuantile, 100);
        return std::vector{low, middle, high};
    };
    EXPECT_THAT(predict({95, 90, 85, 80, 75}), ElementsAre(0, 0, 0)) << "too early";
    // The goals are done, so the answer is the six moves made, with no spread.
    EXPECT_THAT(predict({50, 40, 30, 20, 10, 0}), ElementsAre(6, 6, 6));
    // Each move cleared 5, so whatever is drawn is the same and the three values meet: 70 / 5 =
    // 14, and 6 + 14 - 1 = 19.
    EXPECT_THAT(predict({95, 90, 85, 80, 75, 70}), ElementsAre(19, 19, 19)) << "14 more of 5, this one counted once";
    const std::vector<int> uneven = {99, 98, 97, 90, 89, 80, 79, 60};
    const auto wide = predict(uneven, EQuantile::Q95), narrow = predict(uneven, EQuantile::Q30);
    // A higher quantile has to widen the range at both ends. The moves must be uneven for that, as
    // equal ones leave no spread.
    EXPECT_LT(wide[0], narrow[0]);
    EXPECT_GT(wide[2], narrow[2]);
    // Eight moves are already made and 60 layers are left, so not even the low end may lie before
    // the eighth.
    EXPECT_GE(wide[0], 8);
}

// The root compares feature 5 with 70 and leads to one of two leaves, 12.5 on the left and 19 on
// the right. A child of -1 marks a leaf.
static constexpr const char* Stump = R"({"feature_names": [], "n_features": 15, "params": {"depth": 1}, "tree": {
    "node_count": 3, "children_left": [1, -1, -1], "children_right": [2, -1, -1], "feature": [5, -2, -2],
    "threshold": [70, -2, -2], "value": [0, 12.5, 19]}})";

TEST(DecisionTree, FindsItsLeaf) {
    const auto model = DecisionTreeModel::FromJson(Stump);
    DDAUtil util(1);
    const auto predict = [&](std::vector<int> pRemaining) {
        return util.PredictCompleteStepByDecisionTree(model.get(), After(std::move(pRemaining)), 3);
    };
    EXPECT_EQ(predict({90, 85, 80, 75, 72}), 0) << "too early";
    // The two calls differ in the layers left after the sixth move alone: 71 is above the
    // threshold and goes right, 70 goes left.
    EXPECT_EQ(predict({90, 85, 80, 75, 72, 71}), 19);
    EXPECT_EQ(predict({90, 85, 80, 75, 72, 70}), 12) << "the threshold itself goes left, a half to the even number";
    EXPECT_EQ(util.PredictCompleteStepByDecisionTree(nullptr, After({90, 85, 80, 75, 72, 70}), 3), 0);
}

TEST(DecisionTree, ReadsQuotedFilesAndRefusesBrokenOnes) {
    std::string quoted = "\"" + std::string(Stump) + "\"";
    // Puts a backslash before each inner quote. The step of 2 passes the backslash and the quote
    // just handled; without it the same quote would be found again. The size is read anew each
    // round because the text grows, and the closing quote ends the loop.
    for (size_t at = 1; (at = quoted.find('"', at)) != quoted.size() - 1; at += 2) {
        quoted.insert(at, "\\");
    }
    // Fifteen zeros go left at the root. Predict itself leaves 12.5 unrounded; the rounding seen
    // above is done by DDAUtil.
    EXPECT_EQ(DecisionTreeModel::FromJson(quoted)->Predict(std::vector<double>(15)), 12.5);
    EXPECT_ANY_THROW(DecisionTreeModel::FromJson(""));
    EXPECT_ANY_THROW(DecisionTreeModel::FromJson("[1]"));
    EXPECT_ANY_THROW(DecisionTreeModel::FromJson(R"({"n_features": 15})"));
    // The model expects 15 features, so two are refused instead of being read past their end.
    EXPECT_THROW(DecisionTreeModel::FromJson(Stump)->Predict({1, 2}), std::invalid_argument);
    for (const char* children : {"[1, 0, -1]", "[7, -1, -1]"}) {  // round in circles, and outside
        std::string broken = Stump;
        // Replaces children_left, the list that a row of zeros follows: the first variant leads
        // from node 1 back to the root, the second to node 7 of 3.
        broken.replace(broken.find("[1, -1, -1]"), 11, children);
        EXPECT_THROW(DecisionTreeModel::FromJson(broken)->Predict(std::vector<double>(15)), std::invalid_argument);
    }
}

TEST(ErrorStats, MakeARangeOfAPrediction) {
    const std::string quantiles = R"({"quantiles": {"2%": -9, "10%": -5, "20%": -2, "80%": 3, "90%": 6.5, "97%": 12}})";
    const auto map = ErrorStatsMap::FromJson("{\"6\": " + quantiles + "}");
    ASSERT_TRUE(map);
    const auto range = [&](int pStep, int pPredicted, EQuantile pQuantile) {
        const auto [low, high] = map->GetPredictCompleteStepRange(pStep, pPredicted, pQuantile);
        return std::vector{low, high};
    };
    // Q80 takes the 10% and 90% errors: 15 - 5 and 15 + 6.5.
    EXPECT_THAT(range(6, 15, EQuantile::Q80), ElementsAre(10, 21.5));
    // Q95 takes 2% and 97%: 5 - 9 = -4 is raised to 1, 5 + 12 stays 17.
    EXPECT_THAT(range(6, 5, EQuantile::Q95), ElementsAre(1, 17)) << "never before the first move";
    EXPECT_THAT(range(6, 15, EQuantile::Q90), ElementsAre(15, 15)) << "not known";
    EXPECT_THAT(range(7, 15, EQuantile::Q80), ElementsAre(15, 15));
    // A guess of 0 means that there is none, so it stays 0 and is not raised to 1.
    EXPECT_THAT(range(6, 0, EQuantile::Q80), ElementsAre(0, 0));
    // A step that is no number, or one without quantiles, makes the whole map fail.
    EXPECT_FALSE(ErrorStatsMap::FromJson("{\"six\": " + quantiles + "}"));
    EXPECT_FALSE(ErrorStatsMap::FromJson("{\"6\": {}}"));
}

}  // namespace Tolvar::DynamicDifficultyAdjustment
