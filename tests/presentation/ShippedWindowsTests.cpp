/*
 * Opens the shipped windows one after another, in English and in Simplified Chinese, and checks
 * that a window shows, that no text is reported in the way and that no errors are logged. The
 * services are put in place first, then the script and window managers, with a level of fixed
 * answers behind them. The windows come from the shipped table, so one added there is tested
 * without a change here. Closing down goes the other way round: windows, scripts, Lua environment,
 * world.
 */
#include "audio/AudioController.h"
#include "engine/animation/Animator.h"
#include "engine/core/Clock.h"
#include "engine/core/Files.h"
#include "engine/render/Camera.h"
#include "engine/render/Display.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Graphics.h"
#include "framework/async/AsyncService.h"
#include "framework/core/ZelDriver.h"
#include "framework/events/EventService.h"
#include "framework/timers/TimerService.h"
#include "ids/GlobalEvent.h"
#include "lua_ui/localization/QsLanguageSourceRuntimeLoader.h"
#include "lua_ui/windows/LuaUIMgr.h"
#include "presentation/Bindings.h"
#include "resources/ResService.h"
#include "tests/LogLines.h"
#include "tests/showroom/TextsInTheWay.h"
#include "widgets/Bindings.h"

#include <gmock/gmock.h>

#include <set>

using namespace ZelFramework;
using namespace ZelFramework::Core;
using Tolvar::LuaMgr;

namespace {

/// The game's scripts with a level that only answers.
void BindLevel(Engine::Script& pScript) {
    // The goals cover the edge cases: 0 has nothing left, and 2147483647, the largest int, marks a
    // goal without an end. Functions that answer nothing are listed by name, because a nil value
    // would drop out of the values table and pairs would never visit it. The script writes into
    // LuaHelper, so that table has to exist before it runs.
    pScript.Run(R"(
        LevelProcessMode, LevelState = {FirstIn = 0}, {Running = 2}
        local function answer(value) return function() return value end end
        local goals = {[1010101] = 12, [1010201] = 0, [1010301] = 105, [1010401] = 2147483647}
        local values = {GetCurLevelRemainGoals = goals, GetCell = {GoalUISprite = "sprite_ui_goal_normal1"},
                        GetSelectedMagicIndex = -1, PredictRemainStepInLevelFail = -3, CheckLevelExist = true,
                        InitABTestId = 0, GetDataInt = 1, CheckConvertGoalCompleted = true, GetLevel = 7, GetLevelState = LevelState.Running,
                        GetCurLevelUsedStep = 9, CheckIsLevelReshow = false, GetScheme = {}}
        ABTestMgr = {GetLevelType = answer(2)}
        Activities = {gained = {"Strawberries +12"}}
        for name, value in pairs(values) do LuaHelper[name] = answer(value) end
        for _, name in ipairs({"AddGoalPos", "PlaySound", "PlayBGM", "StopAllBgm", "MuteBgm", "MuteSound", "SetLevelMode",
                                "InitLevelNum", "RefreshABTestId", "PlayGoalCollectCompletedSound", "HideGridMask",
                                "PlayUIGoalComplete", "PlayUISparkle", "SetVibrationEnableState"}) do
            LuaHelper[name] = answer(nil)
        end)",
                "level");
}

}  // namespace

