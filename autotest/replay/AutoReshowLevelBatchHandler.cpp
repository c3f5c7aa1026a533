/*
 * Turns the text behind -customData into named parameters, starts one batch with them and keeps a
 * progress file up to date. OnStart fills mParamDict, Run checks it after the wait for the hall,
 * and WriteProgress then reads it at each signal of the manager. Without the option no routine
 * starts and the game runs as usual.
 */
#include "autotest/replay/AutoReshowLevelBatchHandler.h"

#include "autotest/replay/AutoReshowLevelMgr.h"
#include "engine/async/Wait.h"
#include "engine/core/Application.h"
#include "engine/core/Files.h"
#include "engine/core/Log.h"
#include "engine/core/Strings.h"
#include "framework/util/Format.h"
#include "replay/ATLog.h"

#include <cmath>
#include <sstream>

using Engine::Application;

namespace Tolvar::AutoTestNew::ReshowLevel {

void AutoReshowLevelBatchHandler::OnStart() {
    const std::vector<std::string>& arguments = Application::Get().Arguments;
    const auto option = std::ranges::find(arguments, "-customData");
    if (option == arguments.end() || option + 1 == arguments.end()) {
        Engine::Log::Info("没有接收到外部参数，按默认逻辑运行。");
        return;
    }
    Engine::Log::Info("[成功接收参数]: " + option[1]);
    std::istringstream parts(option[1]);
    for (std::string part; std::getline(parts, part, '|');) {
        const size_t equals = part.find('=');
        const std::string name = Engine::Lower(part.substr(0, equals));
        // A part needs exactly one '=' and a name not seen before. One bad part empties the whole
        // map, so that Run refuses the batch instead of starting it with half its parameters.
        if (equals == std::string::npos || part.find('=', equals + 1) != std::string::npos ||
            !mParamDict.emplace(name, part.substr(equals + 1)).second) {
            mParamDict.clear();
            break;
        }
    }
    StartRoutine(Run());
}

/// Once the player could begin.
Engine::Task<> AutoReshowLevelBatchHandler::Run() {
    co_await UntilInHall();
    co_await Engine::Seconds(5);
    AutoReshowLevelMgr& manager = *AutoReshowLevelMgr::Instance();
    AutoReshowLevelMgr::LevelRange levels;
    int end = 0;
    // The brackets add an empty entry when the name is missing, so the size below can reach 4
    // without it; the empty text then fails in sscanf. %n catches a tail: "1,20" ends at 4, its
    // full size, while "1,20x" also ends at 4 but has 5.
    std::string& range = mParamDict["levelrange"];
    const bool isGood = mParamDict.size() == 4 && mParamDict.contains("readfolder") &&
                        mParamDict.contains("outfolder") && mParamDict.contains("logpath") &&
                        std::sscanf(range.c_str(), "%d,%d%n", &levels.First, &levels.Last, &end) == 2 &&
                        end == static_cast<int>(range.size());
    mStartTime = MachineTime();
    manager.OnSingleLevelCompleted.Add([this](int pMax, int pCurrent) { WriteProgress(pMax, pCurrent); });
    if (!isGood || !manager.StartReshowLevelBatch(mParamDict["readfolder"], levels, mParamDict["outfolder"])) {
        Engine::Log::Error("-customData needs readfolder, outfolder, levelrange and logpath, and records to replay.");
        Application::Get().HasFailed = Application::Get().QuitRequested = true;
    }
}

void AutoReshowLevelBatchHandler::WriteProgress(int pMaxCount, int pCurrentCount) const {
    const std::string& path = mParamDict.at("logpath");
    if (path.empty()) {
        return;
    }
    const double elapsed = MachineTime() - mStartTime;
    // With 4 of 10 finished after 120 seconds, 120 / 4 * 6 leaves 180, written as 3 minutes. The
    // maximum avoids a division by zero.
    const double remaining = elapsed / std::max(pCurrentCount, 1) * (pMaxCount - pCurrentCount);
    const auto minutes = [](double pSeconds) { return static_cast<int>(std::ceil(pSeconds / 60)); };
    if (!Engine::WriteFile(
            path, ZelFramework::Format("{0},{1},{2},{3},{4}", pMaxCount, pCurrentCount, MachineTimeAfter(remaining),
                                       minutes(remaining), minutes(elapsed)))) {
        ATLog::Fail("{0} cannot be written.", path);
    }
}

}  // namespace Tolvar::AutoTestNew::ReshowLevel
