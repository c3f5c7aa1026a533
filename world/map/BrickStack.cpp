/*
 * Makes the number of bricks follow a count, either at once or in timed steps. Both ways end in
 * ApplyStackCount. A run number ties a waiting Change to the object: raising it makes the older
 * coroutine leave at its next check. FinishSmooth ends a run, calls back and then works off the
 * requests that had to wait. A count that comes before the marker exists is held for OnStart.
 */
#include "world/map/BrickStack.h"

#include "engine/core/Call.h"
#include "engine/core/Random.h"
#include "framework/core/ZelDriver.h"
#include "resources/IResService.h"

#include <algorithm>
#include <cmath>
#include <utility>

using Engine::SceneObject;
using ZelFramework::Core::ZelDriver;

namespace Tolvar::Build {

SceneObject* BrickStack::Part(const char* pName) const {
    return Owner().Find(std::string("Root/Content/BrickStack/") + pName);
}

glm::vec3 BrickStack::OnTop() const {
    const SceneObject* top = TopNode();
    return top ? top->Position() : Owner().Position();
}

// Whole outer rings are taken off first, then the rest walks along the sides of the ring it falls
// in. In a layer of 2 by 2 the numbers 0 to 3 give (0,0), (0,1), (1,1) and (1,0).
std::pair<int, int> BrickStack::SpiralPosition(int pNumber, int pWidth, int pHeight) {
    int ring = 0, width = pWidth, height = pHeight, rest = pNumber;
    // A ring holds 2 * (width + height) - 4 bricks. For 3 by 3 that is 8, so number 8 moves on to
    // ring 1 with nothing left over and lies in the middle, at (1,1).
    for (; width >= 2 && height >= 2 && rest >= 2 * (width + height) - 4; ++ring, width -= 2, height -= 2) {
        rest -= 2 * (width + height) - 4;
    }
    if (width <= 1 || height <= 1) {  // a line is left, or nothing
        return height <= 1 ? std::pair(ring + rest, ring) : std::pair(ring, ring + rest);
    }
    const int right = pWidth - ring - 1, far = pHeight - ring - 1;
    if (rest < height) {
        return {ring, ring + rest};
    }
    rest -= height;
    if (rest < width - 1) {
        return {ring + 1 + rest, far};
    }
    // A corner belongs to the side that reaches it first, so the sides take height, width - 1,
    // height - 1 and width - 2 bricks.
    rest -= width - 1;
    return rest < height - 1 ? std::pair(right, far - 1 - rest) : std::pair(right - 1 - (rest - height + 1), ring);
}

void BrickStack::OnStart() {
    if (mTempBrickCount > 0) {
        UpdateStack(std::exchange(mTempBrickCount, 0), true);
    }
}

void BrickStack::OnEnable() {
    if (mSmoothUpdating) {  // it was switched off in the middle of a change
        ApplyStackCount(mSmoothTarget);
        FinishSmooth();
    }
}

// Without a marker only the latest count is remembered; earlier ones are overwritten.
void BrickStack::OnUpdateStack(int pCount) {
    if (TopNode()) {
        UpdateStack(pCount, false);
    } else {
        mTempBrickCount = pCount;
    }
}

// Cancels without a word: the callback of the stopped change is dropped, not called.
void BrickStack::StopSmooth() {
    ++mSmoothRun;
    mSmoothUpdating = false;
    mSmoothCallback = nullptr;
}

void BrickStack::UpdateStack(int pCount, bool pRepeat) {
    if (IsLocked()) {
        mPendingStackQueue.push_back({pCount, false, 0, {}});
        return;
    }
    StopSmooth();
    ApplyStackCount(pCount, pRepeat);
}

// A count outside the range is ignored, not clamped: with 2 by 2 bricks and 18 layers, 71 is the
// highest that is laid. pRepeat lets a count through that equals the current one.
void BrickStack::ApplyStackCount(int pCount, bool pRepeat) {
    SceneObject* content = TransNode();
    if (!content || (!pRepeat && pCount == mCurrentBrickCount) || pCount < 0 || pCount >= Room()) {
        return;
    }
    while (static_cast<int>(content->Children().size()) > pCount) {
        SceneObject* last = content->Children().back();
        ZelDriver::GlobalResSvc->ReleaseInstance(last);
        // A released brick may still hang under the content. It has to be detached then, or the
        // loop would meet the same last child for ever.
        if (!content->Children().empty() && content->Children().back() == last) {
            last->SetParent(nullptr);  // it goes when the frame ends
        }
    }
    const auto random = [](float pReach) { return Engine::Random::Range(-pReach, pReach); };
    for (int brick = mCurrentBrickCount; brick < pCount; ++brick) {
        // The remainder gives the place in the layer, the quotient the layer. With 2 by 2 bricks,
        // brick 6 is number 2 of layer 1: cell (1,1), one brickHeight up.
        const auto [x, y] = SpiralPosition(brick % (GridCountX * GridCountY), GridCountX, GridCountY);
        const float height = brickHeight * static_cast<float>(brick / (GridCountX * GridCountY));
        const float offX = random(OffsetRange), offZ = random(OffsetRange);
        const float turnX = random(RotationRange), turnY = random(RotationRange), turnZ = random(RotationRange);
        if (SceneObject* object = ZelDriver::GlobalResSvc->Instantiate(BrickTemplate, {content})) {
            object->SetLocalPosition(
                {BrickWidth * static_cast<float>(x) + offX, height, BrickLength * static_cast<float>(-y) + offZ});
            object->SetLocalAngles({turnX, turnY, turnZ});
        }
        if (SceneObject* top = TopNode()) {
            top->SetLocalPosition({0, height, 0});
        }
    }
    mCurrentBrickCount = pCount;
}

// A request waits only if neither it nor the running change may be cancelled. The queue keeps its
// final callback, but not the one for every step.
void BrickStack::OnSmoothUpdateStack(int pCount, float pDuration, bool pCanCancel, std::function<void()> pCallBack,
                                     std::function<void(int, int)> pEveryUpdateCallBack) {
    if (IsLocked() && !pCanCancel) {
        mPendingStackQueue.push_back({pCount, true, pDuration, std::move(pCallBack)});
        return;
    }
    StopSmooth();
    mCanCancelSmooth = pCanCancel;
    mSmoothCallback = std::move(pCallBack);
    mSmoothUpdating = true;
    mSmoothTarget = pCount;
    // Change can reach FinishSmooth without waiting once, so the flag, target and callback must be
    // set before it starts.
    StartRoutine(Change(pCount, pDuration, std::move(pEveryUpdateCallBack)));
}

Engine::Task<> BrickStack::Change(int pCount, float pDuration, std::function<void(int, int)> pEveryUpdate) {
    constexpr float Interval = 0.02f;
    const int start = mCurrentBrickCount, run = mSmoothRun;
    const auto tell = [&](int pStep, int pSteps) { Engine::Call(pEveryUpdate, pStep, pSteps); };
    const bool isSmooth = pCount != start && pDuration > 0;
    // From 0 to 10 bricks in 0.05 seconds takes 3 steps: the shares 0.4, 0.8 and 1 give 4, 8 and
    // 10 bricks.
    const int steps = isSmooth ? std::max(1, static_cast<int>(std::ceil(pDuration / Interval))) : 0;
    int step = 0;
    for (float elapsed = 0; isSmooth && elapsed < pDuration && run == mSmoothRun;) {
        elapsed += Interval;
        const float share = std::clamp(elapsed / pDuration, 0.0f, 1.0f);
        ApplyStackCount(
            static_cast<int>(std::nearbyint(static_cast<float>(start) + static_cast<float>(pCount - start) * share)));
        tell(++step, steps);
        co_await Engine::Seconds(Interval);
    }
    if (run != mSmoothRun) {  // something else was asked for meanwhile
        co_return;
    }
    ApplyStackCount(pCount);
    if (isSmooth) {
        tell(steps, steps);
    }
    // The step callback may have asked for another change, which this run must not finish.
    if (run == mSmoothRun) {
        FinishSmooth();
    }
}

void BrickStack::FinishSmooth() {
    ++mSmoothRun;
    mSmoothUpdating = false;
    if (const auto done = std::exchange(mSmoothCallback, nullptr)) {
        done();
    }
    // Stops as soon as a smooth change is under way; the next FinishSmooth takes up what is left.
    // Each request leaves the queue before it runs, because running it can lead back here.
    while (!mSmoothUpdating && !mPendingStackQueue.empty()) {
        Request next = std::move(mPendingStackQueue.front());
        mPendingStackQueue.pop_front();
        if (next.Smooth) {
            OnSmoothUpdateStack(next.Count, next.Duration, false, std::move(next.CallBack), {});
        } else {
            ApplyStackCount(next.Count);
        }
    }
}

void BrickStack::OnDestroy() {
    if (const SceneObject* content = TransNode()) {
        // A copy, since releasing bricks can alter the list of children while it is walked.
        const std::vector<SceneObject*> bricks(content->Children().begin(), content->Children().end());
        std::for_each(bricks.rbegin(), bricks.rend(),
                      [](SceneObject* pBrick) { ZelDriver::GlobalResSvc->ReleaseInstance(pBrick); });
    }
}

}  // namespace Tolvar::Build
