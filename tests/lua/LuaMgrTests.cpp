/*
 * Runs small Lua drivers through LuaMgr and checks what scripts and C++ see of each other:
 * lifecycle calls, failures, events, timers, assets and pools. Each test hands its script to
 * Start, which writes it to a temporary data folder, refreshes the asset names and calls Init. The
 * script leaves its results in globals, which the test reads back, often after driving frames or
 * services by hand. The services and the Lua environment are static, so SetUp makes new services
 * and TearDown disposes the environment.
 */
#include "engine/async/Wait.h"
#include "engine/audio/AudioClip.h"
#include "engine/core/Clock.h"
#include "engine/core/Files.h"
#include "engine/scene/SceneObject.h"
#include "framework/async/AsyncService.h"
#include "framework/core/ZelDriver.h"
#include "framework/events/EventService.h"
#include "framework/timers/TimerService.h"
#include "ids/GlobalEvent.h"
#include "lua/LuaComponents.h"
#include "lua/LuaMgr.h"
#include "platform/SDKMgr.h"
#include "resources/AssetNames.h"
#include "resources/PoolService.h"
#include "resources/ResService.h"

#include <gtest/gtest.h>
#include <sndfile.hh>

#include <filesystem>

using namespace ZelFramework;
using namespace ZelFramework::Core;
using Tolvar::LuaMgr;

namespace {

/// Services and an environment whose driver is the script of the test.
struct LuaMgrTest : testing::Test {
    const std::filesystem::path mShipped = Engine::Folders::Get().Data;
    std::filesystem::path mFolder;
    LuaMgr mLua;

    void SetUp() override {
        mFolder = std::filesystem::temp_directory_path() / "lua-test";
        std::filesystem::create_directories(mFolder);
        Engine::Folders::Get().Data = mFolder;
        ZelDriver::GlobalEventSvc = std::make_shared<EventService>();
        ZelDriver::GlobalEventSvc->Init(HEnum::ContextType::Global);
        ZelDriver::GlobalTimerSvc = std::make_shared<TimerService>();
        ZelDriver::GlobalAsyncSvc = std::make_shared<AsyncService>();
    }
    void TearDown() override {
        // Dispose still calls into the driver, so it has to come before the environment goes.
        mLua.Dispose();
        LuaMgr::DisposeLuaEnv();
        Engine::Folders::Get().Data = mShipped;
        std::filesystem::remove_all(mFolder);
    }
    void Start(const std::string& pDriver) {
        for (const char* module : {"TqReporter", "GMHelper"}) {
            Engine::WriteFile(mFolder / "Lua" / (std::string(module) + ".lua"), "-- nothing");
        }
        Engine::WriteFile(mFolder / "Lua/LuaDriver.lua", pDriver);
        assetpack::RefreshAssetNames();
        mLua.Init();
    }
    template <class T>
    T Global(const char* pPath) {
        // A missing global reads as false, 0 or an empty text here; a test that must tell the two
        // apart compares the optional from Get instead.
        return LuaMgr::LuaDriverEnv.Get<T>(pPath).value_or(T());
    }
};

}  // namespace

TEST_F(LuaMgrTest, CallsTheDriverThroughItsLife) {
    Start(R"(
        Calls = ""
        function Init() Calls = Calls .. "init " end
        function Update() Calls = Calls .. "update " end
        function ApplicationPause(pause) Calls = Calls .. "pause" .. pause .. " " end
        function LandDataDownLoadInit(done, start, add) Calls = Calls .. "land " done() end
        function Dispose() Calls = Calls .. "dispose" end
        LevelMgr = { GetCurWinStreak = function() return 3 end }
    )");
    bool landed = false;
    mLua.OnEngineUpdate();
    // Lua cannot join a boolean to a text, so the pause1 expected below also shows that true
    // arrives as the number 1.
    mLua.OnApplicationPause(true);
    mLua.OnLandDataDownLoadInit([&] { landed = true; }, 0.8f, 0.19f);
    mLua.OnSDKCall("{}");  // not defined above
    EXPECT_TRUE(landed);
    EXPECT_EQ(LuaMgr::Call<int>("LevelMgr.GetCurWinStreak"), 3);
    EXPECT_EQ(LuaMgr::Call<int>("LevelMgr.Missing"), 0);
    EXPECT_EQ(LuaMgr::Call<int>("Missing.Too"), 0);
    mLua.Dispose();
    // The second Dispose and the update after it must not reach the driver: the text below ends in
    // a single dispose.
    mLua.Dispose();
    mLua.OnEngineUpdate();
    EXPECT_EQ(Global<std::string>("Calls"), "init update pause1 land dispose");
}

