/*
 * Tests particles, lines and trails by running frames and then counting what is alive or reading
 * colours from the drawn picture. Time moves only with the frames, sixty to a second, so expected
 * counts and places can be worked out from frame numbers. Draw runs a frame too, and has to be
 * counted with those of Run.
 */
#include "engine/render/Lines.h"
#include "engine/render/Particles.h"
#include "tests/engine/render/Picture.h"

namespace Engine {
namespace {

class EffectTest : public PictureTest {
protected:
    /// One that has not begun to play.
    static ParticleSystem& Particles(SceneObject* pParent = nullptr) {
        auto& system = SceneObject::Create("particles", pParent)->Add<ParticleSystem>();
        // Stopped before it is set up, so that nothing is emitted until a test calls Play or
        // Simulate.
        system.Stop(true);
        system.Rate = 0;
        system.Duration = 1;
        system.Lifetime = 1;
        return system;
    }
    static void Run(int pFrames) {
        for (int i = 0; i < pFrames; ++i) {
            Display::RunFrame();
        }
    }
};

TEST_F(EffectTest, ParticlesPlayToTheirEnd) {
    auto& system = Particles();
    system.Loop = false;
    system.Rate = 10;
    system.Bursts = {{0, 3}, {0.5f, 4}};
    int stopped = 0;
    system.Stopped.Add([&](ParticleSystem&) { ++stopped; });
    system.Play();
    Run(2);
    EXPECT_EQ(system.Particles().size(), 3u);
    Run(57);
    // After 59 frames, just under a second, there are 3 and 4 from the bursts and 9 from the rate
    // of 10.
    EXPECT_EQ(system.Particles().size(), 16u);
    Run(5);
    EXPECT_FALSE(system.IsPlaying());
    // The second of Duration is over, but particles born late in it live on; Stopped is told only
    // when the last has gone.
    EXPECT_TRUE(system.IsAlive());
    EXPECT_EQ(stopped, 0);
    Run(60);
    EXPECT_FALSE(system.IsAlive());
    EXPECT_EQ(stopped, 1);
}

TEST_F(EffectTest, TheSameSeedGivesTheSameParticles) {
    auto& first = Particles();
    auto& second = Particles(&first.Owner());
    for (ParticleSystem* system : {&first, &second}) {
        system->Seed = 7;
        system->Rate = 40;
        system->StartSpeed = {1, 5};
    }
    // Simulating the parent takes its child along: both have 0.8 * 40 = 32 particles.
    first.Simulate(0.8f);
    ASSERT_EQ(first.Particles().size(), 32u);
    ASSERT_EQ(second.Particles().size(), 32u);
    EXPECT_EQ(first.Particles()[20].Position, second.Particles()[20].Position);
    EXPECT_NE(first.Particles()[20].Position, first.Particles()[21].Position);

    // The second false leaves the child playing, and the first keeps the particles that are
    // already flying.
    first.Stop(false, false);
    EXPECT_FALSE(first.IsPlaying());
    EXPECT_TRUE(first.IsAlive());
    EXPECT_TRUE(second.IsPlaying());
    first.Stop(true);
    EXPECT_FALSE(first.IsAlive() || second.IsAlive());
}

TEST_F(EffectTest, ParticlesAreSeenWhereTheyFly) {
    auto& system = Particles();
    system.Owner().SetPosition({2, 5, 0});
    system.From = ParticleSystem::Emitter::Box;
    system.EmitterScale = glm::vec3(0);
    system.EmitterAngles = {0, 0, -90};
    system.StartSpeed = 6;
    system.StartSize = 2;
    system.Lifetime = 4;
    system.InWorld = true;
    system.ColorOverLife.Keys = {{0, Red}, {0.1f, Blue}};
    system.Play();
    system.Emit(1);
    // With InWorld the particle stays on its own course when its emitter moves away.
    system.Owner().SetPosition({9, 9, 0});
    Draw();
    // One frame is 1/240 of its 4 seconds, about 4% of the way to blue at 0.1, which leaves 0.96 *
    // 255 = 244 of red.
    EXPECT_EQ(At(2, 5) >> 16, 0xf4);
    Run(58);
    Draw();
    // Sixty frames at speed 6 carry it from 2 to 8.
    EXPECT_EQ(At(8, 5), 0x0000ff);
    EXPECT_EQ(At(2, 5), 0x000000);

    auto& field = SceneObject::Create("field")->Add<ParticleForceField>();
    field.Owner().SetPosition({8, 0, 0});
    field.Reach = 20;
    field.Force = 12;
    system.Particles()[0].Velocity = {0, 0, 0};
    Run(30);
    Draw();
    EXPECT_EQ(At(8, 3.5f), 0x0000ff);
}

TEST_F(EffectTest, LinesAndTrails) {
    auto& line = SceneObject::Create("line")->Add<LineRenderer>();
    line.Points = {{1, 1, 0}, {5, 1, 0}, {5, 5, 0}};
    line.Width = 1;
    line.Colors.Keys = {{0, Red}};
    auto& trail = SceneObject::Create("trail")->Add<TrailRenderer>();
    trail.Width = 1;
    trail.Lifetime = 0.5f;
    for (int i = 0; i <= 60; ++i) {
        trail.Owner().SetPosition({0.1f * static_cast<float>(i) + 2, 8, 0});
        Draw();
    }
    // Both places are 0.3 beside the middle of the line, within half its width of 1.
    EXPECT_EQ(At(3, 1.3f), 0xff0000);
    EXPECT_EQ(At(5.3f, 3), 0xff0000);
    EXPECT_EQ(At(3, 3), 0x000000);
    // The trail moves 0.1 a frame and keeps half a second, or 30 frames, so it reaches from about
    // 5 to 8.
    EXPECT_EQ(At(7, 8), 0xffffff);
    EXPECT_EQ(At(4.5f, 8), 0x000000);
    trail.Emitting = false;
    Run(40);
    EXPECT_TRUE(trail.Points.empty());
}

}  // namespace
}  // namespace Engine
