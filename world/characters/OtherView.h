#pragma once

#include "engine/animation/Animator.h"
#include "engine/animation/Tween.h"
#include "engine/scene/Poolable.h"
#include "world/animator_override/AnimatorOverride.h"

#include <functional>
#include <string>
#include <vector>

namespace Tolvar::Visitor {

/// Somebody in the home world who only stands there: idles, and now and then does one of a few other things, none of
/// them more often in a row than it may. The animator is that of the child "Root".
class OtherView : public Engine::Component, public Engine::Poolable {
public:
    std::string IdleLoop;
    std::vector<std::string> Idles;
    std::vector<int> IdlesAnimPlayCountLimit;  ///< of each; 0 for any number
    std::vector<float> IdleSwtichTime;         ///< seconds between two of them, at least and at most
    float mCrossFadeTime = 0.3f;

    void Player(const std::string& pName, std::function<void()> pCallBack = {});
    std::string GetIdleAnimationName();

    OVERRIDE_FIELDS(IdleLoop, Idles, IdlesAnimPlayCountLimit, IdleSwtichTime, mCrossFadeTime)
    void OnWake() override;
    void OnStart() override;
    void OnDestroy() override { mDelayedCall.Kill(); }
    void ResetState() override;

private:
    void SetDelayed();
    void PlayerIdleAction();
    Engine::Task<> Completed(std::string pName, std::function<void()> pCallBack);

    Engine::Handle<Engine::Animator> mAnimator;
    Engine::Handle<AnimatorOverrideTool::AnimatorOverrideBehaviour> mOverrideBehaviour;
    std::vector<int> mIdlesAnimPlayCount;  // how often in a row
    Engine::Tween mDelayedCall;
};

}  // namespace Tolvar::Visitor