TEST_F(LuaMgrTest, AFailedStartIsTold) {
    for (const char* driver : {"error('broken on purpose')", "function Init() error('broken on purpose') end",
                               "function LandDataDownLoadInit() error('broken on purpose') end"}) {
        std::vector<std::string> told;
        LuaMgr::OnStartFailed = [&](const std::string& pError) { told.push_back(pError); };
        Start(driver);
        // For the first two drivers the start has already failed, and this call must not add a
        // second report.
        mLua.OnLandDataDownLoadInit({}, 0, 0);
        // The handler refers to this round's list, so it is removed before the list goes.
        LuaMgr::OnStartFailed = nullptr;
        ASSERT_EQ(told.size(), 1u) << driver;
        EXPECT_NE(told[0].find("broken on purpose"), std::string::npos);
        EXPECT_EQ(Tolvar::SDKMgr::Recorded().back().Fields.At("extra").ToText(), told[0]);
        EXPECT_TRUE(mLua.InitDone && !mLua.HasInit);
        Engine::Script* first = LuaMgr::LuaEnv.get();
        // InitDone is set even after a failure, so another Init keeps the environment instead of
        // building a new one.
        mLua.Init();
        EXPECT_EQ(LuaMgr::LuaEnv.get(), first);
        mLua.Dispose();
        EXPECT_FALSE(Tolvar::SDKMgr::ToScripts);
        // Cleared by hand so that the next round's Start runs a full Init.
        mLua.InitDone = false;
    }
}

// The answers must be there as soon as Start returns, since no frame runs: the callbacks are
// called at once and nothing counts as downloaded.
TEST_F(LuaMgrTest, ScriptsAskForContentThatComesLater) {
    Start(R"(
        AssetPackManager.SetDownloadGroups({}, function() Known = true end)
        AssetPackManager.GetDownloadSize("land", function(size) Size = size end)
        AssetPackManager.RemoveAssetsByPaths(nil, function(why) Why = why end, {"a", "b"})
        One, None = AssetPackManager.GetDownloadProgress("land"), AssetPackManager.GetDownloadProgressByArray({"land"})
        Here = AssetPackManager.IsDownloaded("land") or AssetPackManager.IsDownloading({"land", "sea"})
        Text = AssetPackManager.ToDownloadSizeString(1536, true, true)
    )");
    EXPECT_TRUE(Global<bool>("Known"));
    // Compared as an optional, so a callback that never ran fails instead of passing as 0.
    EXPECT_EQ(LuaMgr::LuaDriverEnv.Get<int>("Size"), 0);
    EXPECT_EQ(Global<std::string>("Why"), "无资源可删除");
    // One group without progress gives -1, but a list of groups gives 0.
    EXPECT_EQ(Global<int>("One"), -1);
    EXPECT_EQ(LuaMgr::LuaDriverEnv.Get<int>("None"), 0);
    EXPECT_EQ(LuaMgr::LuaDriverEnv.Get<bool>("Here"), false);
    // 1536 / 1024 = 1.5, shown with two decimals.
    EXPECT_EQ(Global<std::string>("Text"), "1.50KB");
}

