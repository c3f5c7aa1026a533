#pragma once

#include "config/Table.h"

/// Levels: which file each is, what it brings, and how it looks.
namespace ZelFramework::Scheme {

TABLE(Level,
      int Id, Designer; Text Name; int EditorId; Text GameHallRes; int Hard; Text Item, Award; bool IsChargeActivate,
      Is1001Unlimited, Is1002Unlimited, Is1003Unlimited, Is3001Unlimited, Is3002Unlimited, Is3003Unlimited;
      int FirstLevelCom, CountLevelCom; Text LevelScene;)

/// The levels of one test group. Level N is the Nth row, whatever its Id. LevelScene is a row number of LevelScene, or
/// several, "2|5", to draw one from; Award a row number of Reward.
TABLE(Level1,
      int Id, Designer; Text Name; int EditorId; Text GameHallRes; int Hard; bool EnableDDA; int DDAStepD2, DDAStepD1,
      DDAStep, DDAStepI1, DDAStepI2; Text Item; int Award, IsChargeActivate, Is1001Unlimited, Is1002Unlimited,
      Is1003Unlimited, Is3001Unlimited, Is3002Unlimited, Is3003Unlimited; Text LevelScene; int FirstLevelCom,
      CountLevelCom; Text LoadingConfig; bool IsBackToHallAfterLevelSuccess; int ChargeScoreMultiple;
      Text WellDoneConfig; int PassRate, CoinExpectation;)

TABLE_LIKE(Level2, Level1)
TABLE_WITH(Level3, Level1, Is3003Unlimited, int Is3004Unlimited, Is3005Unlimited;)
TABLE_LIKE(Level4, Level3)
TABLE(LevelExtraStep, int Id, ExtraStep;)

TABLE(LevelPreSelectBottomAssets,
      Text ActivityName, BgConfig, ImgTitleJoinConfig, ImgTitleRankConfig, ImgTitleRewardConfig, TitleKey,
      StartTitleStyle, FinishTitleStyle, StartTextKey, FinishTextKey, IconConfig, IconRewardBoxConfig, IconRankConfig;)

TABLE(LevelPreSelectBottomPriority,
      int ActivityType; Text ActivityName; bool JoinInfo, RankingInfo, RewardInfo; int Priority; bool OnlyFirstWin;
      int RankingType;)

/// Scene N is the Nth row.
TABLE(LevelScene, int Id; Text Bg; int Board;)

TABLE(LevelStep, int Id, Cost; Text Item; int Step;)
TABLE(LevelStepAni, int Id; Text Duration;)

TABLE(NoStepLoss,
      int Id, ActivityType; Text Description; bool IsCollectLost, IsRewardLost; int Priority, LostIconType;
      Text IconPath, LostText;)

/// Only the first row counts: what the moves left over in a won level are worth.
TABLE(RemainStep,
      int remainstep, level0, level1, level2, level3, level4, level5, level6, level7, level8, level9, level10, level11,
      level12, level13, level14, level15, level16, StepOne; float StepMultiple; int MaxStep;)

/// The levels of the top-levels mode, 15 to a group. An EditorId stands only once in a table.
TABLE(TopLevel1,
      int Id, GroupId, EditorId; Text GameHallRes; int Hard; bool EnableDDA; int DDAStepD2, DDAStepD1, DDAStep,
      DDAStepI1, DDAStepI2; Text Item; int Award, IsChargeActivate, Is1001Unlimited, Is1002Unlimited, Is1003Unlimited,
      Is3001Unlimited, Is3002Unlimited, Is3003Unlimited, Is3004Unlimited, Is3005Unlimited; Text LevelScene;
      int FirstLevelCom, CountLevelCom; Text LoadingConfig; bool IsBackToHallAfterLevelSuccess; int ChargeScoreMultiple;
      Text WellDoneConfig;)

TABLE_LIKE(TopLevel2, TopLevel1)
TABLE_WITH(TopLevel3, TopLevel1, WellDoneConfig, int PassRate;)
TABLE_LIKE(TopLevel4, TopLevel3)

/// The first row holds the order of the groups, "1|2|3".
TABLE(TopLevelSetting, int Id, Periods; Text GroupSequence;)

TABLE(WellDone, int Id; Text Key;)

}  // namespace ZelFramework::Scheme
