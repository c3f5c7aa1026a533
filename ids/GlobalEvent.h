/*
 * Hands out the numbers by which events are told apart: first where each block begins, then the
 * names of the block from 1000 on. A name without a number takes the one after its neighbour, so a
 * name put into the middle of a run moves those behind it, and whoever holds one of them as a
 * plain number then means another event. New names belong at the end of a run, before the next
 * written number. The list writes its 1000 itself and does not read the constants, so the two have
 * to be changed together.
 */
#pragma once

#include "framework/events/EventIds.h"

namespace ZelFramework {

/// The first number of each block of events, so that no two overlap.
namespace HConst::EventConst {
// Reaches to 999, as the next block begins at 1000.
inline constexpr int FRAMEWORK_EVENT_ID_BEGIN = 0;
// Room for 2000 numbers, 1000 to 2999. The list below starts here with Global_Test and leaves
// gaps: its first run ends at 1022 and the next begins at 1031. The run from 1050 ends at 1104, so
// 96 more names fit in before 1201.
inline constexpr int GLOBAL_EVENT_ID_BEGIN = 1000;
// Has 1800 numbers, 3000 to 4799; one more would already be the first of the next block.
inline constexpr int Eliminate_EVENT_ID_BEGIN = 3000;
// The narrowest block, with 200 numbers from 4800 to 4999.
inline constexpr int DDA_EVENT_ID_BEGIN = 4800;
inline constexpr int UI_EVENT_ID_BEGIN = 5000;
inline constexpr int Cleanup_EVENT_ID_BEGIN = 6000;
// The highest block, so no other beginning bounds it from above.
inline constexpr int AUTO_TEST_ID_BEGIN = 9000;
}  // namespace HConst::EventConst

/// What the game's parts, windows and scripts tell each other.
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
          Global_BuildCameraDragUp, Global_BuildCameraAllTouchUp, Global_AdjustDeeplinkParsed, Global_EliPlayedAgain);

}  // namespace ZelFramework