TEST_F(LuaMgrTest, ScriptsSubscribeAndPublish) {
    Start(R"(
        Heard = 0
        local function hear(id, number, list) Heard = Heard + number * #list end
        LuaHelper.Subscribe(GlobalEvent.Global_Test, hear)
        LuaHelper.Subscribe(GlobalEvent.Global_Test, hear)
        function Stop() LuaHelper.Unsubscribe(GlobalEvent.Global_Test, hear) end
        function Tell() LuaHelper.PublishImmediately(GlobalEvent.Global_Test, 5, {1, 2}) end
    )");
    LuaMgr::Call("Tell");
    // 5 x 2 entries = 10; the second Subscribe of the same function adds nothing, or this would be
    // 20.
    EXPECT_EQ(Global<int>("Heard"), 10);
    // Keys 1 to 3 without a gap let the script's # count three entries, which adds 5 x 3 = 15.
    const std::map<int, int> counts = {{1, 7}, {2, 7}, {3, 7}};
    ZelDriver::GlobalEventSvc->PublishImmediately(GlobalEvent::Global_Test, 5,
                                                  std::make_shared<std::map<int, int>>(counts));
    EXPECT_EQ(Global<int>("Heard"), 25) << "counts are a table";
    LuaMgr::Call("Stop");
    LuaMgr::Call("Tell");
    EXPECT_EQ(Global<int>("Heard"), 25);
}

TEST_F(LuaMgrTest, ScriptsMaySubscribeAgainWithinAnEvent) {
    Start(R"(
        Heard = ""
        local function second() Heard = Heard .. "2" end
        local function first()
            Heard = Heard .. "1"
            LuaHelper.Unsubscribe(GlobalEvent.Global_Test, second)
            LuaHelper.Subscribe(GlobalEvent.Global_Test, second)
        end
        for _, hear in ipairs {first, second, function() Heard = Heard .. "3" end} do
            LuaHelper.Subscribe(GlobalEvent.Global_Test, hear)
        end
        function Tell() LuaHelper.PublishImmediately(GlobalEvent.Global_Test) end
    )");
    LuaMgr::Call("Tell");
    LuaMgr::Call("Tell");
    // Taking second out and in again during the event neither drops it, which would give 13, nor
    // moves it or calls it twice: both rounds read 123.
    EXPECT_EQ(Global<std::string>("Heard"), "123123");
}

TEST_F(LuaMgrTest, TimersRefuseWhatIsNoNumberOfFrames) {
    Start(R"(
        Ticks = 0
        LuaHelper.AddFrame(1, function() Ticks = Ticks + 1 end, 2)
        Accepted = pcall(LuaHelper.AddFrame, -1, function() end, 1)
        LuaHelper.CreateAsyncOperator():DelayFrame(2):Do(function() error("on purpose") end):Execute(true)
        LuaHelper.CreateAsyncOperator():DelayFrame(2):Do(function() Ticks = Ticks + 100 end):Execute(true)
    )");
    EXPECT_FALSE(Global<bool>("Accepted"));
    for (int i = 0; i < 6; ++i) {
        ZelDriver::GlobalTimerSvc->OnTimerUpdate();
        ZelDriver::GlobalAsyncSvc->OnTimerUpdate();
    }
    // Two ticks come from the timer that repeats twice, and 100 from the second sequence, which
    // runs although the one before it raised an error.
    EXPECT_EQ(Global<int>("Ticks"), 102);
}

