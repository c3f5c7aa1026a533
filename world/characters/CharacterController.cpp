#include "world/characters/CharacterController.h"

#include "engine/async/Jobs.h"
#include "engine/core/Device.h"
#include "world/map/BuildMapMgr.h"

#include <algorithm>
#include <cmath>

using Tolvar::Visitor::PathAgent;

namespace Tolvar {

void CharacterController::Remove(const PathAgent& pAgent) {
    std::erase_if(sAgents, [&](const auto& pOther) { return pOther.Get() == &pAgent; });
}

std::optional<glm::vec4> CharacterController::CalculateArea() {
    constexpr float Tolerance = 1;
    const Engine::Camera* camera = Build::BuildMapMgr::Instance().Camera();
    if (!camera) {
        return std::nullopt;
    }
    const glm::vec3 low = camera->ScreenToWorld(glm::vec3(0)), high = camera->ScreenToWorld({camera->PixelSize(), 0});
    const float near = low.z + low.y;  // the ground below the screen's lower edge, seen at 45 degrees
    return glm::vec4(low.x - Tolerance, near - Tolerance, high.x + Tolerance, near + 2 * (high.y - low.y) + Tolerance);
}

Engine::Task<> CharacterController::Run() {
    for (;;) {
        co_await Engine::NextFrame();
        std::vector<Engine::Handle<PathAgent>> agents = sAgents;  // they may change while this goes on
        const auto frames = static_cast<size_t>(std::max(UpdateFrameCount, 1));
        const size_t perFrame = (agents.size() + frames - 1) / frames;
        std::vector<glm::vec3> places;
        for (size_t i = 0; i < agents.size(); ++i) {
            if (i > 0 && i % perFrame == 0) {
                co_await Engine::NextFrame();
            }
            if (agents[i]) {
                const glm::vec3 place = agents[i]->OnItsWay();
                places.emplace_back(place.x, place.z, static_cast<float>(i));
            }
        }
        const std::optional<glm::vec4> area = CalculateArea();
        if (!area || places.empty()) {
            continue;
        }
        const auto tree = std::make_shared<KdTree>();
        const auto sort = [tree, places = std::move(places), area = *area, avoidance = Avoidance]() mutable {
            tree->Build(std::move(places));
            return avoidance.StepsAside(*tree, area);
        };
        const std::vector<glm::vec3> steps = co_await Engine::OnWorker(sort);
        mTree = tree;
        for (const auto& agent : agents) {
            if (agent) {
                agent->StepAside({0, 0});
            }
        }
        for (const glm::vec3& aside : steps) {
            if (const auto& agent = agents[static_cast<size_t>(aside.z)]) {
                agent->StepAside({aside.x, aside.y});
            }
        }
    }
}

std::vector<glm::vec3> ORCAController::StepsAside(const KdTree& pPlaces, const glm::vec4& pArea) const {
    std::vector<glm::vec3> steps, seen, near;
    pPlaces.QueryNeighborList(pArea, seen);
    for (const glm::vec3& self : seen) {
        near.clear();
        pPlaces.QueryNeighborList(glm::vec2(self), NeighborFieldRange, near);
        const float others = static_cast<float>(near.size()) - 1;
        const float crowd = std::clamp((others - NeighborRange.x) / (NeighborRange.y - NeighborRange.x), 0.0f, 1.0f);
        const float radius = NeighborFieldRange *
                             std::lerp(RadiusMultiplierRange.x, RadiusMultiplierRange.y, RadiusCurve.Evaluate(crowd));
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
