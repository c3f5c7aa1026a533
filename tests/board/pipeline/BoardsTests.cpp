#include "tests/board/BoardFixture.h"

namespace Tolvar::Eliminate {
namespace {

struct Boards : BoardFixture {};

TEST_F(Boards, FastForwardSkipsTheWaits) {
    using enum RecordableOperationDataType;
    Draw({"12", "34"});
    int ticks = 0;
    Env->FallingMove = [&](HMath::HInt) { ++ticks; };

    Env->RecordableDatas = {{3, BoardStable}, {100, BoosterPropRow}};
    Env->Context.Get<Tick>().Value = 1;
    RunLogicFrameTo(*Env, 101);
    EXPECT_EQ(Env->Context.Get<Tick>().Value, 101);
    EXPECT_EQ(ticks / 2, 3);  // 2, 100, 101

    Env->RecordableDatas = {{102, BoardStable}};  // nothing came after it
    RunLogicFrameTo(*Env, 200);
    EXPECT_EQ(Env->Context.Get<Tick>().Value, 101);
    RunLogicFrameTo(*Env, 50);
    EXPECT_EQ(Env->Context.Get<Tick>().Value, 101);
    EXPECT_FALSE(Env->IsRunLogicFrame);
}

}  // namespace
}  // namespace Tolvar::Eliminate
