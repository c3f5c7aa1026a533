#pragma once

#include "board/model/components/Records.h"
#include "framework/Value.h"
#include "guide/GuideConfig.h"

#include <optional>

namespace Tolvar::Guide {

/// Teaches special pieces while levels are played: when the board has come to rest and offers a move that the player
/// has not made often enough, it chooses the task that shows such moves. That one begins in the guide's next update or
/// not at all.
class DynamicGuideInLevelCtrl {
public:
    void Init();
    void Dispose();

    /// What is not learned yet; lives as long as it is used here.
    void RefreshGuideTasks(const GuideConfig& pConfig, const std::vector<const GuideTaskConfig*>& pTasks);
    /// Offers a task, or offers it again.
    void Add(const GuideTaskConfig& pTask);
    /// Whether it is the task's turn. Since it was chosen, the level may have ended or a window opened above it.
    bool IsChosen(const GuideTaskConfig& pTask) const;
    /// Whether a task was chosen that has not begun.
    bool IsWaiting() const { return mChosen != nullptr; }
    /// The move that the chosen task is about.
    std::optional<Eliminate::HintData> CurHintData;
    /// The grids of CurHintData.
    std::vector<GridPosition> FillHintGPos() const;
    /// The task has shown its move.
    void OnHintCompleted(const GuideTaskConfig& pTask);
    /// Nobody has read about the move: it may come again soon.
    void TakeBack();

    /// Called after the tasks have been updated.
    void OnLateUpdate(bool pIsShowing);

    /// False while a step of the guide forbids it, and for some moves after each move that was shown.
    bool IsCanProcessDynamicGuide = true;

    /// Forgets how often the player has made each kind of move.
    void ClearGuideData();

private:
    using Value = ZelFramework::Value;
    void OnLevelState(int, const Value& pState, const Value&);
    void OnBoardStable(int, const Value&, const Value&);
    void OnStepUse(int, const Value&, const Value&);
    void OnOperation(int pEventId, const Value&, const Value&);

    bool IsWanted(const GuideTaskConfig& pTask) const;
    void Search();
    void CoolDown();

    const GuideConfig* mConfig = nullptr;
    std::vector<const GuideTaskConfig*> mPriorityList;
    const GuideTaskConfig* mChosen = nullptr;
    int mLevelCount = 0;          // of tasks in this level
    int mCoolDownStepCount = 0;   // moves
    std::optional<float> mDelay;  // seconds until the search
};

}  // namespace Tolvar::Guide
