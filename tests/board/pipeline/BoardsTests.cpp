#include "board/pipeline/Boards.h"

#include "board/model/components/Managers.h"

#include <gtest/gtest.h>

namespace Tolvar::Eliminate {
namespace {

TEST(Boards, FastForwardSkipsTheWaits) {
    using enum RecordableOperationDataType;
    const auto board = MakeBoard();
    board->Context.Add<Tick>({1});
    int ticks = 0;
    board->FallingMove = [&](HMath::HInt) { ++ticks; };

    board->RecordableDatas = {{3, BoardStable}, {100, Swap}};
    RunLogicFrameTo(*board, 101);
    EXPECT_EQ(board->Context.Get<Tick>().Value, 101);
    EXPECT_EQ(ticks / 2, 3);  // 2, 100, 101

    board->RecordableDatas = {{102, BoardStable}};  // nothing came after it
    RunLogicFrameTo(*board, 200);
    EXPECT_EQ(board->Context.Get<Tick>().Value, 101);
    RunLogicFrameTo(*board, 50);
    EXPECT_EQ(board->Context.Get<Tick>().Value, 101);
    EXPECT_FALSE(board->IsRunLogicFrame);
}

TEST(Boards, WaitingForRestEnds) {
    const auto board = MakeBoard();
    board->Context.Add<Tick>();
    board->Context.Add<MultiBoardMgr>();
    Entity& entity = board->Context.Add<Board>();
    WaitUntilBoardStable(*board);
    EXPECT_EQ(board->Context.Get<Tick>().Value, 3601);
    entity.Set<IsStable>(true);
    WaitUntilBoardStable(*board);
    EXPECT_EQ(board->Context.Get<Tick>().Value, 3602);
}

}  // namespace
}  // namespace Tolvar::Eliminate
