/*
 * Hands the reports of a finished run to an outside program and sends a message about how it went.
 * Run leaves the task in a JSON file in a temp folder, starts the program with that folder as its
 * argument, and watches a second JSON file there until its status is finished or the process is
 * gone. The message is then put together and posted to the webhook, also when the program failed
 * or could not start.
 */
#include "autotest/runner/AutoTestPipeline.h"

#include "autotest/UnattendedLevel.h"
#include "engine/async/Wait.h"
#include "engine/core/Device.h"
#include "engine/core/Files.h"
#include "engine/core/Log.h"
#include "engine/core/Process.h"
#include "engine/net/Http.h"
#include "replay/ATLog.h"

#include <nlohmann/json.hpp>

#include <cstdlib>
#include <ctime>

using nlohmann::ordered_json;

namespace Tolvar::AutoTestNew::AutoTest {

/// "invalid" while the program has not written any, or not all of it.
static std::string GetStatus(const std::filesystem::path& pFolder) {
    // Parsing with exceptions off turns broken or half-written text into a value that is no
    // object, so it reads as invalid and does not throw.
    const auto data =
        nlohmann::json::parse(Engine::ReadFile(pFolder / "running_data.json").value_or(""), nullptr, false);
    const auto texts = data.is_object() ? data.find("StringData") : data.end();
    return data.is_object() && texts != data.end() && texts->is_object() ? texts->value("status", "invalid")
                                                                         : "invalid";
}

Engine::Task<> AutoTestPipeline::Run(std::filesystem::path pReports, std::vector<int> pLevels,
                                     double pStartTime) const {
    constexpr double BetweenLooks = 3;
    const std::filesystem::path folder = pReports / "temp";
    // A status left in this folder by an earlier run would otherwise end the wait at the first
    // look.
    std::filesystem::remove(folder / "running_data.json");
    const ordered_json initial = {{"Task", "task1"},
                                  {"OutputDataFolder", pReports.string()},
                                  {"OutputDataSubFolder", UserName + "/" + pReports.filename().string()},
                                  {"Levels", pLevels}};
    Engine::WriteFile(folder / "initial_data.json", initial.dump());

    // Stays null when the start fails. The wait below then ends at once, and the message reports
    // an interruption.
    std::unique_ptr<Engine::Process> program;
    try {
        program = std::make_unique<Engine::Process>(Program, std::vector{folder.string()});
        ATLog::Debug("启动: {0}", Program);
    } catch (const std::exception& error) {
        ATLog::Error("启动失败: {0}. 请检查文件是否存在: {1}", error.what(), Program);
    }
    double next = MachineTime() + BetweenLooks;
    const std::function<bool()> isOver = [&] {
        // The process is checked on each call, but the file is read only every 3 seconds.
        if (!program || program->HasExited()) {
            return true;
        }
        if (MachineTime() < next) {
            return false;
        }
        next += BetweenLooks;
        return GetStatus(folder) == "finished";
    };
    co_await Engine::Until(isOver);
    // Read once more, since the program may have written its last status and exited between two
    // looks. An exit without that status counts as interrupted.
    const bool isFinished = program && GetStatus(folder) == "finished";
    if (isFinished) {
        ATLog::Debug("[AutoTestPipeline] 进程已结束");
    } else {
        ATLog::Fail("[AutoTestPipeline] 进程已中断");
    }
    // StartTime is compared with the system's clock and pStartTime with MachineTime, so each start
    // is subtracted from its own clock.
    const double seconds =
        StartTime > 0 ? static_cast<double>(std::time(nullptr)) - StartTime : MachineTime() - pStartTime;
    std::string message = GetNotifyMessage(pLevels, isFinished, static_cast<int>(seconds));
    auto sending = NotifyFeishu(std::move(message));
    co_await sending;
}

std::string AutoTestPipeline::GetNotifyMessage(const std::vector<int>& pLevels, bool pIsFinished, int pSeconds) const {
    constexpr size_t MostNamed = 20;
    std::string text =
        ZelFramework::Format("[{0}] 自动跑测{1}关{2}: ", UserName, pLevels.size(), pIsFinished ? "完成" : "中断");
    // 21 levels are still named in full, as the dots would stand for none. With 22, the first 20
    // are followed by dots and the last one.
    const bool isLong = pLevels.size() > MostNamed + 1;
    for (size_t i = 0; i < (isLong ? MostNamed : pLevels.size()); ++i) {
        text += (i == 0 ? "" : ", ") + std::to_string(pLevels[i]);
    }
    return text + (isLong ? ", ..., " + std::to_string(pLevels.back()) : "") +
           "  耗时: " + SecondsToTimeString(pSeconds);
}

Engine::Task<> NotifyFeishu(std::string pMessage) {
    const char* address = std::getenv("AUTOTEST_WEBHOOK");
    // Without the variable, or with an empty one, no message is sent and nothing is logged.
    if (!address || !*address) {
        co_return;
    }
    const std::string text = "[自动跑测机器人] " + pMessage;
    const ordered_json body = {{"msg_type", "text"}, {"content", {{"text", text}}}};
    Engine::HttpRequest request;
    request.Url = address;
    request.Method = "POST";
    request.Headers = {{"Content-Type", "application/json"}};
    request.Body = body.dump();
    request.Timeout = 30;
    Engine::Reachability& network = Engine::Device::Get().Network;
    // Changed only for the call to Send and put back before the wait, so the rest of the game does
    // not see the altered state while the request is under way.
    const auto before = std::exchange(network, Engine::Reachability::Local);  // a headless game counts as offline
    auto sending = Engine::Http::Send(std::move(request));
    network = before;
    const Engine::HttpResponse answer = co_await sending;
    // A failed message is only logged and has no effect on the result of the run.
    if (answer.Succeeded()) {
        Engine::Log::Info("飞书消息发送成功！");
    } else {  // its own words for what went wrong may hold the address
        Engine::Log::Error("发送失败: " + std::to_string(answer.Status) + "\n响应详情: " + answer.Body +
                           "\nmsg:" + text);
    }
}

std::string SecondsToTimeString(int pSeconds) {
    std::array<char, 32> text;
    // 3725 seconds give 01:02:05. Hours are not wrapped into days, so 100 hours give 100:00:00.
    std::snprintf(text.data(), text.size(), "%02d:%02d:%02d", pSeconds / 3600, pSeconds / 60 % 60, pSeconds % 60);
    return text.data();
}

}  // namespace Tolvar::AutoTestNew::AutoTest
