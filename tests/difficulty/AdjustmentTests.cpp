/*
 * Checks how the difficulty of a level is steered while it is played. The fixture plays both the
 * board, by publishing its events, and the game, by answering the questions of DDAGame from its
 * fields. A test sets fields and rules, calls Begin to build the systems and start a level, then
 * spends moves with Use. Results are read from the settings handed to the board and from the
 * record of the try.
 */
#include "board/model/BoardEvents.h"
#include "difficulty/DDASystems.h"
#include "ids/GlobalEvent.h"
#include "tests/board/BoardFixture.h"

namespace Tolvar::DynamicDifficultyAdjustment {

using namespace Eliminate;
using testing::ElementsAre;
using testing::IsEmpty;
using ZelFramework::EliminateEvent;
using ZelFramework::GlobalEvent;

/// A board whose difficulty is looked after; what a real one would publish is told by hand.
class Adjustment : public BoardFixture, protected DDAGame {
protected:
    // Initialised in its constructor, so both services are ready before the systems subscribe to
    // them.
    struct Events : ZelFramework::Core::EventService {
        Events() { Init(ZelFramework::HEnum::ContextType::Test); }
    };

    // Starts a level with the present fields, and may be called again in the same test. A board
    // drawn beforehand is kept; otherwise a plain one is drawn.
    void Begin() {
        if (!Env) {
            Draw({"12121", "21212", "12121", "21212"});
        }
        Env->LogicApi->InitGoalsLayersRecorder();
        Env->LogicApi->SetLevelState(LevelState::Running);
        // An earlier set of systems is destroyed by emplace before the new one is built, so
        // nothing of the last level is carried over.
        Systems.emplace(*Env, Board, Global, Timers, Config, static_cast<DDAGame&>(*this), 1);
        Global.PublishImmediately(GlobalEvent::Global_OnLevelInitCompleted);
        Board.PublishImmediately(EliminateEvent::Eli_Level_OnBefore);
    }
    // Only announces the moves. Nothing is cleared or collected unless the test publishes that as
    // well.
    void Use(int pMoves = 1) {
        for (int i = 0; i < pMoves; ++i) {
            Board.PublishImmediately(EliminateEvent::Eli_Step_Use, static_cast<int>(InputEffectType::Eliminate));
        }
    }
    /// What the board takes over with its next tick.
    std::pair<bool, Vector4Int> Setting() const { return Env->Context.Get<DDAMgr>().SetList.back(); }
    static std::pair<bool, Vector4Int> Off() { return {false, {}}; }

    std::optional<int> GetDDAIndex(int) override { return Index; }
    int GetDDAVersion() override { return Version; }
    void SetDDAVersion(int pVersion) override { Version = pVersion; }
    int GetLevel() override { return 11; }
    DDALevel GetLevelFacts(int) override { return Level; }
    std::string GetUid() override { return "somebody"; }
    bool GetIsSuperRainbowActive() override { return IsSuperRainbow; }
    void OnDDARatioChangeInLevel(const DDARatioChangeInLevelData& pChange) override {
        Told.push_back(pChange.SubStrategyType);
    }
    // Only the file for editor id 3 in version 1 exists; any other address finds nothing.
    std::optional<std::string> LoadText(const std::string& pAddress) override {
        return pAddress.ends_with("DDARatioConfig_3_v1.asset")
                   ? std::optional<std::string>(R"({"LevelEditorId": 3, "LevelVersion": 1, "T0": 1,
                         "RatioCurve": [[0, 2], [2, 6]], "RatioCurveT": [[2, 0.1], [6, 1.9]]})")
                   : std::nullopt;
    }

    // Keeps the pointer itself, so a test can tell whether the very same record was saved.
    void Save(std::shared_ptr<Emotion::LevelPlayData> pData) override { Saved.push_back(std::move(pData)); }

    // Rules keep the order in which they are added, which need not be the order in which they are
    // asked.
    void Rule(const std::string& pText) {
        const Engine::DataFile file(pText, "rule");
        Config.NewSimpleStrategyConfig.SubStrategyConfigs.push_back(file.Root().As<SubStrategyConfig>());
    }

