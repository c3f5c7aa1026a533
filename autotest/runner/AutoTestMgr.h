#pragma once

#include "autotest/ai/AIBrain.h"
#include "autotest/runner/AutoTestMachine.h"
#include "autotest/runner/AutoTestPipeline.h"
#include "autotest/runner/LevelResCounter.h"
#include "engine/scene/Component.h"

#include <map>

namespace Tolvar::AutoTestNew::AutoTest {

/// What the runner is asked to do; a JSON file with these names.
struct AutoTestSettings {
    std::string OutFolder;                        ///< for the reports, and the records of all tries
    std::vector<std::array<int, 2>> LevelRanges;  ///< first and last
    std::vector<int> LevelWhiteList, LevelBlackList;
    int LoopCount = 100;          ///< tries at a level
    int MinStreakLoopCount = 10;  ///< with each length of the winning streak, if any
    int WinStreakType = 0;        ///< as players have them, or 1: none, 2: the longest
    std::string WinStreakConfigAsset = "GameData/Config/WinStreaks.json";
    int StepAdjust = 60;  ///< moves more than the level gives; a try that runs out of them has failed
    float Speed = 150;    ///< ticks a frame
    bool IsEnableView = false;
    bool IsForbidDDA = true;
    int ExpectedStepCount = AutoTestMachine::NotExpected;  ///< see AutoTestMachine::Way
    /// "LookAhead", "Casual", or "Model" for the one in assets/models/moves.txt; tools/train_moves.py makes it.
    std::string Player = "LookAhead";
    // How the model's moves are chosen, see AIBrain
    EAIBrainStrategy Strategy = EAIBrainStrategy::Greedy;
    float Temperature = 1;
    int TopN = 40;
    int Seed = 1;  ///< the same tries again
    /// Every level is played once, in sight, to write down what it needs; see LevelResCounter.
    bool IsAutoGenerateLevelResConfig = false;
    AutoTestPipeline Pipeline;  ///< what becomes of the reports
    FIELDS(OutFolder, LevelRanges, LevelWhiteList, LevelBlackList, LoopCount, MinStreakLoopCount, WinStreakType,
           WinStreakConfigAsset, StepAdjust, Speed, IsEnableView, IsForbidDDA, ExpectedStepCount, Player, Strategy,
           Temperature, TopN, Seed, IsAutoGenerateLevelResConfig, Pipeline)
};

/// Plays a list of levels again and again, to see how hard they are, and writes reports after each. The command line
/// starts it:
///
///     tolvar --headless --autotest SETTINGS.json
class AutoTestMgr : public Engine::Component {
public:
    void OnWake() override;
    void OnStart() override;
    void OnUpdate() override;
    void OnQuit() override;

    Engine::Task<> RunAsync(AutoTestSettings pSettings);
    /// The run ends after the try under way, which does not count.
    void Stop();

private:
    using Counts = std::array<int, LevelReport::Stages>;  // tries, by the stage of the winning streak

    Engine::Task<> RunFromCommandLine(std::string pFile);
    Engine::Task<> RunLevel(int pLevel);
    void SaveLevelResConfig(const LevelTryInfo& pInfo);
    std::vector<int> GetLevelList() const;
    Counts GetWinStreakLoopCount(int pLevel) const;
    std::string SaveOperationData(const AutoTestResultDetail& pDetail) const;
    void SaveReport() const;

    AutoTestSettings mSettings;
    std::map<int, std::map<std::string, float>> mWinStreakConfig;
    std::unique_ptr<AutoTestMachine> mMachine;  // once there is a board
    std::unique_ptr<MovePlayer> mPlayer;
    LevelReport mReport;  // of the level under way
    LevelResCounter mResCounter;
    int mTryCount = 0, mTotalTryCount = 0;
    double mStartTime = 0;
    bool mIsRunning = false;
};

}  // namespace Tolvar::AutoTestNew::AutoTest