/// When the environment variable PICTURES names a folder, the windows can be looked at there.
TEST(ShippedWindows, OpenInEveryLanguage) {
    Engine::Clock::StartFixed();
    ASSERT_TRUE(Engine::Display::Open(false));
    Engine::RegisterUi();
    Engine::RegisterAnimation();
    Tolvar::RegisterWidgets();
    Engine::SceneObject::Create("camera")->Add<Engine::Camera>();  // behind the windows, which clear nothing
    // Collects from before the services start and is read after World::Quit, so errors during
    // setup and closing down fail the test too.
    const Engine::LogLines errors(Engine::LogLevel::Error);
    ZelDriver::GlobalResSvc = std::make_shared<ResService>();
    ZelDriver::GlobalEventSvc = std::make_shared<EventService>();
    ZelDriver::GlobalEventSvc->Init(HEnum::ContextType::Global);
    ZelDriver::GlobalTimerSvc = std::make_shared<TimerService>();
    ZelDriver::GlobalAsyncSvc = std::make_shared<AsyncService>();
    {
        // Both managers live in this inner block, so they are gone before World::Quit. The windows
        // are declared second and therefore destroyed first.
        LuaMgr scripts;
        LuaUIMgr windows;
        Tolvar::RegisterPresentation();
        LuaMgr::Offer(&BindLevel);
        Tolvar::BindAudio();
        scripts.Init();
        windows.Init();
        for (const std::string language : {"English", "Chinese (Simplified)"}) {
            // The loader takes no argument, so the language has to be set before it is called.
            Tolvar::Localization::CurrentLanguage = language;
            EXPECT_TRUE(Tolvar::QsLanguageSourceRuntimeLoader::LoadCurrentLanguageAllInOneTermPack());
            for (const UIConfigItem& window : UIConfigItem::LoadTable()) {
                static const std::set<std::string> sBeforeScenes = {
                    "PinBall",     "PinBallLevels", "GameIntro", "CoinPusher", "Cleanup",  "Building",
                    "BuildReward", "Decorate",      "Placing",   "Activity",   "Dialogue", "GameHall"};
                if (sBeforeScenes.count(window.UiName)) {
                    continue;  // they show scenes or events of the running game, see tests/game
                }
                // This window is opened by asking a question from the scripts; the others are
                // opened by their name in the table.
                if (window.UiName == "Message") {
                    LuaMgr::LuaEnv->Run("MessageView.Ask('LeaveLevel')", "test");
                } else {
                    windows.OpenWindowSyncSafe(window.UiName);
                }
                EXPECT_TRUE(windows.IsShowing(window.UiName)) << window.UiName;
                if (window.UiName == "Level") {
                    // The labels are read right after these events with no frame in between, so
                    // the handlers must have run by the time the calls return.
                    ZelDriver::GlobalEventSvc->PublishImmediately(GlobalEvent::Global_InitGoalData);
                    ZelDriver::GlobalEventSvc->PublishImmediately(GlobalEvent::Global_SetStep, 4, true);
                    const std::string goal = "Cav_top/Goals/HorGrp_Goals/Tra_Goal4/Txt_GoalCount";
                    EXPECT_TRUE(windows.GetWindow("Level")->Find(goal)->ActiveSelf()) << "none yet is not done";
                    // Goal 1010401 started at 2147483647, so its label does not count down: after
                    // one has been collected it reads 1.
                    ZelDriver::GlobalEventSvc->PublishImmediately(GlobalEvent::Global_UICollectGoalEnd, 1010401, -1);
                    EXPECT_EQ(windows.GetWindow("Level")->Find(goal)->Get<Engine::Label>()->Text(), "1")
                        << "without an end: how many there are";
                }
                Engine::Display::RunFrame();
                if (const char* folder = std::getenv("PICTURES")) {
                    // With PICTURES set, a window has run 31 frames instead of one when its texts
                    // are checked below.
                    for (int frame = 0; frame < 30; ++frame) {
                        Engine::Display::RunFrame();
                    }
                    // The name joins the window and the first two letters of the language, as in
                    // LevelEn.png and LevelCh.png. A further language that begins with the same
                    // two letters would overwrite the pictures of the first.
                    Engine::WriteFile(std::filesystem::path(folder) / (window.UiName + language.substr(0, 2) + ".png"),
                                      Engine::Display::Screen().ToPng());
                }
                EXPECT_THAT(Engine::TextsInTheWay({windows.GetWindow(window.UiName)}), testing::IsEmpty())
                    << window.UiName << " in " << language;
                windows.CloseWindow(window.UiName, false);
            }
        }
        // The windows go while the scripts still run, and the Lua environment goes last.
        windows.Dispose();
        scripts.Dispose();
        LuaMgr::DisposeLuaEnv();
    }
    Engine::World::Quit();
    EXPECT_THAT(errors, testing::IsEmpty());
}
