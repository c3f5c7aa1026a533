#pragma once

#include "board/model/components/Records.h"
#include "framework/Value.h"
#include "framework/core/ModuleBase.h"
#include "guide/GuideConfig.h"

#include <optional>

namespace Tolvar::Eliminate {
class BoardView;
class EcsEnv;
}  // namespace Tolvar::Eliminate

namespace Tolvar::Guide {

class GuideView;

/// Teaches the player the game, a task at the start of a level:
///
///     guide.InitGuideView(board);
///     guide.RefreshGuideTasks(group);
///
/// Whoever touches something else instead is left alone until the next start of the game.
class GuideModule : public ZelFramework::Core::ModuleBase {
public:
    GuideModule();
    ~GuideModule() override;
    /// Null before the modules start and after their end.
    static GuideModule* Instance() { return sInstance; }

    ZelFramework::HEnum::ContextType ContextType() const override { return ZelFramework::HEnum::ContextType::Guide; }

    void InitGuideView(Eliminate::BoardView& pBoard);
    std::unique_ptr<GuideView> View;

    /// What the players of this test group have not learned yet.
    void RefreshGuideTasks(int pABTestId);
    bool CheckIsRunningGuideTask() const { return mRunning; }
    /// While the level is still there. What was not finished comes again with the next one.
    void AbortAllGuideTask();
    /// While a move is shown, only that one is allowed.
    bool CheckIsAllowLevelOperation_Swap(Eliminate::GridPosition pBegin, Eliminate::GridPosition pEnd) const;
    bool CheckIsAllowLevelOperation_Click(Eliminate::GridPosition) const { return !mMove; }

    void OnLateUpdate() override;

private:
    void InitServices() override {}
    void Internal_Init() override;
    void Internal_Dispose() override;

    void Begin(const GuideTaskConfig& pTask);
    void OnSwap(int, const ZelFramework::Value&, const ZelFramework::Value&);
    void OnClickMask(int, const ZelFramework::Value&, const ZelFramework::Value&);
    void Finish(int pEventId);

    static inline GuideModule* sInstance = nullptr;

    Eliminate::EcsEnv* mEnv = nullptr;
    std::vector<GuideTaskConfig> mTaskLst;  ///< not finished
    const GuideTaskConfig* mRunning = nullptr;
    std::optional<Eliminate::HintData> mMove;
};

}  // namespace Tolvar::Guide
