#pragma once

#include "framework/core/ModuleBase.h"
#include "guide/DynamicGuideInLevelCtrl.h"
#include "guide/GuideTask.h"
#include "guide/GuideView.h"

namespace Tolvar::Guide {

/// Teaches the player the game. What is taught, when and how is data: GuideConfig1 to 4 for the players' test groups,
/// of which a missing one is as the first. Each tutorial that the player has not finished waits for its time.
///
///     guide.RefreshGuideTasks(group);
///     guide.InitGuideView(board);
class GuideModule : public ZelFramework::Core::ModuleBase {
public:
    GuideModule() { sInstance = this; }
    ~GuideModule() override { sInstance = nullptr; }
    /// Null before the modules start and after their end.
    static GuideModule* Instance() { return sInstance; }

    ZelFramework::HEnum::ContextType ContextType() const override { return ZelFramework::HEnum::ContextType::Guide; }

    /// The overlay; without it nothing is taught.
    void InitGuideView(Eliminate::BoardView& pBoard);
    Engine::Handle<GuideView> View;
    bool IsEnable = true;

    void RefreshGuideTasks(int pGroup);
    /// Begins those of these tutorials that the player has not finished.
    void Teach(GuideConfig pConfig);
    bool CheckIsRunningGuideTask() const;
    /// Whether the level is to wait for a tutorial before it begins.
    bool CheckIsValidEnterLevelGuide(int pLevel) const;
    /// Breaks off the tutorials that run; they begin again when their time comes.
    void AbortAllGuideTask();
    /// Nothing has been learned; the next refresh brings it back.
    void ClearGuideData();

    /// While a step waits for something on the board, only that is allowed.
    bool CheckIsAllowLevelOperation_Swap(GridPosition pBegin, GridPosition pEnd) const;
    bool CheckIsAllowLevelOperation_Click(GridPosition pPosition) const;

    /// All tutorials by their numbers, for developers.
    std::map<int, GuideTaskState> GetTaskStates() const;

    // ---- For the tasks

    DynamicGuideInLevelCtrl DynamicGuide;
    /// How often the player has released the charge.
    int ChargeUseCount = 0;
    void OnTaskEnded();

    void OnLateUpdate() override;

private:
    void InitServices() override {}
    void Internal_Init() override;
    void Internal_Dispose() override;

    void AbortAllBut(bool (*pIsSpared)(const GuideCompositeTask& pTask));
    void OnLevelOver(int pEventId, const ZelFramework::Value&, const ZelFramework::Value&);
    void OnStepUse(int, const ZelFramework::Value&, const ZelFramework::Value&);
    void OnBeforeChangeRelease(int, const ZelFramework::Value&, const ZelFramework::Value&);
    /// The step that decides what may be done on the board, or null.
    const GuideSingleTaskConfig* DecidingStep() const;
    void LetLevelBegin() const;

    static inline GuideModule* sInstance = nullptr;

    std::shared_ptr<const GuideConfig> mConfig;
    std::vector<std::shared_ptr<GuideCompositeTask>> mTaskLst;  // what the player has not finished
};

/// Whether these are the grids that the step wants to be swapped.
bool IsSwapOf(const GuideSingleTaskConfig& pStep, GridPosition pBegin, GridPosition pEnd);

}  // namespace Tolvar::Guide
