#pragma once

#include "widgets/progress/ProgressBar.h"

#include <map>

namespace Tolvar::Eliminate {

/// Shows the way from one value to another over the stages of a ladder, each on the whole bar: the levels of a reward
/// track. A stage has a number and begins at a threshold. Scripts set it up, let it begin, and may have it wait after
/// every stage.
class CustomProgress : public ProgressBar {
public:
    Engine::Handle<Engine::SceneObject> ScaleAnimObj;  ///< for scripts

    /// pStageAction gets the number of each stage that is reached, pFinalStageAction that of the last one, and
    /// pFinishAction the stage in which it ends.
    CustomProgress* Init(const std::vector<int>& pKeys, const std::vector<int>& pValues, int pInitValue, int pCurValue,
                         bool pStagePause, Action pStageAction, Action pFinalStageAction, Action pFinishAction);
    void CanStart();
    /// Lets it go on after a stage, when it waits there.
    void Continue() { mMayGoOn = true; }
    /// Waits at the next stage's beginning in place of this one's end.
    void SetNextStageAndPause() { mWaitsAtNext = true; }
    void SkipAni();
    /// Steps that the bar takes for each whole unit.
    void SetAniMagnification(int pMultiple) { mMagnification = std::max(pMultiple, 1); }
    void SetTextText(const std::string& pText);
    bool IsInit() const { return mIsInit; }
    bool IsFinish() const { return mIsFinish; }

    void OnUpdate() override;
    void Describe(Engine::Fields& pFields) override;

private:
    struct Stage {
        int Index = 1, Begin = 1, End = 2;
    };
    Stage StageOf(int pValue) const;
    int Last() const { return mStages.rbegin()->second; }
    void Show(float pValue, int pBegin, int pEnd);
    void EndStage();
    void NextStage();
    void GoOn();
    void Finish();

    std::map<int, int> mStages;  // where each begins
    Stage mStage;                // on its way now
    int mFrom = 0, mTo = 0;
    int mFromIndex = 0, mToIndex = 0;
    bool mStagePause = false;
    Action mStageAction, mFinalStageAction, mFinishAction;
    int mMagnification = 1;
    float mElapsed = 0;  // since the stage began
    bool mIsInit = false, mHasStarted = false, mIsFinish = false;
    bool mIsTold = false;       // this stage's end
    bool mIsFinalTold = false;  // that the last stage is reached
    bool mMayGoOn = false, mWaitsAtNext = false, mIsHeld = false;
};

}  // namespace Tolvar::Eliminate
