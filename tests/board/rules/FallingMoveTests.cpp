/*
 * Drives FallingMoveSystem by hand on a board of one column and watches when its two pieces
 * arrive. The fixture gives each grid a falling piece and collects the rows that the system
 * reports through its callback. SetRules puts new rules into the environment, and Fall then steps
 * the system until something arrives. Tests that need exact steps call Execute themselves.
 */
#include "board/model/components/All.h"
#include "board/rules/FallingMoveSystem.h"
#include "board/rules/RuntimeEliLogicCfg.h"
#include "tests/board/ShippedSettings.h"

#include <gmock/gmock.h>

using namespace Tolvar::Eliminate;
using HMath::HInt;
using testing::ElementsAre;

namespace {

/// Two grids, one above the other, each with a piece that falls a distance of 2 towards it.
struct FallingMove : testing::Test {
    FallingMove() {
        Env.AllowFalling = true;
        SetRules([](EliLogicCfg&) {});
        Board board{.Rows = 2, .Columns = 1};
        for (int row = 0; row < 2; ++row) {
            Entity& grid = Env.Context.CreateEntity();
            Entity& cell = Env.Context.CreateEntity();
            grid.Add<GridPos>({{row, 0}});
            grid.Add<Mid>({cell});
            grid.Add<FallingState>();
            grid.Add<FallingData>({.CurVelocity = 6});
            grid.Add<FallingCell>({.BeginPos = {0, row + 2, 0}, .EndPos = {0, row, 0}, .TotalDis = 2});
            board.Grids.push_back(grid);
            Grids.push_back(&grid);
        }
        Env.Context.Add<Board>(std::move(board));
    }

    // Changes a copy, so the shipped settings stay as they are for other tests. The base is a
    // steady speed of 6 without a curve. The runtime rules are made from the finished settings, so
    // pChange has to run before them.
    void SetRules(const std::function<void(EliLogicCfg&)>& pChange) {
        auto settings = std::make_shared<BoardSettings>(*ShippedSettings());
        settings->Logic.UseFallingCurve = false;
        settings->Logic.BeginVelocity = settings->Logic.MaxVelocity = 6;
        settings->Logic.Acceleration = 0;
        pChange(settings->Logic);
        Env.RuntimeEliLogicCfg = std::make_shared<Tolvar::Eliminate::RuntimeEliLogicCfg>(settings, 9, 9);
    }
    /// The steps until the lower piece arrives.
    int Fall() {
        const size_t arrived = Arrived.size();
        int steps = 0;
        // Compares with the count at the start, so Fall can be used again after an earlier
        // arrival. The limit of 1000 ends the loop when nothing ever lands.
        while (Arrived.size() == arrived && steps < 1000) {
            System.Execute(Env.Clock.FallingStepTime());
            ++steps;
        }
        return steps;
    }

    // Members are built in this order: System takes Env, and its callback writes to Arrived, so
    // both must come before it.
    EcsEnv Env;
    std::vector<Entity*> Grids;
    std::vector<int> Arrived;
    FallingMoveSystem System{Env, [this](Entity& pGrid) { Arrived.push_back(pGrid.Get<GridPos>().Value.Row); }};
};

TEST_F(FallingMove, BringsPiecesToTheirGrids) {
    EXPECT_NEAR(Fall(), 20, 1);  // 2 at 6 a second, 60 steps a second
    // Fall stops after the first step with an arrival, so both pieces land in the same step, the
    // lower one first.
    EXPECT_THAT(Arrived, ElementsAre(0, 1));
    EXPECT_EQ(Grids[0]->Get<FallingState>().Value, FallingStateType::FallingCompleted);
    EXPECT_FALSE(Grids[0]->Has<FallingCell>());
    EXPECT_FALSE(System.Execute(1));
}

TEST_F(FallingMove, MovesTheViewAndTellsTheState) {
    struct View : ViewApi {
        void SyncFallingPos(Entity& pGrid, const HMath::HVector3& pPosition) override {
            Heights[pGrid.Get<GridPos>().Value.Row].push_back(pPosition.y.RawFloat());
        }
        std::map<int, std::vector<float>> Heights;
    } view;
    Env.EnableView(&view);
    Fall();
    const std::vector<float>& heights = view.Heights[1];
    EXPECT_EQ(heights.back(), 1);
    // Sorted when read backwards means that the piece never rises on its way.
    EXPECT_TRUE(std::is_sorted(heights.rbegin(), heights.rend()));
    // The upper piece starts at height 3, and its first step covers 6 / 60 = 0.1.
    EXPECT_NEAR(heights.front(), 2.9f, 0.01f);
}

TEST_F(FallingMove, GetsFasterUpToItsLimit) {
    SetRules([](EliLogicCfg& pRules) { pRules.MaxVelocity = 12, pRules.Acceleration = 30; });
    const int steps = Fall();
    // From 6 to 12 at 30 takes 0.2 seconds and covers 1.8. The last 0.2 at full speed brings the
    // whole to about 13 steps.
    EXPECT_GT(steps, 12);
    EXPECT_LT(steps, 16);
    EXPECT_EQ(Grids[0]->Get<FallingData>().FallingFrameCount, 0);

    SetRules([](EliLogicCfg& pRules) { pRules.UseFallingCurve = true, pRules.FallingVelocityList = {100, 1200}; });
    // Landing took the falling cell away, so the second fall needs a new one and a distance that
    // starts at 0 again.
    Grids[0]->Add<FallingCell>({.TotalDis = 2});
    Grids[0]->Get<FallingData>().CurMoveDis = 0;
    EXPECT_NEAR(Fall(), 10, 1);
}

TEST_F(FallingMove, EndsWithTwoEqualStepsWhenSmooth) {
    SetRules(
        [](EliLogicCfg& pRules) { pRules.MaxVelocity = pRules.BeginVelocity = 50, pRules.EnableFallingSmooth = true; });
    std::vector<float> way;
    Grids[0]->Get<FallingData>().CurVelocity = 50;  // 0.83 a step
    while (Grids[0]->Has<FallingCell>()) {
        System.Execute(Env.Clock.FallingStepTime());
        way.push_back(Grids[0]->Get<FallingData>().CurMoveDis.RawFloat());
    }
    // After 0.833 there is 1.167 left, too little for two full steps. It is halved, so the next
    // step ends at 1.417 and the last at 2.
    EXPECT_THAT(way, ElementsAre(testing::FloatNear(0.833f, 0.01f), testing::FloatNear(1.417f, 0.01f), 2));
}

TEST_F(FallingMove, WaitsForItsViewWhereThereAreViews) {
    Env.BindsViews = true;
    EXPECT_FALSE(System.Execute(1));
    Grids[1]->CellIn<Mid>()->Add<LogicView>();
    // A step of a whole second covers 6, more than the distance of 2, so the piece with a view
    // lands at once while the other waits.
    EXPECT_TRUE(System.Execute(1));
    EXPECT_THAT(Arrived, ElementsAre(1));
    Env.AllowFalling = false;
    Grids[0]->CellIn<Mid>()->Add<LogicView>();
    EXPECT_FALSE(System.Execute(1));
}

}  // namespace
