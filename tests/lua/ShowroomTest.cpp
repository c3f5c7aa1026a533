#include "engine/animation/Animator.h"
#include "engine/core/Clock.h"
#include "engine/core/Device.h"
#include "engine/core/Files.h"
#include "engine/input/Input.h"
#include "engine/render/Display.h"
#include "engine/render/Particles.h"
#include "engine/scene/Scene.h"
#include "engine/script/Script.h"
#include "engine/ui/Controls.h"
#include "lua/Bindings.h"

#include <gtest/gtest.h>

#include <unistd.h>

using namespace Engine;

/// A scene that is nothing but files: pictures, texts in two scripts, a clip, particles, and a list under a mask whose
/// rows a script answers for. When the environment variable PICTURES names a folder, it can be looked at there.
TEST(Showroom, ASceneOfFilesLivesAndAnswers) {
    const std::filesystem::path shipped = Folders::Get().Data;
    const std::filesystem::path data =
        std::filesystem::temp_directory_path() / ("showroom-test-" + std::to_string(getpid()));
    std::filesystem::create_directories(data);
    for (const auto& entry : std::filesystem::directory_iterator(shipped)) {
        std::filesystem::create_symlink(std::filesystem::absolute(entry.path()), data / entry.path().filename());
    }
    std::filesystem::create_symlink(std::filesystem::absolute("tests/lua/showroom"), data / "showroom");
    Folders::Get().Data = data;

    Device::Get().ScreenWidth = 540;
    Device::Get().ScreenHeight = 960;
    Clock::StartFixed();
    ASSERT_TRUE(Display::Open(false));
    RegisterUi();
    RegisterAnimation();
    ASSERT_TRUE(Scene::Load("showroom/scene.json"));
    Script script;
    Tolvar::BindScene(script);
    script.Run(ReadFile(data / "showroom/answers.lua").value(), "answers.lua");

    const auto frames = [](int pCount) {
        for (int i = 0; i < pCount; ++i) {
            Display::RunFrame();
        }
    };
    const auto look = [](const char* pName) {
        if (const char* folder = std::getenv("PICTURES")) {
            WriteFile(std::filesystem::path(folder) / pName, Display::Screen().ToPng());
        }
        return Display::Screen().ReadPixels();
    };
    frames(30);
    const SceneObject& sun = *Scene::Find("canvas/turning");
    const float angle = sun.LocalAngles().z;
    const std::vector<uint8_t> before = look("showroom1.png");

    // The third row, then a drag to the last one, which the mask had hidden.
    const auto pressed = [&] { return script.Globals().Get<std::string>("Pressed").value(); };
    InputFeed::Play("31 tap 270 200\n40 drag 270 200 270 460 10\n120 tap 270 200\n", "touches");
    frames(15);
    EXPECT_EQ(pressed(), "plum ");
    frames(100);
    EXPECT_EQ(pressed(), "plum sun ");
    EXPECT_EQ(Scene::Find("canvas/title")->Get<Label>()->Text(), "You like the sun");
    EXPECT_NE(sun.LocalAngles().z, angle);
    EXPECT_NE(look("showroom2.png"), before);

    World::Quit();
    Folders::Get().Data = shipped;
    std::filesystem::remove_all(data);
}
