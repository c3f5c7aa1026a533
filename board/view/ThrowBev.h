#pragma once

#include "board/rules/BezierCurveUtil.h"
#include "board/view/IEliminateView.h"

namespace Tolvar::Eliminate {

/// Lets something fly over the board in an arc. Its owner steps it every frame, and is told in each of them the place,
/// then the look, then how much of the time has passed.
///
///     mThrow.OnUpdatePositionEvent = [this](const glm::vec3& pPosition) { SetPos(pPosition); };
///     mThrow.Throw(look.ThrowCellCfg, begin, end, 0.5f);
///     … each frame: mThrow.OnEngineUpdate(pDeltaTime);
class ThrowBev {
public:
    std::function<void()> OnFlyBeginEvent, OnFlyArrivedEvent, OnFlyEndEvent;
    std::function<void(const glm::vec3& pPosition)> OnUpdatePositionEvent;
    std::function<void(const LightSimulator& pLook, float pProgress)> OnApplyHeightChangeEvent;
    std::function<void(float pProgress)> OnUpdateProgressEvent;

    /// Waits at both ends as asked, in seconds. The settings must last as long as the flight.
    void Throw(const ThrowBevConfig& pConfig, const glm::vec3& pBegin, const glm::vec3& pEnd, float pDuration,
               float pDelayBegin = 0, float pDelayEnd = 0);
    void Throw(const FlyBev1Config& pConfig, const glm::vec3& pBegin, const glm::vec3& pCtrl, const glm::vec3& pEnd,
               float pDuration, float pDelayBegin = 0, float pDelayEnd = 0);
    void OnEngineUpdate(float pDeltaTime);
    /// Ends it without a word.
    void Reset();

    bool IsBusy() const { return mDelayBegin.IsRunning || mFlight.IsRunning || mDelayEnd.IsRunning; }
    /// The time in the air, known as soon as it flies, without what it waits before and after.
    float TotalFlyTime() const { return mFlight.Total; }
    float VirtualHeight() const { return mVirtualHeight; }

private:
    void Begin();
    void Advance(float pDeltaTime);

    const FlyBev1Config* mConfig = nullptr;
    BezierCurve2 mFlyCurve;
    ViewTimer mDelayBegin, mFlight, mDelayEnd;
    float mVirtualHeight = 0;
};

}  // namespace Tolvar::Eliminate
