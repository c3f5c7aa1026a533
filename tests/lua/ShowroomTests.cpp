#include "engine/animation/Animator.h"
#include "engine/input/Input.h"
#include "engine/script/Script.h"
#include "engine/ui/Controls.h"
#include "lua/Bindings.h"
#include "tests/showroom/Showroom.h"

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
    Look("showroom1.png");
    EXPECT_TRUE(Changes(*Scene::Find("canvas/turning"), 10));

    // The third row, then a drag to the last one, which the mask had hidden.
    const auto pressed = [&] { return script.Globals().Get<std::string>("Pressed").value(); };
    InputFeed::Play("41 tap 270 200\n50 drag 270 200 270 460 10\n130 tap 270 200\n", "touches");
    Frames(15);
    EXPECT_EQ(pressed(), "plum ");
    Frames(100);
    EXPECT_EQ(pressed(), "plum sun ");
    EXPECT_EQ(Scene::Find("canvas/title")->Get<Label>()->Text(), "You like the sun");
    Look("showroom2.png");
}
