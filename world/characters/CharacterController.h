#pragma once

#include "framework/scene/ComponentSingleton.h"
#include "world/characters/ORCAController.h"

namespace Tolvar {

/// Knows where the characters of the home world are, and keeps them apart. It rests while a level is played.
class CharacterController : public ZelFramework::Utility::ComponentSingleton<CharacterController> {
public:
    /// Agents add and remove themselves. Returns the agent's number, for Remove().
    static int Add(Visitor::PathAgent& pAgent);
    static void Remove(int pNumber);
    static CharacterKdTree& Places() { return sPlaces; }
    /// Whose number this is in there; empty when it has gone.
    static Engine::Handle<Visitor::PathAgent> AgentOf(int pNumber) {
        const auto agent = sAgents.find(pNumber);
        return agent == sAgents.end() ? nullptr : agent->second;
    }

    void OnEnterLevelFromHall() { SetEnabled(false); }
    void OnEnterHallFromLevel() { SetEnabled(true); }

    ORCAController Avoidance;
    OVERRIDE_FIELDS(Avoidance)

    void OnWake() override;
    void OnUpdate() override;
    void OnLateUpdate() override;

private:
    static inline CharacterKdTree sPlaces;
    static inline std::unordered_map<int, Engine::Handle<Visitor::PathAgent>> sAgents;

    using Velocities = std::unordered_map<int, glm::vec2>;
    int mFrames = 0;  // since they were told
    std::shared_ptr<Velocities> mVelocities;
    std::optional<Engine::Job> mQuery;
    Velocities mAvoiding;  // agents that have to evade others now
};

}  // namespace Tolvar
