/*
 * Loads a scene with the vibration tool on its canvas, works its buttons and slider as a designer
 * would, and compares pictures, labels and the recorded haptic calls. The steps build on each
 * other: a play has to end before the strength is changed.
 */
#include "tests/showroom/Showroom.h"

#include "audio/haptics/HapticDevice.h"
#include "devtools/Bindings.h"
#include "devtools/tools/VibrationsEffectShow.h"

#include <gmock/gmock.h>

/// The tool of those who design vibrations.
TEST_F(Showroom, AVibrationIsSeenWhileItIsFelt) {
    Engine::RegisterUi();
    Tolvar::RegisterDevTools();
    ASSERT_TRUE(Engine::Scene::Load("showroom/vibrations.json"));
    auto& show = *Engine::Scene::Find("canvas")->Get<VeyraVibrations::VibrationsEffectShow>();
    Frames(2);
    Look("vibrations1.png");

    // Emptied so that the last entry checked below can only come from this click.
    Haptics::HapticDevice::Recorded().clear();
    Engine::Scene::Find("canvas/play")->Get<Engine::Button>()->Clicked();
    EXPECT_TRUE(show.IsActive());
    EXPECT_TRUE(Changes(*Engine::Scene::Find("canvas/curve"), 8));
    EXPECT_EQ(Haptics::HapticDevice::Recorded().back(), "play");
    Look("vibrations2.png");
    EXPECT_NE(Engine::Scene::Find("canvas/time")->Get<Engine::Label>()->Text(), "0");
    Frames(20);
    EXPECT_FALSE(show.IsActive());  // the clip is over

    // The strength set here shows both in the label, with two decimals, and in the amplitude sent
    // on touch.
    Engine::Scene::Find("canvas/strength")->Get<Engine::Slider>()->Set(0.5f);
    EXPECT_EQ(Engine::Scene::Find("canvas/strength/text")->Get<Engine::Label>()->Text(), "0.50");
    Engine::Scene::Find("canvas/touch")->Get<Engine::Button>()->Clicked();
    EXPECT_THAT(Haptics::HapticDevice::Recorded(), testing::Contains(testing::HasSubstr(R"({"amplitude":0.5000,)")));
    Frames(10);
}
