/*
 * Tests error reports, device ratings, frame statistics, file uploads and the storage reserve,
 * with a local HTTP server where something is sent. The fixture empties a folder, makes it the
 * persistent one and fixes the clock, so game time passes just where a test calls Run or ticks the
 * clock itself. Requests are kept in a list behind a mutex, and Bodies takes them out, so a check
 * covers what has come since the one before. A test therefore acts, runs long enough for the
 * answer and then asks.
 */
#include "engine/core/Clock.h"
#include "engine/core/Device.h"
#include "engine/core/Files.h"
#include "engine/core/Log.h"
#include "engine/scene/Scene.h"
#include "telemetry/logcollect/StorageSpaceManager.h"
#include "telemetry/logcollect/TqCollecterMgr.h"
#include "telemetry/logcollect/TqDeviceTier.h"
#include "telemetry/logcollect/TqFileUpload.h"
#include "telemetry/logcollect/TqReporter.h"
#include "tools/peers/HttpServer.h"

#include <gmock/gmock.h>

namespace Tq {
namespace {

namespace fs = std::filesystem;
using Engine::Clock;
using Engine::Device;
using Engine::HttpServer;
using Engine::Log;
using testing::ElementsAre;
using testing::HasSubstr;

class LogCollect : public testing::Test {
protected:
    LogCollect() {
        fs::remove_all(mFolder);
        Engine::Folders::Get().Persistent = mFolder;
        Clock::StartFixed();
    }
    // The reporter and the world end before the folder is removed, since a file written after that
    // would bring it back for the next test.
    ~LogCollect() override {
        TqReporter::Reset();
        Engine::World::Quit();
        Engine::World::EndFrame();
        fs::remove_all(mFolder);
    }

    // Time goes in steps of a tenth of a second, so Run(1) is ten frames.
    static void Run(double pSeconds) {
        for (int i = 0; i < pSeconds * 10; ++i) {
            Clock::Tick(0.1);
            Engine::World::Update();
            Engine::World::EndFrame();
        }
    }
    std::vector<std::string> Bodies() {
        const std::lock_guard lock(mMutex);
        return std::exchange(mBodies, {});
    }

