/*
 * Steps the falling system by hand and checks the heights that it reports to the view. The fixture
 * sets up two falling pieces at a constant speed, and each test changes the rules it is about.
 * With 60 steps a second, a speed of 6 makes steps of 0.1, from which the expected numbers follow.
 * SetRules has to come before LetFall, which takes its first speed from the rules.
 */
#include "board/rules/LogicSystems.h"
#include "board/rules/RuntimeEliLogicCfg.h"
#include "tests/board/BoardFixture.h"

namespace Tolvar::Eliminate {
namespace {

/// Two grids, one above the other, each with a piece that falls a distance of 2 towards it.
struct FallingMove : BoardFixture {
    // Collects each reported height under the row of the grid that the piece falls to, in the
    // order of the steps.
    struct HeightsSeen : ViewApi {
        void SyncFallingPos(Entity& pGrid, const HMath::HVector3& pPosition) override {
            Of[pGrid.Get<GridPos>().Value.Row].push_back(pPosition.y.RawFloat());
        }
        std::map<int, std::vector<float>> Of;  ///< by row
    } Heights;

    FallingMove() {
        Draw({"1", "2"});
        Env->EnableView(&Heights);
        SetRules([](EliLogicCfg&) {});
        for (int row : {0, 1}) {
            // Without this component a piece does not move while a view is attached.
            Grid({row, 0}).CellIn<Mid>()->Add<LogicView>();
            LetFall(row);
        }
    }
    void LetFall(int pRow) {
        Grid({pRow, 0}).Replace<FallingCell>({{0, pRow + 2, 0}, {0, pRow, 0}, 2});
        Grid({pRow, 0}).Replace<FallingData>({.CurVelocity = Env->RuntimeEliLogicCfg->BeginVelocity});
    }
    void SetRules(const std::function<void(EliLogicCfg&)>& pChange) {
        // The shipped settings are shared by other tests, so a copy is changed.
        auto settings = std::make_shared<BoardSettings>(*ShippedSettings());
        settings->Logic.UseFallingCurve = false;
        settings->Logic.BeginVelocity = settings->Logic.MaxVelocity = 6;
        settings->Logic.Acceleration = 0;
        pChange(settings->Logic);
        Env->Settings = settings;
        // This is derived from the settings, so it has to be made anew after each change.
        Env->RuntimeEliLogicCfg = std::make_shared<RuntimeEliLogicCfg>(*settings, 9, 9);
    }
    bool IsFalling(int pRow) { return Grid({pRow, 0}).Has<FallingCell>(); }
    /// The steps until the lower piece arrives.
    int Fall() {
        int steps = 0;
        // The limit ends the loop even if the piece never arrives.
        for (; IsFalling(0) && steps < 1000; ++steps) {
            FallingMoveSystem(*Env);
        }
        return steps;
    }
};

TEST_F(FallingMove, BringsPiecesToTheirGrids) {
    EXPECT_NEAR(Fall(), 20, 1);  // 2 at 6 a second, 60 steps a second
    EXPECT_FALSE(IsFalling(1));
    EXPECT_EQ(Grid({0, 0}).Get<FallingState>().Value, FallingStateType::FallDown);

    const std::vector<float>& heights = Heights.Of[1];
    EXPECT_EQ(heights.back(), 1);
    // Read backwards the heights must ascend, which means that the piece never moves up on its
    // way.
    EXPECT_TRUE(std::is_sorted(heights.rbegin(), heights.rend()));
    // The upper piece starts at 1 + 2 = 3, and its first step takes it down by 0.1.
    EXPECT_NEAR(heights.front(), 2.9f, 0.01f);
}

TEST_F(FallingMove, GetsFasterUpToItsLimit) {
    // Each step adds 30 / 60 = 0.5 to the speed, so 12 is reached after 12 steps. By then about
    // 1.8 of the 2 are done, and the rest takes one or two steps more.
    SetRules([](EliLogicCfg& pRules) { pRules.MaxVelocity = 12, pRules.Acceleration = 30; });
    const int steps = Fall();
    EXPECT_GT(steps, 12);
    EXPECT_LT(steps, 16);

    // The list is in hundredths: 1200 is 12 a second or 0.2 a step, which makes 10 steps for a
    // distance of 2.
    SetRules([](EliLogicCfg& pRules) { pRules.UseFallingCurve = true, pRules.FallingVelocityList = {100, 1200}; });
    LetFall(0);
    EXPECT_NEAR(Fall(), 10, 1);
}

TEST_F(FallingMove, GoesOnMoreSlowlyBehindAPortal) {
    Legend['i'] = "in(1)";
    Legend['e'] = "out(1)";
    Draw({"1.", "o.", "i.", ".e", ".o", ".o"});
    Env->EnableView(&Heights);
    // A quarter of the speed is lost in the portal, so steps of 0.1 become 0.1 * 0.75 = 0.075 in
    // the rows below the exit.
    SetRules([](EliLogicCfg& pRules) { pRules.ThroughSlideFallDownVelocityAttenuationRatio = 25; });
    Grid({5, 0}).Get<FallingData>().CurVelocity = 6;
    Settle();
    const auto step = [&](int pRow) {
        // PlaceOf turns a row of the drawing into the row on the board, under which the heights
        // are kept.
        const std::vector<float>& heights = Heights.Of[PlaceOf({pRow, 0}).Row];
        return heights.at(0) - heights.at(1);
    };
    EXPECT_NEAR(step(3), 0.1f, 0.001f);
    EXPECT_NEAR(step(1), 0.075f, 0.001f);
    EXPECT_NEAR(step(0), 0.075f, 0.001f);
}

TEST_F(FallingMove, EndsWithTwoEqualStepsWhenSmooth) {
    SetRules(
        [](EliLogicCfg& pRules) { pRules.MaxVelocity = pRules.BeginVelocity = 50, pRules.EnableFallingSmooth = true; });
    // The first step goes from 2 to 1.167. A full second one would leave a short rest of 0.333, so
    // the remaining way is halved instead: 0.583, then 0.
    LetFall(0);  // 0.83 a step
    Fall();
    EXPECT_THAT(Heights.Of[0],
                testing::ElementsAre(testing::FloatNear(1.167f, 0.01f), testing::FloatNear(0.583f, 0.01f), 0));
}

TEST_F(FallingMove, WaitsForItsView) {
    for (int row : {0, 1}) {
        Grid({row, 0}).CellIn<Mid>()->Remove<LogicView>();
    }
    FallingMoveSystem(*Env);
    EXPECT_TRUE(Heights.Of.empty());
    // Only the upper piece has its view now, so only one row reports a height.
    Grid({1, 0}).CellIn<Mid>()->Add<LogicView>();
    FallingMoveSystem(*Env);
    EXPECT_EQ(Heights.Of.size(), 1u);

    // With falling switched off the view hears nothing more, and the upper row stays at one
    // height.
    Env->AllowFalling = false;
    FallingMoveSystem(*Env);
    EXPECT_EQ(Heights.Of[1].size(), 1u);
}

}  // namespace
}  // namespace Tolvar::Eliminate
