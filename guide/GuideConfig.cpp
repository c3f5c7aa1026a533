/*
 * Names the fields of the tutorial configuration for Engine::Fields and checks the rules between
 * them. GuideConfig::Describe then completes the tasks: one without steps gets a copy of a shared
 * step, so each task has at least one afterwards.
 */
#include "guide/GuideConfig.h"
#include "engine/core/NamedEnum.h"

namespace Tolvar::Guide {

void GuideSingleTaskConfig::Describe(Engine::Fields& pFields) {
    LIST_FIELDS(ActivateCondition, AC_WaitTime, IsInLevelGoingGuide, IsDynamicGuideInLevel, LockLevelOperation,
                LockLevelOperationAfterFinished, LockLevelLogic, LockLevelLogicAfterFinished, LockLevelDynamicGuide,
                LockLevelDynamicGuideAfterFinished, LockUIOperationInLevel, LockUIOperationInLevelAfterFinished,
                AllowGiveReward, AllowGiveRewardAfterFinished, HideMatchHint, HideSkipButton,
                AllowSetLevelStateToRunningAfterFinished, PopWnd, TxtContent, PopWndPosition, PopWndPositionYOffset,
                Arrow, ArrowUpPosition, ArrowDownPosition, Mask, CircleMaskCenterPos, CircleMaskRadius,
                RectangleMaskLDPos, RectangleMaskRUPos, RectangleMaskLDNodePath, RectangleMaskRUNodePath,
                UseMaskSmoothEdge, PlayMaskAnimation, HighlightBoardType, HighlightGrids, Obstacle, IsFreeToPlay,
                IsHideMaskAfterFinish, IsHighlightUI, HighlightUIPaths, FingerAnimType, FingerPosition,
                IsAutoSetFingerPosition, IsAutoSetFingerPositionByUIPath, AutoSetFingerPositionByUIPath,
                IsHideFingerAfterFinish, ShowDynamicGuide, FinishCondition, SingleClickBtnPath, SingleClickTogglePath,
                SingleClickGridPos, SwapGridPosBegin, SwapGridPosEnd, SingleClickGrids, WaitTime);
    // A step that ends with a click on the mask needs a mask to be clicked.
    pFields.Check(Mask != MaskType::None || FinishCondition != GuideCondition::ClickMask,
                  "无遮罩的情形下完成条件不可设置为单击遮罩!");
}

void GuideTaskConfig::Describe(Engine::Fields& pFields) {
    LIST_FIELDS(GuideId, ActivateCondition, LevelId, ActivityId, LevelRange, UIName, Obstacle, DynamicGuideType,
                DynamicGuidePriority, BeforeMaxCombinePropCount, BeforeMaxProp2Count, IsCanSkip,
                IsCanTriggerInOtherGuide, Tasks);
    // Finished tasks and the GuideDataType numbers are saved under the same keys. 1 and 2 are
    // taken, so the lowest id for a task is 3.
    pFields.Check(GuideId > static_cast<int>(GuideDataType::OneLevelFailCount), "needs a GuideId of its own");
    // Steps may be missing only for the two kinds of task that GuideConfig::Describe has a shared
    // step for.
    pFields.Check(!Tasks.empty() || Obstacle != Eliminate::CellType::None ||
                      ActivateCondition == GuideCondition::DynamicGuideInLevel,
                  "has no steps");
}

void GuideConfig::Describe(Engine::Fields& pFields) {
    LIST_FIELDS(TriggerDynamicGuideMaxCountInLevel, AfterStableTime, DynamicGuideCoolDownStepCount, DynamicGuideStep,
                ObstacleStep, TaskCfg);
    // Runs after the fields are listed, since it needs both the tasks and the shared steps.
    for (GuideTaskConfig& task : TaskCfg) {
        if (!task.Tasks.empty()) {
            continue;
        }
        const bool isObstacle = task.Obstacle != Eliminate::CellType::None;
        // A task with an obstacle takes ObstacleStep, even if it is a dynamic guide. The step is
        // copied, so the changes below leave the shared one as it was.
        GuideSingleTaskConfig& step = task.Tasks.emplace_back(isObstacle ? ObstacleStep : DynamicGuideStep);
        step.Obstacle = task.Obstacle;
        // Replaces whatever text the shared step had: a task for Line2 gets "GuideLine2".
        step.TxtContent =
            "Guide" + (isObstacle ? Engine::NameOf(task.Obstacle) : Engine::NameOf(task.DynamicGuideType));
    }
}

}  // namespace Tolvar::Guide
