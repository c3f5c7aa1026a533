/*
 * Exercises an EcsEnv on its own, with levels that are made here and with tiny logic systems
 * instead of the real rules. Game takes the place of the live game and notes what the env reports
 * to it, so a test can tell a main board, which reports, from a copy, which does not. The falling
 * test lets its systems write letters into one text, whose order shows how ticks and falling steps
 * interleave.
 */
#include "board/model/BoardEvents.h"
#include "board/model/EcsEnv.h"
#include "board/model/LevelData.h"
#include "board/model/components/Managers.h"

#include <gmock/gmock.h>

namespace Tolvar::Eliminate {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

// The valid part, rows 2 to 14 and columns 1 to 11, is smaller than the board on every side, so
// that a mix-up of the size and the valid limits shows in the numbers.
std::shared_ptr<LevelData> LevelWithBoards(int pCount) {
    auto level = std::make_shared<LevelData>();
    for (int i = 0; i < pCount; ++i) {
        BoardData& board = level->BoardDatas.emplace_back();
        // The boards get the rows 0, -1 and so on, each one below the board before it.
        board.Row = -i;
        for (int row = 0; row < LevelData::BoardRows; ++row) {
            for (int column = 0; column < LevelData::BoardColumns; ++column) {
                board.GridDatas[{row, column}].IsValid = row >= 2 && row <= 14 && column >= 1 && column <= 11;
            }
        }
    }
    return level;
}

struct Game : LiveGame {
    void OnPublish(int pEventId, const ZelFramework::Value&, const ZelFramework::Value&, bool, bool) override {
        Events.push_back(pEventId);
    }
    void AddTotalSdbGenCountFromCs(int pCount) override { Rainbows += pCount; }
    // More than the env passes on: the test below gets 3 from it.
    int GetWinStreakStage(LevelProcessMode) override { return 5; }
    std::vector<int> GetBoosterUncompleted() override { return {7}; }

