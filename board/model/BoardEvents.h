#pragma once

#include "framework/events/EventIds.h"

namespace ZelFramework {

/// What a board tells of its play. Those named Eli_Recordable_… stand for what the player did, in the level's record.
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
          Eli_GenPropByMatch, Eli_GoalCollect, Eli_Recordable_SetDDA, Eli_DisableInputFrameLoop, Eli_TriggerRainbow);

/// What a board tells those who play it by machine.
EVENT_IDS(AutoTestEvent, ToInitState = 9000, ToRunningState, ToPauseState, ToStopState, ToReStart, OnLevelInitCompleted,
          OnReshowLevelFinished, OnGoalsAllCompleted, OnSwapInvalid, OnClickInvalid, OnValidOperation,
          OnCheatingOperation, OnLevelRunningBegin, SetAIInputActive, GenPropByMatch, SetShowLevelHeadSkeletal,
          ShuffleOnNoHints, OnAutoGenerateLevelResConfig, OnReshowRefused);

}  // namespace ZelFramework
