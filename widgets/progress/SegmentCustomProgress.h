#pragma once

#include "widgets/progress/ProgressBar.h"

namespace Tolvar::Eliminate {

/// One bar for all stages: each has a segment of it, as long as the others or as its values. It goes from one value to
/// another, back, too, and tells which thresholds it passes; the text is the value over the last threshold.
class SegmentCustomProgress : public StagedProgressBar {
public:
    bool allowTextOverflow = true;
    bool useEqualSegmentDivision = true;
    /// Percent of the bar, or of each segment, without values; before and behind them.
    float fakeArea = 0, fakeAreaTail = 0;
    bool disableFakeAreaWhenZero = true, disableFakeAreaTailWhenZero = true;
    std::vector<float> stageFakeAreaList, stageFakeAreaTailList;  ///< for single stages

    /// The thresholds. The actions get a stage from 1 on, the last one the value.
    SegmentCustomProgress* InitProgress(std::vector<int> pStages, int pPreValue, int pCurValue, Action pStageAction,
                                        Action pFinalStageAction, Action pFinishAction);
    void PlayProgressAnim();
    void StopProgressAnim() { Stop(); }
    void ForceCompleteProgressAnim() { ForceComplete(false); }
    void ForceCompleteProgressAnimWithStageAction() { ForceComplete(true); }

    /// Where a value lies, as a part of the bar.
    float GetValueRatio(int pValue) const;

    void OnDestroy() override { Stop(); }
    void Describe(Engine::Fields& pFields) override;

private:
    int Count() const { return static_cast<int>(mStages.size()); }
    int Last() const { return mStages.back(); }
    int End(int pStage) const { return pStage < 0 ? 0 : mStages[static_cast<size_t>(pStage)]; }
    int StageOf(int pValue) const;
    float Head(int pStage) const;
    float Tail(int pStage) const;
    float ThroughGlobalArea(float pRatio) const;
    float StageRatio(int pStage) const;
    float RatioIn(int pStage, float pShare) const;
    int ValueAt(float pRatio, int pStage) const;
    void Show(float pRatio, int pValue);
    void Tell(int pStage, bool pIsForwards) {
        StagedProgressBar::Tell(pStage + 1, pIsForwards && pStage == Count() - 1);
    }
    void Move(int pStage);
    void Overflow();
    void ForceComplete(bool pTellsStages);

    bool mIsPassed = false;  // the threshold of the stage under way
};

}  // namespace Tolvar::Eliminate
