#pragma once

#include "engine/core/Data.h"

#include <array>
#include <filesystem>

namespace Tolvar::AutoTestNew::AutoTest {

/// A level that is tried again and again.
struct LevelTryInfo {
    int Level = 0;
    int EditorLevel = 0;
    std::string DifficultTag;
    int InitialStep = 0;  ///< moves, without those that tests add
    std::string AgentName;
    FIELDS(Level, EditorLevel, DifficultTag, InitialStep, AgentName)
};

/// What was left to do before a move: in layers, and as a share of what was there at first.
struct StepData {
    int UseStep = 0;  ///< the move's number
    int RemainGoal1 = 0, RemainGoal2 = 0, RemainGoal3 = 0, RemainGoal4 = 0, RemainOtherGoal = 0, RemainGoals = 0;
    float RemainGoalRatio1 = 0, RemainGoalRatio2 = 0, RemainGoalRatio3 = 0, RemainGoalRatio4 = 0,
          RemainOtherGoalRatio = 0, RemainGoalsRatio = 0;
    FIELDS(UseStep, RemainGoal1, RemainGoal2, RemainGoal3, RemainGoal4, RemainOtherGoal, RemainGoals, RemainGoalRatio1,
           RemainGoalRatio2, RemainGoalRatio3, RemainGoalRatio4, RemainOtherGoalRatio, RemainGoalsRatio)
};

struct AutoTestResultDetail {
    std::string Key;  ///< of its record
    int Level = 0, EditorLevel = 0, LevelVersion = 0;
    bool IsValid = false;  ///< all goals were reached
    std::string ErrorMsg;  ///< why not
    int UseStep = 0;
    int WinStreak = 0;
    int ColorCount = 0;
    int GoalLayers = 0;
    float CRMin = 0, CRMax = 0, CRMean = 0;                  ///< how easily matches were found
    float Row = 0, Col = 0, Fly = 0, Bomb = 0, Rainbow = 0;  ///< special pieces made with a move
    int ReshuffleCount = 0;
    FIELDS(Key, Level, EditorLevel, LevelVersion, IsValid, ErrorMsg, UseStep, WinStreak, ColorCount, GoalLayers, CRMin,
           CRMax, CRMean, Row, Col, Fly, Bomb, Rainbow, ReshuffleCount)

    std::vector<AutoTest::StepData> StepDatas;  ///< in a file of their own
};

/// All tries at a level with the same winning streak before it.
struct AutoTestResult {
    int WinStreak = 0;
    int TotalTry = 0, InvalidTryCount = 0, ValidTryCount = 0;
    std::vector<int> UseStep;  ///< of the valid ones, sorted
    float Mean = 0, Std = 0, Q1 = 0, Median = 0, Q3 = 0;
    std::string DifficultTag;
    int InitialStep = 0, ColorCount = 0;
    float SuccessRate = 0, CloseLossRate = 0, CloseWinRate = 0;  ///< with the level's own moves; by three at most
    int GoalLayers = 0;
    float CRMin = 0, CRMax = 0, CRMean = 0, Row = 0, Col = 0, Fly = 0, Bomb = 0, Rainbow = 0, ReshuffleCount = 0;
    AutoTest::LevelTryInfo LevelTryInfo;
    FIELDS(WinStreak, TotalTry, InvalidTryCount, ValidTryCount, UseStep, Mean, Std, Q1, Median, Q3, DifficultTag,
           InitialStep, ColorCount, SuccessRate, CloseLossRate, CloseWinRate, GoalLayers, CRMin, CRMax, CRMean, Row,
           Col, Fly, Bomb, Rainbow, ReshuffleCount, LevelTryInfo)

    AutoTestResult() = default;
    AutoTestResult(const AutoTest::LevelTryInfo& pInfo, int pWinStreak,
                   const std::vector<AutoTestResultDetail>& pDetails);
};

/// The tries at a level, by the stage of the winning streak from 0 to 3, and the files about them.
struct LevelReport {
    static constexpr size_t Stages = 4;

    AutoTest::LevelTryInfo LevelTryInfo;
    std::array<std::vector<AutoTestResultDetail>, Stages> ListArray;

    /// Results/Results_{level}.json, Details/Details_{level}.json and StepDatas/StepDatas_{level}.json in a folder.
    /// pOnlyStage counts for all stages, unless it is -1. Without tries there are no files.
    void Save(const std::filesystem::path& pFolder, int pOnlyStage) const;
};

}  // namespace Tolvar::AutoTestNew::AutoTest
