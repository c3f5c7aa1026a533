/*
 * Moves one bar that is divided into segments, one for each stage, forwards or back between two
 * values. GetValueRatio and RatioIn turn values into places on the bar, leaving areas before and
 * behind them, and ValueAt turns a place back into the value for the text. Move animates the place
 * through one stage, tells when the threshold is passed, and after a pause calls itself for the
 * neighbouring stage. The areas depend on the goal in mCurValue and not on the value shown, so
 * they stay the same during a run.
 */
#include "widgets/progress/SegmentCustomProgress.h"

#include <cmath>

namespace Tolvar::Eliminate {

void SegmentCustomProgress::Describe(Engine::Fields& pFields) {
    ProgressBar::Describe(pFields);
    LIST_FIELDS(allowTextOverflow, useEqualSegmentDivision, fakeArea, fakeAreaTail, disableFakeAreaWhenZero,
                disableFakeAreaTailWhenZero, stageFakeAreaList, stageFakeAreaTailList);
}

// ---- Where values lie

int SegmentCustomProgress::StageOf(int pValue) const {
    int stage = 0;
    // With thresholds 10, 30 and 60, 30 already lies in the third stage, and what is beyond 60
    // stays there.
    while (stage < Count() - 1 && pValue >= End(stage)) {
        ++stage;
    }
    return stage;
}

/// What a segment has before its values and behind them, as a part of it. When all are equally long, those without
/// areas of their own have those of the whole bar.
float SegmentCustomProgress::Head(int pStage) const {
    const auto own = static_cast<size_t>(pStage);
    // A stage's own area counts even where the common one is switched off, be it by unequal
    // segments or by a goal of zero.
    const float whole = !useEqualSegmentDivision || (disableFakeAreaWhenZero && mCurValue == 0) ? 0 : fakeArea;
    return (own < stageFakeAreaList.size() ? stageFakeAreaList[own] : whole) / 100;
}

float SegmentCustomProgress::Tail(int pStage) const {
    const auto own = static_cast<size_t>(pStage);
    // A goal at the last threshold drops the common tail, so that filled segments reach their
    // ends.
    const bool hasNone =
        !useEqualSegmentDivision || (disableFakeAreaTailWhenZero && mCurValue == 0) || mCurValue >= Last();
    return (own < stageFakeAreaTailList.size() ? stageFakeAreaTailList[own] : hasNone ? 0 : fakeAreaTail) / 100;
}

/// Segments as long as their values share one area before them all and one behind.
float SegmentCustomProgress::ThroughGlobalArea(float pRatio) const {
    const float head = disableFakeAreaWhenZero && mCurValue == 0 ? 0 : fakeArea / 100;
    const bool hasTail = !(disableFakeAreaTailWhenZero && mCurValue == 0) && mCurValue < Last();
    // With 10 percent before and 20 behind, half of the values end at 0.1 + 0.5 * 0.7 = 0.45.
    // Areas that take up the whole bar leave the result at the head.
    const float live = 1 - head - (hasTail ? fakeAreaTail / 100 : 0);
    return head + std::clamp(pRatio, 0.0f, 1.0f) * std::max(live, 0.0f);
}

/// Where a stage's segment begins.
float SegmentCustomProgress::StageRatio(int pStage) const {
    if (useEqualSegmentDivision) {
        // One past the last stage is allowed and gives 1, as Move asks for the end of a segment in
        // this way.
        return std::clamp(static_cast<float>(pStage) / static_cast<float>(Count()), 0.0f, 1.0f);
    }
    if (pStage >= Count()) {
        return 1;
    }
    return Last() > 0 ? ThroughGlobalArea(static_cast<float>(End(pStage - 1)) / static_cast<float>(Last())) : 0;
}

/// Where a part of a stage's values ends.
float SegmentCustomProgress::RatioIn(int pStage, float pShare) const {
    // Half of the second of four equal segments, with a tenth before and behind: 0.1 + 0.5 * 0.8 =
    // 0.5, and (1 + 0.5) / 4 = 0.375.
    const float inStage = Head(pStage) + pShare * (1 - Head(pStage) - Tail(pStage));
    if (useEqualSegmentDivision) {
        return (static_cast<float>(pStage) + inStage) / static_cast<float>(Count());
    }
    const auto begin = static_cast<float>(End(pStage - 1));
    return ThroughGlobalArea(std::lerp(begin, static_cast<float>(End(pStage)), inStage) / static_cast<float>(Last()));
}

float SegmentCustomProgress::GetValueRatio(int pValue) const {
    if (mStages.empty() || (!useEqualSegmentDivision && Last() < 1)) {
        return 0;
    }
    // A reached end fills the bar, whatever areas the stages have.
    if (pValue >= Last()) {
        return 1;
    }
    const int stage = StageOf(pValue);
    const int begin = End(stage - 1);
    const int length = End(stage) - begin;
    // With thresholds 10, 30 and 60 and no areas, 20 is half of its stage: at 1.5 / 3 = 0.5 among
    // equal segments, at 20 / 60 = 0.333 among others. A stage without length counts as not begun.
    return RatioIn(stage, length > 0 ? static_cast<float>(pValue - begin) / static_cast<float>(length) : 0);
}

/// The value that lies there.
int SegmentCustomProgress::ValueAt(float pRatio, int pStage) const {
    const int begin = End(pStage - 1);
    const float low = RatioIn(pStage, 0);
    const float high = RatioIn(pStage, 1);
    // Undoes RatioIn: places in the area before give the stage's first value, those behind its
    // last. A segment without room for values gives the first.
    const float share = high > low ? std::clamp((pRatio - low) / (high - low), 0.0f, 1.0f) : 0;
    return static_cast<int>(std::nearbyint(static_cast<float>(End(pStage) - begin) * share)) + begin;
}

void SegmentCustomProgress::Show(float pRatio, int pValue) {
    if (Slider) {
        Slider->Set(std::lerp(Slider->Min, Slider->Max, std::clamp(pRatio, 0.0f, 1.0f)));
    }
    if (!mStages.empty()) {
        ShowText(allowTextOverflow ? pValue : std::min(pValue, Last()), Last());
    }
}

// ---- On its way

SegmentCustomProgress* SegmentCustomProgress::InitProgress(std::vector<int> pStages, int pPreValue, int pCurValue,
                                                           Action pStageAction, Action pFinalStageAction,
                                                           Action pFinishAction) {
    Prepare(std::move(pStages), pPreValue, pCurValue, std::move(pStageAction), std::move(pFinalStageAction),
            std::move(pFinishAction));
    // Sounds by value are counted from the starting value, not from zero.
    BeginAudio(0, static_cast<float>(pPreValue));
    Show(GetValueRatio(pPreValue), pPreValue);
    return this;
}

void SegmentCustomProgress::PlayProgressAnim() {
    // Equal values start nothing, so the finish action is not called either.
    if (!mIsAnimating && !mStages.empty() && mCurValue != mPreValue) {
        mIsAnimating = true;
        Move(StageOf(mPreValue));
    }
}

/// Moves through one stage, forwards or back, and then on.
void SegmentCustomProgress::Move(int pStage) {
    const bool isForwards = mCurValue > mPreValue;
    const int target = StageOf(mCurValue);
    const int threshold = isForwards ? End(pStage) : End(pStage - 1);
    // Backwards, the threshold is the stage's beginning: from 45 to 20 over 10, 30 and 60, the
    // first move ends at 30 and the second goes on from there to 20.
    const bool isFull =
        isForwards ? pStage < Count() - 1 && mCurValue >= threshold : pStage > 0 && mCurValue <= threshold;
    // A stage entered backwards starts at its far end, which is where the following one begins.
    const float from = pStage == StageOf(mPreValue) ? GetValueRatio(mPreValue) : StageRatio(pStage + !isForwards);
    const float to = isFull ? StageRatio(pStage + isForwards) : GetValueRatio(mCurValue);
    mIsPassed = isForwards ? mCurValue < threshold : mCurValue > threshold;  // told already, or never to be
    // The flag is a member because the step and the end of the tween each hold a copy of this
    // function and have to share it.
    const auto pass = [=, this] {
        if (!std::exchange(mIsPassed, true)) {
            Tell(pStage, isForwards);
        }
    };
    const auto step = [=, this](float pRatio) {
        const int value = ValueAt(pRatio, pStage);
        Show(pRatio, value);
        // The way back is silent, and segments as long as their values sound only by value.
        if (isForwards && (useEqualSegmentDivision || audioPlayType == AudioPlayType::ByValue)) {
            PlayAudio(pRatio, static_cast<float>(value));
        }
        // The bar may take a while for the last bit of its way.
        constexpr float Nearly = 0.001f;
        // Equal segments are measured on the bar, so a stage is told of within 0.001 of its
        // border; the others are when the rounded value gets to the threshold.
        const float rest =
            useEqualSegmentDivision ? StageRatio(pStage + isForwards) - pRatio : static_cast<float>(threshold - value);
        if ((isForwards ? rest : -rest) <= (useEqualSegmentDivision ? Nearly : 0)) {
            pass();
        }
    };
    mTween = Fill(from, to, isFull, step, [=, this, run = mRun] {
        // Tells now if no step came near enough; otherwise it does nothing.
        pass();
        if (run != mRun) {  // somebody has ended it
            return;
        }
        const auto next = [=, this] {
            if (pStage != target) {
                Move(pStage + (isForwards ? 1 : -1));
            } else if (Count() == 1 && mCurValue > Last()) {
                Overflow();
            } else {
                Finish();
            }
        };
        // Kept in mTween, so that Stop ends the pause as well.
        mTween = Engine::Tweens::DelayedCall(StagePauseTime, next).SetTarget(&Owner());
    });
}

/// The bar is full, and the text counts on.
void SegmentCustomProgress::Overflow() {
    // Show cuts the text to the last threshold unless allowTextOverflow is set; only with it does
    // 10/10 go on to 14/10.
    const auto count = [this](float pValue) { Show(1, static_cast<int>(std::nearbyint(pValue))); };
    mTween = Fill(static_cast<float>(Last()), static_cast<float>(mCurValue), true, count, [this] { Finish(); });
}

void SegmentCustomProgress::ForceComplete(bool pTellsStages) {
    if (!mIsAnimating) {
        return;
    }
    Stop();
    Show(GetValueRatio(mCurValue), mCurValue);
    for (int stage = 0; pTellsStages && stage < Count(); ++stage) {
        // Counted from mPreValue and not from where the bar stands: from 5 to 35 over 10, 30 and
        // 60 these are stages 0 and 1. On the way back none fits.
        if (End(stage) > mPreValue && End(stage) <= mCurValue) {
            Tell(stage, true);
        }
    }
    Finish();
}

}  // namespace Tolvar::Eliminate
