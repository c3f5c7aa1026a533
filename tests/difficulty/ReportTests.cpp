/*
 * Checks what is kept of a finished try and what is made of it. A try is recorded from the events
 * of the board, reduced to a short report in which some values are JSON texts themselves, and
 * counted in a matrix from which later difficulties are drawn. Most tests fill the records by
 * hand; one sends the events in their real order and looks at the record that is saved. The result
 * states matter throughout, since they decide how the moves left over are reckoned.
 */
#include "board/model/BoardEvents.h"
#include "difficulty/DDASystems.h"
#include "difficulty/inlevel/LevelPlayDataMgr.h"
#include "difficulty/records/EliminateRecorderMgr.h"
#include "tests/board/BoardFixture.h"

namespace Tolvar::Eliminate {

using namespace DDA;
using testing::ElementsAre;
using testing::HasSubstr;
using ZelFramework::EliminateEvent;

// A try of 20 moves. The user id is made of digits because the report writes it as a number and
// fails for others.
static RecordableEliminateData Try(int pResult, int pUsed, float pLeftGoal) {
    RecordableEliminateData data;
    data.set_userid("42");
    data.set_resultstate(pResult);
    data.set_totalstep(20);
    data.set_usestep(pUsed);
    data.mutable_gdata()->set_normalizevalue(pLeftGoal);
    return data;
}

TEST(LevelReport, TellsHowManyMovesWereMissing) {
    const auto spare = [](const RecordableEliminateData& pData) {
        return LevelPlayDataMgr::GenerateLevelPlayDataPB(pData, true).adjustleftstep();
    };
    // A try that was won has 20 - 12 moves to spare.
    EXPECT_EQ(spare(Try(1, 12, 0)), 8);
    // Three quarters took 20 moves, so the last quarter would take 20 * 0.25 / 0.75 = 6.67 more.
    // That is cut to 6 and made negative.
    EXPECT_EQ(spare(Try(2, 20, 0.25f)), -6);
    // Nothing was done in no moves, so there is no speed to reckon with, and the moves left are
    // given.
    EXPECT_EQ(spare(Try(3, 0, 1)), 20);
    EXPECT_EQ(spare(Try(0, 5, 0.5f)), 0);
}

TEST(LevelReport, HasTextsWithinItsText) {
    RecordableEliminateData data = Try(1, 12, 0.1f);
    data.set_usedda(true);
    data.mutable_difficulty()->set_index(-1);
    // This item must not appear in stepModelList, which holds the one real move added next.
    data.add_datalist()->set_operationtype(InputEffectType::OnEnd);
    RecordableEliminateDataItem& move = *data.add_datalist();
    move.set_operationtype(InputEffectType::Eliminate);
    move.mutable_goaldetail()->set_normalizevalue(0.7f);
    move.mutable_dda()->set_adjustment(2);
    const auto text = LevelPlayDataMgr::SerializeLevelPlayDataToJsonString(data, false);
    // ddaModel and stepModelList are texts that hold JSON, hence the escaped quotes. Whoever reads
    // the report has to parse them a second time.
    EXPECT_EQ(*text, R"({"adjustLeftStep":8,"dataType":0,"ddaModel":"{\"Index\":-1,\"DifficultyConfigId\":0}",)"
                     R"("leftGoal":0.1,"leftStep":8,"level":0,"levelVersion":0,"region":null,"resultState":1,)"
                     R"("stepModelList":"[{\"LeftGoal\":0.7,\"Difficulty\":2}]","timestamp":0,"totalStep":20,"uid":42,)"
                     R"("useDDA":1})");
    data.set_userid("guest");
    // An id that is no number gives no text at all, not one with a made-up uid.
    EXPECT_FALSE(LevelPlayDataMgr::SerializeLevelPlayDataToJsonString(data, false));
}

TEST(LevelRecordFormat, GivesSpecialPiecesToTheInputThatMadeThem) {
    // The items start with different numbers, so a changed one shows where it came from: in the
    // first case the item with 1 ends with the 2 of the item after it.
    for (const auto& [made, corrected] : std::vector<std::pair<std::vector<int>, std::vector<int>>>{
             {{1, 2, 3, 4}, {2, 3, 2, 2}}, {{1, 2, 3}, {2, 2, 2}}, {{1, 2}, {0, 0}}}) {
        RecordableEliminateData data = Try(1, 9, 0);
        for (const int prop : made) {
            data.add_datalist()->add_genproplist(prop);
        }
        RecordableEliminateDataExtension::ModifyPropData(data);
        std::vector<int> found;
        for (const RecordableEliminateDataItem& item : data.datalist()) {
            // 0 stands for an empty list as well; no item starts with it.
            found.push_back(item.genproplist_size() ? item.genproplist(0) : 0);
        }
        EXPECT_EQ(found, corrected);
    }
}

class LevelRecord : public BoardFixture {};

TEST_F(LevelRecord, FollowsATryToItsEnd) {
    Draw({"12121", "21212", "12121"});
    ZelFramework::Core::EventService board, global;
    board.Init(ZelFramework::HEnum::ContextType::Test);
    ZelFramework::Core::TimerService timers;
    DynamicDifficultyAdjustment::DDAConfig config;
    DynamicDifficultyAdjustment::DDAGame game;
    DDAController controller(*Env, board, game);
    std::vector<std::shared_ptr<RecordableEliminateData>> saved;
    // Declared last and so destroyed first, while the services, the config and the list its
    // callback writes to still exist.
    EliminateRecorderMgr recorder({*Env, board, global, global, timers, config, game, controller},
                                  [&](auto pData) { saved.push_back(pData); });
    Env->LogicApi->InitGoalsLayersRecorder();
    // One try as the board reports it. The goal is completed after the move was used and so
    // belongs to move 1. The end is told twice, first for lack of moves and then because the
    // player leaves.
    const auto play = [&] {
        board.PublishImmediately(EliminateEvent::Eli_Level_OnBefore);
        board.PublishImmediately(EliminateEvent::Eli_Level_OnRunningBefore);
        board.PublishImmediately(EliminateEvent::Eli_Step_Use, static_cast<int>(InputEffectType::Eliminate));
        board.PublishImmediately(EliminateEvent::Eli_Goal_Completed, 1'010'101);
        board.PublishImmediately(EliminateEvent::Eli_Level_OnEnd, LevelState::NoStep);
        board.PublishImmediately(EliminateEvent::Eli_Level_OnEnd, LevelState::Quit);
    };
    play();
    EXPECT_EQ(recorder.Data(), nullptr) << "off";
    // The recorder exists already, so it has to look at the config when a try begins and not just
    // when it is made.
    config.IsRecordEliminateData = true;
    play();
    // Two tries and four ends give one record: the first try was not recorded, and the two ends of
    // the second belong together.
    ASSERT_EQ(saved.size(), 1);
    const RecordableEliminateData& data = *saved[0];
    EXPECT_EQ(data.resultstate(), 2) << "out of moves, then left";
    ASSERT_EQ(data.datalist_size(), 3);
    EXPECT_EQ(data.datalist(1).operationtype(), InputEffectType::NoStep);
    EXPECT_FLOAT_EQ(data.datalist(0).connectivity().normalizevalue(), 1);
    EXPECT_FLOAT_EQ(data.datalist(0).emotion(), 0.5f);
    EXPECT_THAT(data.gdata().completedsteplist(), ElementsAre(1));
    const std::string text = RecordableEliminateDataExtension::ToJson(data);
    EXPECT_THAT(text, testing::StartsWith(R"({"UserId":"","HasUserId":true,"TimeStamp":)"));
    EXPECT_THAT(text, testing::EndsWith(R"("UseDDA":false,"HasUseDDA":true,"Difficulty":null})"));
}

TEST(DifficultyMatrix, DrawsWhatWasChosenAtTheSameStage) {
    DDAMatrix matrix;
    matrix.set_rowcount(4);
    matrix.set_colcount(20);
    // One cell for each row and column, each with seven counters for the difficulties from -3 to
    // 3. All are 0, so there is nothing to draw from at first.
    for (int cell = 0; cell < 4 * 20; ++cell) {
        matrix.add_lst()->mutable_lst()->Resize(7, 0);
    }
    EXPECT_EQ(DDAConfigMgr::GetDifficulty(matrix, 0.6f, 5), 0) << "nobody was there";
    std::vector<DDAConfigMgr::StepModel> steps(4, {1, 0});
    // The four steps before it put this one at index 4, which is column 4.
    steps.push_back({0.6f, -3});
    steps.push_back({0, 3});     // all done: no stage
    steps.push_back({0.5f, 9});  // no difficulty
    DDAConfigMgr::Iterate(matrix, steps);
    // Row 1, column 4 is cell 1 * 20 + 4 = 24, and counter 0 stands for -3. The query below asks
    // for step 5, as it counts from 1.
    EXPECT_EQ(matrix.lst(24).lst(0), 1);
    // Just one choice was counted in this cell, so the draw can have no other result.
    EXPECT_EQ(DDAConfigMgr::GetDifficulty(matrix, 0.6f, 5), -3);
    // With nothing left to do, or a step before the first, the answer is 0 and no cell is read.
    EXPECT_EQ(DDAConfigMgr::GetDifficulty(matrix, 0, 5), 0);
    EXPECT_EQ(DDAConfigMgr::GetDifficulty(matrix, 1, -5), 0);
    EXPECT_THAT(DDAConfigMgr::GetDDAMatrixPath(7, 2), testing::EndsWith("/dda_007_2.bytes"));
}

}  // namespace Tolvar::Eliminate