TEST_F(LuaMgrTest, ScriptsHaveTheDriverAndItsServices) {
    Start(R"(
        Notes = ""
        local function note(text) return function() Notes = Notes .. text end end
        local timers, sequences = ZelDriver.GlobalTimerSvc, ZelDriver.GlobalAsyncSvc
        timers:AddFrame(0, note("timer "), nil, 1)
        timers:DeleteFrame(timers:AddFrame(9, note("never "), note("deleted "), 1))
        local sequence = sequences:CreateAsyncOperatorOnUpdate():Do(note("sequence "))
        sequence:Execute(false, note("over "))
        sequences:DeleteAsyncOperatorOnUpdate(sequence)
        ZelDriver.GlobalEventSvc:Subscribe(GlobalEvent.Global_Test, note("event "))
        ZelDriver.GlobalEventSvc:Publish(GlobalEvent.Global_Test, nil, nil)
        Refused = not pcall(ZelDriver.LogicUpdate, ZelDriver)
    )");
    // So far only the deleted timer and the sequence have spoken, both within Start. A timer of 0
    // frames still waits for an update, and a published event for the late update.
    ZelDriver::GlobalTimerSvc->OnTimerUpdate();
    ZelDriver::GlobalEventSvc->OnLateUpdate();
    EXPECT_EQ(Global<std::string>("Notes"), "deleted sequence over timer event ");
    EXPECT_TRUE(Global<bool>("Refused"));
}

TEST_F(LuaMgrTest, ScriptsMakeIdsAndSetTheSpeed) {
    Start(R"(
        local ids = SnowflakeIdGenerator(5, function() return 1767225600001 end)
        First, Second = ids:NextId(), ids:NextId()
        Refused = not pcall(SnowflakeIdGenerator, 1024)
        ZelDriver.GameRatio = 2
        local asked = 0
        local twice = LuaHelper.CreateAsyncOperator():DoUntil(0, function() asked = asked + 1 return true end)
        LuaHelper.CreateAsyncOperator():Merge(twice):Merge(twice):Execute(true)
        Asked = asked
    )");
    // The clock is 1 ms past 1767225600000, so the id is 1 x 2^22 + 5 x 2^12 + 0 = 4,194,304 +
    // 20,480; the next one in the same millisecond adds 1.
    EXPECT_EQ(Global<int>("First"), 4'214'784);
    EXPECT_EQ(Global<int>("Second"), 4'214'785);
    // The generator's number has 10 bits in the id, so 1023 is the highest that fits.
    EXPECT_TRUE(Global<bool>("Refused"));
    // Also puts the speed back to 1, because GameRatio is static and would reach the next tests.
    EXPECT_EQ(std::exchange(ZelDriver::GameRatio, 1.0f), 2);
    // A sequence merged twice runs twice.
    EXPECT_EQ(Global<int>("Asked"), 2);
}

TEST_F(LuaMgrTest, DestroyedObjectsReadAsNil) {
    Start(
        "function Keep(object) Kept = object end function Name() return Kept.Name end function Get() return Kept end");
    Engine::SceneObject* object = Engine::SceneObject::Create("lamp");
    LuaMgr::Call("Keep", object);
    EXPECT_EQ(LuaMgr::Call<std::string>("Name"), "lamp");
    object->DestroyNow();
    // Lua still holds Kept, but the object behind it is gone, so the call falls back to an empty
    // text.
    EXPECT_EQ(LuaMgr::Call<std::string>("Name"), "");
    EXPECT_EQ(LuaMgr::Call<Engine::SceneObject*>("Get"), nullptr);
}