    const fs::path mFolder = fs::temp_directory_path() / "logcollect";
    std::mutex mMutex;
    std::vector<std::string> mBodies;
    bool mIsDown = false;
    // Declared last and so destroyed first: the handler uses the mutex, the list and the flag,
    // which must outlive it.
    HttpServer mServer{[this](const HttpServer::Request& pRequest) {
        const std::lock_guard lock(mMutex);
        // Kept before the answer is chosen, so tries that the server turns down are counted as
        // well.
        mBodies.push_back(pRequest.Body);
        return mIsDown ? HttpServer::Answer("", "500 Oh") : HttpServer::Answer("taken");
    }};
};

TEST_F(LogCollect, ErrorsAreReportedOnceInAWhile) {
    TqReporter::Init(10001, mServer.Url("report"));
    TqReporter::SetUid("7");
    for (int i = 0; i < 3; ++i) {
        Log::Error("broken & odd");
        Log::Warning("nobody's business");
        Run(1);
    }
    // Three equal errors within three seconds make one report, and the warnings make none.
    EXPECT_THAT(Bodies(), ElementsAre(HasSubstr("uid=7&device=&msg=broken%20%26%20odd&extMsg=&resVersion=")));
    // After this the first error is 13 seconds old, and the same text is reported again.
    Run(10);
    TqReporter::SetTagChangeAction([]() -> std::string { return "hall"; });
    Log::Error("broken & odd");
    Run(1);
    EXPECT_THAT(Bodies(), ElementsAre(testing::EndsWith("&tag=hall")));
}

TEST_F(LogCollect, ADeadServerIsLeftAloneForAMinute) {
    mIsDown = true;
    TqReporter::Init(10001, mServer.Url("report"));
    for (int i = 0; i < 8; ++i) {
        TqReporter::log("error " + std::to_string(i));
        Run(2);
    }
    // Eight errors come two seconds apart, but 5 × 3 = 15 requests are all that arrive; the last
    // three errors cause none.
    EXPECT_EQ(Bodies().size(), 15u) << "five reports, tried three times each";
    mIsDown = false;
    Run(60);
    TqReporter::log("late");
    Run(1);
    EXPECT_EQ(Bodies().size(), 1u);
}

TEST_F(LogCollect, DevicesAreRatedByTheirFigures) {
    Device& device = Device::Get();
    device.Platform = "Android";
    device.ProcessorCount = 8;
    device.ProcessorMhz = 2400;
    device.ProcessorName = "ARM64";
    device.SystemMemoryMb = 7680;
    device.GraphicsMemoryMb = 2048;
    device.HasCompute = device.HasInstancing = true;
    device.GraphicsName = "Adreno (TM) 640";
    TqDeviceTier::Init();
    EXPECT_EQ(TqDeviceTier::CurrentScore(), 88);
    EXPECT_EQ(TqDeviceTier::CurrentTier(), TqDeviceTier::Tier::High);
    // Init must run again for the changed figure to count. Less memory alone takes the device from
    // High to Low.
    device.SystemMemoryMb = 2048;
    TqDeviceTier::Init();
    EXPECT_EQ(TqDeviceTier::CurrentTier(), TqDeviceTier::Tier::Low);

    EXPECT_NEAR(TqDeviceTier::GetGPUBonusScore("Mali-G78 MP24"), 78 / 7.0, 0.01);
    EXPECT_EQ(TqDeviceTier::GetGPUBonusScore("Mali-G710"), 15);
    // 10.57 is 740 / 70 to two places.
    EXPECT_NEAR(TqDeviceTier::GetGPUBonusScore("Adreno 740"), 10.57, 0.01);
    EXPECT_EQ(TqDeviceTier::GetCPUBonusScore("Snapdragon 888"), 8);
    EXPECT_EQ(TqDeviceTier::GetCPUBonusScore("Snapdragon 8 Gen 2"), 0);
    EXPECT_EQ(TqDeviceTier::GetCPUBonusScore("MT6893"), 5);
}

TEST_F(LogCollect, ReportsHowSmoothlyTheGameRuns) {
    TqCollecterMgr::Init(10000, mServer.Url("collect"));
    Run(40);
    EXPECT_TRUE(Bodies().empty()) << "nobody is known to play";
    TqCollecterMgr::SetUid("7");
    Run(10);
    // One frame of 0.4 seconds among some 300 of 0.1: the current rate stays at 10, while the
    // slowest percentile shows 400 ms. With it 30.4 seconds pass after the uid is known, enough
    // for one report at an interval of 30.
    Clock::Tick(0.4);
    Engine::World::Update();
    Run(20);
    const std::vector<std::string> reports = Bodies();
    ASSERT_EQ(reports.size(), 1u);
    // 47 separators mean 48 fields.
    EXPECT_EQ(std::ranges::count(reports[0], '&'), 47);
    EXPECT_THAT(reports[0], HasSubstr("uid=7"));
    EXPECT_THAT(reports[0], HasSubstr("currentFPS=10&"));
    EXPECT_THAT(reports[0], HasSubstr("p99FrameTimeMS=400.00&"));
    TqCollecterMgr::SetLagThreshold(2);
    EXPECT_EQ(TqCollecterMgr::GetLagThresholdSeconds(60), 0.5f);
    TqCollecterMgr::SetLagThreshold(-3);
    EXPECT_EQ(TqCollecterMgr::GetLagThresholdSeconds(30), 0.1f);

    mIsDown = true;
    TqCollecterMgr::ReportInterval = 0;  // one is always on its way
    Run(1);
    // Shuts down while a request may be under way, then runs on so that a late answer meets the
    // closed collector. Nothing is compared; it must merely survive.
    TqCollecterMgr::ShutDown();
    Run(1);
    // The interval belongs to the class and would otherwise stay 0 for later tests.
    TqCollecterMgr::ReportInterval = 30;
}

TEST_F(LogCollect, PlayersSendTheirGamesForSupport) {
    TqFileUpload::Init(10001, mServer.Url("upload"));
    TqFileUploadLogic::Instance().Init();
    TqFileUploadLogic::Instance().SetUid("7");
    for (const char* name : {"gold.json", "map.json", "my_visitors.json", "deep/old.json"}) {
        Engine::WriteFile(mFolder / "SaveData" / name, "content of " + std::string(name));
    }
    Run(6);
    TqFileUploadLogic::Instance().UploadFile(99);
    Run(3);
    std::vector<std::string> files = Bodies();
    std::ranges::sort(files);
    // Of the four files written two are sent. Their target holds the uid and the number given to
    // UploadFile, hence /7/99.
    ASSERT_EQ(files.size(), 2u);
    EXPECT_THAT(files, testing::Contains(HasSubstr("content of gold.json")));
    EXPECT_THAT(files, testing::Each(HasSubstr("/7/99")));

    std::vector<std::string> told;
    const auto tell = [&](bool, const std::string& pMessage) { told.push_back(pMessage); };
    TqFileUpload::UploadFile("a/b", mFolder / "nobody", tell);
    TqFileUpload::UploadBytes("a/b", "", tell);
    TqFileUpload::UploadBytes("b", "bytes", tell);
    Run(1);
    // The missing file and the empty content fail with a text of their own; the third message is
    // the server's answer, for which Run(1) leaves time.
    EXPECT_THAT(told, ElementsAre("Local file does not exist",
                                  "Invalid parameters: targetPath and fileData are required", "taken"));
}

TEST_F(LogCollect, AReserveIsGivenBackWhenTheDeviceIsFull) {
    long long free = 100'000;
    Device::Get().FreeStorageKb = [&] { return free; };
    Engine::WriteFile(mFolder / "placeholder/placeholder_x.placeholder", "cut short");
    auto& reserve = Engine::SceneObject::Create("reserve")->Add<StorageSpaceManager>();
    int told = 0;
    reserve.OnLastPlaceholderReleased.Add([&] { ++told; });
    const auto count = [&] { return std::distance(fs::directory_iterator(mFolder / "placeholder"), {}); };
    Run(2);
    EXPECT_EQ(count(), 5);
    EXPECT_FALSE(reserve.IsStorageEnough());
    free = 51'199;
    // The answer is true when little is left: false at 100,000 KB, true at 51,199, which is one
    // less than 50 × 1024.
    EXPECT_TRUE(reserve.IsStorageEnough()) << "it is low";
    free = 2048;
    Run(61);
    // One file is given up per minute: four are left after the first and one after three more. The
    // callback waits for the last.
    EXPECT_EQ(count(), 4);
    Run(180);
    EXPECT_EQ(count(), 1);
    EXPECT_EQ(told, 0);
    StorageSpaceManager::GMForceDeleteAllPlaceholders();
    EXPECT_EQ(count(), 0);
    Run(120);
    EXPECT_EQ(told, 1) << "only once";
}

}  // namespace
}  // namespace Tq
