/*
 * Fills the charge bar on small drawn boards and checks what its effect does to them: it completes
 * matches, keeps the surplus, can be called off and gives up when there is nothing to complete.
 * DrawCharged switches the bar on, which a plain Draw does not. The tests then add score and run
 * ticks until the effect has come or time is up.
 */
#include "board/rules/ChargeApi.h"
#include "tests/board/BoardFixture.h"

namespace Tolvar::Eliminate {
namespace {

struct Charge : BoardFixture {
    void DrawCharged(const Rows& pRows) {
        Draw(pRows);
        // Recording is switched on as well, because the score also grows by the eliminated pieces
        // that are recorded.
        Env->ChargeApi->State.Enable = Env->IsEnableRecordEliData = true;
        Env->LogicApi->SetLevelState(LevelState::Running);
    }
    int Score() { return Env->Context.Get<ChargeScore>().Value.RawInt(); }
};

TEST_F(Charge, AFullBarCompletesMatches) {
    DrawCharged({"11211", "33433", "22522"});
    Env->ChargeApi->AddChargeScore(140);
    Run(50);
    EXPECT_TRUE(Grid({0, 0}).Has<LockingGrid>()) << "what will match is held";
    Settle();
    EXPECT_EQ(Read(), "ooooo\nooooo\norrro");
    // 100 fill the bar, so 40 of the 140 are left, and the matches add 15.
    EXPECT_EQ(Score(), 40 + 15) << "what was more than full stays, and the matches count again";

    DrawCharged({"11211.33433", "...........", "22522.11411", "...........", "33133.44244"});
    Env->ChargeApi->AddChargeScore(240);
    // Stops as soon as the effect appears, before any match can add to the score. 240 is two bars
    // of 100 and a rest of 40.
    for (int tick = 0; tick < 120 && !Env->Context.Has<ApplyChargeEffect>(); ++tick) {
        Run(1);
    }
    EXPECT_EQ(Score(), 40) << "filled twice, it does twice as much";
}

TEST_F(Charge, CanBeCalledOff) {
    DrawCharged({"11211.33433", "...........", "22522.11411"});
    Env->ChargeApi->AddChargeScore(100);
    while (!Env->Context.Has<ApplyChargeEffect>()) {
        Run(1);
    }
    // The effect gets 25 ticks to be under way when it is called off; the 600 after that would
    // show any later part of it.
    Run(25);
    Env->ChargeApi->CallOff();
    Run(600);
    EXPECT_EQ(Read(), "11211.33433\n...........\n22522.11411") << "nothing is held, and nothing comes";
    EXPECT_FALSE(Grid({0, 0}).Has<LockingGrid>());
}

TEST_F(Charge, WithoutRoomTheBarStaysFull) {
    DrawCharged({"11211", "34343"});
    Env->ChargeApi->AddChargeScore(100);
    Run(120);
    EXPECT_EQ(Read(), "11211\n34343");
    EXPECT_TRUE(Env->ChargeApi->CheckChargeIsReady()) << "the level waits";
    // The bar is still full after 240 ticks, but its readiness, which holds up the level, has
    // ended in between.
    Run(120);
    EXPECT_TRUE(Env->ChargeApi->CheckIsChargeFull());
    EXPECT_FALSE(Env->ChargeApi->CheckChargeIsReady()) << "but not for ever";

    Legend['k'] = "normal4 chain1";
    // Each row lacks only its middle piece, as in the first test, but here that piece is chained.
    DrawCharged({"11k11", "33k33", "22k22"});
    Env->ChargeApi->AddChargeScore(100);
    Run(200);
    EXPECT_FALSE(Grid({0, 0}).Has<LockingGrid>()) << "chained pieces cannot be turned";
}

TEST_F(Charge, LevelsMayFillItFaster) {
    DrawCharged({"1"});
    // The factor is in tenths: 7 pieces at 1.5 make 10.5, and the half is kept. The copy must take
    // the factor over.
    Env->ChargeScoreMultiple = 15;
    const auto copy = CopyBoard(*Env);
    for (EcsEnv* env : {Env.get(), copy.get()}) {
        for (int i = 0; i < 7; ++i) {
            env->RecordEliDataItem(EliDataItemType::Eliminate, CellType::Normal, ColorType::Color1, 1);
        }
        EXPECT_EQ(env->Context.Get<ChargeScore>().Value, HMath::HInt(10.5f));
    }
}

TEST_F(Charge, LevelsHaveNone) {
    Draw({"1.11", "2122"});
    Env->IsEnableRecordEliData = true;
    Swap({0, 1}, {1, 1});
    // Neither the swap nor points that are given directly count while the bar is off.
    Env->ChargeApi->AddChargeScore(500);
    Settle();
    EXPECT_EQ(Score(), 0);
    EXPECT_FALSE(Env->ChargeApi->CheckIsChargeFull());
}

}  // namespace
}  // namespace Tolvar::Eliminate
