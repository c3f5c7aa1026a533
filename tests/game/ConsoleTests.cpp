/*
 * Runs the developers' console against a live game, once with random input and once with every
 * command that needs no argument apart from named exceptions. Commands go through CommandRegistry
 * as text lines, and frames run after them so that delayed effects can surface. Errors collect in
 * mErrors, which has to be emptied wherever they are expected, or they would be blamed on the next
 * step.
 */
#include "devtools/console/CommandRegistry.h"
#include "devtools/console/GMButtons.h"
#include "engine/core/Application.h"
#include "engine/ui/Controls.h"
#include "lua/LuaMgr.h"
#include "tests/Times.h"
#include "tests/game/PlayedGame.h"

#include <gmock/gmock.h>

using namespace Tolvar;

// Types random commands with random arguments.
TEST_F(PlayedGame, GoesOnWhateverIsTypedIntoTheConsole) {
    // Mixes valid values with ones that are hard to read: the largest int, a byte that is not
    // UTF-8, a quote that never closes, and Lua that throws.
    constexpr const char* Words[] = {"1",           "7",        "1001",    "-1",   "2147483647",    "0.5",
                                     "nan",         "\"\"",     "中",      "\xff", "\"two words\"", "\"\\\"",
                                     "{\"a\":[1]}", "print(1)", "error(1)"};
    const auto any = [](const auto& pOf) -> const auto& {
        // Needs a Range that excludes its upper bound, as the size itself is no valid index.
        return pOf[static_cast<size_t>(Engine::Random::Range(0, static_cast<int>(std::size(pOf))))];
    };
    ASSERT_TRUE(InHall());
    for (int left = Times(50); left > 0; --left) {
        const CommandRegistry::Command command = any(CommandRegistry::Get().All());
        if (command.Name == "ExecuteLuaFile") {  // it would create missing files
            continue;
        }
        std::string line = command.Name;
        // As many words as the handler takes, so that the line gets past the count of arguments
        // and reaches their conversion.
        for (size_t i = command.Handler.Count(); i > 0; --i) {
            line.append(" ").append(any(Words));
        }
        try {
            CommandRegistry::Get().Run(line);
        } catch (const std::exception&) {  // the console shows the message
        }
        // A random pause, sometimes none, lets commands fall into the middle of what earlier ones
        // have started.
        Frames(Engine::Random::Range(0, 30));
    }
    // A command may have asked the application to quit; the flag is shared and would reach the
    // tests that follow.
    Engine::Application::Get().QuitRequested = false;
    mErrors.clear();
}

TEST_F(PlayedGame, DevelopersPressTheButtonsBelowTheirConsole) {
    ASSERT_TRUE(InHall());
    CommandRegistry::Get().Run("JumpLevel 7");  // a level's board lies elsewhere than the interface
    ASSERT_TRUE(Until([] { return IsIn(GameState::LevelGoing); }));
    Frames(200);
    Look("level");
    CommandRegistry::Get().Run("OpenLevelManager");
    Frames(10);
    Look("console");
    const Engine::SceneObject& layer = *Managers::LuaUI->GetLayerTrans(ZelFramework::HEnum::UILayer::Test);
    const Engine::SceneObject& button = *layer.FindDeep("SwtichEnabledGC");
    // The touch needs screen pixels, so the centre of the button goes from its own space to the
    // world and then through the interface's camera, not the level's.
    const glm::vec3 middle = button.ToWorld(glm::vec3(button.Rect()->Rect().Center(), 0));
    Engine::InputFeed::Press(glm::vec2(Managers::LuaUI->UICamera->WorldToScreen(middle)));
    Frames(2);
    Engine::InputFeed::Release();
    Frames(2);
    EXPECT_THAT(button.Find<Engine::Label>("Txt_Text")->Text(), testing::StartsWith("GC 已"));

    CommandRegistry::Get().Run("OpenVibrationTestWin");
    for (Engine::Button* one : layer.GetAllInChildren<Engine::Button>(true)) {
        if (one->Owner().Name.find("Vibrate") != std::string::npos) {
            // Called directly instead of by touch, so it does not matter where the button lies on
            // screen.
            one->Clicked();  // a clip that is missing is an error
        }
    }
}

/// What developers can call without saying more works wherever they are.
TEST_F(PlayedGame, EachCommandAndQuickButtonDoesWhatItSays) {
    const auto run = [this](const std::string& pLine, const std::string& pWhat) {
        EXPECT_NO_THROW(CommandRegistry::Get().Run(pLine)) << pWhat;
        Frames(20);
        // The streamed text is evaluated only on failure, so front() is not reached while the list
        // is empty.
        EXPECT_TRUE(mErrors.empty()) << pWhat << ": " << mErrors.front();
        mErrors.clear();
    };
    const auto runAll = [&](const std::string& pWhere) {
        // Loops over a copy, which stays valid even if a command changes the registry while it
        // runs.
        for (const CommandRegistry::Command& command : std::vector(CommandRegistry::Get().All())) {
            const bool works = !command.Name.starts_with("GuideSystem") &&       // those end the game
                               command.Name != "ReloadPinBallCurrentLevelJson";  // only editors have it
            if (command.Handler.Count() == 0 && works) {
                run(command.Name, command.Name + pWhere);
            }
        }
        for (const auto& [button, line] : GMButtons::Lines) {
            if (button == std::string("OnClickLimitPropInBtn")) {  // the game has no such item
                EXPECT_ANY_THROW(CommandRegistry::Get().Run(line));
                mErrors.clear();
            } else {
                run(line, button + pWhere);
            }
        }
    };
    ASSERT_TRUE(InHall());
    runAll(" in the hall");
    // The sum of what the run in the hall does to the cash; a new command or button that changes
    // cash changes this number too.
    EXPECT_EQ(LuaMgr::LuaDriverEnv.Get<int>("Player.cash"), 1200);
    CommandRegistry::Get().Run("JumpLevel 7");
    ASSERT_TRUE(Until(CanPlay));
    runAll(" in a level");
    // The argument is an object that never closes, and the command must report it by throwing.
    EXPECT_ANY_THROW(CommandRegistry::Get().Run("SendEvent 1087 {"));
}
