/*
 * Loads a small particle group from a JSON template and checks what the group passes on to its
 * systems: sorting orders, seeds, start and stop. The fixture registers the component names,
 * parses the template, copies it and initialises the group, so each test starts from an untouched
 * scene. Time moves only by explicit ticks, which makes the shadow's positions exact numbers.
 */
#include "framework/scene/ParticleComp.h"

#include "engine/core/Clock.h"
#include "engine/scene/Scene.h"

#include <gmock/gmock.h>

namespace ParticleShadow2D::Core {
namespace {

using Engine::ParticleSystem;
using testing::ElementsAre;
using testing::FloatEq;

// "plain" belongs to the group itself, "main" has a shadow.
constexpr const char* Burst = R"({
    "ParticleComp": {"Particles": ["plain"], "Shadows": ["main"]},
    "children": [
        {"name": "plain", "Particles": {"playOnWake": false, "order": 3, "duration": 2.5, "startSize": 2}},
        {"name": "shadow", "ParticleShadowTag": {}, "Particles": {"playOnWake": false, "order": 1}},
        {"name": "main", "position": [4, 0], "Particles": {"playOnWake": false, "order": 7, "bursts": [{"count": 1}]},
         "ParticleShadow2D": {"Main": "main", "Shadow": "shadow", "SimulationMode": "World", "Config": {
             "IsEnableShadowScaleAnim": true, "ShadowScaleRange": [1, 3], "ShadowTimeScaleCurve": [[0, 0, 1], [1, 1, 1]],
             "IsEnableShadowPosOffsetAnim": true, "ShadowPosOffsetDir": [1, -1], "ShadowPosOffsetMultiplier": 2,
             "ShadowTimePosOffsetCurve": [[0, 0, 1], [1, 1, 1]]}}}
    ]
})";

class ParticleCompTest : public testing::Test {
protected:
    // The names must be registered before the constructor parses Burst, which refers to the
    // components by them.
    static void SetUpTestSuite() {
        Engine::RegisterComponent<ParticleSystem>("Particles");
        Engine::RegisterComponent<ParticleComp>("ParticleComp");
        Engine::RegisterComponent<ParticleShadow>("ParticleShadow2D");
        Engine::RegisterComponent<ParticleShadowTag>("ParticleShadowTag");
    }
    ParticleCompTest() {
        Engine::Clock::StartFixed();
        Engine::SceneObject* made = Engine::Templates::Parse(Burst, "burst");
        // The tests use the copy and the parsed original is destroyed, so the links between main
        // and its shadow have to lead to objects inside the copy.
        mObject = Engine::Templates::Copy(*made);
        made->DestroyNow();
        Group().Init();
    }
    ~ParticleCompTest() override { Engine::World::Quit(); }

    ParticleComp& Group() { return *mObject->Get<ParticleComp>(); }
    ParticleSystem& At(const char* pName) { return *mObject->Find<ParticleSystem>(pName); }
    std::vector<int> Orders() { return {At("plain").Order, At("main").Order, At("shadow").Order}; }

    Engine::SceneObject* mObject;
};

TEST_F(ParticleCompTest, OrdersGoToAllAndComeBack) {
    Group().SetSortingOrder(100);
    // The shadow stays 5 below its main system: 100 - 5 = 95.
    EXPECT_THAT(Orders(), ElementsAre(100, 100, 95));
    Group().Init();  // changes nothing
    Group().AddSortingOrder(10);
    EXPECT_THAT(Orders(), ElementsAre(110, 110, 105));
    Group().ResetSortingOrder();
    // Plain and main return to the orders in the template. The shadow does not return to its own 1
    // but follows main again: 7 - 5 = 2.
    EXPECT_THAT(Orders(), ElementsAre(3, 7, 2));
}

TEST_F(ParticleCompTest, TheShadowRepeatsItsSystemAndLeavesIt) {
    EXPECT_EQ(Group().GetDuration(), 2.5f);
    Group().Play();
    EXPECT_NE(At("main").Seed, 0u);
    EXPECT_EQ(At("main").Seed, At("shadow").Seed);
    std::vector<float> steps;
    for (int i = 0; i < 4; ++i) {
        Engine::Clock::Tick(0.4);
        Group().OnEngineUpdate();
        mObject->Find("main")->SetLocalPosition(glm::vec3(5, 0, 0));  // the shadow follows from the next step on
        steps.push_back(mObject->Find("shadow")->Position().x);
    }
    // The offset in x is 1 * 2 * curve(time), added to where main stands. At 0.4 that is 4 + 0.8 =
    // 4.8, at 0.8 it is 5 + 1.6 = 6.6, and from 1.2 on the curve stays at its end value 1, so 5 +
    // 2 = 7.
    EXPECT_THAT(steps, ElementsAre(FloatEq(4.8f), FloatEq(6.6f), 7, 7));
    // The scale has reached the end of its range as well: 1 + (3 - 1) * 1 = 3.
    EXPECT_EQ(At("shadow").SizeOverLifeFactor, 3);
}

TEST_F(ParticleCompTest, StopTakesAwayWhatFlies) {
    Group().Play();
    Engine::World::Update();
    // The burst of one particle makes main alive after a single update, so the check after Stop
    // has something to take away.
    EXPECT_TRUE(At("main").IsAlive());
    Group().Stop();
    EXPECT_FALSE(At("plain").IsAlive() || At("main").IsAlive() || At("shadow").IsAlive());
}

}  // namespace
}  // namespace ParticleShadow2D::Core
