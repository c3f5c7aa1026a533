#include "world/characters/CharacterController.h"

#include <algorithm>
#include <cmath>

using Tolvar::Visitor::PathAgent;

namespace Tolvar {

void CharacterController::Add(PathAgent& pAgent) {
    static int sLastId = 0;  // smaller than those of objects: they have to fit into the points
    sAgents[++sLastId] = &pAgent;
    sPlaces.Add(sLastId, pAgent);
}

void CharacterController::Remove(const PathAgent& pAgent) {
    const auto isIt = [&](const auto& pOne) { return pOne.second.Get() == &pAgent; };
    if (const auto agent = std::ranges::find_if(sAgents, isIt); agent != sAgents.end()) {
        sPlaces.Remove(agent->first);
        sAgents.erase(agent);
    }
}

void CharacterController::OnUpdate() {
    sPlaces.Update1();
    const auto tree = sPlaces.TryGetValidKdTree();
    if (++mFrames < Avoidance.NeighborFieldCalculateFrameCount || !tree) {
        return;
    }
    mFrames = 0;
    mSteps = std::make_shared<std::vector<glm::vec3>>();
    mQuery.emplace([tree, steps = mSteps, who = sPlaces.InArea(), avoidance = Avoidance] {
        *steps = avoidance.StepsAside(*tree, who);
    });
}

void CharacterController::OnLateUpdate() {
    if (mQuery) {
        std::exchange(mQuery, std::nullopt)->Complete();
        const auto tell = [](int pId, const glm::vec2& pAside) {
            if (const auto agent = sAgents.find(pId); agent != sAgents.end() && agent->second) {
                agent->second->StepAside(pAside);
            }
        };
        for (const int agent : std::exchange(mAside, {})) {
            tell(agent, {0, 0});
        }
        for (const glm::vec3& aside : *mSteps) {
            mAside.push_back(static_cast<int>(aside.z));
            tell(mAside.back(), {aside.x, aside.y});
        }
    }
    sPlaces.Update2();
}

std::vector<glm::vec3> ORCAController::StepsAside(const CharacterKdTree::KdTree& pPlaces,
                                                  const std::vector<glm::vec3>& pWho) const {
    std::vector<glm::vec3> steps, near;
    for (const glm::vec3& self : pWho) {
        near.clear();
        pPlaces.QueryNeighborList(glm::vec2(self), NeighborFieldRange, near);
        const float others = static_cast<float>(near.size()) - 1;
        const float crowd = std::clamp((others - NeighborRange.x) / (NeighborRange.y - NeighborRange.x), 0.0f, 1.0f);
        const float multiplier = std::lerp(RadiusMultiplierRange.x, RadiusMultiplierRange.y, RadiusCurve.Evaluate(crowd));
        const float radius = NeighborFieldRange * (EnableDynamicORCAParams ? multiplier : 1);
        glm::vec2 aside(0);
        for (const glm::vec3& other : near) {
            glm::vec2 way(self - other);
            if (other.z != self.z && way == glm::vec2(0)) {
                way.x = self.z < other.z ? -0.01f : 0.01f;  // in one place: to either side
            }
            if (const float distance = glm::length(way); distance > 0 && distance < radius) {
                aside += way / distance * (1 - distance / radius);
            }
        }
        if (const float length = glm::length(aside); length > 0) {
            steps.emplace_back(aside / length * MostAside * std::min(length, 1.0f), self.z);
        }
    }
    return steps;
}

}  // namespace Tolvar
