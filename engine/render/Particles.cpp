/*
 * Moves, emits and draws particles that turn to the camera, and lets force fields pull at them.
 * Each late update runs Step, which splits the time into short steps; each of these moves the
 * particles, removes the old ones and then emits new ones. Particles live either in world space or
 * in that of their object, and moving, emitting, measuring and drawing all have to follow that
 * choice. Playing, pausing and stopping mostly set flags that the next update goes by. Enabled
 * force fields stand in one list that all systems share.
 */
#include "engine/render/Particles.h"

#include "engine/core/Clock.h"
#include "engine/core/Random.h"
#include "engine/render/DrawList.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Vectors.h"

#include <glm/gtc/quaternion.hpp>

#include <algorithm>
#include <cmath>

namespace Engine {
namespace {

// Seconds. A slow frame is split into steps of this length, so that the motion depends less on the
// frame rate.
constexpr float LongestStep = 1.0f / 30;

// The enabled fields, not owned. OnDisable has to take a field out before it is destroyed, as Move
// follows these pointers for every particle.
std::vector<ParticleForceField*> sFields;

}  // namespace

void ReadValue(const DataNode& pNode, Range& pValue) {
    if (pNode.IsNumber()) {
        pValue = pNode.As<float>();
        return;
    }
    auto ends = pNode.As<glm::vec2>();
    pValue = {ends.x, ends.y};
}

void ParticleSystem::Burst::Describe(Fields& pFields) {
    pFields("time", Time);
    pFields("count", Count);
}

template <class Action>
void ParticleSystem::ForFamily(bool pWithChildren, Action pAction) {
    if (!pWithChildren) {
        pAction(*this);
        return;
    }
    for (ParticleSystem* system : Owner().GetAllInChildren<ParticleSystem>()) {
        pAction(*system);
    }
}

void ParticleSystem::Play(bool pWithChildren) {
    ForFamily(pWithChildren, [](ParticleSystem& pSystem) {
        // A paused system goes on where it was, and one that plays is left alone; only one that is
        // neither starts anew.
        if (!pSystem.mPaused && !pSystem.mPlaying) {
            pSystem.Restart();
        }
        pSystem.mPaused = false;
    });
}

void ParticleSystem::Pause(bool pWithChildren) {
    // A system that has ended is not marked as paused, or the next Play would lift the pause
    // without a restart.
    ForFamily(pWithChildren, [](ParticleSystem& pSystem) { pSystem.mPaused = pSystem.IsAlive(); });
}

void ParticleSystem::Stop(bool pClear, bool pWithChildren) {
    ForFamily(pWithChildren, [pClear](ParticleSystem& pSystem) {
        // Noted before the flags change, so that Stopped is called only if this call ended the
        // system, not if it had ended before.
        bool alive = pSystem.IsAlive();
        pSystem.mPlaying = pSystem.mPaused = false;
        if (pClear) {
            pSystem.mParticles.clear();
        }
        if (alive && !pSystem.IsAlive()) {
            pSystem.Stopped(pSystem);
        }
    });
}

void ParticleSystem::Clear(bool pWithChildren) {
    ForFamily(pWithChildren, [](ParticleSystem& pSystem) { pSystem.mParticles.clear(); });
}

void ParticleSystem::Simulate(float pSeconds, bool pWithChildren) {
    ForFamily(pWithChildren, [pSeconds](ParticleSystem& pSystem) {
        // Restart leaves old particles in place, so they are removed first.
        pSystem.mParticles.clear();
        pSystem.Restart();
        pSystem.Step(pSeconds);
    });
}

void ParticleSystem::Restart() {
    mPlaying = true;
    mPaused = false;
    mOwed = 0;
    // Time below 0 is the delay, during which EmitOver emits nothing.
    mTime = -Delay;
    // A seed other than 0 repeats the same random numbers after each restart.
    mRandom.seed(Seed ? Seed : static_cast<uint32_t>(Random::Next()));
    // Runs one whole round at once, so that the system looks as if it had been playing already.
    // The delay is skipped.
    if (Prewarm && Loop) {
        mTime = 0;
        Step(Duration);
    }
}

float ParticleSystem::Random() {
    // The upper 24 of 32 bits fit into a float exactly, so the result goes from 0 to just below 1.
    return static_cast<float>(mRandom() >> 8) * 0x1p-24f;
}

void ParticleSystem::Step(float pSeconds) {
    // Damaged data might ask for so much time that there is no end of it.
    for (float rest = std::min(pSeconds, 1000.0f); rest > 0; rest -= LongestStep) {
        // 0.05 seconds become one step of 1/30 and one of about 1/60.
        float step = std::min(rest, LongestStep);
        for (Particle& particle : mParticles) {
            Move(particle, step);
        }
        std::erase_if(mParticles, [](const Particle& pOne) { return pOne.Age >= pOne.Lifetime; });
        // New particles come after the move, so they start at age 0 where they were emitted. The
        // flag is tested in each step because EmitOver may clear it.
        if (mPlaying) {
            EmitOver(step);
        }
    }
}

void ParticleSystem::Move(Particle& pParticle, float pSeconds) const {
    pParticle.Age += pSeconds;
    pParticle.Angle += pParticle.Spin * pSeconds;
    pParticle.Velocity += Gravity * pSeconds;
    for (const ParticleForceField* field : sFields) {
        glm::vec3 place = field->Owner().Position();
        // The field's place is brought into the space of the particles, or the distance would mix
        // two spaces.
        glm::vec3 way = (InWorld ? place : Owner().ToLocal(place)) - pParticle.Position;
        float distance = glm::length(way);
        // The lower limit avoids a division by 0 at the very centre. The pull is equally strong
        // everywhere within reach, and a negative force pushes away.
        if (distance > 1e-4f && distance < field->Reach) {
            pParticle.Velocity += way / distance * (field->Force * pSeconds);
        }
    }
    // The limit of 0 keeps strong drag from turning the motion round: a drag of 60 over 1/30
    // second would give a factor of -1.
    pParticle.Velocity *= std::max(1 - Drag * pSeconds, 0.0f);
    // The curve scales only the way of this step, not the stored velocity, so its effect does not
    // build up.
    pParticle.Position +=
        pParticle.Velocity * (SpeedOverLife.Evaluate(pParticle.Age / pParticle.Lifetime, 1) * pSeconds);
}

void ParticleSystem::EmitOver(float pSeconds) {
    float before = mTime;
    mTime += pSeconds;
    if (mTime < 0) {
        return;
    }
    float end = Loop ? mTime : std::min(mTime, Duration);
    // Only the time after the delay counts, and without a loop only that before the end. The
    // fraction is carried over: a rate of 10 owes a third of a particle per step of 1/30 second
    // and emits one about every third step.
    mOwed += Rate * std::max(end - std::max(before, 0.0f), 0.0f);
    auto count = static_cast<int>(mOwed);
    mOwed -= static_cast<float>(count);
    for (const Burst& burst : Bursts) {
        // One at time 0 belongs to the first step.
        if (burst.Time <= mTime && (burst.Time > before || (burst.Time <= 0 && before <= 0))) {
            count += burst.Count;
        }
    }
    Emit(count);
    if (mTime >= Duration) {
        // Without a loop, emitting ends here, while Step goes on moving the particles that are
        // left.
        mPlaying = Loop;
        mTime = Loop ? mTime - Duration : mTime;
    }
}

void ParticleSystem::Emit(int pCount) {
    glm::mat4 world = Owner().WorldMatrix();
    glm::quat turn = FromAngles(EmitterAngles);
    // Particles above the limit are dropped, not emitted later.
    for (; pCount > 0 && static_cast<int>(mParticles.size()) < MaxParticles; --pCount) {
        glm::vec3 place(0);
        glm::vec3 way(0, 1, 0);
        // Both are drawn for every shape, even where one has no use for them.
        float a = Random();
        float b = Random();
        if (From == Emitter::Disc) {
            float angle = a * 6.2831853f;
            way = {std::cos(angle), std::sin(angle), 0};
            // The root spreads the places evenly over the area: b = 0.25 gives half the radius,
            // within which lies a quarter of the disc.
            place = way * (Radius * std::sqrt(b));
        } else if (From == Emitter::Cone) {
            // Spread is the angle to each side of straight up: with 30, a = 0 gives -30 degrees
            // and a = 0.5 gives 0.
            float angle = glm::radians(Spread) * (2 * a - 1);
            way = {std::sin(angle), std::cos(angle), 0};
            place.x = Radius * (2 * b - 1);
        } else {
            place = {a - 0.5f, b - 0.5f, 0};
        }
        Particle particle;
        particle.Position = turn * (place * EmitterScale);
        particle.Velocity = turn * way * Pick(StartSpeed);
        particle.Angle = Pick(StartAngle);
        particle.Spin = Pick(Spin);
        particle.Size = Pick(StartSize) * SizeFactor;
        particle.Age = 0;
        // Moving and drawing divide by the lifetime, so it must not be 0.
        particle.Lifetime = std::max(Pick(Lifetime), 1e-3f);
        particle.Color = StartColor.Evaluate(Random());
        if (InWorld) {
            // The 1 lets the place take the object's position, while the 0 leaves the velocity
            // with its turn and scale alone. From here on, the particle no longer follows the
            // object.
            particle.Position = world * glm::vec4(particle.Position, 1);
            particle.Velocity = world * glm::vec4(particle.Velocity, 0);
            particle.Size *= glm::length(glm::vec3(world[0]));
        }
        mParticles.push_back(particle);
    }
}

Bounds ParticleSystem::WorldBounds() const {
    Bounds bounds;
    for (const Particle& particle : mParticles) {
        bounds.Add({particle.Position - particle.Size / 2, particle.Position + particle.Size / 2});
    }
    return InWorld ? bounds : bounds.Transformed(Owner().WorldMatrix());
}

void ParticleSystem::Draw(DrawList& pList) {
    if (mParticles.empty()) {
        return;
    }
    const Look look = LookOf(Sprite ? Sprite->Texture.get() : nullptr);
    Rectangle uv = Sprite ? Sprite->Uv : Rectangle{glm::vec2(0), glm::vec2(1)};
    // The size of a particle is its width, and the height follows the picture: 64 by 32 pixels
    // give 0.5.
    float height = Sprite ? Sprite->Pixels.y / Sprite->Pixels.x : 1;
    glm::mat4 world = InWorld ? glm::mat4(1) : Owner().WorldMatrix();
    // This is 1 for particles in the world, whose size got the object's scale in Emit.
    float scale = glm::length(glm::vec3(world[0]));
    const DrawList::View& view = pList.Through();
    Vertex* corner = pList.AddQuads(look, mParticles.size()).data();
    for (const Particle& particle : mParticles) {
        float age = particle.Age / particle.Lifetime;
        float half = particle.Size * SizeOverLife.Evaluate(age, 1) * SizeOverLifeFactor * scale / 2;
        float angle = glm::radians(particle.Angle);
        if (Along) {
            glm::vec3 way = world * glm::vec4(particle.Velocity, 0);
            // Turns the upper edge of the picture towards the motion as the camera sees it. A
            // particle flying to the right gives 90 degrees, which are taken off, so its up points
            // along Right.
            angle -= std::atan2(glm::dot(way, view.Right), glm::dot(way, view.Up));
        }
        glm::vec3 right = (view.Right * std::cos(angle) + view.Up * std::sin(angle)) * half;
        glm::vec3 up = (view.Up * std::cos(angle) - view.Right * std::sin(angle)) * (half * height);
        glm::vec3 center = world * glm::vec4(particle.Position, 1);
        Color32 color = particle.Color * ColorOverLife.Evaluate(age) * Tint;
        *corner++ = {center - right - up, uv.Min, color};
        *corner++ = {center - right + up, {uv.Min.x, uv.Max().y}, color};
        *corner++ = {center + right + up, uv.Max(), color};
        *corner++ = {center + right - up, {uv.Max().x, uv.Min.y}, color};
    }
}

void ParticleSystem::OnEnable() {
    Renderer::OnEnable();
    if (PlayOnWake) {
        // Children are left out, as each system starts itself when it is enabled.
        Play(false);
    }
}

void ParticleSystem::OnDisable() {
    Renderer::OnDisable();
    // Ends the system without calling Stopped, unlike Stop.
    mPlaying = mPaused = false;
    mParticles.clear();
}

void ParticleSystem::OnLateUpdate() {
    if (!mPaused && IsAlive()) {
        Step(Clock::DeltaTime() * Speed);
        // Tested again after the step, so that Stopped is called once, in the update in which the
        // system ends.
        if (!IsAlive()) {
            Stopped(*this);
        }
    }
}

void ParticleSystem::Describe(Fields& pFields) {
    Renderer::Describe(pFields);
    pFields("picture", Sprite);
    pFields("duration", Duration);
    pFields("loop", Loop);
    pFields("playOnWake", PlayOnWake);
    pFields("prewarm", Prewarm);
    pFields("delay", Delay);
    pFields("speed", Speed);
    pFields("maxParticles", MaxParticles);
    pFields("inWorld", InWorld);
    pFields("seed", Seed);
    pFields("rate", Rate);
    pFields("bursts", Bursts);
    pFields("from", From);
    pFields("radius", Radius);
    pFields("spread", Spread);
    pFields("emitterScale", EmitterScale);
    pFields("emitterAngles", EmitterAngles);
    pFields("lifetime", Lifetime);
    pFields("startSpeed", StartSpeed);
    pFields("startSize", StartSize);
    pFields("startAngle", StartAngle);
    pFields("spin", Spin);
    pFields("along", Along);
    pFields("sizeFactor", SizeFactor);
    pFields("startColor", StartColor);
    pFields("tint", Tint);
    pFields("gravity", Gravity);
    pFields("drag", Drag);
    pFields("sizeOverLife", SizeOverLife);
    pFields("speedOverLife", SpeedOverLife);
    pFields("colorOverLife", ColorOverLife);
    // With a duration of 0, each step after the delay would already reach the end of the round.
    pFields.Check(Duration > 0, "needs a duration above 0");
    pFields.Check(Rate <= 1e5f && MaxParticles <= 100'000, "has more particles than can be drawn");
}

void ParticleForceField::Describe(Fields& pFields) {
    pFields("reach", Reach);
    pFields("force", Force);
}
void ParticleForceField::OnEnable() {
    sFields.push_back(this);
}
void ParticleForceField::OnDisable() {
    std::erase(sFields, this);
}

}  // namespace Engine
