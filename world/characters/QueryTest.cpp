/*
 * Looks up the agents around its object in the tree of places, shrinks those it finds and lets a
 * delayed call set each one's scale to 1. The developer command can set the range, runs the test
 * and logs how many were found.
 */
#include "world/characters/QueryTest.h"

#include "engine/animation/Tween.h"
#include "engine/core/ReadNumber.h"
#include "framework/logging/HLog.h"
#include "world/characters/CharacterController.h"

namespace Tolvar {

void QueryTest::Test() {
    constexpr float Small = 0.5f, Seconds = 2;
    Neighbors.clear();
    const auto places = CharacterController::Places().TryGetValidKdTree();
    std::vector<glm::vec3> found;
    if (places) {
        places->QueryNeighborList({Owner().Position().x, Owner().Position().z}, QueryRange, found);
    }
    for (const glm::vec3& place : found) {
        // The third coordinate of a found place carries the agent's number.
        if (const auto agent = CharacterController::AgentOf(static_cast<int>(place.z))) {
            Neighbors.push_back(agent);
            agent->Owner().SetLocalScale(Small);
            Engine::Tweens::DelayedCall(Seconds, [agent] {
                // The agent may be gone after the delay.
                if (agent) {
                    agent->Owner().SetLocalScale(1);
                }
            });
        }
    }
}

std::vector<ZelFramework::DeveloperTool::Operation> QueryTest::Operations() {
    return {{"Test", [this](const std::string& pRange) {
                 // Without a number the last range stays.
                 QueryRange = pRange.empty() ? QueryRange : Engine::RequireNumber<float>(pRange);
                 Test();
                 ZelFramework::HLog::Info("{0} characters are near", Neighbors.size());
             }}};
}

}  // namespace Tolvar
