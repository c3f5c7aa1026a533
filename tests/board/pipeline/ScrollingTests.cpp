#include "board/rules/EliminateApi.h"
#include "board/rules/MultiBoardApi.h"
#include "tests/board/BoardFixture.h"

namespace Tolvar::Eliminate {
namespace {

/// A field of 22 rows, of which 5 are in view.
struct Scrolling : BoardFixture {
    /// With a bird on the left and a box in the middle.
    void Start(size_t pBird, size_t pBox) {
        Legend['B'] = "bird";
        Legend['#'] = "woodbox1";
        Legend['e'] = "normal3 exit";
        Goals = R"("bird 1", "woodbox1 1")";
        Rows field(22, "121");
        for (size_t i = 0; i < field.size(); i += 2) {
            field[i] = "212";
        }
        field[21 - pBird][0] = 'B';
        field[21 - pBox][1] = '#';
        field[21] = "eee";
        Draw(field);
        Env->LogicApi->SetLevelState(LevelState::Before);
        Wait();
    }
    /// Until the camera has moved on, if it does, and rests.
    void Wait() {
        for (int resting = 0; resting < 60; ++resting) {
            Run(1);
            resting = Env->MultiBoardApi->CheckMultiBoardMoving() ? 0 : resting;
        }
        Settle();
    }
    void Hit(GridPosition pPlace) {
        Env->EliminateApi->EliminateGrid(Grid(pPlace), {.Reason = EliminateReason::Row});
        Wait();
    }
    /// Takes away what the bird stands on until it is in this row or further down. Returns its row, -1 once it has gone.
    int DropTo(int pRow) {
        const auto row = [&] {
            const size_t place = Read().find('B');
            return place == std::string::npos ? -1 : Env->MaxValidRow - static_cast<int>(place / 4);
        };
        for (int hit = 0; hit < 20 && row() > pRow; ++hit) {
            Hit({row() - 1, 0});
        }
        return row();
    }
    std::string RowsInView() {
        int low = 99, high = -1;
        Env->LogicApi->EachShowingGrid([&](const Entity& pGrid) {
            low = std::min(low, pGrid.Get<GridPos>().Value.Row);
            high = std::max(high, pGrid.Get<GridPos>().Value.Row);
        });
        return std::to_string(low) + " to " + std::to_string(high);
    }
};

TEST_F(Scrolling, FollowsItsBirdsToTheExit) {
    Start(21, 13);
    EXPECT_EQ(RowsInView(), "17 to 21");
    EXPECT_EQ(DropTo(18), 18);
    EXPECT_EQ(RowsInView(), "16 to 20");
    EXPECT_EQ(DropTo(0), 13) << "what lies out of view is not hit";
    EXPECT_EQ(RowsInView(), "13 to 17") << "where something is still asked for";
    Hit({13, 1});
    EXPECT_EQ(RowsInView(), "11 to 15");
    EXPECT_EQ(DropTo(0), -1);
    EXPECT_EQ(RowsInView(), "0 to 4");
    EXPECT_EQ(Env->LogicApi->GetLevelState(), LevelState::Success);
}

TEST_F(Scrolling, LeavesNoRowOut) {
    Start(3, 9);
    EXPECT_EQ(RowsInView(), "7 to 11") << "nothing is asked for above";
    Hit({9, 1});
    EXPECT_EQ(RowsInView(), "1 to 5") << "two rows above the bird";
}

TEST_F(Scrolling, TellsOnceThatNoMoveIsLeft) {
    struct : ViewApi {
        int Count = 0;
        void CloseWindow(const char*) override { ++Count; }  // for the one that tells it
    } view;
    Start(18, 20);
    Env->EnableView(&view);
    Env->Context.Get<StepMgr>().CurStep = 0;
    Hit({20, 1});  // the last move has brought what was asked for in view
    EXPECT_EQ(Env->LogicApi->GetLevelState(), LevelState::NoStep);
    EXPECT_EQ(view.Count, 1);
}

}  // namespace
}  // namespace Tolvar::Eliminate
