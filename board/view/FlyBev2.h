#pragma once

#include "board/rules/BezierCurveUtil.h"
#include "board/view/IEliminateView.h"

namespace Tolvar::Eliminate {

struct FlyBev2Config {
    int Velocity = 1000;                       ///< thousandths of a unit a second
    std::array<int, 2> TimeRange = {0, 1000};  ///< in milliseconds, whatever the way is
    float CtrlPointYOffset = 0;                ///< how far above its beginning the way bends
    float CtrlPointXRatio = 0.5f;              ///< and after which share of its width
    Engine::Curve FlyAnimCurve;                ///< the share of the way after a share of the time
    float FlyMaxHeight = 0;
    Engine::Curve FlyHeightCurve;
    LightSimulatorConfig LightSimulatorCfg;

    void Describe(Engine::Fields& pFields);
};

/// Lets something fly over the board on a bent way that it finds itself, as long as the way asks for. Its owner steps
/// it every frame, and is told in each of them the place, then the look, then how much of the time has passed.
class FlyBev2 {
public:
    std::function<void()> OnFlyBeginEvent, OnFlyArrivedEvent, OnFlyEndEvent;
    std::function<void(const glm::vec3& pPosition)> OnUpdatePositionEvent;
    std::function<void(const LightSimulator& pLook, float pProgress)> OnApplyHeightChangeEvent;
    std::function<void(float pProgress)> OnUpdateProgressEvent;

    void Setup(const FlyBev2Config& pConfig) { mConfig = &pConfig; }
    /// Waits at both ends as asked, in seconds.
    void Fly(const glm::vec3& pBegin, const glm::vec3& pEnd, float pDelayBegin = 0, float pDelayEnd = 0);
    void OnEngineUpdate(float pDeltaTime);
    /// Ends it without a word.
    void Reset();

    /// Known as soon as it flies, without what it waits.
    float TotalFlyTime() const { return mFlight.Total; }
    float VirtualHeight() const { return mVirtualHeight; }

private:
    void Begin();
    void Advance(float pDeltaTime);

    const FlyBev2Config* mConfig = nullptr;
    BezierCurve2 mFlyCurve;
    ViewTimer mDelayBegin, mFlight, mDelayEnd;
    float mVirtualHeight = 0;
};

}  // namespace Tolvar::Eliminate
