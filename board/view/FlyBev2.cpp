#include "board/view/FlyBev2.h"

#include <algorithm>

namespace Tolvar::Eliminate {
namespace {

constexpr float ShortestDelay = 0.001f;

template <class... Args>
void Tell(const std::function<void(Args...)>& pEvent, const std::type_identity_t<Args>&... pArgs) {
    if (pEvent) {
        pEvent(pArgs...);
    }
}

}  // namespace

void FlyBev2Config::Describe(Engine::Fields& pFields) {
    LIST_FIELDS(Velocity, TimeRange, CtrlPointYOffset, CtrlPointXRatio, FlyAnimCurve, FlyMaxHeight, FlyHeightCurve,
                LightSimulatorCfg);
    pFields.Check(Velocity > 0, "needs a Velocity above 0");
}

void FlyBev2::Fly(const glm::vec3& pBegin, const glm::vec3& pEnd, float pDelayBegin, float pDelayEnd) {
    const float bend = std::clamp(mConfig->CtrlPointXRatio, 0.0f, 1.0f);
    const glm::vec3 ctrl = {pBegin.x + (pEnd.x - pBegin.x) * bend, pBegin.y + mConfig->CtrlPointYOffset, pBegin.z};
    mFlyCurve.mCtrlPos = {pBegin, ctrl, pEnd};
    const float length = BezierCurveUtil::CalculateBezier2Distance(pBegin, ctrl, pEnd, 8);
    const auto [shortest, longest] = mConfig->TimeRange;
    const float time =
        std::max(std::min(length / static_cast<float>(mConfig->Velocity) * 1'000'000, static_cast<float>(longest)),
                 static_cast<float>(shortest));
    mFlight = {.IsRunning = false, .Total = time / 1000};
    mDelayEnd.Total = pDelayEnd;
    mVirtualHeight = mConfig->FlyMaxHeight;
    if (pDelayBegin > ShortestDelay) {
        mDelayBegin.Start(pDelayBegin);
    } else {
        Begin();
    }
}

void FlyBev2::Begin() {
    mFlight.Start(mFlight.Total);
    Tell(OnFlyBeginEvent);
}

void FlyBev2::OnEngineUpdate(float pDeltaTime) {
    if (mDelayBegin.IsRunning) {
        const bool isOver = mDelayBegin.Step(pDeltaTime) == 1;
        Tell(OnUpdateProgressEvent, 0.0f);
        if (isOver) {
            Begin();
        }
    }
    if (mFlight.IsRunning) {
        Advance(pDeltaTime);
    }
    if (mDelayEnd.IsRunning && mDelayEnd.Step(pDeltaTime) == 1) {
        Tell(OnFlyEndEvent);
    }
}

void FlyBev2::Advance(float pDeltaTime) {
    const float t = mFlight.Step(pDeltaTime);
    Tell(OnUpdatePositionEvent, mFlyCurve.GetPos(std::min(mConfig->FlyAnimCurve.Evaluate(t, t), 1.0f)));
    mVirtualHeight = mConfig->FlyHeightCurve.Evaluate(t) * mConfig->FlyMaxHeight;
    Tell(OnApplyHeightChangeEvent, LightSimulator::Calculate(mConfig->LightSimulatorCfg, mVirtualHeight), t);
    Tell(OnUpdateProgressEvent, t);
    if (t < 1) {
        return;
    }
    Tell(OnFlyArrivedEvent);
    if (mDelayEnd.Total > ShortestDelay) {
        mDelayEnd.Start(mDelayEnd.Total);
    } else {
        Tell(OnFlyEndEvent);
    }
}

void FlyBev2::Reset() {
    mDelayBegin.Stop();
    mFlight.Stop();
    mDelayEnd.Stop();
}

}  // namespace Tolvar::Eliminate
