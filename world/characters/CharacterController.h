#pragma once

#include "engine/core/Curve.h"
#include "engine/scene/Vectors.h"
#include "framework/collections/KdTree2D.h"
#include "framework/scene/ComponentSingleton.h"
#include "world/characters/PathAgent.h"

#include <glm/vec4.hpp>

#include <memory>
#include <optional>
#include <vector>

namespace Tolvar {

/// How those who walk in the home world keep out of each other's way.
struct ORCAController {
    using KdTree = ZelCollections::Custom::KdTree2D;

    float NeighborFieldRange = 0.55f;  ///< nearer ones are in the way
    float MostAside = 0.3f;
    // People in a crowd come nearer to each other: from so many neighbours on, and fully from so many.
    glm::vec2 NeighborRange = {1, 7};
    glm::vec2 RadiusMultiplierRange = {1, 0.6f};
    Engine::Curve RadiusCurve = Engine::Curve::Linear(0, 0, 1, 1);
    FIELDS(NeighborFieldRange, MostAside, NeighborRange, RadiusMultiplierRange, RadiusCurve)

    /// How far each point within an area has to step aside: x, z and the number that came with the point.
    std::vector<glm::vec3> StepsAside(const KdTree& pPlaces, const glm::vec4& pArea) const;
};

/// Keeps those who walk in the home world apart: every few frames a worker sorts them by where they are and finds out
/// who is too near to whom, and until the next time they step aside by that. Who cannot be seen walks straight. It
/// rests while a level is played.
class CharacterController : public ZelFramework::Utility::ComponentSingleton<CharacterController> {
public:
    using KdTree = ORCAController::KdTree;

    /// Agents come and go by themselves.
    static void Add(Visitor::PathAgent& pAgent) { sAgents.emplace_back(&pAgent); }
    static void Remove(const Visitor::PathAgent& pAgent);

    /// Who was where the last time, by x and z. Null before the first one.
    std::shared_ptr<const KdTree> TryGetValidKdTree() const { return mTree; }
    /// What the camera sees of the ground, and a little more: least x and z, greatest x and z.
    static std::optional<glm::vec4> CalculateArea();

    void OnEnterLevelFromHall() { SetEnabled(false); }
    void OnEnterHallFromLevel() { SetEnabled(true); }

    int UpdateFrameCount = 10;  ///< over which the places are collected
    ORCAController Avoidance;
    FIELDS(UpdateFrameCount, Avoidance)

    void OnWake() override { SetInstance(*this); }
    void OnEnable() override { StartRoutine(Run()); }
    void OnDisable() override { StopRoutines(); }

private:
    Engine::Task<> Run();

    static inline std::vector<Engine::Handle<Visitor::PathAgent>> sAgents;
    std::shared_ptr<const KdTree> mTree;
};

}  // namespace Tolvar
