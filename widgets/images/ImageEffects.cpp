/*
 * Changes the look of the graphic on the same object in three ways: grey and gleam exchange its
 * material, flashing writes its alpha. Grey and gleam each remember the material they found and
 * put it back only if the graphic still has theirs, so the two must be nested: gleam goes off
 * before grey comes on, and comes on after grey is gone. Gleam then feeds its material every late
 * update, while flashing runs as a routine.
 */
#include "widgets/images/ImageEffects.h"

#include "engine/core/Log.h"

#include <glm/geometric.hpp>
#include <glm/trigonometric.hpp>

#include <limits>

namespace Tolvar {

// ---- UIEffectGrey

void UIEffectGrey::SetUIGrey(bool pIsGrey) {
    auto* graphic = Owner().Get<Engine::Graphic>();
    // mBefore is also the grey state: an engaged optional that holds a null pointer means grey
    // over a graphic that had no material. Going grey twice must not pass here, or the grey
    // material would be remembered as the one before.
    if (graphic && pIsGrey != IsGrey()) {
        // A shine has a material of its own: it goes before the grey comes, and comes back last.
        auto* gleam = Owner().Get<UIEffectGleam>();
        if (gleam && pIsGrey) {
            gleam->SetEnabled(false);
        }
        const bool isText = dynamic_cast<Engine::Label*>(graphic) != nullptr;
        if (pIsGrey) {
            mBefore = graphic->Material;
            mGrey = Engine::Material::FromShader(isText ? "Custom/GrayText" : "Custom/Gray");
            if (isText && *mBefore && mGrey) {
                mGrey->Set("_OutlineWidth", (*mBefore)->Get("_OutlineWidth", 0.0f));
            }
            graphic->Material = mGrey;
        } else if (const auto before = *std::exchange(mBefore, std::nullopt); graphic->Material == mGrey) {
            graphic->Material = before;  // unless somebody has given it another one since
        }
        if (gleam && !pIsGrey) {
            gleam->SetEnabled(true);
        }
    }
    ForbidUIResponse(pIsGrey);
}

void UIEffectGrey::ForbidUIResponse(bool pIsForbidden) {
    auto* group = Owner().Get<Engine::CanvasGroup>();
    // A group is added only when touches are to be governed; with the flag off, a group that is
    // there already is opened.
    if (!group && forbidUIResponseOnGrey) {
        group = &Owner().Add<Engine::CanvasGroup>();
    }
    if (group) {
        group->Interactable = group->BlocksRaycasts = !(pIsForbidden && forbidUIResponseOnGrey);
    }
}

void UIEffectGrey::SetUIGreyContainChildren(bool pIsGrey, bool pForbidChildUIResponse) {
    // Must come before SetUIGrey, which reads the flag when it sets the touches.
    forbidUIResponseOnGrey = pForbidChildUIResponse;
    SetUIGrey(pIsGrey);
    if (uIEffectGreyType == UIEffectGreyType::Child) {
        return Engine::Log::Warning("SetUIGreyContainChildren called on a non-parent UIEffectGrey (" + Owner().Name +
                                    "). Only setting self.");
    }
    for (UIEffectGrey* below : Owner().GetAllInChildren<UIEffectGrey>(true)) {
        if (below != this) {
            below->SetUIGrey(pIsGrey);
            below->forbidUIResponseOnGrey = pForbidChildUIResponse;  // from the next time on
        }
    }
}

void UIEffectGrey::OnStart() {
    if (startGreyState && uIEffectGreyType == UIEffectGreyType::Parent) {
        SetUIGreyContainChildren(true, forbidUIResponseOnGrey);
    } else if (startGreyState) {
        SetUIGrey(true);
    }
}

void UIEffectGrey::Describe(Engine::Fields& pFields) {
    LIST_FIELDS(uIEffectGreyType, startGreyState, forbidUIResponseOnGrey);
}

// ---- UIEffectGleam

void UIEffectGleam::OnEnable() {
    auto* graphic = Owner().Get<Engine::Graphic>();
    // Made once and used again each time the component is enabled.
    if (graphic && !mOwn) {
        mOwn = Engine::Material::FromShader("Custom/UIGleam");
    }
    if (graphic && mOwn) {
        mBefore = std::exchange(graphic->Material, mOwn);
    }
    m_Player.OnEnable([this](float pProgress) { Step(pProgress); });
}

void UIEffectGleam::Step(float pProgress) {
    // A value whose curve is empty stays as it was set.
    for (const auto& [curve, value] : {std::pair(&effectFactorCurve, &effectFactor),
                                       {&effectWidthCurve, &effectWidth},
                                       {&effectSoftnessCurve, &effectSoftness},
                                       {&effectBrightnessCurve, &effectBrightness},
                                       {&effectGlossCurve, &effectGloss}}) {
        *value = curve->Empty() ? *value : curve->Evaluate(pProgress);
    }
    effectFactor = std::max(effectFactor, 0.0f);
    mTurn = effectRotationCurve.Evaluate(pProgress, 1);
}

void UIEffectGleam::OnDisable() {
    auto* graphic = Owner().Get<Engine::Graphic>();
    if (graphic && graphic->Material == mOwn) {
        graphic->Material = std::exchange(mBefore, nullptr);
    }
    m_Player.OnDisable();
}

/// Tells the shader how far each pixel of the screen is on the band's way over the rectangle.
void UIEffectGleam::OnLateUpdate() {
    // Goes up to the root without stopping, so the outermost canvas wins over nested ones.
    const Engine::Canvas* canvas = nullptr;
    for (const Engine::SceneObject* object = &Owner(); object; object = object->Parent()) {
        const auto* own = object->Get<Engine::Canvas>();
        canvas = own ? own : canvas;
    }
    const Engine::Camera* camera = canvas ? canvas->SeenBy() : nullptr;
    if (!mOwn || !camera) {
        return;
    }
    const float angle = glm::radians(effectRotation * mTurn);
    const glm::vec2 way(std::cos(angle), std::sin(angle));
    float low = std::numeric_limits<float>::max();
    float high = -low;
    // The corners, laid onto the band's direction, give the span that the rectangle takes up along
    // it on the screen.
    for (const glm::vec3& corner : Owner().Rect()->WorldCorners()) {
        const float place = glm::dot(glm::vec2(camera->WorldToScreen(corner)), way);
        low = std::min(low, place);
        high = std::max(high, place);
    }
    // At least one pixel, so that a rectangle without extent does not divide by zero.
    const float length = std::max(high - low, 1.0f);
    // Scales and shifts the span to 0 to 1: with low 100 and high 300, a pixel at 150 along the
    // way comes to 150/200 - 100/200 = 0.25.
    mOwn->Set("_Way", glm::vec4(way / length, -low / length, 0));
    mOwn->Set("_Band", glm::vec4(effectFactor, effectWidth, effectSoftness, effectBrightness));
    mOwn->Set("_Shine", glm::vec4(glm::vec3(effectColor), effectGloss));
}

// ---- UIImgFlashEffect

void UIImgFlashEffect::SetAlpha(float pAlpha) {
    if (auto* graphic = Owner().Get<Engine::Graphic>()) {
        graphic->Color.a = pAlpha;
    }
}

void UIImgFlashEffect::OnEnable() {
    if (loop) {
        StartFlashing();
    }
}

void UIImgFlashEffect::StartFlashing() {
    StopRoutine(mRoutine);
    mRoutine = StartRoutine(Flash());
}

void UIImgFlashEffect::StopFlashing() {
    // A routine stopped halfway leaves its last alpha behind, so full alpha is set after the stop.
    StopRoutine(std::exchange(mRoutine, 0));
    SetAlpha(1);
}

Engine::Task<> UIImgFlashEffect::Flash() {
    // Runs one round even without loop. The flag is read again after each round, so clearing it
    // lets the current round finish and then ends the routine.
    do {
        const auto step = [this](float pTime) { SetAlpha(flashCurve.Evaluate(pTime)); };
        co_await Engine::Over(flashDuration, step);
        SetAlpha(1);
        const float pause = loop ? intervalDuration : 0;
        co_await Engine::Seconds(pause);
    } while (loop);
}

}  // namespace Tolvar
