/*
 * Drives the pusher there and back along listed ways, and a wall between two points, by telling
 * their physics bodies where to go. SyncPusher places the pusher by the time spent in the running
 * move. When that time is up it tells the manager and picks what follows: mNext first, then the
 * queue, then move 0. The wall counts its own time in each fixed step and goes idle on arrival.
 */
#include "minigames/coinpusher/PusherSync.h"

#include "engine/core/Clock.h"
#include "minigames/coinpusher/CoinPusherManager.h"

#include <cmath>

namespace Tolvar::CoinPusher {

void PusherMotionCurve::Describe(Engine::Fields& pFields) {
    LIST_FIELDS(StartPos, EndPos, SpeedCurve, Duration);
    pFields.Check(Duration > 0, "needs a duration above 0");
}

void PusherSync::Describe(Engine::Fields& pFields) {
    LIST_FIELDS(MovePosList, StartIndex, followVisual, PusherExtendEffect);
    pFields.MayBeEmpty(followVisual);
}

void PusherSync::PlayMove(int pIndex) {
    if (pIndex == mMove || pIndex < 0 || MovePosList.empty()) {
        return;
    }
    mMove = pIndex;
    mElapsed = 0;
    mIsSecondCycle = false;
    if (PusherExtendEffect) {
        PusherExtendEffect->SetActive(pIndex == ClearMove);
    }
}

void PusherSync::AddMoveIndexToQueue(int pIndex) {
    // Called only for its check: at() throws on a bad index, and -1 turns into a huge one, so
    // neither gets into the queue.
    MovePosList.at(static_cast<size_t>(pIndex));
    mQueue.push_back(pIndex);
}

void PusherSync::PlayMoveWithExitTime(int pIndex) {
    if (pIndex >= 0) {
        MovePosList.at(static_cast<size_t>(pIndex));
    }
    if (pIndex != mMove) {
        mNext = pIndex;
    }
}

std::vector<int> PusherSync::PendingMoves() const {
    std::vector<int> moves = {mMove, mNext};
    moves.insert(moves.end(), mQueue.begin(), mQueue.end());
    std::erase_if(moves, [](int pMove) { return pMove <= 0; });
    return moves;
}

void PusherSync::SyncPusher(float pSeconds) {
    if (pause || mMove < 0) {
        return;
    }
    const PusherMotionCurve& move = MovePosList[static_cast<size_t>(mMove)];
    // Rises from 0 to 1 and falls back: with a Duration of 4 it is 0.5 after 1 second, 1 after 2
    // and 0.5 again after 3.
    const float phase = 1 - std::abs(2 * mElapsed / move.Duration - 1);
    const float share = std::clamp(move.SpeedCurve.Evaluate(std::clamp(phase, 0.0f, 1.0f)), 0.0f, 1.0f);
    glm::vec3 place = move.StartPos + (move.EndPos - move.StartPos) * share;
    place.y = (followVisual ? *followVisual : Owner()).Position().y;
    Owner().Get<Engine::Body>()->MoveTo(place);

    mElapsed += pSeconds;
    if (mElapsed < move.Duration) {
        return;
    }
    // Keeps the overshoot, so a move that repeats loses no time; PlayMove sets it to 0 when
    // another begins.
    mElapsed -= move.Duration;
    mIsSecondCycle = !mIsSecondCycle;
    if (CoinPusherManager* manager = CoinPusherManager::Instance) {
        if (mMove == ClearMove) {
            manager->SpawnCoinMountain();
        } else if (mMove == PushMove) {
            manager->TriggerCompensationCoins(PushCoinType::PusherCoin);
        }
    }
    int next = std::exchange(mNext, -1);
    if (next < 0 && !mQueue.empty()) {
        next = mQueue.front();
        mQueue.pop_front();
    }
    PlayMove(std::max(next, 0));
}

void PusherSync::OnDisable() {
    mQueue.clear();
    // With -1 here, PlayMove doesn't take StartIndex for the move already running when the
    // component is enabled again.
    mMove = mNext = -1;
    mElapsed = 0;
    pause = false;
}

void CoinPusherWallManager::SetState(CoinPusherWallState pState) {
    mState = pState;
    mTimer = 0;
}

void CoinPusherWallManager::OnFixedUpdate() {
    const bool up = mState == CoinPusherWallState::MovingUp;
    if (!up && mState != CoinPusherWallState::MovingDown) {
        return;
    }
    mTimer += Engine::Clock::FixedDeltaTime;
    // Eases both ends: a quarter of the time gives 0.0625 * 2.5, about 0.16 of the way.
    const float share = std::clamp(mTimer / moveTime, 0.0f, 1.0f), eased = share * share * (3 - 2 * share);
    Owner().Get<Engine::Body>()->MoveTo(glm::mix(up ? bottomPoint : topPoint, up ? topPoint : bottomPoint, eased));
    if (share >= 1) {
        SetState(CoinPusherWallState::Idle);
    }
}

}  // namespace Tolvar::CoinPusher
