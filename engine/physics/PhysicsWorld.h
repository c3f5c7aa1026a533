#pragma once

#include "engine/physics/Body.h"
#include "engine/physics/Collider.h"
#include "engine/render/Camera.h"

#include <memory>
#include <optional>
#include <vector>

namespace Engine {

struct RayHit {
    Engine::Collider* Collider;
    glm::vec3 Point;
    glm::vec3 Normal;
    float Distance;
    glm::vec2 Uv = glm::vec2(0);  ///< of the mesh there
};

/// The colliders and bodies below its object, which know nothing of those in other worlds. The same beginning and the
/// same steps give the same movements.
class PhysicsWorld : public Component {
public:
    PhysicsWorld();
    ~PhysicsWorld() override;

    glm::vec3 Gravity = {0, -9.81f, 0};
    /// Every step is taken in so many parts, so that fast bodies do not pass through thin ones.
    int Parts = 1;
    /// Steps only when Step is called, not with the game time.
    bool Manual = false;

    /// The distance at which things count as touching.
    static constexpr float ContactOffset = 0.04f;
    int SolverIterations() const;

    /// Then tells everybody what has met.
    void Step(float pSeconds);
    /// Shows the moving bodies at a part of the way from where they were before the last step.
    void Show(float pShare);
    /// Takes over where objects have been put; every step, and the first question in a frame, does it by itself.
    void Sync();

    // Questions count layers of the colliders' objects, triggers too, and answer with the nearest first.
    std::optional<RayHit> RayCast(const Ray& pRay, float pDistance, LayerMask pLayers = {});
    /// The way of a ball; Distance is that of its centre.
    std::optional<RayHit> SphereCast(const Ray& pRay, float pRadius, float pDistance, LayerMask pLayers = {});
    std::vector<Collider*> OverlapSphere(const glm::vec3& pCenter, float pRadius, LayerMask pLayers = {});

    void Describe(Fields& pFields) override;
    void OnEnable() override;
    void OnUpdate() override;
    void OnDisable() override;

private:
    friend class Body;
    friend class Collider;
    friend struct Solid;
    struct State;
    struct Meeting;
    void SyncOnce();
    void Note(std::vector<Meeting>& pMeetings);
    static void Tell(const Meeting& pMeeting);

    std::unique_ptr<State> mState;
    int mFixedStep = 0;
};

/// Makes physics known to templates.
void RegisterPhysics();

}  // namespace Engine
