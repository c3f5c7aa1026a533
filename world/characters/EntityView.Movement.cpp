/*
 * Sends a visitor to a target and reports two things: whether a path was found, and the arrival.
 * Pathfinding() resets the state and schedules SendPathRequest() after a short random delay; the
 * answer goes to HandlePath(), while a timer leads to RetryPathfinding(). mIsWaitingForPath tells
 * whether an answer is still due, and mIsPathfinding whether a path is being walked, which
 * Arrive() needs to report the end. BoatsMove() is independent of all this and moves the object
 * along a curve by a tween.
 */
#include "world/characters/EntityView.h"
#include "engine/core/Call.h"
#include "engine/core/Clock.h"
#include "engine/core/Random.h"
#include "world/map/BuildMapMgr.h"

#include <glm/geometric.hpp>

#include <cmath>

using Engine::Clock;
using Engine::Tweens;
using Tolvar::Build::BuildMapMgr;

namespace Tolvar::Visitor {
namespace {

// Seconds. Searches of many visitors do not all begin in one frame.
constexpr float LongestRequestDelay = 0.03f, PathTimeout = 0.15f;
// Counted from zero, this allows 50 repeats after the first search before failure is reported.
constexpr int PathWaitCountMax = 50;
constexpr float NearEnough = 1;

/// A copy, since it may send the visitor somewhere else.
void Tell(std::function<void(bool)> pWhom, bool pWhat) {
    Engine::Call(pWhom, pWhat);
}

}  // namespace

void EntityView::OnPathfinding(const glm::vec3& pTarget, Told pPathCompleteCallBack, Told pMoveEndCallBack) {
    mPathCompleteCallBack = std::move(pPathCompleteCallBack);
    mPathMoveCallBack = std::move(pMoveEndCallBack);
    Pathfinding(pTarget);
}

void EntityView::Pathfinding(const glm::vec3& pTarget) {
    StopTurning();
    if (!mAgent) {
        return;
    }
    mTarget = pTarget;
    mIsPathfinding = false;  // the end of the old way does not count as arrival
    mPathState = PathState::Start;
    mAgent->CanMove = true;
    mAgent->IsStopped = false;
    // Until a positive speed has been set, the agent keeps its own.
    if (mSpeed > 0) {
        mAgent->MaxSpeed = mSpeed;
    }
    // The old search and both timers have to go first, or a late timeout of the old request would
    // restart the new one.
    mAgent->CancelSeek();
    mPathTimeOutDelayedCall.Kill();
    mPathDelayedCall.Kill();
    mIsWaitingForPath = true;
    mPathDelayedCall =
        Tweens::DelayedCall(Engine::Random::Range(0.0f, LongestRequestDelay), [this] { SendPathRequest(); })
            .SetUnscaled()
            .SetTarget(&Owner());
}

void EntityView::SendPathRequest() {
    if (!Owner().Active()) {
        return;
    }
    mPathState = PathState::Pathfinding;
    mAgent->Seek(mTarget, [this](const PathAgent::Path& pPath) { HandlePath(pPath); });
    mPathTimeOutDelayedCall = Tweens::DelayedCall(PathTimeout * Clock::TimeScale(),
                                                  [this] {
                                                      // Taking the flag here makes the timer do nothing
                                                      // once HandlePath() has run, even if Seek() answers
                                                      // before the timer exists.
                                                      if (Owner().Active() && std::exchange(mIsWaitingForPath, false)) {
                                                          RetryPathfinding();
                                                      }
                                                  })
                                  .SetUnscaled()
                                  .SetTarget(&Owner());
}

void EntityView::HandlePath(const PathAgent::Path& pPath) {
    if (!Owner().Active()) {
        return;
    }
    mIsWaitingForPath = false;
    mPathTimeOutDelayedCall.Kill();
    mPathState = PathState::PathComplete;
    // A path of more than two points counts as found wherever it ends. A shorter one must end near
    // the target: 0.8 away is found, 1.5 is not.
    const bool isFound = !pPath.empty() && (pPath.size() > 2 || glm::distance(pPath.back(), mTarget) <= NearEnough);
    const glm::vec3 target = mTarget;
    Tell(mPathCompleteCallBack, isFound);
    // The callback may have started another search. Pathfinding() sets the state to Start, so this
    // is noticed even if the target is the same; the old path must then not be set.
    if (!isFound || target != mTarget || mPathState != PathState::PathComplete) {
        return;
    }
    // Start and end coincide, so there is nothing to walk. Arrival is told here, and
    // mIsPathfinding stays false so that Arrive() does not tell it again.
    if (pPath.size() <= 2 && glm::distance(pPath.front(), pPath.back()) < 1e-4f) {
        mAgent->Clear();
        Tell(mPathMoveCallBack, true);
        return;
    }
    mAgent->SetPath(pPath);
    mIsPathfinding = true;
}

void EntityView::RetryPathfinding() {
    mPathState = PathState::PathTimeout;
    if (mPathWaitCount < PathWaitCountMax) {
        ++mPathWaitCount;
        Pathfinding(mTarget);
        return;
    }
    mPathWaitCount = 0;
    Tell(mPathCompleteCallBack, false);
}

void EntityView::Arrive() {
    // The flag is cleared only at the end of the path and before the callback runs, so arrival is
    // told once and the callback may start a new search. Needs an agent.
    if (mAgent->ReachedEnd() && std::exchange(mIsPathfinding, false)) {
        Tell(mPathMoveCallBack, true);
    }
}

void EntityView::OnCanMove(bool pCanMove) {
    if (mAgent && mAgent->CanMove != pCanMove) {
        mAgent->CanMove = pCanMove;
        // Only a change from standing to moving refreshes the path; repeating the present value
        // does nothing.
        if (pCanMove) {
            OnRefreshPathfinding();
        }
    }
}

void EntityView::OnSpeed(float pSpeed) {
    // Zero is ignored, not taken as a stop; use OnCanMove() or OnSetStopPathfinding() for that.
    if (pSpeed != 0) {
        mSpeed = pSpeed;
        if (mAgent) {
            mAgent->MaxSpeed = pSpeed;
        }
    }
}

void EntityView::OnSetStopPathfinding(bool pStop) {
    if (mAgent) {
        mAgent->IsStopped = pStop;
    }
}

void EntityView::OnCancelPathfinding() {
    // The callbacks are dropped without being told, so whoever cancels must not wait for them.
    mPathCompleteCallBack = mPathMoveCallBack = nullptr;
    mIsPathfinding = mIsWaitingForPath = false;
    if (mAgent) {
        mAgent->CanMove = false;
    }
    StopTurning();
    mPathWaitCount = 0;
    mPathTimeOutDelayedCall.Kill();
    mPathDelayedCall.Kill();
}

void EntityView::CancelCurrentPathRequest() {
    if (mAgent) {
        mAgent->IsStopped = true;
        mAgent->CancelSeek();
    }
}

void EntityView::OnRefreshCurrentPos() {
    if (mAgent) {
        mAgent->Clear();
    }
}

void EntityView::OnSetPos(const glm::vec3& pPosition, bool pRefreshStartPos) {
    Owner().SetPosition(pPosition);
    if (pRefreshStartPos) {
        OnRefreshCurrentPos();
    }
}

Build::CellPoint EntityView::OnGetRealCell() const {
    return BuildMapMgr::Instance().On3DToCellPoint(Owner().Position());
}

float EntityView::OnGetDistance(const glm::vec3& pTarget) const {
    return glm::distance(Owner().Position(), pTarget);
}

bool EntityView::OnCheckReachTarget() const {
    return OnGetDistance(mTarget) < NearEnough;
}

float EntityView::OnGetTargetDistance() const {
    // With no path being walked, a target at the origin counts as none.
    if (!mIsPathfinding && mTarget == glm::vec3(0)) {
        return 0;
    }
    const float rest = mIsPathfinding ? mAgent->RemainingDistance() : 0;
    const float distance = OnGetDistance(mTarget);
    // While walking, this is the agent's remaining distance. A rest of 0 is believed only near the
    // target. Otherwise the result is the square of the straight distance, so 3 away gives 9.
    return mIsPathfinding && (rest != 0 || distance <= NearEnough) ? rest : distance * distance;
}

void EntityView::BoatsMove(const std::vector<glm::vec3>& pPoints, bool pIsBoatsRoute, float pDuration, bool pLookAt,
                           Engine::Curve pCurve, CallBack pCallBack) {
    // With several points, being within 1 of the last one counts as having arrived. A single point
    // is not tested this way.
    if (pPoints.empty() || (pPoints.size() > 1 && OnGetDistance(pPoints.back()) <= NearEnough)) {
        Engine::Call(pCallBack);
        return;
    }
    Tweens::Kill(Owner());
    Owner().SetRotation(glm::quat(1, 0, 0, 0));
    Owner().SetPosition(pPoints.front());
    const auto sail = [this, pLookAt, path = BuildMapMgr::OnGetMovePath(pPoints, pIsBoatsRoute)](float pShare) {
        const glm::vec3 place = path.At(pShare), way = place - Owner().Position();
        // The direction comes from the step just made; steps shorter than 0.0001 are skipped
        // because they give no usable direction. A step along x gives a yaw of 90, and a climb
        // gives a negative pitch.
        if (pLookAt && glm::dot(way, way) > 1e-8f) {
            Owner().SetAngles({glm::degrees(-std::atan2(way.y, std::hypot(way.x, way.z))),
                               glm::degrees(std::atan2(way.x, way.z)), 0});
        }
        Owner().SetPosition(place);
    };
    Tweens::Run(pDuration, sail)
        .SetEase(Engine::Ease::Linear)
        .SetEase(std::move(pCurve))
        .SetTarget(&Owner())
        .OnComplete(std::move(pCallBack));
}

}  // namespace Tolvar::Visitor
