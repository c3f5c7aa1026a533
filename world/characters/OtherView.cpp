/*
 * Lets a standing character idle: the loop plays until a timer of random length fires, then one of
 * the other idles plays, and its end starts the loop and the timer again. Callbacks drive this
 * cycle. Starting an animation on an active object drops the callback of the one before, so at
 * most one end is waited for.
 */
#include "world/characters/OtherView.h"

#include "engine/core/Call.h"
#include "engine/core/Log.h"
#include "engine/core/Random.h"
#include "engine/scene/SceneObject.h"
#include "ui/anim/AnimatorExtension.h"

using Engine::Random;
using Engine::Tweens;

namespace Tolvar::Visitor {

void OtherView::OnWake() {
    if (Engine::SceneObject* root = Owner().Find("Root")) {
        mAnimator = root->Get<Engine::Animator>();
        mOverrideBehaviour = &root->GetOrAdd<AnimatorOverrideTool::AnimatorOverrideBehaviour>();
    }
    mIdlesAnimPlayCount.assign(Idles.size(), 0);
    // A list of another length becomes all zeros, which means no limits, so that an index into
    // Idles fits this list too.
    if (IdlesAnimPlayCountLimit.size() != Idles.size()) {
        IdlesAnimPlayCountLimit.assign(Idles.size(), 0);
    }
}

void OtherView::OnStart() {
    if (mAnimator) {
        SetDelayed();
    }
}

void OtherView::ResetState() {
    if (mAnimator) {
        mAnimator->Rebind();
    }
    mDelayedCall.Kill();
    StopRoutines();
    Tweens::Kill(Owner());
}

void OtherView::SetDelayed() {
    // With fewer than two times, neither the loop nor the timer starts.
    if (IdleSwtichTime.size() >= 2) {
        Player(IdleLoop);
        mDelayedCall =
            Tweens::DelayedCall(Random::Range(IdleSwtichTime[0], IdleSwtichTime[1]), [this] { PlayerIdleAction(); })
                .SetUnscaled()
                .SetTarget(&Owner());
    }
}

void OtherView::PlayerIdleAction() {
    if (!Idles.empty()) {
        Player(GetIdleAnimationName(), [this] { SetDelayed(); });
    }
}

std::string OtherView::GetIdleAnimationName() {
    std::vector<size_t> usable;
    for (size_t i = 0; i < Idles.size(); ++i) {
        if (IdlesAnimPlayCountLimit[i] <= 0 || mIdlesAnimPlayCount[i] < IdlesAnimPlayCountLimit[i]) {
            usable.push_back(i);
        }
    }
    const auto any = [](size_t pCount) { return static_cast<size_t>(Random::Range(0, static_cast<int>(pCount))); };
    if (usable.empty()) {
        Engine::Log::Error("动画配置有误! 对象：" + Owner().Name);
        return Idles[any(Idles.size())];
    }
    const size_t chosen = usable[any(usable.size())];
    const int count = Idles.size() > 1 ? mIdlesAnimPlayCount[chosen] + 1 : 0;  // the only one never runs out
    // With a limit of 2, an idle that was chosen twice running is left out the next time; choosing
    // another one sets its count back to 0.
    mIdlesAnimPlayCount.assign(Idles.size(), 0);
    mIdlesAnimPlayCount[chosen] = count;
    return Idles[chosen];
}

void OtherView::Player(const std::string& pName, std::function<void()> pCallBack) {
    if (!mAnimator) {
        Engine::Log::Error("======> 角色不存在mAnimator " + Owner().Name);
    } else {
        mOverrideBehaviour->ApplyStateNameSync(pName);
        mAnimator->CrossFade(pName,
                             mCrossFadeTime * AnimatorExtension::GetAnimationLength(*mAnimator, pName).value_or(0));
        if (Owner().Active()) {
            StopRoutines();
            if (pCallBack) {
                StartRoutine(Completed(pName, std::move(pCallBack)));
            }
            return;
        }
    }
    // Without an animator or on an inactive object no end is awaited, so the callback runs at
    // once.
    Engine::Call(pCallBack);
}

// Both parameters are copies, since the coroutine goes on after Player has returned.
Engine::Task<> OtherView::Completed(std::string pName, std::function<void()> pCallBack) {
    co_await Engine::Seconds(mCrossFadeTime);
    if (mAnimator->Current() != pName) {
        co_await Engine::NextFrame();
    }
    // The fade has used up part of the length: of 2 seconds with a fade of 0.3, 1.7 are left.
    if (const float rest = mAnimator->CurrentLength() - mCrossFadeTime; rest > 0) {
        co_await Engine::Seconds(rest);
    }
    pCallBack();
}

}  // namespace Tolvar::Visitor
