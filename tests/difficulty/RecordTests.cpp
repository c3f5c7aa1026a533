/*
 * Checks what is recorded about a player and a board, and the numbers drawn from it. Scripts hand
 * over plain lists of numbers, which are spread over named fields and then written as one line of
 * JSON that must survive being read back. The second half draws small boards and asks for pairs of
 * special pieces, for what happened during one move, and for how well the grids hang together. The
 * last test checks which pieces are taken off a list once a move has used them.
 */
#include "difficulty/inlevel/DDAController.h"
#include "difficulty/playdata/LevelPlayData.h"
#include "difficulty/records/InputStatistics.h"
#include "tests/board/BoardFixture.h"

namespace Tolvar::DynamicDifficultyAdjustment::Emotion {

using testing::ElementsAre;
using testing::HasSubstr;

TEST(PlayData, TakesListsOfScriptsAsTheyAreMeant) {
    ActivityData activities;
    Numbers list(18);
    // Seven of the 18 numbers are set and the rest stay 0. The list has to have its full length,
    // as the short one at the end of this test is ignored.
    std::copy_n(std::begin({-1.0f, 3.0f, 0.0f, 1.0f, 2.0f, 4.0f, 5.9f}), 7, list.begin());
    activities.WriteData(list);
    EXPECT_FALSE(activities.WinningStreak->IsEnable);
    EXPECT_EQ(activities.WinningStreak->Stage, 0);
    EXPECT_EQ(activities.WinningStreak->FailCount, 3);
    // 5.9 is cut to 5 here, while the treasure data below rounds 2.5 to 2. The two ways differ, so
    // 5.9 would become 6 there.
    EXPECT_EQ(activities.HF->CollectCount, 5);
    activities.WriteDigTreasureData({true, 1, 2.5, 3.5, 4});
    EXPECT_EQ(activities.DigTreasure->ExpendHammer, 2) << "halves go to the even number";
    EXPECT_EQ(activities.DigTreasure->CurStage, 4);
    // A list with nothing but false is enough to switch the activity off.
    activities.WriteDigTreasureData({false});
    EXPECT_FALSE(activities.DigTreasure->IsEnable);
    activities.WriteSkyDashData({true, 1});
    EXPECT_EQ(activities.SkyDash->Stage, 0) << "the list is too short";
    activities.WriteBattleRoyalData(Numbers());
    EXPECT_FALSE(activities.BattleRoyal->AdjacentCoinRewardsMap);
    // Three numbers are too few, and none of them is taken over: a list is applied as a whole or
    // not at all.
    activities.WriteData({1, 2, 3});
    EXPECT_EQ(activities.HF->CollectCount, 5) << "nothing changes";
}

TEST(PlayData, IsOneLineOfShortNumbersInAFixedOrder) {
    LevelPlayData data;
    data.UserData.PayNumber = 0.1f;
    data.UserData.WriteData({1, 0.1f, 3, 4});
    // The larger key is set first and must also be written first: goals keep the order in which
    // they were set.
    data.InitialGoals.Set(1'080'001, 5);
    data.InitialGoals.Set(17, 6);
    Numbers abilities(50);
    // The same 2.9 goes to two places. One field holds whole numbers and comes out as 2.0, the
    // other keeps 2.9.
    abilities[7] = abilities[15] = 2.9f;
    // JSON has no way to write NaN, and the text has to be readable again below.
    abilities[40] = std::numeric_limits<float>::quiet_NaN();
    data.AbilityData.WriteData(abilities);
    data.StepDataList.emplace_back().RemainProps = {2, 6};
    const std::string text = data.ToJson();
    EXPECT_TRUE(text.starts_with(R"({"UserData":{"Uid":"","Token":null,"Version":"","Country":"","Platform":"",)"
                                 R"("PayCount":1,"PayNumber":0.1,"CoinCount":3,"Heart":4},"Level":0,)"));
    EXPECT_THAT(text, HasSubstr(R"("InitialGoals":{"1080001":5,"17":6})"));
    EXPECT_THAT(text, HasSubstr(R"("AdjacentRemainStepCount":2.0)"));
    EXPECT_THAT(text, HasSubstr(R"("AverageAddStepLevelTryCount":2.9)"));
    EXPECT_THAT(text, HasSubstr(R"("AveragePlayDaySessionCount":0.0},"ActivityData":null})"));
    EXPECT_THAT(text, HasSubstr(R"("RemainProps":[2,6])"));
    const Engine::DataFile file(text, "record");
    // Comparing the texts covers the order of the fields and the form of the numbers too, and
    // shows a filled field that is written but not read.
    EXPECT_EQ(file.Root().As<LevelPlayData>().ToJson(), text);
}

}  // namespace Tolvar::DynamicDifficultyAdjustment::Emotion

