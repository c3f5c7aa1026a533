#pragma once

#include "guide/GuideApi.h"
#include "guide/GuideObserver.h"

namespace Tolvar::Guide {

NAMED_ENUM(GuideTaskState, Waiting, Running, Finished);

/// One step of a tutorial. It ends at the earliest in the frame in which it begins.
class GuideSingleTask {
public:
    GuideSingleTask(GuideModule& pContext, const GuideTaskConfig& pTask, int pIndex);

    /// Once a frame, while it is the task's present step.
    GuideTaskState OnUpdate();
    void OnSkip() { Finish(); }
    /// Takes everything back; the step is of no use any more.
    void Abort();
    std::string ToString() const;

    const GuideSingleTaskConfig& Config;
    GuideTaskState State = GuideTaskState::Waiting;
    bool IsLost = false;  ///< nobody can do what it waits for

private:
    /// Outside of levels, false when something lies over the window or the land that the step is about.
    bool CanBeDone() const;
    /// True when it guides in the level that is played.
    bool Guides() const;
    void Begin();
    void ShowPopWnd();
    glm::vec2 GetFingerPosition() const;
    void HoldLocks();
    void Finish();
    /// What the step has put on the screen.
    void Clear(bool pKeepsWhatItMay);

    GuideModule& mContext;
    const GuideTaskConfig& mTask;
    const int mIndex;
    std::unique_ptr<IGuideObserver> mActivateObserver, mFinishObserver;
    std::vector<HighlighUIData> mHighlightDataCache;
    float mHintTime = 0;  // seconds until the move beckons again
};

/// A tutorial: it waits until it may begin, then goes from step to step.
class GuideCompositeTask {
public:
    GuideCompositeTask(GuideModule& pContext, const GuideTaskConfig& pConfig);

    /// Once a frame.
    GuideTaskState OnUpdate();
    void Abort();
    /// The present step while it runs, else null.
    const GuideSingleTask* RunningStep() const;
    bool IsLost() const { return State == GuideTaskState::Running && mChildren[mRunningTaskIndex]->IsLost; }
    std::string ToString() const;
    /// Whether it would begin now, if others let it.
    bool IsActivated() const { return !mActivateObserver || mActivateObserver->CheckCondition(); }

    const GuideTaskConfig& Config;
    GuideTaskState State = GuideTaskState::Waiting;

private:
    void OnSkip();
    void End(int pEventId);

    GuideModule& mContext;
    std::unique_ptr<IGuideObserver> mActivateObserver, mSkipObserver;
    std::vector<std::unique_ptr<GuideSingleTask>> mChildren;
    size_t mRunningTaskIndex = 0;
};

}  // namespace Tolvar::Guide
