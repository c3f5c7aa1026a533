/*
 * Times a throw in three stages, a delay, a flight along a curve with three control points, and
 * another delay, and reports each through events. It moves nothing itself: listeners apply the
 * position, height and light they are given. Throw sets the stages up, and OnEngineUpdate has to
 * be called to carry them on.
 */
#include "board/view/ThrowBev.h"

#include "engine/core/Call.h"

#include <algorithm>

namespace Tolvar::Eliminate {
namespace {

// Delays up to this count as none, and the next stage follows in the same call. Throw may thus
// raise OnFlyBeginEvent before it returns, so listeners have to be set first.
constexpr float ShortestDelay = 0.001f;

}  // namespace

void ThrowBev::Throw(const ThrowBevConfig& pConfig, const glm::vec3& pBegin, const glm::vec3& pEnd, float pDuration,
                     float pDelayBegin, float pDelayEnd) {
    Throw(pConfig, pBegin, {pBegin.x, pBegin.y + pConfig.FlyCtrlPointYOffset, 0}, pEnd, pDuration, pDelayBegin,
          pDelayEnd);
}

void ThrowBev::Throw(const FlyBev1Config& pConfig, const glm::vec3& pBegin, const glm::vec3& pCtrl,
                     const glm::vec3& pEnd, float pDuration, float pDelayBegin, float pDelayEnd) {
    // Advance reads the configuration through this pointer, so it must outlive the flight.
    mConfig = &pConfig;
    mFlyCurve.mCtrlPos = {pBegin, pCtrl, pEnd};
    // Only keeps the duration; Begin starts the timer with it after the delay.
    mFlight = {.IsRunning = false, .Total = pDuration};
    mDelayEnd.Total = pDelayEnd;
    mVirtualHeight = pConfig.FlyMaxHeight;
    if (pDelayBegin > ShortestDelay) {
        mDelayBegin.Start(pDelayBegin);
    } else {
        Begin();
    }
}

void ThrowBev::Begin() {
    mFlight.Start(mFlight.Total);
    Engine::Call(OnFlyBeginEvent);
}

void ThrowBev::OnEngineUpdate(float pDeltaTime) {
    if (mDelayBegin.IsRunning) {
        const bool isOver = mDelayBegin.Step(pDeltaTime) == 1;
        Engine::Call(OnUpdateProgressEvent, 0.0f);
        if (isOver) {
            Begin();
        }
    }
    if (mFlight.IsRunning) {
        Advance(pDeltaTime);
    }
    // Runs in the update of the arrival, too: with steps of 0.02 and a delay of 0.05, the end
    // comes two updates after the arrival.
    if (mDelayEnd.IsRunning && (mDelayEnd.Current += pDeltaTime) > mDelayEnd.Total) {
        mDelayEnd.Stop();
        Engine::Call(OnFlyEndEvent);
    }
}

void ThrowBev::Advance(float pDeltaTime) {
    const float t = mFlight.Step(pDeltaTime);
    // The limit keeps an overshooting curve from carrying the position past the end.
    Engine::Call(OnUpdatePositionEvent, mFlyCurve.GetPos(std::min(mConfig->FlyAnimCurve.Evaluate(t, t), 1.0f)));
    mVirtualHeight = mConfig->FlyHeightCurve.Evaluate(t) * mConfig->FlyMaxHeight;
    Engine::Call(OnApplyHeightChangeEvent, LightSimulator::Calculate(mConfig->LightSimulatorCfg, mVirtualHeight), t);
    Engine::Call(OnUpdateProgressEvent, t);
    if (t < 1) {
        return;
    }
    Engine::Call(OnFlyArrivedEvent);
    if (mDelayEnd.Total > ShortestDelay) {
        mDelayEnd.Start(mDelayEnd.Total);
    } else {
        Engine::Call(OnFlyEndEvent);
    }
}

// Raises no event, so a listener that waits for the arrival or the end isn't told.
void ThrowBev::Reset() {
    mDelayBegin.Stop();
    mFlight.Stop();
    mDelayEnd.Stop();
}

}  // namespace Tolvar::Eliminate
