/*
 * Turns the tries at a level into statistics and writes them, with the raw tries and their steps,
 * as three JSON files. LevelReport::Save walks the stages of the winning streak: ResultOf
 * condenses a stage's tries through the AutoTestResult constructor, StepsOf lines up their steps,
 * and the details go out as they are. SaveFile then writes each file on its own and only logs a
 * failure, so one that fails does not stop the next and the caller is not told.
 */
#include "autotest/runner/TestReports.h"

#include "difficulty/ShortJson.h"
#include "engine/core/Files.h"
#include "replay/ATLog.h"

#include <nlohmann/json.hpp>

#include <cmath>
#include <cstring>
#include <numeric>

using nlohmann::ordered_json;

namespace Tolvar::AutoTestNew::AutoTest {

// Sums up the valid tries first and divides afterwards. Without tries only the level's info is
// set; with none but invalid ones the counts are set too, and the statistics stay 0.
AutoTestResult::AutoTestResult(const AutoTest::LevelTryInfo& pInfo, int pWinStreak,
                               const std::vector<AutoTestResultDetail>& pDetails)
    : LevelTryInfo(pInfo) {
    constexpr int Close = 3;
    if (pDetails.empty()) {
        return;
    }
    WinStreak = pWinStreak;
    TotalTry = static_cast<int>(pDetails.size());
    DifficultTag = pInfo.DifficultTag;
    InitialStep = pInfo.InitialStep;
    for (const AutoTestResultDetail& detail : pDetails) {
        if (!detail.IsValid) {
            continue;
        }
        // With 20 moves, a try that used 18 leaves 2 and is a win and a close one; 23 leaves -3, a
        // close loss; 24 leaves -4 and counts as neither.
        const int left = InitialStep - detail.UseStep;
        UseStep.push_back(detail.UseStep);
        SuccessRate += left >= 0;
        CloseWinRate += left >= 0 && left <= Close;
        CloseLossRate += left < 0 && left >= -Close;
        // Not averaged: the last valid try decides the colours and the goal layers.
        ColorCount = detail.ColorCount;
        GoalLayers = detail.GoalLayers;
        ReshuffleCount += static_cast<float>(detail.ReshuffleCount);
        // Each pair ties a sum to its source by member pointers. A new value needs a pair here and
        // an entry in the list of divisions below, or it stays a sum.
        for (const auto& [sum, value] : {std::pair(&AutoTestResult::CRMin, &AutoTestResultDetail::CRMin),
                                         {&AutoTestResult::CRMax, &AutoTestResultDetail::CRMax},
                                         {&AutoTestResult::CRMean, &AutoTestResultDetail::CRMean},
                                         {&AutoTestResult::Row, &AutoTestResultDetail::Row},
                                         {&AutoTestResult::Col, &AutoTestResultDetail::Col},
                                         {&AutoTestResult::Fly, &AutoTestResultDetail::Fly},
                                         {&AutoTestResult::Bomb, &AutoTestResultDetail::Bomb},
                                         {&AutoTestResult::Rainbow, &AutoTestResultDetail::Rainbow}}) {
            this->*sum += detail.*value;
        }
    }
    ValidTryCount = static_cast<int>(UseStep.size());
    InvalidTryCount = TotalTry - ValidTryCount;
    // Guards the division by the count and the indexing into the sorted steps.
    if (UseStep.empty()) {
        return;
    }
    const auto count = static_cast<float>(ValidTryCount);
    for (float* sum : {&SuccessRate, &CloseWinRate, &CloseLossRate, &CRMin, &CRMax, &CRMean, &Row, &Col, &Fly, &Bomb,
                       &Rainbow, &ReshuffleCount}) {
        *sum /= count;
    }
    // The median and the quartiles are read by position, so the order must be set before them.
    std::ranges::sort(UseStep);
    const size_t n = UseStep.size();
    Mean = static_cast<float>(std::accumulate(UseStep.begin(), UseStep.end(), 0)) / count;
    const double squares = std::accumulate(UseStep.begin(), UseStep.end(), 0.0, [this](double pSum, int pSteps) {
        const double difference = static_cast<float>(pSteps) - Mean;
        return pSum + difference * difference;
    });
    // Divided by n, not n - 1, so a single valid try gives 0.
    Std = static_cast<float>(std::sqrt(squares / static_cast<double>(n)));
    // Four tries use indices 2 and 1 and average them; with five both indices are 2.
    Median = static_cast<float>(UseStep[n / 2] + UseStep[(n - 1) / 2]) * 0.5f;
    // No interpolation: of eight tries, indices 2 and 6 are taken. Both stay below n, even for a
    // single try.
    Q1 = static_cast<float>(UseStep[n / 4]);
    Q3 = static_cast<float>(UseStep[3 * n / 4]);
}

namespace {

template <class T>
ordered_json ToJson(const T& pValue) {
    ordered_json json;
    Engine::WriteValue(json, pValue);
    return json;
}

void SaveFile(const std::filesystem::path& pFolder, const std::string& pName, const char* pTitle, int pLevel,
              ordered_json pContent) {
    const std::filesystem::path path = pFolder / pName / (pName + "_" + std::to_string(pLevel) + ".json");
    if (Engine::WriteFile(path, ToShortJson(std::move(pContent)))) {
        ATLog::Debug("[AutoTestMgr] 保存 {0} 个{1}: {2}", 1, pTitle, path.string());
    } else {
        ATLog::Fail("[AutoTestMgr] 保存{0}失败: {1}\n{2}", pTitle, path.string(), std::strerror(errno));
    }
}

/// The result of a stage; without tries nothing is known.
ordered_json ResultOf(const LevelTryInfo& pInfo, int pStage, const std::vector<AutoTestResultDetail>& pDetails) {
    ordered_json result = ToJson(AutoTestResult(pInfo, pStage, pDetails));
    // Null tells a stage that was not played from one whose tries were all invalid, where UseStep
    // is an empty list.
    if (pDetails.empty()) {
        result["UseStep"] = result["DifficultTag"] = nullptr;
    }
    return result;
}

// Puts the steps of all tries, invalid ones too, into one flat list, try after try. Without tries
// Datas is null and WinStreak 0, whatever the stage.
ordered_json StepsOf(const LevelTryInfo& pInfo, int pStage, const std::vector<AutoTestResultDetail>& pDetails) {
    ordered_json steps = ordered_json::array();
    for (const AutoTestResultDetail& detail : pDetails) {
        for (const StepData& step : detail.StepDatas) {
            steps.push_back(ToJson(step));
        }
    }
    const auto valid = std::ranges::count(pDetails, true, &AutoTestResultDetail::IsValid);
    const auto total = std::ssize(pDetails);
    return {{"WinStreak", total == 0 ? 0 : pStage},  {"TotalTry", total},
            {"InvalidTryCount", total - valid},      {"ValidTryCount", valid},
            {"Datas", total == 0 ? nullptr : steps}, {"LevelTryInfo", ToJson(pInfo)}};
}

}  // namespace

void LevelReport::Save(const std::filesystem::path& pFolder, int pOnlyStage) const {
    if (std::ranges::all_of(ListArray, &std::vector<AutoTestResultDetail>::empty)) {
        return;
    }
    ordered_json results = ordered_json::array(), steps = ordered_json::array(), details = ordered_json::array();
    for (size_t i = 0; i < Stages; ++i) {
        const int stage = static_cast<int>(i);
        // The choice of one stage touches the results only: with pOnlyStage 2, all four are
        // computed from ListArray[2] but keep their own WinStreak, 0 to 3, while steps and details
        // still come from their own stage.
        results.push_back(
            ResultOf(LevelTryInfo, stage, ListArray[pOnlyStage < 0 ? i : static_cast<size_t>(pOnlyStage)]));
        steps.push_back(StepsOf(LevelTryInfo, stage, ListArray[i]));
        details.push_back(ToJson(ListArray[i]));
    }
    const int level = LevelTryInfo.Level;
    SaveFile(pFolder, "Results", "自动化测试关卡数据", level, {{"Results", {{std::to_string(level), results}}}});
    SaveFile(pFolder, "StepDatas", "自动化测试关卡步数数据", level, {{"Datas", {{std::to_string(level), steps}}}});
    SaveFile(pFolder, "Details", "自动化测试关卡细节数据", level,
             {{"Details",
               {{"Tolvar.AutoTestNew.AutoTest.LevelTryInfo",
                 {{"LevelTryInfo", ToJson(LevelTryInfo)}, {"ListArray", details}}}}}});
}

}  // namespace Tolvar::AutoTestNew::AutoTest
