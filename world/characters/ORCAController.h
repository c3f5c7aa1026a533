#pragma once

#include "engine/core/Curve.h"
#include "engine/scene/Templates.h"
#include "world/characters/CharacterKdTree.h"

#include <string>
#include <unordered_map>

namespace Tolvar {

/// Characters that keep apart, by the names of their templates. Written where their art is made.
class ORCAConfig : public Engine::Asset {
public:
    static std::shared_ptr<ORCAConfig> Read(const std::string& pBytes, const std::string& pAddress);

    std::vector<std::string> Map;
    FIELDS(Map)
};

/// How characters keep out of each other's way. Of all velocities with which one bumps into nobody for as long as it
/// looks ahead, it takes the one nearest to that which it wants; the others do their part as well, so nobody has to
/// ask.
struct ORCAController {
    // ---- For whom one looks out

    int NeighborFieldCalculateFrameCount = 0;  ///< frames from one time to the next
    float NeighborFieldRange = 0;
    int MaxNeighbours = 4;       ///< only the nearest count
    float AgentTimeHorizon = 2;  ///< seconds to look ahead
    /// Who has many neighbours makes itself smaller and looks less far: by curves over their number, which
    /// NeighborRange maps to 0 and 1.
    bool EnableDynamicORCAParams = false;
    glm::vec2 NeighborRange = {0, 0};
    glm::vec2 RadiusMultiplierRange = {0, 0}, AgentTimeHorizonRange = {0, 0};
    Engine::Curve RadiusCurve, AgentTimeHorizonCurve;
    float Priority = 0.5f;  ///< 1 leaves it to those who walk as well, 0 does all by itself; who stands does nothing
    bool Locked = false;    ///< nobody gives way

    // ---- How those in the configs walk; see PathAgent

    bool EnableRotation = true;
    float RotationSpeed = 360;
    bool SlowWhenNotFacingTarget = true;
    bool ConstrainInsideGraph = false;
    std::vector<std::shared_ptr<ORCAConfig>> Configs;

    FIELDS(NeighborFieldCalculateFrameCount, NeighborFieldRange, MaxNeighbours, AgentTimeHorizon,
           EnableDynamicORCAParams, NeighborRange, RadiusMultiplierRange, AgentTimeHorizonRange, RadiusCurve,
           AgentTimeHorizonCurve, Priority, Locked, EnableRotation, RotationSpeed, SlowWhenNotFacingTarget,
           ConstrainInsideGraph, Configs)

    /// Has a new character keep apart, if a config names its template.
    bool TryAddAvoidanceAgent(Engine::SceneObject& pCharacter, const std::string& pTemplate) const;
    /// False when it did not keep apart.
    static bool RemoveAvoidanceAgent(Engine::SceneObject& pCharacter);

    using Walkers = std::unordered_map<int, Visitor::PathAgent::Walker>;  ///< by the numbers that the tree has for them
    /// For those who cannot have the velocity that they want.
    std::unordered_map<int, glm::vec2> SafeVelocities(const CharacterKdTree::KdTree& pPlaces,
                                                      const Walkers& pWalkers) const;
};

}  // namespace Tolvar
