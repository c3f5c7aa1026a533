#pragma once

#include "engine/render/Mesh.h"
#include "engine/scene/Component.h"

#include <glm/vec3.hpp>

#include <memory>

namespace Engine {

class Body;
class Collider;
struct Solid;

/// Two colliders that have begun to touch, as one of them sees it.
struct Contact {
    Collider& Other;
    glm::vec3 Point;
    glm::vec3 Normal;  ///< away from the other one
};

/// A component that is told what its object's colliders meet; also those below, if the object has a Body. All of it
/// comes after a physics step, in which velocities have already changed.
class ContactHandler {
public:
    virtual void OnContact(const Contact&) {}
    /// Called for a trigger: something has come in; after each further step it is still inside and moves.
    virtual void OnTriggerEnter(Collider&) {}
    virtual void OnTriggerStay(Collider&) {}

protected:
    ~ContactHandler() = default;
};

/// Something solid, below a PhysicsWorld. It moves with the Body on its object or above; without one it stands still
/// and costs nothing.
class Collider : public Component {
public:
    enum class Form { Box, Sphere, Cylinder, Mesh };
    Form Shape = Form::Box;
    /// Times the object's scale. Spheres and cylinders, which stand along y, are as thick as x.
    glm::vec3 Size = glm::vec3(1);
    /// Only for what no force moves.
    std::shared_ptr<Engine::Mesh> Mesh;
    /// How things behave that meet: the larger bounciness counts, and the product of both frictions.
    float Bounciness = 0;
    float Friction = 0.5f;
    /// Lets everything through and tells who comes in.
    bool Trigger = false;

    /// The body that it belongs to; none for triggers.
    Body* GetBody() const;
    /// Takes over the fields above after a change.
    void Changed();

    void Describe(Fields& pFields) override;
    void OnEnable() override;
    void OnDisable() override;
    void OnParentChanged() override;

private:
    friend class Body;
    friend struct Solid;
    friend class PhysicsWorld;
    std::shared_ptr<Solid> mSolid;  // its own, or its body's
    uint32_t mLife = 0;             // counts how often it was switched off
};

}  // namespace Engine