namespace Tolvar::Eliminate {

using testing::ElementsAre;
using testing::IsEmpty;

class MoveStatistics : public BoardFixture {
protected:
    // Draws the board anew and takes fresh statistics of it, so calls within one test do not
    // influence each other.
    std::vector<EProp2> Pairs(const Rows& pRows) {
        Draw(pRows);
        std::vector<EProp2> pairs;
        const InputStatistics::Props props = InputStatistics(*Env).GetRemainProps();
        for (const int pair : props.Pairs) {
            pairs.push_back(static_cast<EProp2>(pair));
        }
        return pairs;
    }
};

TEST_F(MoveStatistics, PairsOfSpecialPieces) {
    using enum EProp2;
    EXPECT_THAT(Pairs({"bf1"}), ElementsAre(FlyBomb));
    EXPECT_THAT(Pairs({"fb1"}), ElementsAre(FlyBomb));
    // Three bombs give two pairs, so a piece may belong to more than one of them.
    EXPECT_THAT(Pairs({"bbb"}), ElementsAre(Bomb2, Bomb2));
    EXPECT_THAT(Pairs({"bb", "1b"}), ElementsAre(Bomb2)) << "the lower one comes first and takes the one in the corner";
    // Neither two lines of the same direction nor two flying pieces are listed here, while crossed
    // lines are, as the next case shows.
    EXPECT_THAT(Pairs({"--1ff"}), IsEmpty());
    EXPECT_THAT(Pairs({"-|1"}), ElementsAre(Line2));
}

TEST_F(MoveStatistics, TellWhatAMoveHasDone) {
    Draw({"1121", "2212"});
    InputStatistics input(*Env);
    Env->IsEnableRecordEliData = true;
    Env->RecordEliDataItem(EliDataItemType::CombineProp, CellType::Fly, ColorType::None, 1);
    // Starts the span that counts. What was recorded before it, or after End, must not appear,
    // which is why a Fly is recorded on either side.
    input.BeginNext();
    EXPECT_THAT(input.GetCombineProps(), IsEmpty()) << "that was before";
    Env->RecordEliDataItem(EliDataItemType::CombineProp, CellType::Bomb, ColorType::None, 1);
    Env->RecordEliDataItem(EliDataItemType::TriggerProp, CellType::Row, ColorType::None, 1);
    Env->RecordEliDataItem(EliDataItemType::TriggerProp2_Bomb2, CellType::Bomb, ColorType::None, 1);
    Env->RecordEliDataItem(EliDataItemType::TriggerMagic_Row, CellType::None, ColorType::None, 1);
    Env->RecordEliDataItem(EliDataItemType::Eliminate, CellType::Normal, ColorType::None, 1);
    Env->RecordEliDataItem(EliDataItemType::Eliminate, CellType::Ice, ColorType::None, 1);
    input.End();
    Env->RecordEliDataItem(EliDataItemType::CombineProp, CellType::Fly, ColorType::None, 1);
    EXPECT_THAT(input.GetCombineProps(), ElementsAre(5));
    // A piece set off alone and a pair set off together end in the same list, in the order they
    // came; magic has a list of its own.
    EXPECT_THAT(input.GetTriggerProps(), ElementsAre(2, 18));
    EXPECT_THAT(input.GetMagics(), ElementsAre(104));
    EXPECT_EQ(input.GetEliminateCellCount().Normal, 1);
    // Ice is not a normal cell and is counted apart from it.
    EXPECT_EQ(input.GetEliminateCellCount().Other, 1);
}

TEST_F(MoveStatistics, HowWellABoardHangsTogether) {
    EliminateUtil util;
    Draw({"121", "212", "121"});
    // Each of the three rows and three columns is open over its full length: 6 * 3 grids, divided
    // by 9, is 2.
    EXPECT_FLOAT_EQ(util.CalculateConnectivityRate(*Env), 2);
    Draw({"12"});
    EXPECT_EQ(util.CalculateConnectivityRate(*Env), 0);
    Legend['#'] = "woodbox1";
    Draw({"12#", "21b", ".o1"});
    // The hole is left out of the 8 grids, the box is counted among them but breaks its row and
    // column.
    EXPECT_FLOAT_EQ(util.CalculateConnectivityRate(*Env), 2 * 3 / 8.0f)
        << "the middle row and column; an empty grid is open";
    // No board is passed, so the answer rests on the one given to util just before.
    const auto [open, blocked] = util.CalculateObstacleFeatures();
    EXPECT_EQ(open, 2);
    EXPECT_EQ(blocked, 0);
    // Without the box the top row and the right column open as well, which makes four lines. Those
    // through the hole stay broken.
    EXPECT_FLOAT_EQ(util.CalculateMaxConnectivityRate(*Env), 4 * 3 / 8.0f) << "boxes can be cleared away";
}

TEST(MoveValues, LeaveOutWhatTheMoveUsedUp) {
    using enum CellType;
    const auto strip = [](int pEffect, std::vector<CellType> pProps) {
        // The list is changed in place; it was passed by value, so each case starts from its own.
        DDA::DDAController::StripProp(pEffect, pProps);
        return pProps;
    };
    using Effect = InputEffectType;
    EXPECT_THAT(strip(Effect::Trigger_Line2, {Row, Row}), IsEmpty());
    // One line of each direction goes when both are there, although two rows would do, as the case
    // above shows.
    EXPECT_THAT(strip(Effect::Trigger_Line2, {Row, Row, Col}), ElementsAre(Row));
    EXPECT_THAT(strip(Effect::Trigger_RainbowLine, {Rainbow, Col}), IsEmpty());
    // The rainbow takes one line with it, and the row goes before the column.
    EXPECT_THAT(strip(Effect::Trigger_RainbowLine, {Rainbow, Row, Col}), ElementsAre(Col));
    EXPECT_THAT(strip(Effect::Eliminate, {Bomb}), ElementsAre(Bomb));
}

}  // namespace Tolvar::Eliminate