    // Version equals the AdjustVersion below, so the player is adjusted unless a test changes one
    // of them.
    int Index = -1, Version = 4;
    bool IsSuperRainbow = false;
    DDALevel Level = {.EditorId = 3, .PassRate = 9'001, .EnableDDA = true, .ExpectedSteps = {8, 6, 4, 2, 1, true}};
    std::vector<std::string> Told;
    std::vector<std::shared_ptr<Emotion::LevelPlayData>> Saved;
    DDAConfig Config = [] {
        DDAConfig config;
        config.IsSaveData = config.IsAdjustDifficulty = true;
        config.AdjustVersion = 4;
        config.AdjustStrategy = EAdjustStrategy::NewSimple;
        return config;
    }();
    Events Board, Global;
    double Now = 0;
    // Time stands still until a test moves Now and calls OnTimerUpdate.
    ZelFramework::Core::TimerService Timers{[this] { return Now; }};
    // Declared last and so destroyed first: the systems are built on the services, timers and
    // config above.
    std::optional<DDASystems> Systems;
};

TEST_F(Adjustment, OnlyLevelsAndPlayersThatMayBeAreAdjusted) {
    struct Case {
        int Index, Version;
        bool EnableDDA;
        bool IsOn;
        int IndexThen, Expected;
    };
    // The unused moves come from ExpectedSteps: 99 - 8 = 91 for index -2, 99 - 2 = 97 for index 1,
    // and 99 - 4 = 95 where nothing is adjusted. The rows that are off fail by index 5, by version
    // 3 and by the level itself; version 2 passes because it is on the list of valid ones.
    for (const Case& one :
         {Case{1, 4, true, true, 1, 97}, Case{-2, 4, true, true, -2, 91}, Case{5, 4, true, false, -9, 95},
          Case{1, 3, true, false, -9, 95}, Case{1, 4, false, false, -9, 95}, Case{1, 2, true, true, 1, 97}}) {
        Config.ValidAdjustVersion = {2};
        Index = one.Index;
        Version = one.Version;
        Level.EnableDDA = one.EnableDDA;
        Begin();
        EXPECT_EQ(Systems->Strategy->EnableCurrentLevelAdjust, one.IsOn);
        EXPECT_EQ(Systems->Strategy->DDAIndex, one.IndexThen);
        EXPECT_EQ(Systems->Strategy->ExpectedStepCount, one.Expected) << "of 99 moves";
        EXPECT_EQ(Setting(), one.IsOn ? std::pair(true, Vector4Int{11'000, 11'000, 0, 10'000}) : Off());
    }
}

TEST_F(Adjustment, PlayersOnTheListAlwaysHaveItEasy) {
    // The list outweighs both the level's own switch and the version, which are set to refuse.
    Config.NewSimpleStrategyConfig.WhiteList = {"somebody"};
    Level.EnableDDA = false;
    Version = 0;
    Begin();
    EXPECT_EQ(Systems->Strategy->DDAIndex, -2);
    // Goals are taken up when the board is drawn, hence the new board below.
    Goals = R"("coin 5")";
    Systems.reset();  // it ends before its board
    Draw({"121", "212"});
    Begin();
    EXPECT_EQ(Systems->Strategy->DDAIndex, -9) << "but where coins count";
}

TEST_F(Adjustment, TheFirstRuleThatWantsToSetsTheRatios) {
    Rule(R"({"SubStrategyType": "TotalPropCount", "Priority": 5, "StepRange": [1, 3],
             "AdjustDatas": [{"Min": 0, "Max": 9, "Ratio": [1, 2, 3, 4]}]})");
    // On move 2 both rules fit, and this one wins: the lower Priority is asked first, although it
    // was added later. Moves 1 and 3 are left to the other rule, and on move 4 neither fits.
    Rule(R"({"SubStrategyType": "TotalPropCount", "Priority": 2, "StepRange": [2, 2],
             "AdjustDatas": [{"Min": 0, "Max": 0, "Ratio": [5, 6, 7, 8]}]})");
    Begin();
    Use();
    EXPECT_EQ(Setting(), std::pair(true, Vector4Int{1, 2, 3, 4}));
    Use();
    EXPECT_EQ(Setting(), std::pair(true, Vector4Int{5, 6, 7, 8}));
    // The record holds the ratios of the move just begun; the second of 5, 6, 7, 8 is 6.
    EXPECT_EQ(Systems->Recorder.CurrentData()->StepDataList.back().DDARatio2, 6);
    Use(2);
    EXPECT_EQ(Setting(), Off()) << "nobody speaks";
    EXPECT_FALSE(Systems->Recorder.CurrentData()->StepDataList.back().IsEnableDDA);
    // Three entries for four moves: a move without a rule is not reported.
    EXPECT_THAT(Told, ElementsAre("TotalPropCount", "TotalPropCount", "TotalPropCount"));
    Env->ProcessMode = LevelProcessMode::Recover;
    Env->Context.Get<DDAMgr>().SetList.clear();
    Use();
    EXPECT_THAT(Env->Context.Get<DDAMgr>().SetList, IsEmpty()) << "the record says what was set";
}

TEST_F(Adjustment, RulesActInTheMiddleOfAMove) {
    Rule(R"({"SubStrategyType": "GenPropCount", "StepRange": [0, 99], "AdjustDatas": [
             {"Min": 1, "Max": 1, "Ratio": [1, 0, 0, 0]}, {"Min": 2, "Max": 9, "Ratio": [2, 0, 0, 0]}]})");
    Begin();
    const auto make = [&] { Board.PublishImmediately(EliminateEvent::Eli_GenPropByMatch, CellType::Bomb); };
    // The second round shows that the count starts again with each move: it is 0 after Use, which
    // no range covers, then 1 and 2.
    for (int move = 0; move < 2; ++move) {
        Use();
        EXPECT_EQ(Setting(), Off());
        make();
        EXPECT_EQ(Setting().second.x, 1);
        make();
        EXPECT_EQ(Setting().second.x, 2);
    }
    // Once the level is no longer running, a new piece changes nothing.
    Env->LogicApi->SetLevelState(LevelState::Success);
    Env->Context.Get<DDAMgr>().SetList.clear();
    make();
    EXPECT_THAT(Env->Context.Get<DDAMgr>().SetList, IsEmpty());
}

