#include "engine/render/Lines.h"
#include "tests/showroom/Showroom.h"
#include "ui/Bindings.h"
#include "ui/anim/AdvanceQsAnimController.h"
#include "ui/widgets/MutiplyTextTitle.h"
#include "ui/widgets/UIEffectPlayer.h"

using namespace Engine;

namespace {

/// Lets the picture beside it light up again and again.
class Glow : public Component {
public:
    UI::Effect::UIEffectPlayer Player;

    OVERRIDE_FIELDS(Player)
    void OnEnable() override {
        Player.OnEnable([this](float pProgress) {
            const float light = pProgress > 0 ? std::sin(pProgress * 3.14159f) : 0;
            Owner().Get<Picture>()->Color = glm::vec4(glm::vec3(0.6f + 0.4f * light), 1);
        });
    }
    void OnDisable() override { Player.OnDisable(); }
};

}  // namespace

/// What no window has yet: a title in layers, cards that are dealt, a glow, a balloon in the wind, rows in the middle.
TEST_F(Showroom, HelpersThatWaitForTheirWindows) {
    RegisterUi();
    Tolvar::BindUi();
    RegisterComponent<Glow>("Glow");
    ASSERT_TRUE(Scene::Load("showroom/helpers.json"));

    int shown = 0;
    EXPECT_TRUE(Scene::Find("canvas/title")->Get<Tolvar::MutiplyTextTitle>()->PlayShowAnim([&] { ++shown; }));
    auto& cards = *Scene::Find("canvas/cards")->Get<Tolvar::AdvanceQsAnimController>();
    cards.Play("deal", [&](bool pComplete) { shown += pComplete ? 10 : 0; });
    const SceneObject& balloon = *Scene::Find("balloon");
    const float height = balloon.Position().y;
    for (const char* name : {"canvas/title", "canvas/cards", "canvas/grid/piece0"}) {
        Frames(5);
        EXPECT_TRUE(Changes(*Scene::Find(name), 10)) << name;
        Look((Scene::Find(name)->Name + ".png").c_str());
    }
    Frames(15);
    EXPECT_EQ(shown, 11);
    EXPECT_NE(balloon.Position().y, height);
    EXPECT_GT(Scene::Find("string")->Get<LineRenderer>()->Points.size(), 2u);

    // Seven in rows of three: the last one stands below the middle.
    const auto& grid = *Scene::Find("canvas/grid");
    EXPECT_NEAR(grid.Children()[6]->LocalPosition().x, grid.Children()[4]->LocalPosition().x, 0.01f);
}
