#pragma once

#include "engine/async/Task.h"
#include "engine/core/Data.h"

#include <filesystem>

namespace Tolvar::AutoTestNew::AutoTest {

/// What becomes of the reports of a run: a program works on them, and a chat is told when it is done.
///
/// The program gets a folder as its argument. It finds initial_data.json there, which says where the reports are, and
/// keeps running_data.json, {"StringData": {"status": "running"}}, until the status is "finished". tools/autotest.py is
/// such a program.
struct AutoTestPipeline {
    std::string UserName;  ///< who the run is for
    std::string Program;   ///< nothing is done without one
    double StartTime = 0;  ///< of a run by several processes, in seconds since 1970
    FIELDS(UserName, Program, StartTime)

    /// Returns when the chat knows.
    Engine::Task<> Run(std::filesystem::path pReports, std::vector<int> pLevels, double pStartTime) const;

    std::string GetNotifyMessage(const std::vector<int>& pLevels, bool pIsFinished, int pSeconds) const;
};

/// Writes to a chat, where a robot speaks. Its address holds a secret: it comes from the environment, AUTOTEST_WEBHOOK,
/// and is never logged. Without one nothing is sent.
Engine::Task<> NotifyFeishu(std::string pMessage);

/// "03:05:12"
std::string SecondsToTimeString(int pSeconds);

}  // namespace Tolvar::AutoTestNew::AutoTest
