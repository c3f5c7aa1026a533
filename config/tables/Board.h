#pragma once

#include "config/Table.h"

/// The board's pieces, and what the program needs for itself: devices, errors, tracking.
namespace ZelFramework::Scheme {

/// A row for each kind, colour and number of hit points: Id = 1,000,000 + CellType * 10,000 + CellColor * 100 + Hp.
/// Drawings of levels call it by its Name; Describe is for people.
///
/// - What it is. LogicLayer: 0 below the floor, 1 the floor, 2 a piece, 3 a cover, 4 a widget. IsBigCell: it covers
///   several grids. EliminateReason: what hits it, as numbers of that enumeration, "5|6|8"; big cells have it in their
///   settings. LockBombEliFrame: for so many ticks after the first, other bombs of the same rainbow do not hurt it.
/// - Its looks. TemplateName is its view, and SpriteName the picture in it. DestroyEffectName is played when it goes.
///   RainbowSelectedEffectName is the node of the view that glows while a rainbow holds it. A higher ScreenLayer is
///   drawn above.
/// - Goals. A goal for GoalId counts it, as ProvideGoalCount units, and is shown as GoalUISprite. CollectTemplateName
///   flies there, with GoalSprite and ShadowSprite; empty: nothing flies. An event that gathers it shows that on the
///   board with the two pictures that begin with Activity.
/// - What flies aim at. The highest Score is hit first: GoalScore where the level asks for the cell, GoalScoreArea when
///   a whole area is hit there, those with _Group when the cell is the last of its group to be hit.
/// - What may happen to it: IsSwappable, IsMovable (it falls), IsJoinMatch, IsSelectedByFly, IsSelectedByRainbow,
///   IsShiftable (it takes part when a board is rearranged). Below a cover with IsLockGridMovable nothing falls.
TABLE(Cell,
      int Id; Text Name, Describe; bool IsBigCell; int LockBombEliFrame; Text TemplateName, SpriteName,
      DestroyEffectName, RainbowSelectedEffectName, CollectTemplateName, GoalSprite, GoalUISprite; int GoalId;
      Text ShadowSprite, ActivityCollectItemSpriteName, ActivityCollectItemGlowSpriteName; int CellType, CellColor;
      Text EliminateReason; int Hp, ProvideGoalCount, LogicLayer, ScreenLayer, Score, GoalScore, GoalScoreArea,
      GoalScore_Group, GoalScoreArea_Group; bool IsSwappable, IsMovable, IsLockGridMovable, IsJoinMatch,
      IsSelectedByFly, IsSelectedByRainbow, IsShiftable;)

TABLE(AutoTestScore,
      int Id; Text Name, Describe; bool IsBigCell; int CellType, CellColor, Hp, EliScore, GenScore, GoalScoreAdjust;)

TABLE(BotLevelTable,
      int LevelId; Text botlevel1, botlevel2, botlevel3, botlevel4, botlevel5, botlevel6, botlevel7, botlevel8,
      botlevel9, botlevel10;)

TABLE(DDARankTrigger, int Id; Text Desc; int ConditionId, DDARank, Priority, Probability;)
TABLE(Buff, int Id; Text Name; int EffectType; Text BuffInfo; int ChangeType, ChangeValue;)

/// The row of cash level N is the Nth, from 0.
TABLE(Cash,
      int Level; Text Image; int Exp, HourlyEarning, Max, StepEarn, EntryPrice, Count; Text Reward; int Exchange,
      BasicEarn;)

TABLE(GlobalConfig,
      int MinLevel, MaxLevel, OneMoveWorth, LevelEarnCashExp, DailyDealRefresh, LevelABTest1, LevelABTest2,
      LevelABTest3, LevelABTest4, InitCash, InitGem, InitKey; Text InitLand;)

/// Named settings, one per row. The game reads some by their position in the list.
/// ArrayIntVal separates its numbers by "," or ";".
TABLE(GlobalConfigData,
      int Id; Text Name, Desc; int UseValueType, IntVal; float FloatVal; Text StringVal; bool BoolVal; Text ArrayIntVal,
      ArrayFloatVal, ArrayStringVal, ArrayBoolVal, ListIntVal, TableVal;)

TABLE_LIKE(GlobalConfigData3, GlobalConfigData)
TABLE_LIKE(GlobalConfigData4, GlobalConfigData)

/// Offsets for screens with odd shapes; Id is the model name of the device.
TABLE(DeviceAdapter, Text Id, Name; int ViewOffsetY, HallOffsetY; float CloseBtnOffsetY;)

TABLE(ErrorCode, int Id; Text Name, Des;)
TABLE(AdjustRecord, Text EventName, GoogleEventRecordName, EventRecordName, AdjustEvent;)

TABLE(AmpActivityCheck,
      Text Id, Desc; int StageSort, ActivitySort; Text NewActivityBotBottomScore, NewActivityBotLevel,
      NewActivityBotTopScore, NewActivityBuff, NewActivityCoinValue, NewActivityCountdown, NewActivityFinishTokenCost,
      NewActivityGroupID, NewActivityGroupScore, NewActivityId, NewActivityName, NewActivityPushTaskId, NewActivityRank,
      NewActivityRewardID, NewActivityScore, NewActivityTotalScore, NewActivityRoundScore, NewActivityStage,
      NewActivityStageTokenCost, NewActivityState, NewActivityType, NewActivityUseCoins, NewActivityUseItemValue,
      NewActivityWinLevels, NewActivityRoomScore, NewActivityCurrentLevel, NewActivityPushType, NewActivityJoinPage,
      NewActivityResultType, NewActivityPushChoose, GameTime, NewActivityPeriodCounts, NewActivityTotalRounds,
      NewActivityLevelRounds, NewActivityRewardType, NewActivityTokens, NewActivityTotalTokens;)

TABLE(AmpEventCheck, Text Id, Desc, KeyType; bool IsCheckRange; Text ValueRange;)
TABLE(GiftCode, Text ID, description; int LimitTimes, RewardID, StartTime, EndTime;)
TABLE(ActionData, int Id; Text Info;)

}  // namespace ZelFramework::Scheme