    std::vector<int> Events;
    int Rainbows = 0;
};

TEST(EcsEnv, MeasuresTheBoardsOfALevel) {
    EcsEnv env;
    env.InitLevelData(LevelWithBoards(1));
    EXPECT_EQ(env.MaxRow, 17);
    EXPECT_EQ(env.MinValidRow, 2);
    EXPECT_EQ(env.MaxValidRow, 14);
    EXPECT_EQ(env.MinValidCol, 1);
    EXPECT_EQ(env.MaxValidCol, 11);

    // The second board lies below and lifts the first by 17 rows. Row 3 of board 0 becomes 3 + 17
    // = 20 and its last valid row 14 becomes 31, while the lowest valid row 2 now belongs to board
    // 1.
    env.InitLevelData(LevelWithBoards(2));
    EXPECT_EQ(env.MaxRow, 34);
    EXPECT_EQ(env.MinValidRow, 2);
    EXPECT_EQ(env.MaxValidRow, 31);
    EXPECT_EQ(env.TransformGridPos({3, 4}, 0), (GridPosition{20, 4}));
}

TEST(EcsEnv, FallingStepsLieOnTheTicks) {
    // Static, so that lambdas without a capture can write to it; each connect has to clear it.
    static std::string text;
    static const LogicSystem systems[] = {{"Log", [](EcsEnv&) { text += 'T'; }}};
    const auto connect = [](EcsEnv& pEnv) {
        text.clear();
        pEnv.LogicSystems = systems;
        pEnv.FallingMove = [](EcsEnv&) { text += 'f'; };
    };
    // With 30 ticks to 45 falling steps there are 1.5 steps to a tick, which come as 2, 1, 2.
    const struct {
        int Ticks, Falling;
        const char* Expected;
    } cases[] = {{30, 60, "TffTffTff"}, {60, 60, "TfTfTf"}, {30, 45, "TffTfTff"}};
    for (const auto& each : cases) {
        EcsEnv env;
        env.Clock = {each.Ticks, each.Falling};
        connect(env);
        for (int i = 0; i < 3; ++i) {
            env.LogicUpdate();
        }
        EXPECT_EQ(text, each.Expected);
    }

    // A copy taken between a tick and its last falling step goes on from there.
    EcsEnv env;
    // By default two falling steps follow a tick. One of them is done here, so the copy first owes
    // an 'f' and then makes a whole tick, "Tff".
    env.ExecuteTick();
    env.ExecuteFallingStep();
    EcsEnv copy(env);
    connect(copy);
    copy.LogicUpdate();
    EXPECT_EQ(text, "fTff");
}

TEST(EcsEnv, OnlyTheMainBoardTalksToTheGame) {
    using enum RecordableOperationDataType;
    Game game;
    EcsEnv env(&game);
    env.IsEnableRecorder = true;
    env.InitLevelData(LevelWithBoards(1));
    env.Context.Add<Tick>({3});
    env.RecordData(Swap, {1, 2}, {1, 3});
    // A single click leaves neither a record nor an event: of the three calls, two are found
    // below.
    env.RecordData(SingleClick, {1, 2});
    // A record that is made while a tick runs belongs to that tick, here 3; one made between ticks
    // belongs to the next.
    static const LogicSystem systems[] = {{"Move", [](EcsEnv& pEnv) { pEnv.RecordData(SetDDA, {-1, -1}, {-1, -1}); }}};
    env.LogicSystems = systems;
    env.ExecuteTick();
    ASSERT_EQ(env.RecordableDatas.size(), 2u);
    EXPECT_EQ(env.RecordableDatas[0].Frame, 4);  // it is for the next tick
    EXPECT_EQ(env.RecordableDatas[1].Frame, 3);
    EXPECT_THAT(game.Events, ElementsAre(ZelFramework::EliminateEvent::Eli_Recordable_Swap,
                                         ZelFramework::EliminateEvent::Eli_Recordable_SetDDA));

    env.AddCurLevelGenSdbCount(2);
    env.FlushCurLevelGenSdbCountToTotal();
    // The first flush empties the count, so a second one must not add the 2 again.
    env.FlushCurLevelGenSdbCountToTotal();
    EXPECT_EQ(game.Rainbows, 2);
    EXPECT_EQ(env.GetWinStreakStage(), 3);

    EcsEnv copy(env);
    EXPECT_FALSE(copy.IsMain);
    copy.AddCurLevelGenSdbCount(1);
    copy.FlushCurLevelGenSdbCountToTotal();
    // The copy has its own records, so those of the source stay at two.
    copy.RecordData(Swap);
    EXPECT_EQ(game.Rainbows, 2);
    EXPECT_EQ(game.Events.size(), 2u);
    EXPECT_EQ(env.RecordableDatas.size(), 2u);
}

TEST(EcsEnv, TellsRecordersWhatHappensMeanwhile) {
    EcsEnv env;
    env.IsEnableRecordEliData = true;
    env.Context.Add<Tick>({7});
    const auto hit = [&](int pHp) {
        env.RecordEliDataItem(EliDataItemType::Eliminate, CellType::Woodbox, ColorType::None, pHp);
    };
    hit(3);
    // The recorder keeps only what happens between its creation and its removal. That is the
    // second hit, whose place in EliDataItems is 1.
    const auto recorder = env.CreateEliDataItemRecorder();
    hit(2);
    env.DestroyEliDataItemRecorder(recorder);
    hit(1);
    EXPECT_EQ(recorder->Frame, 7);
    EXPECT_THAT(recorder->Items, ElementsAre(1));
    EXPECT_EQ(env.EliDataItems.size(), 3u);
}

TEST(EcsEnv, KeepsBoostersAndRewardsOfTheLevel) {
    Game game;
    EcsEnv env(&game);
    env.SetBooster(1);
    env.SetBooster(2);
    // A booster that is already set is not added twice.
    env.SetBooster(1);
    EXPECT_THAT(env.GetBoosterData(), ElementsAre(1, 2));
    // A recovered level asks the game for its boosters, hence the 7. A reshown one has no record
    // here, so it gets none and no win streak either.
    env.ProcessMode = LevelProcessMode::Recover;
    EXPECT_THAT(env.GetBoosterData(), ElementsAre(7));
    env.ProcessMode = LevelProcessMode::Reshow;
    EXPECT_THAT(env.GetBoosterData(), IsEmpty());
    EXPECT_EQ(env.GetWinStreakStage(), 0);

    env.SetAddStepReward(4, 2);  // nobody there yet
    env.Context.Add<RewardMgr>({.CurFrame = 5});
    env.SetAddStepReward(4, 2);
    // The reward 4 is entered as often as the count 2 says, and the frame counter starts again at
    // 0.
    EXPECT_THAT(env.Context.Get<RewardMgr>().AddStepReward, ElementsAre(4, 4));
    EXPECT_EQ(env.Context.Get<RewardMgr>().CurFrame, 0);
}

}  // namespace
}  // namespace Tolvar::Eliminate
