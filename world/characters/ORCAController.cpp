#include "world/characters/ORCAController.h"

#include <glm/geometric.hpp>

#include <algorithm>
#include <cmath>
#include <span>
#include <utility>

using Tolvar::Visitor::PathAgent;
using Walker = PathAgent::Walker;

namespace Tolvar {
namespace {

/// The velocities on one side of a line: the side to which Normal points.
struct HalfPlane {
    glm::vec2 Point, Normal;
    float Inside(const glm::vec2& pVelocity) const { return glm::dot(pVelocity - Point, Normal); }
};

/// The velocities with which pSelf does not bump into pOther, which is pWay away, within pHorizon seconds. Relative to
/// pOther, the velocities that do collide form a cone whose tip is cut off by a circle.
HalfPlane Allowed(const Walker& pSelf, const Walker& pOther, const glm::vec2& pWay, float pRadius, float pHorizon,
                  float pShare) {
    constexpr float TimeToPart = 0.3f;  // seconds in which two characters that overlap move apart; the least horizon
    const glm::vec2 velocity = pSelf.Velocity - pOther.Velocity;
    const float distance = glm::length(pWay);
    const float horizon = distance > pRadius ? std::max(pHorizon, TimeToPart) : TimeToPart;
    const glm::vec2 fromCircle = velocity - pWay / horizon;
    glm::vec2 normal, change;  // the smallest change of velocity that avoids the collision
    if (const float along = glm::dot(fromCircle, pWay);
        distance <= pRadius || (along < 0 && along * along > pRadius * pRadius * glm::dot(fromCircle, fromCircle))) {
        const float length = glm::length(fromCircle);
        normal = length > 1e-4f ? fromCircle / length : glm::vec2(1, 0);
        change = normal * (pRadius / horizon - length);
    } else {
        const float side = pWay.x * fromCircle.y - pWay.y * fromCircle.x > 0 ? 1.0f : -1.0f;
        const float sine = pRadius / distance, cosine = std::sqrt(1 - sine * sine);
        const glm::vec2 ahead = pWay / distance, left(-ahead.y, ahead.x);
        const glm::vec2 leg = ahead * cosine + left * (side * sine);
        normal = glm::vec2(-leg.y, leg.x) * side;
        change = leg * glm::dot(velocity, leg) - velocity;
    }
    return {pSelf.Velocity + change * pShare, normal};
}

/// The velocity nearest to pWanted that all half-planes allow: pWanted itself, the nearest point on an edge, or a point
/// where two edges meet. If they allow none, the one that breaks the limits least. It is never faster than pWanted.
glm::vec2 Nearest(const glm::vec2& pWanted, const std::vector<HalfPlane>& pAllowed) {
    constexpr float NearlyInside = -1e-3f;
    glm::vec2 best = pWanted;
    float bestInside = -1e9f, bestDistance = 0;
    const float fastest = glm::length(pWanted);
    const auto consider = [&](glm::vec2 pVelocity) {
        pVelocity *= fastest / std::max(glm::length(pVelocity), fastest);
        float inside = 0;
        for (const HalfPlane& allowed : pAllowed) {
            inside = std::min(inside, allowed.Inside(pVelocity));
        }
        inside = inside > NearlyInside ? 0 : inside;
        const float distance = glm::distance(pVelocity, pWanted);
        if (inside > bestInside || (inside == bestInside && distance < bestDistance)) {
            best = pVelocity;
            bestInside = inside;
            bestDistance = distance;
        }
    };
    consider(pWanted);
    for (size_t i = 0; i < pAllowed.size() && (bestInside < 0 || bestDistance > 0); ++i) {
        const HalfPlane& one = pAllowed[i];
        consider(pWanted - one.Normal * one.Inside(pWanted));
        for (size_t j = 0; j < i; ++j) {
            const glm::vec2 edge(-one.Normal.y, one.Normal.x);
            if (const float slope = glm::dot(edge, pAllowed[j].Normal); std::abs(slope) > 1e-3f) {
                consider(one.Point - edge * (pAllowed[j].Inside(one.Point) / slope));
            }
        }
    }
    return best;
}

}  // namespace

bool ORCAController::TryAddAvoidanceAgent(Engine::SceneObject& pCharacter, const std::string& pTemplate) const {
    auto* agent = pCharacter.Get<PathAgent>();
    const auto names = [&](const auto& pConfig) { return pConfig && std::ranges::count(pConfig->Map, pTemplate) > 0; };
    if (!agent || std::ranges::none_of(Configs, names)) {
        return false;
    }
    agent->EnableRotation = EnableRotation;
    agent->RotationSpeed = RotationSpeed;
    agent->SlowWhenNotFacingTarget = SlowWhenNotFacingTarget;
    agent->ConstrainInsideGraph = ConstrainInsideGraph;
    return agent->KeepsApart = true;
}

bool ORCAController::RemoveAvoidanceAgent(Engine::SceneObject& pCharacter) {
    auto* agent = pCharacter.Get<PathAgent>();
    return agent && std::exchange(agent->KeepsApart, false);
}

std::unordered_map<int, glm::vec2> ORCAController::SafeVelocities(const CharacterKdTree::KdTree& pPlaces,
                                                                  const Walkers& pWalkers) const {
    struct Neighbour {
        float Distance;
        glm::vec2 Way;
        const Walker* Who;
    };
    std::unordered_map<int, glm::vec2> velocities;
    std::vector<glm::vec3> near;
    std::vector<Neighbour> others;
    std::vector<HalfPlane> allowed;
    const auto stands = [](const Walker& pWho) { return pWho.Wanted == glm::vec2(0); };
    for (const auto& [number, self] : pWalkers) {
        if (Locked || stands(self)) {
            continue;
        }
        near.clear();
        others.clear();
        pPlaces.QueryNeighborList(self.Place, NeighborFieldRange, near);
        for (const glm::vec3& place : near) {
            const auto other = pWalkers.find(static_cast<int>(place.z));
            if (other != pWalkers.end() && other->first != number) {
                glm::vec2 way = other->second.Place - self.Place;
                if (way == glm::vec2(0)) {
                    way.x = number < other->first ? 0.01f : -0.01f;  // two in the same place part to opposite sides
                }
                others.push_back({glm::length(way), way, &other->second});
            }
        }
        float horizon = AgentTimeHorizon, size = 1;
        if (EnableDynamicORCAParams) {
            const float count = static_cast<float>(others.size());
            const float crowd = std::clamp((count - NeighborRange.x) / (NeighborRange.y - NeighborRange.x), 0.0f, 1.0f);
            horizon =
                std::lerp(AgentTimeHorizonRange.x, AgentTimeHorizonRange.y, AgentTimeHorizonCurve.Evaluate(crowd));
            size = std::lerp(RadiusMultiplierRange.x, RadiusMultiplierRange.y, RadiusCurve.Evaluate(crowd));
        }
        const auto nearest = others.begin() + std::min<ptrdiff_t>(std::ssize(others), std::max(MaxNeighbours, 0));
        std::ranges::partial_sort(others, nearest, {}, &Neighbour::Distance);
        allowed.clear();
        for (const auto& [distance, way, other] : std::span(others.begin(), nearest)) {
            const float share = stands(*other) ? 1 : 1 - Priority;
            allowed.push_back(Allowed(self, *other, way, (self.Radius + other->Radius) * size, horizon, share));
        }
        // Everybody keeps a little to the right: otherwise two who meet head-on would both wait.
        const glm::vec2 wanted = self.Wanted * 0.99f + glm::vec2(self.Wanted.y, -self.Wanted.x) * 0.14f;
        if (const glm::vec2 velocity = Nearest(wanted, allowed); velocity != wanted) {
            velocities[number] = velocity;
        }
    }
    return velocities;
}

}  // namespace Tolvar
