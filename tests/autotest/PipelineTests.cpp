/*
 * Runs the pipeline with short shell scripts in place of the game and reads what it reports to a
 * chat. The chat is a small server in this process, found through an environment variable, which
 * collects the bodies of requests in mMessages. Finish turns the engine's frames by hand until the
 * pipeline's task is done. The last test makes no run and checks just the text of a message.
 */
#include "autotest/runner/AutoTestPipeline.h"
#include "engine/async/Wait.h"
#include "engine/core/Device.h"
#include "engine/core/Files.h"
#include "tools/peers/HttpServer.h"

#include <gtest/gtest.h>

#include <cstdlib>

using namespace Tolvar::AutoTestNew::AutoTest;

namespace {

// No game loop runs here, so the update phase is called by hand; the short sleep keeps the wait
// from taking a whole core.
void Finish(Engine::Task<> pTask) {
    while (!pTask.Done()) {
        Engine::Frame::Run(Engine::Phase::Update);
        std::this_thread::sleep_for(std::chrono::milliseconds(5));
    }
}

struct Pipeline : testing::Test {
    const std::filesystem::path mReports =
        std::filesystem::temp_directory_path() / ("reports-" + std::to_string(getpid()));
    std::vector<std::string> mMessages;
    // Declared after mMessages, which its handler fills, and so destroyed before it.
    Engine::HttpServer mChat{[this](const Engine::HttpServer::Request& pRequest) {
        mMessages.push_back(pRequest.Body);
        return Engine::HttpServer::Answer("{}");
    }};
    Pipeline() {
        setenv("AUTOTEST_WEBHOOK", mChat.Url("hook").c_str(), 1);
        Engine::Device::Get().Network = Engine::Reachability::None;  // as in a headless game
    }
    ~Pipeline() override {
        unsetenv("AUTOTEST_WEBHOOK");
        std::filesystem::remove_all(mReports);
    }
    void Run(const std::string& pScript) {
        const std::filesystem::path program = mReports / "program";
        Engine::WriteFile(program, "#!/bin/sh\n" + pScript);
        std::filesystem::permissions(program, std::filesystem::perms::owner_all);
        // A start one hour back makes the reported duration known without waiting.
        const double hourAgo = static_cast<double>(std::time(nullptr)) - 3600;
        Finish(AutoTestPipeline{"Ana", program.string(), hourAgo}.Run(mReports, {3, 4}, 0));
    }
};

TEST_F(Pipeline, TellsTheChatWhatBecameOfARun) {
    // Says that it finished just if levels 3 and 4 were handed over in the folder given as its
    // first argument.
    Run(R"(grep -q '"Levels":\[3,4\]' "$1/initial_data.json" &&
           echo '{"StringData": {"status": "finished"}}' > "$1/running_data.json")");
    Run("exit 1");
    ASSERT_EQ(mMessages.size(), 2u);
    // Ends before the last digit of the duration, as the run itself takes some seconds on top of
    // the hour.
    EXPECT_TRUE(mMessages[0].starts_with(
        R"({"msg_type":"text","content":{"text":"[自动跑测机器人] [Ana] 自动跑测2关完成: 3, 4  耗时: 01:00:0)"))
        << mMessages[0];
    EXPECT_NE(mMessages[1].find("2关中断"), std::string::npos) << mMessages[1];
}

TEST_F(Pipeline, NamesAtMostTwentyLevelsAndTheLast) {
    const auto message = [](int pCount) {
        std::vector<int> levels;
        for (int level = 1; level <= pCount; ++level) {
            levels.push_back(level);
        }
        return AutoTestPipeline{"Ana", ""}.GetNotifyMessage(levels, true, 3 * 3600 + 5 * 60 + 12);
    };
    // Twenty levels and the last are 21, so nothing is left out yet. With 22, level 21 gives way
    // to the dots.
    EXPECT_TRUE(message(21).ends_with(" 19, 20, 21  耗时: 03:05:12")) << message(21);
    EXPECT_TRUE(message(22).ends_with(" 19, 20, ..., 22  耗时: 03:05:12")) << message(22);
    // Hours don't turn into days and may have three digits: 360000 / 3600 = 100.
    EXPECT_EQ(SecondsToTimeString(360'000), "100:00:00");
}

}  // namespace