TEST_F(Adjustment, MovesThatBringNothingAreCounted) {
    Rule(
        R"({"SubStrategyType": "NoGoalCollectAndNoGenProp", "AdjustDatas": [{"Min": 3, "Max": 3, "Ratio": [3, 0, 0, 0]}]})");
    Begin();
    // A move is judged when the next one begins. After three moves only two have been counted, and
    // the fourth makes it 3.
    Use(3);
    EXPECT_EQ(Setting(), Off()) << "before the first move nobody counts";
    Use();
    EXPECT_EQ(Setting().second.x, 3);
    // This falls into move 4 and sets the count back. Moves 5 and 6 are empty, so at the start of
    // move 7 the count is only 2.
    Board.PublishImmediately(EliminateEvent::Eli_GenPropByMatch, CellType::Bomb);
    Use(3);
    EXPECT_EQ(Setting(), Off());
    Board.PublishImmediately(EliminateEvent::Eli_GoalCollect, 1);
    Use();
    EXPECT_EQ(Setting(), Off()) << "three without a piece, but something was collected";
}

TEST_F(Adjustment, RewardsAreFollowedByARatioAMove) {
    Rule(R"({"SubStrategyType": "BoosterAndWinStreakReward", "AdjustDatas": [
             {"Min": 1, "Max": 3, "RatioList": [[1, 0, 0, 0], [2, 0, 0, 0]]}]})");
    // Drawn here because the reward has to be in the board's context before Begin.
    Draw({"121", "212"});
    Env->Context.Get<RewardMgr>().BoosterReward = {1002};
    Begin();
    Use();
    EXPECT_EQ(Setting(), Off()) << "it is not there yet";
    Board.PublishImmediately(EliminateEvent::Eli_OnGiveBoosterRewardCompleted);
    // The list is used up one entry a move, starting with the move after the rewards were given.
    // The third move finds no entry and is off, which reads as 0.
    for (const int ratio : {1, 2, 0}) {
        Use();
        EXPECT_EQ(Setting().second.x, ratio);
    }
}

