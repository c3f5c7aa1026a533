#include "engine/animation/Animator.h"
#include "engine/input/Input.h"
#include "engine/script/Script.h"
#include "engine/ui/Controls.h"
#include "lua/Bindings.h"
#include "tests/lua/Showroom.h"

using namespace Engine;

/// A scene that is nothing but files: pictures, texts in two scripts, a clip, particles, and a list under a mask whose
/// rows a script answers for.
TEST_F(Showroom, ASceneOfFilesLivesAndAnswers) {
    RegisterUi();
    RegisterAnimation();
    ASSERT_TRUE(Scene::Load("showroom/scene.json"));
    Script script;
    Tolvar::BindScene(script);
    script.Run(ReadFile(mData / "showroom/answers.lua").value(), "answers.lua");

    Frames(30);
    const SceneObject& sun = *Scene::Find("canvas/turning");
    const float angle = sun.LocalAngles().z;
    const std::vector<uint8_t> before = Look("showroom1.png");

    // The third row, then a drag to the last one, which the mask had hidden.
    const auto pressed = [&] { return script.Globals().Get<std::string>("Pressed").value(); };
    InputFeed::Play("31 tap 270 200\n40 drag 270 200 270 460 10\n120 tap 270 200\n", "touches");
    Frames(15);
    EXPECT_EQ(pressed(), "plum ");
    Frames(100);
    EXPECT_EQ(pressed(), "plum sun ");
    EXPECT_EQ(Scene::Find("canvas/title")->Get<Label>()->Text(), "You like the sun");
    EXPECT_NE(sun.LocalAngles().z, angle);
    EXPECT_NE(Look("showroom2.png"), before);
}