TEST_F(LuaMgrTest, ScriptsGetAssetsByTheirClassAndObjectsByTheirComponents) {
    ZelDriver::GlobalResSvc = std::make_shared<ResService>();
    Engine::WriteFile(mFolder / "lamp.json", R"({"name": "lamp"})");
    // The handle is a temporary: it closes at the end of the statement, so the file is complete
    // before a script loads it.
    SndfileHandle((mFolder / "ding.wav").string(), SFM_WRITE, SF_FORMAT_WAV | SF_FORMAT_PCM_16, 1,
                  Engine::AudioClip::Rate)
        .write(std::array<short, 100>{}.data(), 100);
    Engine::WriteFile(mFolder / "switch.cfg", R"({"On": [true]} // light)");
    Start(R"(
        local text, sound = LuaHelper.LoadAssetSync("switch", TextAsset), LuaHelper.LoadAssetSync("ding", AudioClip)
        LuaHelper.LoadAsyncAudio("ding", function(clip) Same = clip == sound end)
        LuaHelper.InstantiateAsync2("lamp", 1, 2, 3, 0, 0, 0, 1, nil, function(lamp) Place = lamp.Position end, 5)
        Loaded = text.text .. sound.Name .. LuaHelper.LoadAssetSync("lamp", SceneObject).Name
        None = LuaHelper.LoadAssetSync("lamp", Asset) == nil and LuaHelper.LoadAssetSync("lamp", nil) == nil
        On = LuaHelper.LoadSettingsAssetConfig("switch").On[1]
        LuaHelper.ReleaseAudio(sound)

        function Hang(hook)
            Lamp = LuaHelper.InstantiateSync2("lamp", hook, "reading lamp")
            Spare = ZelDriver.GlobalResSvc:Instantiate("lamp", LuaHelper.GetSceneObject(hook))
            ZelDriver.GlobalResSvc:ReleaseInstance(Spare)
            return LuaHelper.GetSceneObject(hook) == LuaHelper.GetSceneObject(LuaHelper.GetSceneObject(hook))
        end
    )");
    // TextAsset keeps the file as it stands, trailing comment included, while
    // LoadSettingsAssetConfig reads past that comment.
    EXPECT_EQ(Global<std::string>("Loaded"), R"({"On": [true]} // lightdinglamp)");
    EXPECT_TRUE(Global<bool>("None") && Global<bool>("On"));
    Engine::SceneObject* wall = Engine::SceneObject::Create("wall");
    EXPECT_TRUE(LuaMgr::Call<bool>("Hang", &wall->Add<Tolvar::LuaComponent>()));
    EXPECT_EQ(wall->Find("reading lamp")->Parent(), wall);
    // Same and Place are set by callbacks of asynchronous loads, so they are read only after these
    // have completed and a frame has run.
    Engine::Assets::CompleteAll();
    Engine::Clock::Tick();
    Engine::Frame::Run(Engine::Phase::Update);
    EXPECT_TRUE(Global<bool>("Same"));
    EXPECT_EQ(Global<glm::vec3>("Place"), glm::vec3(1, 2, 3));
    EXPECT_EQ(wall->Find("lamp"), nullptr);
    wall->DestroyNow();
    ZelDriver::GlobalResSvc = nullptr;
}

TEST_F(LuaMgrTest, FillsPoolsAheadOfUse) {
    ZeduvuRadur::PoolService pools({});
    Engine::WriteFile(mFolder / "lamp.json", "{}");
    Start(R"(
        PreloadPool.PreloadFrameSplitAll({"lamp"}, {3, 4}, 1, function() Wrong = true end)
        PreloadPool.PreloadFrameSplit("lamp", 2, 1, function() Full = true end)
        PreloadPool.ForcePreloadAll()
        function Use()
            local lamp = PreloadPool.Get("lamp", nil)
            PreloadPool.Release(lamp, "lamp")
            return lamp == PreloadPool.Get("lamp", nil)
        end
    )");
    for (int i = 0; i < 9; ++i) {
        Engine::Clock::Tick();
        Engine::Frame::Run(Engine::Phase::Update);
    }
    EXPECT_TRUE(Global<bool>("Full"));
    // The first request has one name but two counts, so it fills nothing and its callback stays
    // silent.
    EXPECT_FALSE(Global<bool>("Wrong"));
    EXPECT_EQ(pools.FindPool("lamp")->Stats().InactiveCount, 2);
    EXPECT_TRUE(LuaMgr::Call<bool>("Use"));
    LuaMgr::Call("PreloadPool.Clear", std::string("lamp"));
    // Use took the same lamp twice and kept it the second time: Clear drops the 1 idle lamp of 2
    // and leaves the one in use.
    EXPECT_EQ(pools.FindPool("lamp")->Stats().TotalCount, 1);
}
