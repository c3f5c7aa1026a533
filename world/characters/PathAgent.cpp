/*
 * Searches a way on a worker and moves the object along it frame by frame. The object stands at a
 * point on the way plus an offset; each update advances the point, changes the offset and derives
 * the real velocity from both. AsWalker reports that velocity and the wanted one, and a velocity
 * set through Avoid is split into a pace along the way and a step aside. A search only reports its
 * result; the agent walks once SetPath is called.
 */
#include "world/characters/PathAgent.h"

#include "engine/async/Jobs.h"
#include "engine/core/Clock.h"
#include "world/characters/CharacterController.h"
#include "world/map/BuildMapMgr.h"

#include <glm/geometric.hpp>

#include <algorithm>
#include <cmath>

using Tolvar::Build::BuildMapMgr;
using Tolvar::Build::CellPoint;
using Tolvar::Build::PathGrid;

namespace Tolvar::Visitor {

void PathAgent::Seek(const glm::vec3& pTarget, PathFound pFound) {
    CancelSeek();
    // Each search has its own flag, so raising the old one cannot stop the new search.
    mCancelled = std::make_shared<std::atomic<bool>>(false);
    mSearch.Start(Search(pTarget, std::move(pFound), mCancelled));
}

void PathAgent::CancelSeek() {
    if (mCancelled) {
        *mCancelled = true;  // it need not begin any more
    }
    mSearch.StopAll();
}

Engine::Task<> PathAgent::Search(glm::vec3 pTarget, PathFound pFound, std::shared_ptr<std::atomic<bool>> pCancelled) {
    const BuildMapMgr& map = BuildMapMgr::Instance();
    const glm::vec3 from = Owner().Position();
    // The worker gets copies and a shared flag, so it reads nothing of this component, which may
    // be gone before it ends.
    const auto find = [paths = map.Paths(), start = map.On3DToCellPoint(from), end = map.On3DToCellPoint(pTarget),
                       walker = IsSpecial ? PathGrid::SpecialVisitor : PathGrid::Visitor, pCancelled] {
        return paths ? paths->Find(start, end, walker, pCancelled.get()) : std::vector<CellPoint>();
    };
    const std::vector<CellPoint> cells = co_await Engine::OnWorker(find);
    Path path;
    for (const CellPoint& cell : cells) {
        path.push_back(map.OnCellePointTo3D(cell));
    }
    if (!path.empty()) {  // from and to the very points, not the centres of their cells
        path.front() = from;
        if (cells.back() == map.On3DToCellPoint(pTarget)) {
            // Start and target in one cell give a single point, but the way needs both ends.
            path.resize(std::max(path.size(), size_t{2}));
            path.back() = pTarget;
        }
    }
    pFound(path);
}

void PathAgent::OnEnable() {
    mNumber = CharacterController::Add(*this);
}
void PathAgent::OnDisable() {
    CharacterController::Remove(mNumber);
    // Otherwise the last velocity would still steer the agent when it is enabled again.
    mAvoiding.reset();
}

void PathAgent::SetPath(Path pPath) {
    mPath = std::move(pPath);
    mNext = 0;
    mAside = glm::vec3(0);
    if (!mPath.empty()) {
        mPath.front() = Owner().Position();  // the agent has walked on during the search
    }
}

float PathAgent::RemainingDistance() const {
    float length = 0;
    glm::vec3 from = Owner().Position();
    // Measured from the object itself, offset included: at 0, with points at 1 and 3 left, it is 1
    // + 2 = 3.
    for (size_t i = mNext; i < mPath.size(); from = mPath[i++]) {
        length += glm::distance(from, mPath[i]);
    }
    return length;
}

// ---- Walking

/// Two velocities: along the way, as if the agent were alone, and back to the way after stepping aside.
std::pair<glm::vec2, glm::vec2> PathAgent::WantedVelocity() const {
    constexpr float BackSpeed = 2;  // times the distance to the way, per second
    const glm::vec3 way = mPath[mNext] - (Owner().Position() - mAside);
    const glm::vec2 flat(way.x, way.z), aside(mAside.x, mAside.z);
    const float length = glm::length(flat);
    return {length > 1e-5f ? flat * (MaxSpeed / length) : glm::vec2(0), aside * -BackSpeed};
}

PathAgent::Walker PathAgent::AsWalker() const {
    const glm::vec3 place = Owner().Position();
    const auto [way, back] = Walks() ? WantedVelocity() : std::pair(glm::vec2(0), glm::vec2(0));
    return {{place.x, place.z}, mVelocity, way + back, Radius};
}

void PathAgent::OnUpdate() {
    const float seconds = Engine::Clock::DeltaTime();
    if (!Walks() || seconds <= 0) {
        mVelocity = glm::vec2(0);
        return;
    }
    // The part of the velocity along the way only sets the pace; the rest moves the agent aside.
    const auto [way, back] = WantedVelocity();
    // The avoiding velocity stands in for way + back, as AsWalker reports them, so back is taken
    // out here and added again for StepAside.
    const glm::vec2 velocity = mAvoiding ? *mAvoiding - back : way;
    // With way (2, 0), MaxSpeed 2 and velocity (1, 0.5), the pace is 2 / 4 = 0.5, and (0, 0.5)
    // remains for the step aside.
    const float pace = way == glm::vec2(0) ? 1 : glm::dot(velocity, way) / (MaxSpeed * MaxSpeed);
    // Up to 60 degrees off nothing is slowed; at 90 the pace is at most 0.5.
    const float facing = SlowWhenNotFacingTarget ? mFacing + 0.5f : 1;
    constexpr float LeastPace = 0.25f;  // nobody is stuck in a crowd for good
    float room = MaxSpeed * seconds * std::clamp(std::min(pace, facing), LeastPace, 1.0f);

    const glm::vec3 before = Owner().Position();
    glm::vec3 position = before - mAside;
    // One frame can pass several points: with room for 1 and the next point 0.4 away, 0.6 is left
    // for what follows. A point at distance 0 is passed before the division.
    while (!ReachedEnd()) {
        const float distance = glm::distance(position, mPath[mNext]);
        if (distance > room) {
            position += (mPath[mNext] - position) * (room / distance);
            break;
        }
        room -= distance;
        position = mPath[mNext++];
    }
    StepAside((velocity - way * pace + back) * seconds, position);
    Owner().SetPosition(position + mAside);
    const glm::vec3 moved = position + mAside - before;
    mVelocity = glm::vec2(moved.x, moved.z) / seconds;
    TurnTo(mVelocity, seconds);
    // Comes last, so that a listener can set the next way without this step overwriting it.
    if (ReachedEnd()) {
        ReachedTarget();
    }
}

void PathAgent::StepAside(const glm::vec2& pStep, const glm::vec3& pOnWay) {
    constexpr float Most = 0.45f, HardlyAny = 1e-3f;
    glm::vec3 aside = mAside + glm::vec3(pStep.x, 0, pStep.y);
    const float length = glm::length(aside);
    // The pull back shrinks with the offset and would never quite end, so a tiny rest is dropped.
    if (length < HardlyAny) {
        mAside = glm::vec3(0);
        return;
    }
    aside *= std::min(Most / length, 1.0f);
    if (const auto paths = ConstrainInsideGraph ? BuildMapMgr::Instance().Paths() : nullptr) {
        const auto walker = IsSpecial ? PathGrid::SpecialVisitor : PathGrid::Visitor;
        if (!paths->CanWalk(BuildMapMgr::Instance().On3DToCellPoint(pOnWay + aside), walker)) {
            aside = mAside * 0.9f;  // where the way turns, the old distance may be too much, too
        }
    }
    mAside = aside;
}

void PathAgent::TurnTo(const glm::vec2& pVelocity, float pSeconds) {
    if (!EnableRotation || glm::dot(pVelocity, pVelocity) < 1e-4f) {
        return;
    }
    const float now = Owner().LocalAngles().y;
    // The remainder gives the shorter turn: from 350 to 10 degrees it is 20, not -340.
    const float turn = std::remainder(glm::degrees(std::atan2(pVelocity.x, pVelocity.y)) - now, 360.0f);
    const float most = RotationSpeed * pSeconds;
    mFacing = std::cos(glm::radians(turn));
    if (turn != 0) {
        Owner().SetLocalAngles({0, now + std::clamp(turn, -most, most), 0});
    }
}

}  // namespace Tolvar::Visitor
