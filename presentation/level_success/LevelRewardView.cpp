/*
 * Shows the reward of a won level as parts that pop up in turn and a sum that counts up. Init
 * hides the parts and has to come before PlayShowAnim, which starts the routine Show. Whether Show
 * runs out or SkipAnim cuts it short, End puts the final picture in place and reports back.
 */
#include "presentation/level_success/LevelRewardView.h"

#include "engine/animation/Tween.h"
#include "engine/async/Wait.h"
#include "engine/core/Clock.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Graphics.h"

#include <algorithm>

using Engine::SceneObject;
using Engine::Task;
using Engine::Tweens;

namespace Tolvar::LevelSuccess {
namespace {

constexpr const char* Parts[] = {"Tra_Anim/Img_Star1", "Tra_Anim/Img_Star2", "Tra_Anim/Img_Star3",
                                 "Tra_Anim/Img_Reward"};
// A part grows for twice this time while the next starts after it once, so neighbours overlap. The
// four parts take 0.72 seconds before the counting begins.
constexpr float PartTime = 0.18f;
constexpr float CountTime = 0.7f;

}  // namespace

void LevelRewardView::Init(int pCoinCount) {
    mCoinCount = pCoinCount;
    SetCount(0);
    for (const char* path : Parts) {
        if (SceneObject* part = Owner().Find(path)) {
            part->SetLocalScale(0);
        }
    }
}

void LevelRewardView::SetCount(int pCount) const {
    const SceneObject* text = Owner().Find("Tra_Anim/Img_Reward/Txt_Count");
    if (auto* label = text ? text->Get<Engine::Label>() : nullptr) {
        label->SetText(std::to_string(pCount));
    }
}

void LevelRewardView::PlayShowAnim(int pMainRewardCount, std::function<void(bool)> pCompleted) {
    mTotal = mCoinCount + pMainRewardCount;
    // Stored before the routine starts, as End takes it from here.
    mCompleted = std::move(pCompleted);
    mShowing = StartRoutine(Show());
}

Task<> LevelRewardView::Show() {
    for (const char* path : Parts) {
        if (SceneObject* part = Owner().Find(path)) {
            Tweens::Scale(*part, glm::vec3(1), 2 * PartTime).SetEase(Engine::Ease::OutBack).SetTarget(part);
        }
        // A missing part still takes its time, which keeps the rhythm.
        co_await Engine::Seconds(PartTime);
    }
    for (float time = 0; time < CountTime; time += Engine::Clock::DeltaTime()) {
        // The fraction is cut off: a total of 81 shows 40 at half time. The loop stops short of
        // the full sum, which End then writes.
        SetCount(static_cast<int>(static_cast<float>(mTotal) * time / CountTime));
        co_await Engine::NextFrame();
    }
    End(false);
}

void LevelRewardView::SkipAnim() {
    if (mShowing) {
        // Stopped first, so that Show cannot reach End a second time.
        StopRoutine(mShowing);
        End(true);
    }
}

void LevelRewardView::End(bool pSkipped) {
    mShowing = 0;
    SetCount(mTotal);
    for (const char* path : Parts) {
        if (SceneObject* part = Owner().Find(path)) {
            // A tween still running would overwrite the final scale.
            Tweens::Kill(*part);
            part->SetLocalScale(1);
        }
    }
    // Emptied before the call, so the callback runs once and may itself start another show.
    if (const auto completed = std::exchange(mCompleted, nullptr)) {
        completed(pSkipped);
    }
}

void LevelRewardView::DoHide(std::function<void()> pCompleted) {
    SceneObject* panel = Owner().Find("Tra_Anim");
    if (!panel) {
        // Called without a check, so pCompleted must not be empty here.
        pCompleted();
        return;
    }
    constexpr float HideTime = 0.25f;
    if (auto* group = Owner().Get<Engine::CanvasGroup>()) {
        Tweens::Value<float>(group->Alpha, 0, HideTime, [group](const float& pAlpha) { group->Alpha = pAlpha; })
            .SetTarget(panel);
    }
    // The end is tied to the scaling and not to the fade, which is left out when there is no
    // canvas group.
    Tweens::Scale(*panel, glm::vec3(0), HideTime).SetEase(Engine::Ease::InBack).SetTarget(panel).OnComplete(pCompleted);
}

}  // namespace Tolvar::LevelSuccess
