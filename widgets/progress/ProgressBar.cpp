/*
 * Gives bars over several stages their shared text, tweens and sounds, and a common start and end
 * to those that run by themselves. Prepare stops what ran and takes the new stages, values and
 * actions; the derived bar then moves with tweens from Fill, reports through Tell and closes with
 * Finish. Stop and Finish both clear mIsAnimating, but only Stop raises mRun, by which a callback
 * sees that its run was ended.
 */
#include "widgets/progress/ProgressBar.h"

#include "engine/core/Call.h"
#include "engine/scene/Templates.h"
#include "ui/Feedback.h"

#include <cmath>

namespace Tolvar::Eliminate {

void ProgressBar::Describe(Engine::Fields& pFields) {
    LIST_FIELDS(Slider, TextTextObj, StagePauseTime, FullDurationTime, FullSpeedCurve, NotFullDurationTime,
                NotFullSpeedCurve, IsPlayProgressAudio, progressAudio, percent, progressAudioValue, audioPlayType);
    pFields.MayBeEmpty(TextTextObj);
    pFields.Check(percent > 0 && progressAudioValue > 0, "needs steps from one sound to the next");
}

void ProgressBar::ShowText(int pValue, int pTotal) {
    if (TextTextObj) {
        TextTextObj->SetText(std::to_string(pValue) + "/" + std::to_string(pTotal));
    }
}

Engine::Tween ProgressBar::Fill(float pFrom, float pTo, bool pIsFull, std::function<void(float)> pStep,
                                std::function<void()> pDone) {
    return Engine::Tweens::Value<float>(pFrom, pTo, pIsFull ? FullDurationTime : NotFullDurationTime, std::move(pStep))
        .SetEase(pIsFull ? FullSpeedCurve : NotFullSpeedCurve)
        .SetTarget(&Owner())
        .OnComplete(std::move(pDone));
}

void StagedProgressBar::Prepare(std::vector<int> pStages, int pPreValue, int pCurValue, Action pStageAction,
                                Action pFinalStageAction, Action pFinishAction) {
    Stop();
    mStages = std::move(pStages);
    mPreValue = pPreValue;
    mCurValue = pCurValue;
    mStageAction = std::move(pStageAction);
    mFinalStageAction = std::move(pFinalStageAction);
    mFinishAction = std::move(pFinishAction);
}

void StagedProgressBar::Stop() {
    mTween.Kill();
    mIsAnimating = false;
    ++mRun;
}

void StagedProgressBar::Finish() {
    // Cleared first, so that the action may start the next run.
    mIsAnimating = false;
    Engine::Call(mFinishAction, mCurValue);
}

void StagedProgressBar::Tell(int pStage, bool pIsFinal) {
    // A copy, because the action may call Prepare, which replaces the member while it runs.
    if (const Action action = pIsFinal ? mFinalStageAction : mStageAction) {
        action(pStage);
    }
}

void ProgressBar::PlayAudio(float pShare, float pValue) {
    // With 10 percent, going from 0.18 to 0.22 leads from step 2 to step 3 and sounds.
    const bool isHeard = audioPlayType == AudioPlayType::ByPercentage
                             ? std::ceil(mHeard.Share * 100 / percent) < std::ceil(pShare * 100 / percent)
                             : pValue - mHeard.Value >= progressAudioValue;
    if (isHeard && IsPlayProgressAudio) {
        Feedback::Get().PlaySound(progressAudio);
    }
    mHeard.Share = pShare;
    // Kept until a sound is due, so that small moves add up.
    mHeard.Value = isHeard ? pValue : mHeard.Value;
}

}  // namespace Tolvar::Eliminate
