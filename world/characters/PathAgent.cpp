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
            path.size() == 1 ? path.push_back(pTarget) : void(path.back() = pTarget);
        }
    }
    pFound(path);
}

void PathAgent::OnEnable() {
    CharacterController::Add(*this);
}
void PathAgent::OnDisable() {
    CharacterController::Remove(*this);
}

void PathAgent::SetPath(Path pPath) {
    mPath = std::move(pPath);
    mNext = 0;
    mAside = glm::vec3(0);  // it begins where the agent is
}

float PathAgent::RemainingDistance() const {
    float length = 0;
    glm::vec3 from = Owner().Position();
    for (size_t i = mNext; i < mPath.size(); from = mPath[i++]) {
        length += glm::distance(from, mPath[i]);
    }
    return length;
}

void PathAgent::OnUpdate() {
    if (ReachedEnd() || !CanMove || IsStopped) {
        return;
    }
    const float seconds = Engine::Clock::DeltaTime();
    float room = MaxSpeed * seconds;
    const glm::vec3 from = OnItsWay();
    glm::vec3 position = from;
    while (!ReachedEnd()) {
        const float distance = glm::distance(position, mPath[mNext]);
        if (distance > room) {
            position += (mPath[mNext] - position) * (room / distance);
            break;
        }
        room -= distance;
        position = mPath[mNext++];
    }
    constexpr float AsideSpeed = 0.6f;
    const glm::vec3 aside = mWantedAside - mAside;
    mAside += aside * std::min(AsideSpeed * seconds / std::max(glm::length(aside), 1e-6f), 1.0f);
    Owner().SetPosition(position + mAside);
    TurnTo(position - from, seconds);
    if (ReachedEnd()) {
        ReachedTarget();
    }
}

void PathAgent::TurnTo(const glm::vec3& pWay, float pSeconds) {
    constexpr float DegreesPerSecond = 540;
    if (pWay.x * pWay.x + pWay.z * pWay.z < 1e-10f) {
        return;
    }
    const float now = Owner().LocalAngles().y;
    const float wanted = glm::degrees(std::atan2(pWay.x, pWay.z));
    const float turn = std::remainder(wanted - now, 360.0f);
    const float most = DegreesPerSecond * pSeconds;
    if (turn != 0) {
        Owner().SetLocalAngles({0, now + std::clamp(turn, -most, most), 0});
    }
}

}  // namespace Tolvar::Visitor