TEST_F(Adjustment, SteersTowardsTheExpectedMove) {
    Rule(R"({"SubStrategyType": "Bootstrap"})");
    Config.Params.emplace().DDAParamsMap.Set(3, {3, 1, 1});
    Begin();
    Use(5);
    EXPECT_EQ(Setting(), Off()) << "too early for a prediction";
    Use();  // nothing is cleared: the end is far away
    const int first = Setting().second.x;
    EXPECT_GT(first, 10'000);
    EXPECT_LE(first, 14'000);
    // The first two ratios are moved together, and the last two stay at 10,000.
    EXPECT_EQ(Setting().second, (Vector4Int{first, first, 10'000, 10'000}));

    // Each round spoils one thing: first the index, with a version whose curve can be loaded, then
    // the version, with the index that worked before.
    for (const int version : {1, 7}) {
        Config.Params->DDAParamsMap.Set(3, {3, version, 1});
        Index = version == 1 ? 0 : -1;
        Begin();
        Use(6);
        EXPECT_EQ(Setting(), Off()) << (version == 1 ? "index 0 stays as designed" : "data of another version");
    }
}

TEST_F(Adjustment, CoinLevelsFollowTheCoins) {
    Config.IsAdjustCoinLevel = true;
    // For the first move the normal ratio holds; steering by coins starts with the second.
    Config.AdjustCoinLevelConfig.NoUseDDAStep = 1;
    Config.AdjustCoinLevelConfig.DDARatioNormal = {7, 0, 0, 0};
    Config.AdjustCoinLevelConfig.DecreaseDifficultyConfig = {{{-100, 0}, true, {0, 0, 0, 0}, {9'900, 0, 0, 0}}};
    Level.CoinExpectation = 10;
    Goals = R"("coin 50")";
    Draw({"121", "212"});
    // The level data is shared, so a copy is changed and put in its place.
    auto level = std::make_shared<LevelData>(*Env->CurLevelData);
    level->ColorCount = 4;
    Env->CurLevelData = level;
    Begin();
    EXPECT_TRUE(Setting().first);
    Use();
    EXPECT_EQ(Setting().second.x, 7);
    Use();
    // 97 of 99 moves are left, 94 of them before the last three: 9,494 ten-thousandths of the way
    EXPECT_EQ(Setting().second.x, 9'900 - 9'900 * 9'494 / 10'000);
    Use(97);
    EXPECT_EQ(Setting().second.x, 9'900);

    // A forced expectation of 5 turns the steering on although the level forbids it; 0 does not.
    Level.EnableDDA = false;
    for (const int coins : {0, 5}) {
        Config.AdjustCoinLevelConfig.ForcedCoinExpectation.emplace(coins);
        Begin();
        EXPECT_EQ(Setting().first, coins == 5);
    }
}

TEST_F(Adjustment, OnlyPlainPiecesComeOnceAllGoalsAreMet) {
    Refill = R"("normal1 1", "normal5 1", "coin 3")";
    Draw({"12121", "21212"});
    // Holds on to the original data, to show later that it was replaced and not changed.
    const auto before = Env->CurLevelData;
    Begin();
    Board.PublishImmediately(EliminateEvent::Eli_Goal_AllCompleted);
    // The first two ratios fall to 1,000, and the level in play loses a colour, 5 becoming 4.
    EXPECT_EQ(Setting(), std::pair(true, Vector4Int{1'000, 1'000, 10'000, 10'000}));
    EXPECT_EQ(Env->CurLevelData->ColorCount, 4);
    EXPECT_EQ(before->ColorCount, 5) << "the next time the level has its own";
    EXPECT_EQ(before->CreateCellDatas.size(), 3);
}

TEST_F(Adjustment, ATryIsWrittenDownToItsEnd) {
    Begin();
    Use(7);
    Global.PublishImmediately(GlobalEvent::Global_OnBuyAddStep);
    Global.PublishImmediately(GlobalEvent::Global_EliUseCompletedMagic2);
    // Taken before the level ends, because the next one gets a record of its own.
    const auto won = Systems->Recorder.CurrentData();
    Board.PublishImmediately(EliminateEvent::Eli_Level_OnEnd, LevelState::Success);
    EXPECT_EQ(won->ResultState, 1);
    EXPECT_EQ(won->AddStepCount, 1);
    EXPECT_EQ(won->UseMagicCount, 1);
    EXPECT_EQ(won->RemainStepCount, 99 - 7);
    EXPECT_EQ(won->StepDataList.size(), 7);
    EXPECT_EQ(won->StepPredictOffset, 98.5f) << "nothing was ever cleared: a hundred moves more, twice";
    ASSERT_TRUE(won->LastData);
    EXPECT_EQ(won->LastData->Operation, InputEffectType::OnEnd);

    // The next one begins before the won one is saved: both are whole.
    Board.PublishImmediately(EliminateEvent::Eli_Level_OnBefore);
    Use();
    // Saving waits for a timer, so nothing is written until the clock has moved and the timers are
    // updated.
    Now = 1;
    Timers.OnTimerUpdate();
    EXPECT_THAT(Saved, ElementsAre(won));
    ASSERT_NE(Systems->Recorder.CurrentData(), nullptr);
    Use();
    // Counts one move before the save and one after it: saving the old try leaves the new one
    // alone.
    EXPECT_EQ(Systems->Recorder.CurrentData()->UseStepCount, 2);
}

}  // namespace Tolvar::DynamicDifficultyAdjustment
