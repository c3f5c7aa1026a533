/*
 * Shows gains over the board in two views, both driven by OnEngineUpdate: a picture with a number
 * that rises once, and a counter that adds up several gains. Each keeps a pointer to the config
 * given to Play or Begin, which therefore has to outlive the run. A null config means that nothing
 * is playing.
 */
#include "board/view/ActivityViews.h"

#include "board/rules/EliminateConfigs.h"
#include "config/tables/Board.h"
#include "engine/animation/Animator.h"
#include "engine/render/Sprite.h"
#include "engine/render/Text.h"

#include <algorithm>
#include <cmath>

namespace Tolvar::Eliminate {
namespace {

void Write(const Engine::SceneObject* pNode, int pCount) {
    if (pNode) {
        pNode->Get<Engine::TextRenderer>()->SetText("+" + std::to_string(pCount));
    }
}

}  // namespace

// ---- Something is counted

void ActivityItemView::SetCellId(int pCellId) {
    // Sprites are loaded only when the id changes. Without a scene object the id is not stored, so
    // a later call still loads them.
    if (!Go() || std::exchange(mCellId, pCellId) == pCellId) {
        return;
    }
    const auto& row = Env().Config->GetCell(pCellId);
    Find<Engine::SpriteRenderer>("skin")->Sprite = LoadSprite(row.ActivityCollectItemSpriteName);
    Find<Engine::SpriteRenderer>("glow")->Sprite = LoadSprite(row.ActivityCollectItemGlowSpriteName);
}

void ActivityItemView::Play(const ActivityCollectItemConfig& pConfig, int pCount, const glm::vec3& pGrid,
                            float pDelay) {
    Write(Find("text"), pCount);
    mConfig = &pConfig;
    mBegin = pGrid + pConfig.PosOffset;
    // A delay of 0.5 starts the clock at -0.5, and the view stays hidden until it reaches 0.
    // Negative delays count as none.
    mTime = std::min(-pDelay, 0.0f);
    SetActive(false);
}

void ActivityItemView::OnDespawn() {
    EffectViewBase::OnDespawn();
    mConfig = nullptr;
}

void ActivityItemView::OnEngineUpdate(float pDeltaTime) {
    mTime += pDeltaTime;
    if (!mConfig || mTime < 0) {
        return;
    }
    // Set to exactly 1 at the end, so the comparison below is exact and the last frame is drawn
    // before the view goes.
    const float t = mTime < mConfig->Duration ? mTime / mConfig->Duration : 1;
    SetActive(true);
    SetPos(mBegin + glm::vec3(0, mConfig->MoveDistance * mConfig->MoveAnimCurve.Evaluate(t, t), 0));
    SetScale(mConfig->ScaleAnimCurve.Evaluate(t, 1));
    const float alpha = mConfig->AlphaAnimCurve.Evaluate(t, 1);
    for (const char* name : {"skin", "glow"}) {
        if (const Engine::SceneObject* node = Find(name)) {
            node->Get<Engine::SpriteRenderer>()->Color.a = alpha;
        }
    }
    if (const Engine::SceneObject* text = Find("text")) {
        text->Get<Engine::TextRenderer>()->Color.a = alpha;
    }
    if (t == 1) {
        DespawnSelf();
    }
}

// ---- A rainbow earns more and more

void ActivityCounterView::Begin(const FivePersonCompetitionItemViewConfig& pConfig, const glm::vec3& pPlace) {
    mConfig = &pConfig;
    mCount = 0;
    mRises.clear();
    mQuietTime = 0;
    SetPos(pPlace);
    if (Go()) {
        Go()->Get<Engine::Animator>()->SetTrigger("ToBegin");
    }
}

void ActivityCounterView::Add(int pCount, float pSeconds) {
    mRises.push_back({pCount, {.IsRunning = true, .Total = pSeconds}});
    mQuietTime = 0;
}

void ActivityCounterView::OnDespawn() {
    EffectViewBase::OnDespawn();
    mConfig = nullptr;
}

void ActivityCounterView::OnEngineUpdate(float pDeltaTime) {
    EffectViewBase::OnEngineUpdate(pDeltaTime);
    if (!IsCounting()) {
        return;
    }
    int shown = mCount;
    for (Rise& rise : mRises) {
        const float t = rise.Timer.Step(pDeltaTime);
        const float share = t < 1 ? mConfig->Rainbow2AnimCurve.Evaluate(t, t) : 1;
        const int counted = static_cast<int>(std::nearbyint(share * static_cast<float>(rise.Count)));
        shown += counted;
        // A running rise counts towards the shown number only; once finished it moves into mCount,
        // so the number does not drop when the rise is erased. From 10, a rise of 8 shows 14 at
        // half its share and 18 at the end.
        mCount += rise.Timer.IsRunning ? 0 : counted;
    }
    std::erase_if(mRises, [](const Rise& pRise) { return !pRise.Timer.IsRunning; });
    Write(Find("textRoot/text"), shown);
    mQuietTime = mRises.empty() ? mQuietTime + pDeltaTime : 0;
    if (mQuietTime >= mConfig->MaxCheckTime) {
        if (Go()) {
            Go()->Get<Engine::Animator>()->SetTrigger("ToEnd");
        }
        // Clearing mConfig makes IsCounting false, so this end is started only once; the time is
        // still read through the old pointer.
        DelayDestroy(std::exchange(mConfig, nullptr)->RainbowEndAnimTime);
    }
}

}  // namespace Tolvar::Eliminate
