/*
 * Checks automatic runs from the figures to the game: first the statistics over a handful of
 * tries, then whole runs with the files they leave behind, and last a single try whose player
 * seldom has a move. The runs are coroutines that go on while the test displays frames, so each is
 * driven in a loop until it is done. Results are read back from the JSON files, not from memory.
 */
#include "autotest/runner/AutoTestMgr.h"
#include "engine/core/Files.h"
#include "tests/game/PlayedGame.h"

#include <nlohmann/json.hpp>

using namespace Tolvar;
using namespace Tolvar::AutoTestNew::AutoTest;

TEST(AutoTestResult, SumsUpValidTries) {
    std::vector<AutoTestResultDetail> tries;
    for (int steps : {15, 12, 10, 12}) {
        tries.push_back({.IsValid = true, .UseStep = steps, .ColorCount = 4, .Row = 0.5f});
    }
    // Counts among the five tries but enters no other figure; its 99 steps would spoil the mean.
    tries.push_back({.IsValid = false, .UseStep = 99});
    const AutoTestResult result({.InitialStep = 12}, 2, tries);
    EXPECT_EQ(result.UseStep, (std::vector{10, 12, 12, 15}));
    EXPECT_EQ(std::tuple(result.WinStreak, result.TotalTry, result.ValidTryCount), std::tuple(2, 5, 4));
    // The mean is 49 / 4 = 12.25. Quartiles are taken from the sorted list, not interpolated:
    // places 1, 2 and 3 of 10, 12, 12, 15.
    EXPECT_EQ(std::tuple(result.Mean, result.Q1, result.Median, result.Q3), std::tuple(12.25f, 12.0f, 12.0f, 15.0f));
    // Divides by all four tries, not by three: the squares add up to 12.75, and the root of 12.75
    // / 4 is 1.785.
    EXPECT_NEAR(result.Std, 1.785f, 0.001f);
    // Three of four tries need no more than the 12 steps of the level; the one with 15 misses by
    // three and counts as a close loss.
    EXPECT_EQ(std::tuple(result.SuccessRate, result.CloseWinRate, result.CloseLossRate),
              std::tuple(0.75f, 0.75f, 0.25f));
    EXPECT_EQ(result.Row, 0.5f);
}

/// Each try is another game, and the same run gives the same tries.
TEST_F(PlayedGame, PlaysLevelsByItself) {
    ASSERT_TRUE(InHall());
    auto& runner = Engine::SceneObject::Create("tools")->Add<AutoTestMgr>();
    const std::filesystem::path out = Engine::Folders::Get().Persistent / "out";
    const auto run = [&](int pSeed) {
        // Level 4 is in both lists, and the black one wins, so just level 3 is played, four times.
        auto running = runner.RunAsync({.OutFolder = out.string(),
                                        .LevelWhiteList = {3, 4},
                                        .LevelBlackList = {4},
                                        .LoopCount = 4,
                                        .WinStreakType = 1,
                                        .Seed = pSeed});
        while (!running.Done()) {
            Engine::Display::RunFrame(false);
        }
        const auto results = nlohmann::json::parse(*Engine::ReadFile(out / "Results/Results_3.json"));
        return results["Results"]["3"][0]["UseStep"].get<std::vector<int>>();
    };
    const std::vector<int> steps = run(1);
    EXPECT_EQ(steps.size(), 4u);
    // The steps are stored in ascending order, so this holds as soon as two tries differ.
    EXPECT_LT(steps.front(), steps.back());
    EXPECT_EQ(run(1), steps);
    EXPECT_NE(run(2), steps);
    EXPECT_FALSE(std::filesystem::exists(out / "Results/Results_4.json"));
    // Three runs of four tries: a run adds its records to those before it, even with a seed that
    // was used already.
    EXPECT_EQ(std::distance(std::filesystem::directory_iterator(out / "RecordableData/3"), {}), 12);
    const auto details = nlohmann::json::parse(*Engine::ReadFile(out / "Details/Details_3.json"));
    for (const auto& played : details["Details"].front()["ListArray"][0]) {
        EXPECT_TRUE(std::filesystem::exists(out / "RecordableData/3" / played["Key"])) << played["Key"];
    }
    EXPECT_TRUE(IsIn(GameState::LevelGoing));
}

/// A board without moves is rearranged.
TEST_F(PlayedGame, ATryWaitsUntilThereIsAMove) {
    struct Waiting : AutoTestNew::LookAheadPlayer {
        using LookAheadPlayer::LookAheadPlayer;
        std::optional<AutoTestNew::OperationModel> AITurn(Eliminate::EcsEnv& pEnv) override {
            // Gives a move each hundredth time it is asked and none in between. The machine has to
            // ask again instead of giving the try up.
            return ++Asked % 100 == 0 ? LookAheadPlayer::AITurn(pEnv) : std::nullopt;
        }
        int Asked = 0;
    } player(1);
    ASSERT_TRUE(InHall());
    Env().Game.Autoplay.PlaysOnAfterSuccess = true;
    AutoTestMachine machine;
    LevelTryInfo info = {.Level = 3};
    auto playing = machine.RunAsync(info, {.StepAdjust = 60}, player);
    while (!playing.Done()) {
        Engine::Display::RunFrame(false);
    }
    const auto result = playing.Result();
    ASSERT_TRUE(result);
    EXPECT_TRUE(result->IsValid) << result->ErrorMsg;
}
