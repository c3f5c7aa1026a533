#pragma once

#include "engine/scene/Component.h"

#include <glm/gtc/quaternion.hpp>
#include <glm/vec3.hpp>

#include <memory>

namespace Engine {

struct Solid;

/// Has its object moved by forces and by what it bumps into, with all colliders on it and below. Fields count when it
/// is enabled; velocities are units and radians a second.
class Body : public Component {
public:
    Body();
    ~Body() override;

    float Mass = 1;
    float Drag = 0;  ///< part of the velocity lost in a second
    float AngularDrag = 0.05f;
    bool UseGravity = true;
    /// 0 for the directions in which it cannot move, and for the axes about which it cannot turn.
    glm::vec3 Moves = glm::vec3(1);
    glm::vec3 Turns = glm::vec3(1);

    glm::vec3 Velocity() const;
    void SetVelocity(const glm::vec3& pVelocity);
    glm::vec3 Spin() const;
    void SetSpin(const glm::vec3& pSpin);
    /// Pushes the body during the next step, whatever its mass.
    void Accelerate(const glm::vec3& pAcceleration);

    /// Goes only where it is told to, and pushes everything aside.
    bool Kinematic() const { return mKinematic; }
    void SetKinematic(bool pKinematic);
    /// A kinematic one is there after the next step, and pushes what is in its way.
    void MoveTo(const glm::vec3& pPosition);

    /// Where the body is after the last step; its object may be shown a little before that.
    glm::vec3 Position() const;

    /// Asleep it stays where it is until something touches it.
    void Sleep();
    void WakeUp();
    bool IsAsleep() const;

    void Describe(Fields& pFields) override;
    void OnEnable() override;
    void OnDisable() override;
    void OnParentChanged() override;

private:
    friend class Collider;
    friend class PhysicsWorld;
    friend struct Solid;

    bool mKinematic = false;
    std::shared_ptr<Solid> mSolid;
};

}  // namespace Engine
