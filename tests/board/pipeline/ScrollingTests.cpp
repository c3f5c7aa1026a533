#include "board/rules/EliminateApi.h"
#include "board/rules/MultiBoardApi.h"
#include "tests/board/BoardFixture.h"

namespace Tolvar::Eliminate {
namespace {

/// A field of 22 rows, of which 5 are in view, with a bird on the left.
struct Scrolling : BoardFixture {
    Scrolling() {
        Legend['B'] = "bird";
        Legend['#'] = "woodbox1";
        Legend['e'] = "normal3 exit";
        Goals = R"("bird 1", "woodbox1 1")";
        Rows field(22, "121");
        for (size_t i = 0; i < field.size(); i += 2) {
            field[i] = "212";
        }
        field[0] = "B12";
        field[8] = "1#1";
        field[21] = "eee";
        Draw(field);
        Env->LogicApi->SetLevelState(LevelState::Before);
        Wait();
    }
    /// Until the camera has moved on and rests.
    void Wait() {
        Run(60);
        for (int tick = 0; tick < 600 && Env->MultiBoardApi->CheckMultiBoardMoving(); ++tick) {
            Run(1);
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

}  // namespace
}  // namespace Tolvar::Eliminate
