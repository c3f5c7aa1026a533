/*
 * Keeps a list of named animations and plays one at a time by handing its effects the time
 * reached. Play() finds the configuration, stops what runs, records and shows the first picture,
 * then passes the configuration to Begin(). Updates go through the private Update(), which fills
 * in one QsBaseUpdateData per effect; recording there sets what a later reset returns to.
 */
#include "ui/anim/QsAnimItemController.h"

#include "engine/core/Clock.h"

#include <algorithm>

namespace Tolvar {

void QsAnimItemConfig::SingleAnimEffectItem::Describe(Engine::Fields& pFields) {
    Effect.Describe(pFields);
    pFields("curve", Curve);
}

void QsAnimItemConfig::Update(Engine::SceneObject* pSelf, float pTime, bool pIsLoop, bool pRecord) {
    // Static because the effects are handed a pointer to the curve.
    static const Engine::Curve Opaque = Engine::Curve::Constant(1);
    static const Engine::Curve Rising = Engine::Curve::EaseInOut(0, 0, 1, 1);
    for (SingleAnimEffectItem& item : effects) {
        const bool fades = item.Effect.Type() == ESingleAnimEffectType::CanvasGroup;
        // A time past the end holds the last picture: 0.35 s of 0.3 s counts as 0.3.
        item.Effect.Update({.curTime = std::clamp(pTime, 0.0f, animDuration),
                            .duration = animDuration,
                            .curve = !item.Curve.Empty() ? &item.Curve
                                     : fades             ? &Opaque
                                                         : &Rising,
                            .selfGo = pSelf,
                            .needRecordNodeStartState = pRecord || pTime == 0,
                            .deltaTime = Engine::Clock::DeltaTime(),
                            .isLoop = pIsLoop});
    }
}

void QsAnimItemConfig::Stop(Engine::SceneObject* pSelf, bool pIsComplete) {
    for (SingleAnimEffectItem& item : effects) {
        item.Effect.Stop(pIsComplete, pSelf);
    }
}

QsAnimItemConfig* QsAnimItemController::GetAnimConfigByName(const std::string& pName) const {
    // The first of several with the same name is found. The pointer goes into the list and holds
    // only until elements are added or removed.
    const auto found = std::ranges::find(*mAnimList, pName, &QsAnimItemConfig::animName);
    return found == mAnimList->end() ? nullptr : &*found;
}

void QsAnimItemController::Play(const std::string& pAnimName, Callback pCallback) {
    QsAnimItemConfig* anim = GetAnimConfigByName(pAnimName);
    if (!anim) {
        return;
    }
    Stop();
    mLastAnimationName = pAnimName;
    // Twice: a reset goes back to the first picture, not to how the objects were before the play.
    anim->SetNodes2AnimStartState(Owner());
    anim->Update(&Owner(), 0, anim->isLoop);
    // This shared pointer owns the whole list but points at one animation, so the list lives as
    // long as the play holds it.
    Begin({mAnimList, anim}, std::move(pCallback), false);
}

void QsAnimItemController::RemoveQsAnimConfig(const std::string& pName) {
    // Comes before the erase, which shifts or destroys the elements that a running play points
    // into.
    Stop();
    std::erase_if(*mAnimList, [&](const QsAnimItemConfig& pConfig) { return pConfig.animName == pName; });
}

bool QsAnimItemController::SetNodes2AnimStartState(const std::string& pName) {
    QsAnimItemConfig* anim = GetAnimConfigByName(pName);
    if (anim) {
        anim->SetNodes2AnimStartState(Owner());
    }
    return anim;
}

bool QsAnimItemController::SetNodes2AnimEndState(const std::string& pName) {
    QsAnimItemConfig* anim = GetAnimConfigByName(pName);
    if (anim) {
        anim->SetNodes2AnimEndState(Owner());
    }
    return anim;
}

void QsAnimItemController::Describe(Engine::Fields& pFields) {
    AnimController::Describe(pFields);
    pFields("animList", *mAnimList);
}

}  // namespace Tolvar
