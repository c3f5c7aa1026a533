/*
 * Shows one text at a point, lets it rise and reports where it ended. ProcessAnim() builds the
 * view, and PlayRewardTextAnim() starts the coroutine that moves it, at once or when the caller
 * asks for it. Both ways lead to End(), which calls the listener and, if so set, has the
 * controller destroy the animation.
 */
#include "presentation/rewards/RewardFloatingTextAnim.h"

#include "engine/core/Call.h"
#include "engine/core/Clock.h"
#include "presentation/rewards/RewardAnimController.h"

namespace Tolvar::Eliminate {

RewardFloatingTextAnim::RewardFloatingTextAnim(RewardFloatingTextAnimType pType)
    : mCfg(RewardAnimsConfig::Get().TryGetRewardFloatingTextAnimConfig(pType)) {}

// With pIsDelay the given pCompleted is not kept; the one passed to PlayRewardTextAnim() counts
// then.
void RewardFloatingTextAnim::ProcessAnim(const std::string& pContent, const glm::vec3& pBegin, int pOrderInLayer,
                                         Completed pCompleted, bool pIsDelay) {
    if (mHasDispose) {
        return;
    }
    // A text that still rises is cut off here, and its listener isn't called.
    mRoutines.StopAll();
    mBeginPos = pBegin;
    if (mCfg) {
        mRewardItemView = std::make_unique<RewardItemView_FloatingText>(
            RewardAnimsConfig::Get().RewardItemFloatingTextTemplateAddress, mCfg->SpriteAddress,
            RewardItemViewBase::Options{
                .Parent = Parent, .EffectAddress = mCfg->EffectAddress, .BottomLayer = BottomLayer});
        mRewardItemView->OnSpawn();
        mRewardItemView->SetPos(pBegin);
        mRewardItemView->SetTextMat(TextMat);
        if (FontSize > 0) {
            mRewardItemView->SetFontSize(FontSize);
        }
        mRewardItemView->SetText(pContent);
        mRewardItemView->RefreshActiveText(UseUIText);
        mRewardItemView->SetOrderInLayer(pOrderInLayer);
        mRewardItemView->SetAlpha(1);
    }
    if (!pIsDelay) {
        PlayRewardTextAnim(std::move(pCompleted));
    }
}

// Without settings there is no view, so the text ends where it began and the listener is still
// called. After Dispose() neither happens.
void RewardFloatingTextAnim::PlayRewardTextAnim(Completed pCompleted) {
    if (mRewardItemView) {
        mRoutines.Start(Float(std::move(pCompleted)));
    } else if (!mHasDispose) {
        End(pCompleted, mBeginPos);
    }
}

Engine::Task<> RewardFloatingTextAnim::Float(Completed pCompleted) {
    // mCfg can't be null here, since a view is only made when there are settings.
    const glm::vec3 end = mBeginPos + glm::vec3(0, mCfg->MoveDistance, 0);
    co_await mRewardItemView->PlayFloatingAnimAsync(*mCfg, mBeginPos, end);
    mRewardItemView = nullptr;
    End(pCompleted, end);
}

void RewardFloatingTextAnim::End(const Completed& pCompleted, const glm::vec3& pPosition) {
    // The listener comes before Destroy(), which disposes this animation.
    Engine::Call(pCompleted, pPosition);
    if (mIsAutoDestroy) {
        RewardAnimController::Instance().Destroy(*this);
    }
}

void RewardFloatingTextAnim::SetTextMaterial(const std::string& pMatAddress) const {
    if (mRewardItemView) {
        mRewardItemView->SetTextMat(pMatAddress);
    }
}

void RewardFloatingTextAnim::SetText(const std::string& pContent) const {
    if (mRewardItemView) {
        mRewardItemView->SetText(pContent);
    }
}

void RewardFloatingTextAnim::OnEngineUpdate() {
    if (mRewardItemView) {
        mRewardItemView->OnEngineUpdate(Engine::Clock::DeltaTime());
    }
}

void RewardFloatingTextAnim::Dispose() {
    mHasDispose = true;
    mRoutines.StopAll();
    mRewardItemView = nullptr;
}

}  // namespace Tolvar::Eliminate
