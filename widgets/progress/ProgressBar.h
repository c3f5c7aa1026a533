#pragma once

#include "engine/animation/Tween.h"
#include "engine/ui/Controls.h"

namespace Tolvar::Eliminate {

/// What bars over several stages have in common: a slider, a text "done/total", and how a stage fills.
class ProgressBar : public Engine::Component {
public:
    using Action = std::function<void(int)>;

    Engine::Handle<Engine::Slider> Slider;
    Engine::Handle<Engine::Label> TextTextObj;
    float StagePauseTime = 0;  ///< seconds after each stage
    // Times for a stage that is filled completely, and for one that is not.
    float FullDurationTime = 0.5f;
    Engine::Curve FullSpeedCurve = Engine::Curve::EaseInOut(0, 0, 1, 1);
    float NotFullDurationTime = 0.5f;
    Engine::Curve NotFullSpeedCurve = Engine::Curve::EaseInOut(0, 0, 1, 1);

    enum class AudioPlayType { ByPercentage, ByValue } audioPlayType = {};
    bool IsPlayProgressAudio = true;
    int progressAudio = 2428;
    float percent = 10;            ///< of the slider, from one sound to the next
    float progressAudioValue = 1;  ///< the same for values

    void Describe(Engine::Fields& pFields) override;

protected:
    void ShowText(int pValue, int pTotal);
    /// Runs for as long as the bar is there; pStep gets values between the two.
    Engine::Tween Fill(float pFrom, float pTo, bool pIsFull, std::function<void(float)> pStep,
                       std::function<void()> pDone);
    /// Sounds for every step of the slider, or of the value, that has been passed since the last one.
    void BeginAudio(float pShare, float pValue) { mHeard = {pShare, pValue}; }
    void PlayAudio(float pShare, float pValue);

private:
    struct {
        float Share, Value;
    } mHeard = {};
};

/// A bar that goes by itself from one value to another, and tells of the stages that it reaches on its way.
class StagedProgressBar : public ProgressBar {
protected:
    /// Ends what runs.
    void Prepare(std::vector<int> pStages, int pPreValue, int pCurValue, Action pStageAction, Action pFinalStageAction,
                 Action pFinishAction);
    void Stop();
    void Finish();
    void Tell(int pStage, bool pIsFinal);

    std::vector<int> mStages;  ///< where each ends
    int mPreValue = 0, mCurValue = 0;
    Action mStageAction, mFinalStageAction, mFinishAction;
    bool mIsAnimating = false;
    int mRun = 0;  ///< counts the stops: whoever is told of something may end it
    Engine::Tween mTween;
};

}  // namespace Tolvar::Eliminate
