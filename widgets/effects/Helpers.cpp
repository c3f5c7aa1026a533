/*
 * Holds small behaviours for interface objects and effects: answers to a tap, turning by swipe,
 * timed release, draw order, sliding notices and particle flights. Those that take time run as
 * coroutines or tweens; the notice, the press scale and the particle flight stop their earlier run
 * before starting another, so that two do not move the same thing at once. Other objects are held
 * by handles that may become null, which is why they are tested again after a wait.
 */
#include "widgets/effects/Helpers.h"

#include "engine/core/Clock.h"
#include "engine/input/Input.h"
#include "framework/core/ZelDriver.h"
#include "resources/IResService.h"
#include "ui/Feedback.h"
#include "ui/events/UIEventOwner.h"
#include "widgets/effects/UIEffectCfg.h"

#include <glm/geometric.hpp>

#include <cmath>

using Engine::Clock;
using Engine::SceneObject;
using Engine::Task;
using ZelFramework::Core::ZelDriver;

namespace Tolvar {
namespace Eliminate {

void ClickSound::OnPointerClick(Engine::PointerEvent&) {
    if (!Feedback::Get().HasBoard()) {
        return;
    }
    Feedback::Get().PlaySound(_id > 0 ? _id : id);
    if (!Owner().Get<UIEventOwner>()) {
        Feedback::Get().PlayVibrate(VibrateType::VibrateLightShort);
    }
}

// ---- SwipeRotate

glm::vec2 SwipeRotate::Turn(const glm::vec2& pWay) const {
    // The axes cross over: a sideways move turns about y, an upright one about x. With the default
    // speeds, 10 pixels to the right give -5 degrees about y.
    return {canRotateVertical ? -pWay.y * verticalRotateSpeed : 0,
            canRotateHorizontal ? pWay.x * horizontalRotateSpeed : 0};
}

void SwipeRotate::Rotate(const glm::vec2& pDegrees) {
    SceneObject& object = targetNode ? *targetNode : Owner();
    // Multiplying from the left turns about fixed axes, not the object's own, so a swipe keeps its
    // direction however far the object has turned.
    object.SetRotation(glm::quat(glm::radians(glm::vec3(pDegrees, 0))) * object.Rotation());
}

void SwipeRotate::OnUpdate() {
    const glm::vec2 place = Engine::Input::Pointer();
    const float seconds = Clock::DeltaTime();
    if (Engine::Input::ButtonDown()) {
        mIsDragging = true;
        mVelocity = glm::vec2(0);
    } else if (Engine::Input::ButtonUp()) {
        mIsDragging = false;
    } else if (mIsDragging) {
        const glm::vec2 degrees = Turn(place - mLast);
        if (degrees == glm::vec2(0)) {
            mVelocity = degrees;  // the finger rests
        } else if (seconds > 0) {
            // Moves 30% of the way to the current speed, which evens out jerky frames: a steady
            // 100 degrees a second gives 30, then 51.
            mVelocity += (degrees / seconds - mVelocity) * 0.3f;
        }
        Rotate(degrees);
    } else if (glm::length(mVelocity) > minVelocityThreshold) {
        Rotate(mVelocity * seconds);
        mVelocity *= inertiaDamping;
    }
    // Kept up in frames without a finger too, so the first drag step starts from the place of the
    // press.
    mLast = place;
}

}  // namespace Eliminate

namespace Effect {

// ---- DelayedSelfDestroy

Task<> DelayedSelfDestroy::Wait() {
    co_await Engine::Seconds(Delay);
    // Cleared first, or OnReleaseRes() would stop the very coroutine that is calling it.
    mRoutine = 0;
    OnReleaseRes();
}

void DelayedSelfDestroy::OnReleaseRes() {
    StopRoutine(std::exchange(mRoutine, 0));
    if (std::exchange(mIsReleased, true)) {
        return;
    }
    if (const auto& resources = ZelDriver::GlobalResSvc) {
        resources->ReleaseInstance(&Owner());
    } else {
        Owner().Destroy();
    }
}

// ---- EffectDepth

void EffectDepth::OnStart() {
    for (Engine::Renderer* renderer : Owner().GetAllInChildren<Engine::Renderer>(true)) {
        mRenderers.emplace_back(renderer, renderer->Order);
    }
    SetOrder();
}

void EffectDepth::SetOrder() {
    const auto* root = Root ? Root->Get<Engine::Renderer>() : nullptr;
    for (const auto& [renderer, own] : mRenderers) {
        if (renderer) {
            // Starts from the order recorded in OnStart(), so repeated calls do not add up. With a
            // root at 10, Order 2 and an own order of 1 the result is 13; without a root it is 2.
            renderer->Order = (root ? root->Order : -1) + Order + own;
        }
    }
}

}  // namespace Effect

// ---- PopInfoAnim

void PopInfoAnim::Process_Anim(float pPopTime, float pShowTime, float pHideTime) {
    StopRoutine(mRun);
    mRun = StartRoutine(Run(pPopTime, pShowTime, pHideTime));
}

Task<> PopInfoAnim::Run(float pPopTime, float pShowTime, float pHideTime) {
    const auto show = [this](const glm::vec2& pPlace, float pAlpha) {
        Owner().AddRect().SetAnchoredPosition(pPlace);
        if (CanvasGroup) {
            CanvasGroup->Alpha = pAlpha;
        }
    };
    const auto pop = [&](float pShare) {
        show(BeginPos + (EndPos - BeginPos) * MoveCurve.Evaluate(pShare),
             std::lerp(AlphaRange.x, AlphaRange.y, AlphaCurve.Evaluate(pShare)));
    };
    const auto hide = [&](float pShare) { show(EndPos, std::lerp(AlphaRange.y, 0.0f, pShare)); };
    co_await Engine::Over(pPopTime, pop);
    show(EndPos, AlphaRange.y);
    co_await Engine::Seconds(pShowTime);
    co_await Engine::Over(pHideTime, hide);
}

// ---- ClickScale

const UIEffectCfg& UIEffectCfg::Get() {
    // Settled on the first call and kept for good: if the resource service is not there yet, the
    // defaults stay.
    static const std::shared_ptr<UIEffectCfg> config =
        ZelDriver::GlobalResSvc ? ZelDriver::GlobalResSvc->LoadAsset<UIEffectCfg>("UIEffectCfg") : nullptr;
    static const UIEffectCfg usual;
    return config ? *config : usual;
}

void ClickScale::OnWake() {
    if (!scaleOtherUI) {
        scaleOtherUITransforms.emplace_back(&Owner());
    }
    // Scales are matched to objects by index, with a placeholder for null ones, so the list must
    // keep its order and not grow afterwards.
    for (const SceneObject* object : scaleOtherUITransforms) {
        mInitScales.push_back(object ? object->LocalScale() : glm::vec3(1));
    }
}

bool ClickScale::OnPointerDown(Engine::PointerEvent&) {
    const UIEffectCfg& config = UIEffectCfg::Get();
    constexpr float SmallSide = 200, NearlySquare = 10;
    auto* events = Owner().Get<UIEventOwner>();
    if (events && !events->GateOf(UIEventOwner::Click).isAutoExecuteEvent) {
        return false;
    }
    glm::vec2 size(0);
    for (size_t i = 0; i < scaleOtherUITransforms.size(); ++i) {
        const SceneObject* object = scaleOtherUITransforms[i].Get();
        const glm::vec2 own = isFitRect && object && object->Rect() ? object->Rect()->Rect().Size : glm::vec2(100);
        size = glm::max(size, own * glm::vec2(mInitScales[i]));
    }
    const bool isSquare = forceSquareScale || std::abs(size.x - size.y) <= NearlySquare;
    if (isSquare && size.x <= SmallSide && size.y <= SmallSide) {
        localWidthScale = 0.9f;
    }
    const float width = localWidthScale > 0 ? localWidthScale : config.WidthScale;
    // Takes the same length off both sides: 400 by 100 at width 0.95 loses 20, so the height
    // factor is 0.8, which also takes off 20.
    const float height = isSquare || size.y <= 0 ? width : 1 - std::abs(size.x * (width - 1)) / size.y;
    mIsPressed = true;
    ScaleTo({width, height}, config.ClickDuration, config.ClickAnimationCurve);
    return false;  // the press itself is for others
}

bool ClickScale::OnBeginDrag(Engine::PointerEvent&) {
    RestoreScale();
    return false;
}

void ClickScale::RestoreScale() {
    // Lifting, leaving and dragging can all follow one press; the flag lets the first of them
    // restore the scale.
    if (std::exchange(mIsPressed, false)) {
        ScaleTo(glm::vec2(1), 0.05f, Engine::Curve::EaseInOut(0, 0, 1, 1));
    }
}

void ClickScale::ScaleTo(const glm::vec2& pFactor, float pSeconds, const Engine::Curve& pCurve) {
    for (const Engine::Tween& tween : std::exchange(mTweens, {})) {
        tween.Kill();
    }
    for (size_t i = 0; i < scaleOtherUITransforms.size(); ++i) {
        if (SceneObject* object = scaleOtherUITransforms[i].Get()) {
            // Aims from the scale recorded at wake, not the current one, so quick taps do not
            // shrink the object further and further.
            mTweens.push_back(
                Engine::Tweens::Scale(*object, mInitScales[i] * glm::vec3(pFactor, 1), pSeconds).SetEase(pCurve));
        }
    }
}

// ---- UIParticleAnimation

void UIParticleAnimation::Play(int pCount) {
    if (m_particleSystem && pCount > 0) {
        StopRoutine(mRoutine);
        mRoutine = StartRoutine(Fly(pCount));
    }
}

Task<> UIParticleAnimation::Fly(int pCount) {
    m_particleSystem->Clear();
    m_particleSystem->Emit(pCount);
    co_await Engine::Seconds(0.3);
    if (!m_particleSystem) {
        co_return;
    }
    // Stops the system's own motion, since the step below sets the positions itself.
    m_particleSystem->Pause();
    std::vector<glm::vec3> from;
    for (const auto& particle : m_particleSystem->Particles()) {
        from.push_back(particle.Position);
    }
    // The one emitted last arrives first.
    const float interval = totailTime / static_cast<float>(pCount);
    const auto step = [&](float pShare) {
        if (!m_particleSystem || !target) {
            return false;
        }
        auto& particles = m_particleSystem->Particles();
        for (size_t i = 0; i < std::min(from.size(), particles.size()); ++i) {
            // With 4 particles and 1 second, they take 1, 0.75, 0.5 and 0.25 seconds. The floor
            // avoids dividing by zero when there are more particles than asked for.
            const float own = std::max(totailTime - interval * static_cast<float>(i), 0.001f);
            const float share = std::min(pShare * totailTime / own, 1.0f);
            const float way = animationCurve.Evaluate(share);
            // A curve bent towards the waypoint without having to touch it: at a way of 0.5 it is
            // a quarter start, half waypoint and a quarter target. The target is read in each
            // step, so a moving one is followed.
            particles[i].Position =
                glm::mix(glm::mix(from[i], waypoint, way), glm::mix(waypoint, target->Position(), way), way);
            particles[i].Size = share < 1 ? particles[i].Size : 0;
        }
        return true;
    };
    co_await Engine::Over(totailTime, step);
    if (m_particleSystem) {
        m_particleSystem->Clear();
    }
}

SceneObject* AddChild(SceneObject* pParent, const std::string& pName, bool pWorldPositionStays,
                      std::optional<glm::vec3> pPlace, std::optional<glm::quat> pRotation,
                      std::optional<glm::vec3> pScale) {
    SceneObject* child = pParent ? pParent->Find(pName) : nullptr;
    if (!child && pParent) {
        child = SceneObject::Create(pName);
        child->SetParent(pParent, pWorldPositionStays);
    }
    if (child) {
        // What is not given keeps its present value, so a child found by name stays put by
        // default.
        child->SetLocalPosition(pPlace.value_or(child->LocalPosition()));
        child->SetLocalRotation(pRotation.value_or(child->LocalRotation()));
        child->SetLocalScale(pScale.value_or(child->LocalScale()));
    }
    return child;
}

}  // namespace Tolvar
