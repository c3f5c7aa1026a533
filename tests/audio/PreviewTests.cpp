/*
 * Walks through the vibration preview as a designer would use it: loads the scene, presses play,
 * lets the clip run out, then sets a strength and presses the touch button. The scene moves on
 * just while Frames runs, so each click is followed by frames. What reached the device is read
 * from the static list of HapticDevice, and two pictures are compared to see that something was
 * drawn.
 */
#include "tests/lua/Showroom.h"

#include "audio/haptics/HapticDevice.h"
#include "audio/haptics/VibrationsEffectShow.h"
#include "framework/core/ZelDriver.h"
#include "resources/ResService.h"

#include <gmock/gmock.h>

/// The tool of those who design vibrations.
TEST_F(Showroom, AVibrationIsSeenWhileItIsFelt) {
    Engine::RegisterUi();
    VeyraVibrations::RegisterPreview();
    ZelFramework::Core::ZelDriver::GlobalResSvc = std::make_shared<ZelFramework::Core::ResService>();
    ASSERT_TRUE(Engine::Scene::Load("showroom/vibrations.json"));
    auto& show = *Engine::Scene::Find("canvas")->Get<VeyraVibrations::VibrationsEffectShow>();
    Frames(2);
    const std::vector<uint8_t> before = Look("vibrations1.png");

    // The list is static, so it is emptied before the first click.
    Haptics::HapticDevice::Recorded().clear();
    Engine::Scene::Find("canvas/play")->Get<Engine::Button>()->Clicked();
    EXPECT_TRUE(show.IsActive());
    Frames(8);
    EXPECT_EQ(Haptics::HapticDevice::Recorded().back(), "play");
    EXPECT_NE(Look("vibrations2.png"), before);
    EXPECT_NE(Engine::Scene::Find("canvas/time")->Get<Engine::Label>()->Text(), "0");
    Frames(20);
    EXPECT_FALSE(show.IsActive());  // the clip is over

    Engine::Scene::Find("canvas/strength")->Get<Engine::Slider>()->Set(0.5f);
    EXPECT_EQ(Engine::Scene::Find("canvas/strength/text")->Get<Engine::Label>()->Text(), "0.50");
    Engine::Scene::Find("canvas/touch")->Get<Engine::Button>()->Clicked();
    EXPECT_THAT(Haptics::HapticDevice::Recorded(), testing::Contains(testing::HasSubstr(R"({"amplitude":0.5000,)")));
    Frames(10);
    // The pointer is global and would outlive this test.
    ZelFramework::Core::ZelDriver::GlobalResSvc = nullptr;
}
