/*
 * Plays a bar through its stages as a chain of tweens, held one at a time in mTween. FillStage
 * fills the values of a stage, CompleteStage fills the area behind them and waits, and NextStage
 * shows the following stage and hands it to FillStage, until the goal lies within a stage or the
 * last one is over. Stop cuts the chain, and mRun lets a callback see that this has happened. A
 * pause that falls between two stages is kept in mWaiting as the value to go on from.
 */
#include "widgets/progress/MultiStageCustomProgress.h"

#include <cmath>
#include <numeric>

namespace Tolvar::Eliminate {

void MultiStageCustomProgress::Describe(Engine::Fields& pFields) {
    ProgressBar::Describe(pFields);
    LIST_FIELDS(beforeFakeArea, afterFakeArea);
}

// ---- Stages

/// A value where one ends opens the next one.
MultiStageCustomProgress::Stage MultiStageCustomProgress::StageOf(int pValue) const {
    // Needs at least one stage, so callers look at mStages first.
    const int last = static_cast<int>(mStages.size()) - 1;
    // With ends 10, 30 and 60 and a loop, 95 has two whole rounds of 30 behind it and lies in the
    // round from 90 to 120. Without the loop it stays in the last stage, from 30 to 60.
    if (mIsLoop && pValue >= LoopBegin()) {
        const int begin = LoopBegin() + Rounds(pValue) * LoopLength();
        return {last, begin, begin + LoopLength()};
    }
    int index = 0;
    while (index < last && pValue >= mStages[static_cast<size_t>(index)]) {
        ++index;
    }
    return {index, index > 0 ? mStages[static_cast<size_t>(index) - 1] : 0, mStages[static_cast<size_t>(index)]};
}

float MultiStageCustomProgress::SliderAt(float pShown, int pTotal) const {
    const float before = beforeFakeArea / 100;
    const float live = 1 - afterFakeArea / 100 - before;
    const float share = pTotal < 1 ? 0 : pShown / static_cast<float>(pTotal);
    // At nothing, the area before the values stays empty too. With 10 percent before and 20
    // behind, half a stage gives 0.1 + 0.5 * 0.7 = 0.45 and a whole one 0.8; the rest is left to
    // CompleteStage.
    return share > 0 ? before + std::min(share, 1.0f) * live : 0;
}

void MultiStageCustomProgress::Show(float pValue, const Stage& pStage) {
    const float shown = pValue - static_cast<float>(pStage.Begin);
    const int total = pStage.End - pStage.Begin;
    if (Slider) {
        Slider->Set(SliderAt(shown, total));
    }
    mShown = pStage.Begin + static_cast<int>(std::nearbyint(shown));
    ShowText(mShown - pStage.Begin, total);
}

// ---- Set-up

MultiStageCustomProgress* MultiStageCustomProgress::InitProgress(const std::vector<int>& pStages, int pPreValue,
                                                                 int pCurValue, Action pStageAction,
                                                                 Action pFinalStageAction, Action pFinishAction) {
    std::vector<int> ends(pStages.size());
    // Lengths 10, 20 and 30 become the ends 10, 30 and 60.
    std::partial_sum(pStages.begin(), pStages.end(), ends.begin());
    mWaiting.reset();
    Prepare(std::move(ends), pPreValue, pCurValue, std::move(pStageAction), std::move(pFinalStageAction),
            std::move(pFinishAction));
    return EnableLastStageLoop(mIsLoop);
}

MultiStageCustomProgress* MultiStageCustomProgress::EnableLastStageLoop(bool pEnable) {
    mIsLoop = pEnable;
    if (!mStages.empty()) {
        // The loop can change the stage in which the start lies: with ends 10, 30 and 60, a start
        // of 60 is 0/30 with it and 30/30 without. As this goes back to the start, it belongs
        // before PlayProgressAnim.
        Show(static_cast<float>(mPreValue), StageOf(mPreValue));
    }
    return this;
}

void MultiStageCustomProgress::ResetState() {
    // Comes before the stages go, since the callbacks of a running tween still read them.
    ClearProgressAnim();
    mStages.clear();
    mIsLoop = mIsPaused = false;
    mStageAction = mFinalStageAction = mFinishAction = nullptr;
}

// ---- On its way

void MultiStageCustomProgress::PlayProgressAnim() {
    if (mIsAnimating || mStages.empty() || mCurValue == mPreValue || (!mIsLoop && mPreValue > mStages.back())) {
        return;
    }
    mIsAnimating = true;
    FillStage(mPreValue);
}

void MultiStageCustomProgress::FillStage(int pFrom) {
    const Stage stage = StageOf(pFrom);
    const int target = std::min(mCurValue, stage.End);
    // The last stage counts as full only in a loop; otherwise it has the time and curve of a
    // partly filled one, even when the goal is its end.
    const bool isFull = mCurValue >= stage.End && (!IsLast(stage.Index) || mIsLoop);
    const auto begin = static_cast<float>(stage.Begin);
    BeginAudio(0, static_cast<float>(pFrom) - begin);
    const auto step = [this, stage, begin](float pValue) {
        Show(pValue, stage);
        PlayAudio(SliderAt(pValue - begin, stage.End - stage.Begin), pValue - begin);
    };
    mTween =
        Fill(static_cast<float>(pFrom), static_cast<float>(target), isFull, step, [this, stage, target, run = mRun] {
            if (target < stage.End) {
                return Finish();
            }
            Tell(stage.Index);
            if (run == mRun) {  // nobody has ended it
                CompleteStage(stage);
            }
        });
    // A pause that was set before the start has to hold the new tween as well.
    if (mIsPaused) {
        mTween.Pause();
    }
}

/// Fills what lies behind the values, and goes on after a while.
void MultiStageCustomProgress::CompleteStage(const Stage& pStage) {
    const float from = Slider ? Slider->Value() : 1;
    const float live = 1 - (beforeFakeArea + afterFakeArea) / 100;
    const auto fill = [this](float pValue) {
        if (Slider) {
            Slider->Set(pValue);
        }
    };
    // Keeps the pace of a full stage: from 0.8, with 0.7 of the bar for values, the last 0.2 take
    // 0.2 / 0.7 of FullDurationTime.
    mTween = Engine::Tweens::Value<float>(from, 1, live > 0 ? FullDurationTime * (1 - from) / live : 0, fill)
                 .SetEase(FullSpeedCurve)
                 .SetTarget(&Owner())
                 .OnComplete([this, pStage] {
                     mTween = Engine::Tweens::DelayedCall(StagePauseTime, [this, pStage] { NextStage(pStage); })
                                  .SetUnscaled()
                                  .SetTarget(&Owner());
                 });
}

void MultiStageCustomProgress::NextStage(const Stage& pStage) {
    const bool isLast = IsLast(pStage.Index);
    if (isLast && !mIsLoop) {
        return Finish();
    }
    // A goal exactly at the end of a round still shows the next round before it finishes: 90 turns
    // into 0/30.
    const bool isOver = isLast && pStage.End >= mCurValue;
    // When a stage action pauses, the tween of CompleteStage does not exist yet and so runs on;
    // that pause takes hold here.
    if (mIsPaused && !isOver) {
        mWaiting = pStage.End;
        return;
    }
    Show(static_cast<float>(pStage.End), StageOf(pStage.End));
    isOver ? Finish() : FillStage(pStage.End);
}

void MultiStageCustomProgress::PlayAndPause(bool pPause) {
    mIsPaused = pPause;
    if (pPause) {
        return mTween.Pause();
    }
    if (const std::optional<int> waiting = std::exchange(mWaiting, std::nullopt)) {
        Show(static_cast<float>(*waiting), StageOf(*waiting));
        // mIsPaused is already false, so the tween made here is not paused again.
        FillStage(*waiting);
    }
    mTween.Resume();
}

void MultiStageCustomProgress::ClearProgressAnim() {
    Stop();
    mWaiting.reset();
}

void MultiStageCustomProgress::InterruptAndJumpToEnd() {
    if (!mIsAnimating) {
        return;
    }
    // Read before Show overwrites it, as the rounds below are counted from it.
    const int shown = GetCurrentAbsoluteValue();
    ClearProgressAnim();
    const Stage stage = StageOf(mCurValue);
    Show(static_cast<float>(mCurValue), stage);
    if (IsLoop(stage.Index)) {
        // From 35 to 95 with ends 10, 30 and 60 the rounds go from 0 to 2, so the last stage is
        // told of twice.
        for (int round = Rounds(shown); round < Rounds(mCurValue); ++round) {
            Tell(stage.Index);
        }
    } else if (mCurValue >= stage.End) {
        // Holds only for the last stage without a loop, since at each other end StageOf has
        // already opened the next one.
        Tell(stage.Index);
    }
    Finish();
}

}  // namespace Tolvar::Eliminate
