/*
 * Checks that a group of particle systems passes order, size, playing and stopping on to its
 * members and their shadows. Each test copies a small template with one plain system and one that
 * has a shadow, then works through the group found on the copy. The switches for shadows and force
 * fields sit in a configuration that all tests share, so they are set before the calls that read
 * them and cleared after each test.
 */
#include "board/view/ParticleComps.h"

#include "engine/core/Clock.h"
#include "engine/core/Log.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Templates.h"

#include <gtest/gtest.h>

namespace Tolvar::Eliminate {
namespace {

using Engine::ParticleSystem;

// "plain" belongs to the group itself, "shaded" has a shadow.
constexpr const char* Burst = R"({
    "ParticleComps": {"Particles": ["plain"], "ParticleShadows": ["shaded"]},
    "children": [
        {"name": "plain", "Particles": {"playOnWake": false, "order": 3}},
        {"name": "shaded", "Particles": {"playOnWake": false, "order": 7},
         "ParticleShadow": {"Main": "shaded", "StartSizeMultiplier": 2},
         "children": [{"name": "shaded_shadow", "Particles": {"playOnWake": false, "order": 1}}]}
    ]
})";

// Each test gets a fresh copy of the template. The components are registered once before that,
// because parsing needs to know them by name.
class ParticleCompsTest : public testing::Test {
protected:
    static void SetUpTestSuite() {
        Engine::RegisterComponent<ParticleSystem>("Particles");
        RegisterParticleComps();
    }
    ~ParticleCompsTest() override {
        // The configuration outlives the test, and a switch left on would change the next one.
        ParticleConfig::Get() = {};
        mObject->DestroyNow();
        mTemplate->DestroyNow();
        Engine::World::EndFrame();
    }
    ParticleSystem& At(const char* pPath) { return *mObject->Find(pPath)->Get<ParticleSystem>(); }

    // These three must stay in this order: the copy needs the template, and the group is looked up
    // on the copy.
    Engine::SceneObject* mTemplate = Engine::Templates::Parse(Burst, "burst");
    Engine::SceneObject* mObject = Engine::Templates::Copy(*mTemplate);
    ParticleComps& mGroup = *mObject->Get<ParticleComps>();
};

TEST_F(ParticleCompsTest, OrdersAndSizesGoToAllAndComeBack) {
    ParticleConfig::Get().IsEnableShadow = true;
    mGroup.Init();
    mGroup.AddSortingOrder(10);
    EXPECT_EQ(At("plain").Order, 13);
    EXPECT_EQ(At("shaded/shaded_shadow").Order, 11);
    // If the second call took the present orders as the original ones, the reset below would give
    // 13 for "plain" and not 3.
    mGroup.Init();  // changes nothing
    mGroup.SetSortingOrder(100);
    EXPECT_EQ(At("shaded").Order, 100);
    // Setting puts a shadow five below its main system. Resetting does the same, so it ends at 7 -
    // 5 = 2 and not at the 1 of the template.
    EXPECT_EQ(At("shaded/shaded_shadow").Order, 95);
    mGroup.ResetSortingOrder();
    EXPECT_EQ(At("plain").Order, 3);
    EXPECT_EQ(At("shaded/shaded_shadow").Order, 2);
    mGroup.SetSize(2);
    // Sizes multiply: 2 * 2 = 4, and the shadow's own multiplier of 2 makes it 8.
    mGroup.SetSize(2);
    EXPECT_EQ(At("plain").SizeFactor, 4);
    EXPECT_EQ(At("shaded/shaded_shadow").SizeFactor, 8);
}

TEST_F(ParticleCompsTest, ShadowsPlayTheSameParticlesOnlyWhenSwitchedOn) {
    ParticleConfig::Get().IsEnableShadow = true;
    mGroup.Init();
    mGroup.Play();
    EXPECT_TRUE(At("shaded").IsPlaying());
    EXPECT_FALSE(At("shaded/shaded_shadow").IsPlaying());
    // Shadows need both switches. This one takes effect at the next Play(), without another
    // Init().
    ParticleConfig::Get().IsEnableShadow_GM = true;
    mGroup.Play();
    EXPECT_TRUE(At("shaded/shaded_shadow").IsPlaying());
    // Particles follow from the seed, so the shadow must get the one of its main system. It is 2
    // at this second play.
    EXPECT_EQ(At("shaded").Seed, 2u);
    EXPECT_EQ(At("shaded/shaded_shadow").Seed, 2u);
    mGroup.Stop();
    EXPECT_FALSE(At("plain").IsPlaying() || At("shaded").IsPlaying() || At("shaded/shaded_shadow").IsPlaying());
}

TEST_F(ParticleCompsTest, AForceFieldActsForAMomentWhereTheLevelLetsIt) {
    auto& field = mObject->Add<Engine::ParticleForceField>();
    field.SetEnabled(false);
    auto& force = mObject->Add<ParticleForceFieldComp>();
    force.Level = 2;
    force.DelayTime = 0.01f;  // less than a frame
    force.InfluenceFrame = 2;
    // Notes whether the field is on before each tick, so the first sign shows the state right
    // after Play().
    const auto frames = [&] {
        std::string acts;
        force.Play();
        for (int i = 0; i < 4; ++i) {
            acts += field.Enabled() ? '#' : '.';
            Engine::Clock::Tick();
            force.OnEngineUpdate();
        }
        return acts;
    };
    Engine::Clock::StartFixed();
    ParticleConfig::Get().ForceFieldLevel = 1;
    EXPECT_EQ(frames(), "....");
    ParticleConfig::Get().ForceFieldLevel = 2;
    // The delay of 0.01 s passes within the first frame of about 0.017 s, then the field acts for
    // two frames and goes off. At level 1, below the 2 it asks for, it stays off.
    EXPECT_EQ(frames(), ".##.");
}

TEST_F(ParticleCompsTest, WithoutShadowsTheirObjectsAreOff) {
    // Nothing switched shadows on, and Init() turns their objects off.
    mGroup.Init();
    EXPECT_FALSE(mObject->Find("shaded/shaded_shadow")->ActiveSelf());
}

}  // namespace
}  // namespace Tolvar::Eliminate
