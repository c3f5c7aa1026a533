/*
 * Numbers the events block by block and keeps the source text of each block, from which EventIds()
 * rebuilds names and numbers at run time. The macro uses one list twice, as enumerators and,
 * stringized, as Text, so the two cannot drift apart. The parser depends on how the list is
 * spelled: a comma needs a space or line break after it, and an explicit number is a plain decimal
 * with spaces around its equals sign. Line breaks become single spaces in Text, so a list may be
 * wrapped freely. The ids are unscoped enumerators inside a struct, so they need the block's name
 * in front but convert to int by themselves.
 */
#pragma once

#include <string_view>
#include <utility>
#include <vector>

namespace ZelFramework {

/// The ids of the events of one block, usable as int; the blocks do not overlap. Text names them for EventIds().
#define EVENT_IDS(BLOCK, ...)                                  \
    struct BLOCK {                                             \
        enum Id : int { __VA_ARGS__ };                         \
        static constexpr std::string_view Text = #__VA_ARGS__; \
    };

// A name without a number is one above the name before it, so FrameworkInitDone is 1. A name put
// into the middle of a list therefore moves those behind it, up to the next explicit number. In
// GlobalEvent the run from 1040 ends at 1042 and the next starts at 1050, which leaves 1043 to
// 1049 free; the run from 1050 ends at 1104, before 1201. The compiler accepts two names with the
// same number, so a run that outgrows its gap would share ids without an error. The same holds
// between blocks, since an id passed as int no longer tells its block.
EVENT_IDS(FrameworkEvent, Test_FrameworkTest1 = 0, FrameworkInitDone)

EVENT_IDS(GlobalEvent, Global_Test = 1000, Global_SceneDownloadProgress, Global_SceneLoadProgress, Global_InitProgress,
          Global_GoGameInitState, Global_GameInitDone, Global_StartLevel, Global_BackHall, Global_RestartLevel,
          Global_Change_GMView_State, Global_InitGoalPos, Global_SetStep, Global_UICollectGoalEnd, Global_InitGoalData,
          Global_UpdateChargeProgress, Global_UpdateLevelProgress, Global_EliLevelNoStep, Global_EliLevelSuccess,
          Global_StoreReview, Global_EliChargeRotate, Global_EliChargeEffectActivate, Global_EliLevelDeadGame,
          Global_EliChangeMagicSelectedState, EventLoadingfinish = 1031, EventBeginLoading, Global_GoReGengXinState,
          Global_GoGameInitFromReGengXinState, Global_EliActivateCharge = 1040, Global_EliActivateChargeFirst,
          Global_EliGoalCompleted, Global_ChangeLevelState = 1050, Global_ChangeGameState, Global_ChangeChargeState,
          Global_ClickGuideMask, Global_ClickGuideSkip, Global_ClickButton, Global_Eli_SingleClick, Global_Eli_Swap,
          Global_BeforeChangeRelease, Global_EliUseCompletedMagic1, Global_EliUseCompletedMagic2,
          Global_EliUseCompletedMagic3, Global_EliApplyChargeEffect, Global_EliColorfulGenerate,
          Global_LevelSuccessFinished, Global_EliLevelDead, Global_OpenUIView, Global_ClickToggle,
          Global_EliTriggerProp, Global_LevelCameraAnimCompleted, Global_GuideFinish, Global_GuideSingleTaskFinish,
          Global_Recordable, Global_ChargePop, Global_CashProgress, Global_CashCount, Global_CashTime,
          Global_InitABTestId, Global_SetABTestId, Global_UICollectCash, Global_ShopBuySuccess, Global_ShopBuyFail,
          Global_ClickAnyWhere, Global_GuideBegin, Global_GuideSkip, Global_UICollectDiamond, Global_UICollectCashItem,
          Global_UIPlayPuzzFly, Global_UIPlayPuzzFlyFinish, Global_AddEliminateActivityCollector,
          Global_Add50PVPLevelTip, Global_FacebookLoginSuccess, Global_FacebookLoginFail, Global_StarProcessFlyEnd,
          Global_ViewResume, Global_ShopCheckSuccess, Global_CreateActivityItem, Global_OnCellDestroy,
          Global_SubmitCellEliminateData, Global_FaceBookGetUserInfoSuccess, Global_ChangeHeartValue,
          Global_AdjustRewardCoinInBonusTime, Global_EliReshuffleBoard, Global_EliUseCompletedMagic4,
          Global_EliUseCompletedMagic5, Global_GuideSingleTaskBegin = 1201, Global_MultiBoardMoveStageCompleted,
          Global_BuildCameraMinMaxZoomChanged, Global_BuildCameraZoomValChanged, Global_EliSetGoalUICompleted,
          Global_AppleLoginSuccess, Global_AppleLoginFail, Global_OpenUIViewBeforeOpenAnim, Global_OnLevelInitCompleted,
          Global_OnBuyAddStep, Global_AfterLevelLose, Global_OnRecoverLevelEnd, Global_EliSyncGoalState,
          Global_OnShowLevelRewardView, Global_ReshuffleSuccess, Global_ReshuffleFailed,
          Global_FivePersonCompetitionGetNote, Global_EliLevelDeadBeforeRestartLevel, Global_AfterUseStep,
          Global_SetTopMatchRoundNum, Global_StartRecoverLevel, Global_SetDDAIndex, Global_BeforePlayLevelEnterAnim,
          Global_ChangeBg, Global_AfterPlayLevelEnterAnim, Global_AdjustAttributionChanged, Global_EnteredLevelFromGM,
          Global_ShowUIView, Global_HideUIView, Global_FacebookFriendsUpdated, Global_Quarn_LoadFinish,
          Global_LevelRewardCollect, Global_BuildCameraDragDown, Global_BuildCameraHideGameHallUI,
          Global_BuildCameraDragUp, Global_BuildCameraAllTouchUp, Global_AdjustDeeplinkParsed, Global_EliPlayedAgain)

EVENT_IDS(EliminateEvent, Eli_Board_Stable = 3000, Eli_Step_Use, Eli_Recordable_Click1, Eli_Recordable_Click2,
          Eli_Recordable_Swap, Eli_Recordable_Magic1, Eli_Recordable_Magic2, Eli_Recordable_Magic3,
          Eli_Recordable_CreatePropRow, Eli_Recordable_CreatePropCol, Eli_Recordable_CreatePropFly,
          Eli_Recordable_CreatePropBomb, Eli_Recordable_CreatePropRainbow, Eli_Recordable_CreateNormal1,
          Eli_Recordable_CreateNormal2, Eli_Recordable_CreateNormal3, Eli_Recordable_CreateNormal4,
          Eli_Recordable_CreateNormal5, Eli_Recordable_CreateNormal6, Eli_Recordable_CreateNormalRand,
          Eli_Recordable_CreateNormal8, Eli_Goal_Completed, Eli_Level_OnBefore, Eli_Level_OnEnd,
          Eli_Recordable_ReleaseCharge, Eli_Recordable_AddStep, Eli_Recordable_BoosterPropRow,
          Eli_Recordable_BoosterPropCol, Eli_Recordable_BoosterPropBomb, Eli_Recordable_BoosterPropRainbow,
          Eli_Recordable_AddStepPropRow, Eli_Recordable_AddStepPropCol, Eli_Recordable_AddStepPropBomb,
          Eli_Recordable_AddStepPropRainbow, Eli_Recordable_BoosterPropFly, Eli_Recordable_AddStepPropFly,
          Eli_IsCloudMovingBegin, Eli_IsCloudMovingEnd, Eli_Level_OnRunningBefore, Eli_Goal_AllCompleted,
          Eli_Recordable_WinStreakPropRow, Eli_Recordable_WinStreakPropCol, Eli_Recordable_WinStreakPropFly,
          Eli_Recordable_WinStreakPropBomb, Eli_Recordable_WinStreakPropRainbow, Eli_AutoTriggerProp,
          Eli_Recordable_MagicRow, Eli_Recordable_MagicCol, Eli_EliminateCoin, Eli_Recordable_BoardStable,
          Eli_OnGiveBoosterRewardCompleted, Eli_OnGiveWinStreakRewardCompleted, Eli_SyncCellViewAndLogic,
          Eli_SwapCombineRowCol, Eli_SwapCombineFly, Eli_SwapCombineBomb, Eli_SwapCombineRainbow, Eli_SwapLine2,
          Eli_SwapLineFly, Eli_SwapLineBomb, Eli_SwapLineRainbow, Eli_SwapFly2, Eli_SwapFlyBomb, Eli_SwapFlyRainbow,
          Eli_SwapBomb2, Eli_SwapBombRainbow, Eli_SwapRainbow2, Eli_OnRainbowLinkBegin, Eli_OnRainbow2Trigger,
          Eli_GenPropByMatch, Eli_GoalCollect, Eli_Recordable_SetDDA, Eli_DisableInputFrameLoop, Eli_TriggerRainbow)

EVENT_IDS(DDAEvent, DDA_StepDataRecordCompleted = 4800)

EVENT_IDS(UIEvent, UI_Test = 5000, UI_Change_Canvas_SortingOrder, UI_Refresh_Canvas_SortingOrder)

EVENT_IDS(CleanupEvent, ObstacleMoveAway = 6000, CollectTartget, ToolsTriggerObstacle, ResetCleanupLevel)

EVENT_IDS(AutoTestEvent, ToInitState = 9000, ToRunningState, ToPauseState, ToStopState, ToReStart, OnLevelInitCompleted,
          OnReshowLevelFinished, OnGoalsAllCompleted, OnSwapInvalid, OnClickInvalid, OnValidOperation,
          OnCheatingOperation, OnLevelRunningBegin, SetAIInputActive, GenPropByMatch, SetShowLevelHeadSkeletal,
          ShuffleOnNoHints, OnAutoGenerateLevelResConfig)

#undef EVENT_IDS

/// Names and numbers of a block, for Lua and for readable logs: EventIds(GlobalEvent::Text).
std::vector<std::pair<std::string_view, int>> EventIds(std::string_view pText);

}  // namespace ZelFramework
