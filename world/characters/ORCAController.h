#pragma once

#include "engine/core/Curve.h"
#include "engine/scene/Templates.h"
#include "ui/ConfigAsset.h"
#include "world/characters/CharacterKdTree.h"

#include <string>
#include <unordered_map>

namespace Tolvar {

/// A list of templates whose characters keep apart from each other.
struct ORCAConfig : ConfigAsset<ORCAConfig> {
    std::vector<std::string> Map;
    FIELDS(Map)
};

/// Keeps characters out of each other's way. Each one takes, of all velocities with which it bumps into nobody within
/// its time horizon, the one nearest to the velocity that it wants. All of them follow this rule, so each does only a
/// share of the evading.
struct ORCAController {
    // ---- Whom a character evades

    int NeighborFieldCalculateFrameCount = 0;  ///< frames between two calculations
    float NeighborFieldRange = 0;
    int MaxNeighbours = 4;       ///< a character evades only so many, the nearest
    float AgentTimeHorizon = 2;  ///< seconds that a character looks ahead
    /// Makes radius and time horizon depend on the crowd: by curves over the number of neighbours, which NeighborRange
    /// maps to 0 and 1.
    bool EnableDynamicORCAParams = false;
    glm::vec2 NeighborRange = {0, 0};
    glm::vec2 RadiusMultiplierRange = {0, 0}, AgentTimeHorizonRange = {0, 0};
    Engine::Curve RadiusCurve, AgentTimeHorizonCurve;
    float Priority = 0.5f;  ///< share of the evading that is left to a walking neighbour
    bool Locked = false;    ///< no character evades another

    // ---- Settings for the PathAgents of all templates in Configs

    bool EnableRotation = true;
    float RotationSpeed = 360;
    bool SlowWhenNotFacingTarget = true;
    bool ConstrainInsideGraph = false;
    std::vector<std::shared_ptr<ORCAConfig>> Configs;

    FIELDS(NeighborFieldCalculateFrameCount, NeighborFieldRange, MaxNeighbours, AgentTimeHorizon,
           EnableDynamicORCAParams, NeighborRange, RadiusMultiplierRange, AgentTimeHorizonRange, RadiusCurve,
           AgentTimeHorizonCurve, Priority, Locked, EnableRotation, RotationSpeed, SlowWhenNotFacingTarget,
           ConstrainInsideGraph, Configs)

    /// Makes a new character keep apart from others if one of Configs names its template; false if none does.
    bool TryAddAvoidanceAgent(Engine::SceneObject& pCharacter, const std::string& pTemplate) const;
    /// False for a character that did not keep apart from others.
    static bool RemoveAvoidanceAgent(Engine::SceneObject& pCharacter);

    using Walkers = std::unordered_map<int, Visitor::PathAgent::Walker>;  ///< by their numbers in the tree
    /// New velocities for the walkers that have to evade others; the rest are left out.
    std::unordered_map<int, glm::vec2> SafeVelocities(const CharacterKdTree::KdTree& pPlaces,
                                                      const Walkers& pWalkers) const;
};

}  // namespace Tolvar
