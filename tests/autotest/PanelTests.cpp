/*
 * Starts the game again with the tools switched on and lets both automatic players of the panel
 * win the same level. The arguments have to be set between Stop and Start, and they are emptied at
 * the end because the application object is shared.
 */
#include "engine/core/Application.h"
#include "engine/ui/Controls.h"
#include "tests/game/PlayedGame.h"

using namespace Tolvar;

/// Each level is won with the panel that developers have.
TEST_F(PlayedGame, IsPlayedByTheModelAndByASearch) {
    Stop();
    std::vector<std::string>& arguments = Engine::Application::Get().Arguments;
    arguments = {"tolvar", "--tools"};
    Start(0);
    Engine::Scene::Load("scenes/tools.json", true);
    ASSERT_TRUE(InHall());
    Frames(2);
    const Engine::SceneObject& panel = *Managers::LuaUI->GetLayerTrans(ZelFramework::HEnum::UILayer::Test);
    for (const char* player : {"Btn_PlayModel", "Btn_PlayTree"}) {
        // Entered anew for each button; the click waits until the board takes moves.
        EliminateModule::Instance().ForceJumpLevel(3);
        ASSERT_TRUE(Until([] { return CanPlay(); }));
        panel.FindDeep(player)->Get<Engine::Button>()->Clicked();
        Frames(300);
        Look(player);
        EXPECT_TRUE(Until([] { return Env().LogicApi->GetLevelState() == Eliminate::LevelState::Success; }, 300))
            << player;
    }
    arguments.clear();
}
