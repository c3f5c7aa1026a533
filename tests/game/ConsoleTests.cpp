#include "devtools/console/CommandRegistry.h"
#include "engine/core/Application.h"
#include "tests/game/PlayedGame.h"

using namespace Tolvar;

// What a developer types may be anything. LINES=10000 types more.
TEST_F(PlayedGame, GoesOnWhateverIsTypedIntoTheConsole) {
    constexpr const char* Words[] = {"1",  "7",   "1001",          "-1",   "2147483647", "0.5",      "nan",     "\"\"",
                                     "中", "\xff", "\"two words\"", "\"\\\"", "{\"a\":[1]}", "print(1)", "error(1)"};
    const auto any = [](const auto& pOf) -> const auto& {
        return pOf[static_cast<size_t>(Engine::Random::Range(0, static_cast<int>(std::size(pOf))))];
    };
    ASSERT_TRUE(Until([] { return IsIn(GameState::Hall) && IsShowing("GameHall"); }));
    const char* wanted = std::getenv("LINES");
    for (int left = wanted ? std::atoi(wanted) : 50; left > 0; --left) {
        const CommandRegistry::Command command = any(CommandRegistry::Get().All());
        if (command.Name == "ExecuteLuaFile") {  // makes those that are missing
            continue;
        }
        std::string line = command.Name;
        for (size_t i = command.Handler.Count(); i > 0; --i) {
            line.append(" ").append(any(Words));
        }
        try {
            CommandRegistry::Get().Run(line);
        } catch (const std::exception&) {  // is told to who typed it
        }
        Frames(Engine::Random::Range(0, 30));
    }
    Engine::Application::Get().QuitRequested = false;
    mErrors.clear();
}
