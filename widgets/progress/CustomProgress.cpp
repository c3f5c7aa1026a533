/*
 * Moves a bar frame by frame from one value to another over a ladder of thresholds. Init takes the
 * ladder and shows the start, CanStart releases it, and from then on OnUpdate works out the time
 * and the target of the stage in mStage. When that time is over, EndStage tells the listener and
 * then finishes, waits or goes to the next stage. The waiting rests on mMayGoOn, mWaitsAtNext and
 * mIsHeld, which GoOn clears for each new stage.
 */
#include "widgets/progress/CustomProgress.h"

#include "engine/core/Call.h"
#include "engine/core/Clock.h"
#include "engine/scene/Templates.h"
#include "framework/logging/HLog.h"

#include <cmath>

using ZelFramework::HLog;

namespace Tolvar::Eliminate {

void CustomProgress::Describe(Engine::Fields& pFields) {
    ProgressBar::Describe(pFields);
    LIST_FIELDS(ScaleAnimObj);
    pFields.MayBeEmpty(ScaleAnimObj);
}

/// The last threshold belongs to the last stage.
CustomProgress::Stage CustomProgress::StageOf(int pValue) const {
    const auto at = [this](int pKey) {
        const auto found = mStages.find(pKey);
        return found == mStages.end() ? 0 : found->second;
    };
    const int last = mStages.rbegin()->first;
    // With thresholds 0, 10 and 30 for stages 1 to 3, 30 gives stage 3 but the range from 10 to
    // 30, as nothing begins behind it; 10 gives stage 2 with that same range.
    if (pValue == Last()) {
        return {last, at(last - 1), Last()};
    }
    for (const auto& [key, begin] : mStages) {
        if (begin > pValue) {
            return mStages.contains(key - 1) ? Stage{key - 1, at(key - 1), begin} : Stage();
        }
    }
    HLog::Error("Custom Progress 缺少对应的配置");
    return {};
}

CustomProgress* CustomProgress::Init(const std::vector<int>& pKeys, const std::vector<int>& pValues, int pInitValue,
                                     int pCurValue, bool pStagePause, Action pStageAction, Action pFinalStageAction,
                                     Action pFinishAction) {
    // Lists that do not match or are empty are logged and leave the ladder of an earlier Init in
    // place; the set-up then goes on with that one, and stops only if there is none.
    if (pKeys.size() != pValues.size()) {
        HLog::Error("custom Progress: 配置key和value长度不统一");
    } else if (pKeys.empty()) {
        HLog::Error("custom Progress: keys或values没有配置");
    } else {
        mStages.clear();
        for (size_t i = 0; i < pKeys.size(); ++i) {
            mStages[pKeys[i]] = pValues[i];
        }
    }
    if (mStages.empty()) {
        return this;
    }
    // Both ends are cut to the last threshold, since StageOf finds no stage beyond it.
    mFrom = std::min(pInitValue, Last());
    mTo = std::min(pCurValue, Last());
    mFromIndex = StageOf(mFrom).Index;
    mToIndex = StageOf(mTo).Index;
    mStagePause = pStagePause;
    mStageAction = std::move(pStageAction);
    mFinalStageAction = std::move(pFinalStageAction);
    mFinishAction = std::move(pFinishAction);
    mStage = StageOf(mFrom);
    const bool isDone = mTo == Last() && mTo == mFrom;  // then the whole ladder is shown
    Show(static_cast<float>(mFrom), isDone ? mStages.begin()->second : mStage.Begin, isDone ? Last() : mStage.End);
    mElapsed = 0;
    mMayGoOn = !pStagePause;
    mIsInit = true;
    mHasStarted = mIsFinish = mIsTold = mIsFinalTold = mWaitsAtNext = mIsHeld = false;
    return this;
}

void CustomProgress::CanStart() {
    mHasStarted = true;
    // A call in the middle of a stage starts that stage's time over.
    mElapsed = 0;
}

void CustomProgress::SetTextText(const std::string& pText) {
    if (TextTextObj) {
        TextTextObj->SetText(pText);
    }
}

void CustomProgress::Show(float pValue, int pBegin, int pEnd) {
    // Bar and text count from the stage's beginning: 15 in the stage from 10 to 30 is shown as
    // 5/20.
    const float value = pValue - static_cast<float>(pBegin);
    ShowText(static_cast<int>(value), pEnd - pBegin);
    if (Slider) {
        Slider->Min = 0;
        Slider->Max = static_cast<float>(pEnd - pBegin);
        Slider->Set(value);
    }
}

void CustomProgress::Finish() {
    // Set before the call, so that an Init inside the action can clear it for the next run.
    mIsFinish = true;
    Engine::Call(mFinishAction, mToIndex);
}

void CustomProgress::SkipAni() {
    // No stage on the way is told of; only the finish action is called.
    if (mIsInit) {
        mStage = StageOf(mTo);
        Show(static_cast<float>(mTo), mStage.Begin, mStage.End);
        Finish();
    }
}

void CustomProgress::OnUpdate() {
    if (!mIsInit || !mHasStarted || mIsFinish) {
        return;
    }
    if (mTo == Last() && mTo == mFrom) {
        return Finish();
    }
    if (mIsHeld) {
        return mMayGoOn ? GoOn() : void();
    }
    mElapsed += Engine::Clock::DeltaTime();
    const bool isFull = mStage.Index < mToIndex;
    const int target = mStage.Index == mToIndex ? mTo : mStage.End;
    const float share = static_cast<float>(mTo - mStage.Begin) / static_cast<float>(mStage.End - mStage.Begin);
    // A stage that is partly filled gets its part of the time: up to 15 in the stage from 10 to 30
    // the share is 0.25, so 0.5 seconds become 0.125. An empty range gets no time, which also
    // keeps its division by zero out of use.
    const float duration = mStage.Begin == mStage.End ? 0 : isFull ? FullDurationTime : NotFullDurationTime * share;
    if (mElapsed > duration) {
        return EndStage();
    }
    const int from = mStage.Index == mFromIndex ? mFrom : mStage.Begin;
    if (from != target && duration > 0) {
        const Engine::Curve& curve = isFull ? FullSpeedCurve : NotFullSpeedCurve;
        const float done = std::clamp(curve.Evaluate(mElapsed / duration), 0.0f, 1.0f);
        const auto steps = static_cast<float>(mMagnification);
        const float value = static_cast<float>(from) + done * static_cast<float>(target - from);
        // Rounded to the steps of mMagnification: with 4 of them, 7.3 becomes 29 / 4 = 7.25.
        Show(std::nearbyint(value * steps) / steps, mStage.Begin, mStage.End);
    }
}

void CustomProgress::EndStage() {
    const bool reachesLast = mTo >= Last();
    const bool isFull = mStage.Index < mToIndex;
    const int target = mStage.Index == mToIndex ? mTo : mStage.End;
    // While the full bar waits, OnUpdate comes here in each frame; mIsTold keeps that to one call
    // of the action.
    if (isFull && !std::exchange(mIsTold, true)) {
        Show(static_cast<float>(target), mStage.Begin, mStage.End);
        const int reached = mStage.Index + 1;
        // The final action comes on entering the last stage that has a range of its own. On the
        // way from stage 1 to the last threshold of stages 1 to 3 that is stage 2, and the end of
        // stage 2 then tells nothing more.
        const bool isFinal = reachesLast && reached + 1 == mStages.rbegin()->first;
        const Action action = isFinal ? mFinalStageAction : mIsFinalTold ? nullptr : mStageAction;
        mIsFinalTold |= isFinal;
        Engine::Call(action, reached);
        if (!mIsTold) {  // it has been set up anew
            return;
        }
    }
    // A goal at the last threshold has an index one behind the last range, so the way already ends
    // with the stage before it.
    if (mStage.Index + reachesLast == mToIndex) {
        Show(static_cast<float>(target), mStage.Begin, mStage.End);
        return Finish();
    }
    // Here the next stage is shown at its beginning and held until Continue; without mWaitsAtNext
    // the full bar stays until then.
    if (mStagePause && mWaitsAtNext) {
        NextStage();
        mIsHeld = true;
    } else if (!mStagePause || mMayGoOn) {
        NextStage();
        GoOn();
    }
}

void CustomProgress::NextStage() {
    if (mStage.End == Last()) {
        ++mStage.Index;
    } else {
        mStage = StageOf(mStage.End);
        Show(static_cast<float>(mStage.Begin), mStage.Begin, mStage.End);
    }
}

void CustomProgress::GoOn() {
    mElapsed = 0;
    // One Continue is good for one stage, as its flag is used up here.
    mIsTold = mMayGoOn = mWaitsAtNext = mIsHeld = false;
}

}  // namespace Tolvar::Eliminate
