#pragma once

#include "engine/core/Curve.h"
#include "engine/core/Signal.h"
#include "engine/render/Gradient.h"
#include "engine/render/Sprite.h"

#include <random>
#include <vector>

namespace Engine {

/// A number, or one drawn anew each time: 3 or [2, 4].
struct Range {
    float Min = 0;
    float Max = 0;
    Range(float pValue = 0) : Min(pValue), Max(pValue) {}
    Range(float pMin, float pMax) : Min(pMin), Max(pMax) {}
};
void ReadValue(const DataNode& pNode, Range& pValue);

/// Emits particles and moves and draws them. The same seed gives the same particles. It starts with its object unless
/// PlayOnWake is off.
class ParticleSystem : public Renderer {
public:
    std::shared_ptr<Engine::Sprite> Sprite;

    float Duration = 5;  ///< seconds in which it emits
    bool Loop = true;
    bool PlayOnWake = true;
    bool Prewarm = false;  ///< a looping one begins as if it had run a whole duration
    float Delay = 0;
    float Speed = 1;  ///< of its time
    int MaxParticles = 1000;
    bool InWorld = false;  ///< particles stay where they are when the object moves
    uint32_t Seed = 0;     ///< 0 for another one each time

    float Rate = 10;  ///< a second
    struct Burst {
        float Time = 0;
        int Count = 1;
        void Describe(Fields& pFields);
    };
    std::vector<Burst> Bursts;

    /// Where particles begin, and where they go: from a disc outwards, or from a line or a box up the object's y axis.
    enum class Emitter { Disc, Cone, Box };
    Emitter From = Emitter::Cone;
    float Radius = 0.1f;
    float Spread = 25;  ///< of the cone: degrees to either side
    glm::vec3 EmitterScale = glm::vec3(1);
    glm::vec3 EmitterAngles = glm::vec3(0);

    Range Lifetime = 1;
    Range StartSpeed = 1;
    Range StartSize = 1;
    Range StartAngle = 0;  ///< degrees
    Range Spin = 0;        ///< degrees a second
    bool Along = false;    ///< their pictures point where they fly
    float SizeFactor = 1;  ///< multiplies StartSize
    Gradient StartColor;   ///< each particle takes one from anywhere in it
    glm::vec4 Tint = glm::vec4(1);
    glm::vec3 Gravity = glm::vec3(0);  ///< units a second, every second
    float Drag = 0;                    ///< part of the speed lost in a second

    // Over a particle's life, 0 to 1:
    Curve SizeOverLife;
    float SizeOverLifeFactor = 1;
    Curve SpeedOverLife;
    Gradient ColorOverLife;

    /// Plays on, or from the start when it has stopped. Systems on objects below go along unless told otherwise.
    void Play(bool pWithChildren = true);
    void Pause(bool pWithChildren = true);
    /// Emits no more; what flies, flies on unless it is cleared.
    void Stop(bool pClear = false, bool pWithChildren = true);
    void Clear(bool pWithChildren = true);
    void Emit(int pCount);
    /// Starts again and runs this long at once.
    void Simulate(float pSeconds, bool pWithChildren = true);

    /// True from Play until Stop, or until one that does not loop is over.
    bool IsPlaying() const { return mPlaying; }
    bool IsPaused() const { return mPaused; }
    /// Emits, or still has particles.
    bool IsAlive() const { return mPlaying || !mParticles.empty(); }
    float Time() const { return mTime; }
    /// Told when it emits no more and the last particle is gone.
    Signal<ParticleSystem&> Stopped;

    struct Particle {
        glm::vec3 Position;  ///< in the object's space, or in the world with InWorld
        glm::vec3 Velocity;
        float Angle;
        float Spin;
        float Size;
        float Age;
        float Lifetime;
        glm::vec4 Color;
    };
    /// May be changed.
    std::vector<Particle>& Particles() { return mParticles; }

    Bounds WorldBounds() const override;
    void Draw(DrawList& pList) override;
    void Describe(Fields& pFields) override;
    void OnEnable() override;
    void OnDisable() override;
    void OnLateUpdate() override;

private:
    template <class Action>
    void ForFamily(bool pWithChildren, Action pAction);
    void Restart();
    void Step(float pSeconds);
    void EmitOver(float pSeconds);
    void Move(Particle& pParticle, float pSeconds) const;
    float Random();
    float Pick(const Range& pRange) { return pRange.Min + (pRange.Max - pRange.Min) * Random(); }

    std::vector<Particle> mParticles;
    std::mt19937 mRandom;
    float mTime = 0;
    float mOwed = 0;
    bool mPlaying = false;
    bool mPaused = false;
};

/// Pulls the particles near it, or pushes them with a negative force.
class ParticleForceField : public Component {
public:
    float Reach = 1;
    float Force = 1;  ///< units a second, every second
    void Describe(Fields& pFields) override;
    void OnEnable() override;
    void OnDisable() override;
};

}  // namespace Engine
