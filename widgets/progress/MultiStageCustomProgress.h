#pragma once

#include "widgets/progress/ProgressBar.h"

namespace Tolvar::Eliminate {

/// Fills the whole bar once for each stage on the way from one value to another; the last stage may come again and
/// again. A part before and after the values stays for the looks: the one behind fills only when a stage is complete.
class MultiStageCustomProgress : public StagedProgressBar, public Engine::Poolable {
public:
    float beforeFakeArea = 0, afterFakeArea = 0;  ///< percent of the bar

    /// The lengths of the stages. The actions get a stage from 0 on, the last one the value.
    MultiStageCustomProgress* InitProgress(const std::vector<int>& pStages, int pPreValue, int pCurValue,
                                           Action pStageAction, Action pFinalStageAction, Action pFinishAction);
    MultiStageCustomProgress* EnableLastStageLoop(bool pEnable);
    void PlayProgressAnim();
    void PlayAndPause(bool pPause);
    /// Tells of stages that it ends on, not of those that it skips.
    void InterruptAndJumpToEnd();
    int GetCurrentAbsoluteValue() const { return mStages.empty() ? mPreValue : mShown; }
    void ClearProgressAnim();

    void OnDestroy() override { ClearProgressAnim(); }
    void ResetState() override;
    void Describe(Engine::Fields& pFields) override;

private:
    /// A stage, or one round of the last one.
    struct Stage {
        int Index, Begin, End;
    };
    int LoopBegin() const { return mStages.size() < 2 ? 0 : mStages[mStages.size() - 2]; }
    int LoopLength() const { return std::max(1, mStages.back() - LoopBegin()); }
    int Rounds(int pValue) const { return std::max(0, pValue - LoopBegin()) / LoopLength(); }
    bool IsLoop(int pIndex) const { return mIsLoop && IsLast(pIndex); }
    Stage StageOf(int pValue) const;
    float SliderAt(float pShown, int pTotal) const;
    void Show(float pValue, const Stage& pStage);
    bool IsLast(int pIndex) const { return pIndex == static_cast<int>(mStages.size()) - 1; }
    void Tell(int pIndex) { StagedProgressBar::Tell(pIndex, IsLast(pIndex)); }
    void FillStage(int pFrom);
    void CompleteStage(const Stage& pStage);
    void NextStage(const Stage& pStage);

    int mShown = 0;
    bool mIsLoop = false;
    bool mIsPaused = false;
    std::optional<int> mWaiting;  // the next stage begins there when the pause is over
};

}  // namespace Tolvar::Eliminate
