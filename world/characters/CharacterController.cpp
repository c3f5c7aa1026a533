/*
 * Numbers the agents, keeps their places in the shared tree and steers those in sight apart.
 * OnUpdate() gathers the walkers and starts a worker; OnLateUpdate() waits for it in the same
 * frame, tells the agents and lets the tree go on collecting.
 */
#include "world/characters/CharacterController.h"

#include <utility>

using Tolvar::Visitor::PathAgent;

namespace Tolvar {

int CharacterController::Add(PathAgent& pAgent) {
    static int sLastNumber = 0;  // object ids are too large for the tree, which keeps them as floats
    // Counting starts at 1, and a number is not given out again.
    sAgents[++sLastNumber] = &pAgent;
    sPlaces.Add(sLastNumber, pAgent);
    return sLastNumber;
}

void CharacterController::Remove(int pNumber) {
    sPlaces.Remove(pNumber);
    sAgents.erase(pNumber);
}

void CharacterController::OnWake() {
    SetInstance(*this);
    Owner().KeepAcrossScenes();
}

void CharacterController::OnUpdate() {
    sPlaces.Update1();
    const auto tree = sPlaces.TryGetValidKdTree();
    // Frames are counted even while the tree is being sorted, so an overdue calculation starts as
    // soon as it is ready.
    if (++mFrames < Avoidance.NeighborFieldCalculateFrameCount || !tree) {
        return;
    }
    mFrames = 0;
    ORCAController::Walkers walkers;
    for (const glm::vec3& seen : sPlaces.InArea()) {
        const auto agent = sAgents.find(static_cast<int>(seen.z));
        if (agent != sAgents.end() && agent->second && agent->second->KeepsApart) {
            walkers[agent->first] = agent->second->AsWalker();
        }
    }
    mVelocities = std::make_shared<Velocities>();
    // The worker gets copies and shared pointers only, so it touches no members.
    mQuery.emplace([tree, velocities = mVelocities, walkers = std::move(walkers), avoidance = Avoidance] {
        *velocities = avoidance.SafeVelocities(*tree, walkers);
    });
}

void CharacterController::OnLateUpdate() {
    if (mQuery) {
        std::exchange(mQuery, std::nullopt)->Complete();
        const auto tell = [](int pNumber, std::optional<glm::vec2> pVelocity) {
            if (const auto agent = sAgents.find(pNumber); agent != sAgents.end() && agent->second) {
                agent->second->Avoid(pVelocity);
            }
        };
        // Former evaders are released first; whoever is in both lists ends up with the new
        // velocity.
        for (const auto& [agent, velocity] : std::exchange(mAvoiding, std::move(*mVelocities))) {
            tell(agent, std::nullopt);
        }
        for (const auto& [agent, velocity] : mAvoiding) {
            tell(agent, velocity);
        }
    }
    sPlaces.Update2();
}

}  // namespace Tolvar
