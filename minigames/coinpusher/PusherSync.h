#pragma once

#include "engine/core/Curve.h"
#include "engine/physics/Body.h"
#include "minigames/Common.h"

#include <deque>

namespace Tolvar::CoinPusher {

/// One way of the pusher, there and back. The curve leads from the phase to the part of the way.
struct PusherMotionCurve {
    glm::vec3 StartPos = glm::vec3(0), EndPos = glm::vec3(0);
    Engine::Curve SpeedCurve = Engine::Curve::Linear(0, 0, 1, 1);
    float Duration = 1;
    void Describe(Engine::Fields& pFields);
};

/// Moves the pusher, a step after each of the physics. The first move goes on and on; others are done once when the
/// running one has come back, and then mean something to the game.
class PusherSync : public Engine::Component {
public:
    /// The moves after which there are compensation coins, or a new mountain.
    static constexpr int PushMove = 1, ClearMove = 2;

    std::vector<PusherMotionCurve> MovePosList;
    Engine::Handle<Engine::SceneObject> followVisual;  ///< tells how high it is
    Engine::Handle<Engine::SceneObject> PusherExtendEffect;
    int StartIndex = 0;  ///< the move that it begins with; none below 0
    bool pause = false;

    void SyncPusher(float pSeconds);
    /// Throws std::out_of_range when there is no such move.
    void AddMoveIndexToQueue(int pIndex);
    /// The move follows the running one, before those that wait; -1 for none.
    void PlayMoveWithExitTime(int pIndex);
    int GetCurrentMoveIndex() const { return mMove; }
    bool HasMoveIndexInQueue(int pIndex) const { return std::ranges::count(mQueue, pIndex) > 0; }
    void ClearQueue() { mQueue.clear(); }
    /// What it has still to do before it goes on as usual, the running move first.
    std::vector<int> PendingMoves() const;
    /// Seconds until the running move has come back.
    float LeftMoveTime() const { return GetCurrentMoveFullDuration() / 2 - mElapsed; }
    /// Seconds in which the running move comes back twice, 0 without one; and how many of them have passed.
    float GetCurrentMoveFullDuration() const {
        return mMove < 0 ? 0 : 2 * MovePosList[static_cast<size_t>(mMove)].Duration;
    }
    float GetRTimer() const { return mElapsed + (mIsSecondCycle ? GetCurrentMoveFullDuration() / 2 : 0); }

    void Describe(Engine::Fields& pFields) override;
    void OnEnable() override { PlayMove(StartIndex); }
    void OnDisable() override;

private:
    void PlayMove(int pIndex);

    int mMove = -1, mNext = -1;
    float mElapsed = 0;  // of the cycle
    bool mIsSecondCycle = false;
    std::deque<int> mQueue;
};

/// A wall that rises and sinks. Its body moves with the steps that the manager makes.
class CoinPusherWallManager : public Engine::Component {
public:
    enum class CoinPusherWallState { Idle, MovingUp, PauseTop, MovingDown, PauseBottom };
    glm::vec3 bottomPoint = glm::vec3(0), topPoint = glm::vec3(0);
    float moveTime = 5;

    void SetState(CoinPusherWallState pState);
    CoinPusherWallState State() const { return mState; }

    OVERRIDE_FIELDS(bottomPoint, topPoint, moveTime)
    void OnFixedUpdate() override;

private:
    CoinPusherWallState mState = CoinPusherWallState::Idle;
    float mTimer = 0;
};

}  // namespace Tolvar::CoinPusher
