/*
 * Scales an object along a curve once DoAnim has started it, and turns another at a steady rate.
 * DoAnim only resets the time and the flags; OnUpdate waits out the delay, then sets the scale
 * until the duration is over. Each scale is a multiple of the one found in OnStart, so repeated
 * plays don't add up.
 */
#include "ui/widgets/CustomScaleAnimComp.h"

#include "engine/core/Clock.h"
#include "engine/core/Log.h"
#include "ui/Feedback.h"
#include "ui/Numbers.h"

#include <glm/common.hpp>

#include <cmath>

namespace Tolvar {

void CustomScaleAnimComp::OnStart() {
    mStartScale = Target()->LocalScale();
}

void CustomScaleAnimComp::DoAnim() {
    if (!Enable) {
        return;
    }
    mCurTime = 0;
    mIsDelay = Delay > 0;
    mIsPlaying = true;
    if (soundId > 0) {
        Feedback::Get().PlaySound(soundId);
    }
}

void CustomScaleAnimComp::OnUpdate() {
    if (!Enable || !mIsPlaying) {
        return;
    }
    mCurTime += Engine::Clock::DeltaTime();
    if (mIsDelay) {
        if (mCurTime >= Delay) {
            // What went beyond the delay is dropped, and the curve begins with the next frame.
            mCurTime = 0;
            mIsDelay = false;
        }
        return;
    }
    // Cleared before the scale is set, so the last frame still writes the curve's value at 1.
    mIsPlaying = mCurTime < Duration;
    const float time = std::min(Progress(mCurTime, Duration), 1.0f);
    // From 1 to 1.5, a curve value of 0.5 gives 1.25 times the start scale.
    Target()->SetLocalScale(mStartScale * glm::mix(MinScale, MaxScale, ScaleCurve.Evaluate(time)));
}

void CustomScaleAnimComp::DoScaleAnim(const Engine::SceneObject& pNode) {
    if (auto* anim = pNode.Get<CustomScaleAnimComp>()) {
        anim->DoAnim();
    } else {
        Engine::Log::Error("CustomAnimUtil DoScaleAnim error! " + pNode.Name + " 上尚未挂载 CustomScaleAnimComp 脚本!");
    }
}

void Rotate::OnUpdate() {
    // 100 degrees a second, kept below 360 so that the angle stays precise.
    mAngle.y = std::fmod(mAngle.y + 100 * Engine::Clock::DeltaTime(), 360.0f);
    Owner().SetAngles(mAngle);
}

}  // namespace Tolvar
