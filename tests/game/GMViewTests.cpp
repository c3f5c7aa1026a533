#include "engine/ui/Controls.h"
#include "devtools/GMView.h"
#include "tests/game/PlayedGame.h"

using namespace Tolvar;

TEST_F(PlayedGame, DevelopersGoToAnyLevel) {
    ASSERT_TRUE(Until([] { return IsIn(GameState::Hall) && IsShowing("GameHall"); }));
    GMView view;
    view.Show();
    const Engine::SceneObject& panel =
        *Managers::LuaUI->GetLayerTrans(ZelFramework::HEnum::UILayer::Test)->Children().back();
    const auto press = [&](const char* pButton) { panel.Find(pButton)->Get<Engine::Button>()->Clicked(); };
    press("Btn_Switch");
    Frames(2);
    Look("gmview");
    panel.Find("Group/Ipt_Level")->Get<Engine::InputField>()->Set("7");
    press("Group/Btn_JumpLevel");
    ASSERT_TRUE(Until(CanPlay));
    EXPECT_EQ(Env().CurLevelData->Level, 7);
    const int moves = Env().LogicApi->GetRemainStep();
    press("Group/Btn_AddStep5");
    EXPECT_EQ(Env().LogicApi->GetRemainStep(), moves + 5);
    press("Group/Btn_Shuffle");
    ASSERT_TRUE(Until(CanPlay));
    press("Group/Btn_BackToHall");
    EXPECT_TRUE(Until([] { return IsIn(GameState::Hall); }));
}
