#pragma once

#include "engine/core/Curve.h"
#include "framework/scene/ComponentSingleton.h"
#include "world/characters/CharacterKdTree.h"

namespace Tolvar {

/// How those who walk in the home world keep out of each other's way: every few frames a worker finds out who is too near
/// to whom, and until the next time they step aside by that. Who cannot be seen walks straight.
struct ORCAController {
    int NeighborFieldCalculateFrameCount = 10;  ///< from one time to the next
    float NeighborFieldRange = 0.55f;           ///< nearer ones are in the way
    float MostAside = 0.3f;
    /// People in a crowd come nearer to each other: from so many neighbours on, and fully from so many.
    bool EnableDynamicORCAParams = true;
    glm::vec2 NeighborRange = {1, 7};
    glm::vec2 RadiusMultiplierRange = {1, 0.6f};
    Engine::Curve RadiusCurve = Engine::Curve::Linear(0, 0, 1, 1);
    FIELDS(NeighborFieldCalculateFrameCount, NeighborFieldRange, MostAside, EnableDynamicORCAParams, NeighborRange,
           RadiusMultiplierRange, RadiusCurve)

    /// How far each of them has to step aside: x, z and the number that came with the point.
    std::vector<glm::vec3> StepsAside(const CharacterKdTree::KdTree& pPlaces, const std::vector<glm::vec3>& pWho) const;
};

/// Keeps those who walk in the home world apart. It rests while a level is played.
class CharacterController : public ZelFramework::Utility::ComponentSingleton<CharacterController> {
public:
    /// Agents come and go by themselves.
    static void Add(Visitor::PathAgent& pAgent);
    static void Remove(const Visitor::PathAgent& pAgent);
    static CharacterKdTree& Places() { return sPlaces; }

    void OnEnterLevelFromHall() { SetEnabled(false); }
    void OnEnterHallFromLevel() { SetEnabled(true); }

    ORCAController Avoidance;
    FIELDS(Avoidance)

    void OnWake() override { SetInstance(*this); }
    void OnUpdate() override;
    void OnLateUpdate() override;

private:
    static inline CharacterKdTree sPlaces;
    static inline std::unordered_map<int, Engine::Handle<Visitor::PathAgent>> sAgents;

    int mFrames = 0;  // since they were told
    std::shared_ptr<std::vector<glm::vec3>> mSteps;
    std::optional<Engine::Job> mQuery;
    std::vector<int> mAside;  // who steps aside now
};

}  // namespace Tolvar
