/*
 * Lays out the rows of deals, daily rewards, check-ins and passes. The tables for GoldenPass and
 * GoldPass have similar names but separate layouts: GoldPassItem has FreeItemShow and
 * PassItemShow, which GoldenPassItem lacks. Only the GoldenPass pair has variants ending in 4,
 * which borrow its columns and follow its changes.
 */
#pragma once

#include "config/Table.h"

/// Deals, daily rewards and passes.
namespace ZelFramework::Scheme {

// UnlockValue is an int here, while Area, Building and Land in config/tables/HomeWorld.h have it
// as Text. The weights can be fractions, unlike WeightValue in DailyReward.
TABLE(DailyDeal,
      int Id; Text Title, Comment, Reward, Image, Currency; int InitPrice, RisePrice, MaxPrice; float InitWeight,
      IncreaseWeight; Text UnlockType; int UnlockValue;)

TABLE(DailyReward, int Id; Text Name; int ItemId, ItemNum, WeightValue, Quality, LevelMin, LevelMax;)
TABLE(DynamicPricingPack, int Id, PayKvalue, Stage1, Stage2, Stage3, Stage4, Stage5, Stage6, Stage7, Stage8;)

TABLE(DynamicRewards,
      int Id; Text TaskConditions, UserSegmentItems; int ValidDuration; Text ShowItems, LimitRewards, LimitRewardsVip,
      LimitRewardsCoinPush; int Next, ChaimCooldown, Type, ChestOpenType;)

TABLE(CheckinData, int Id, LevelMin, LevelMax; Text SegmentType; int Priority; Text StageDays, StageReward, DayReward;)
TABLE(Goods, int Id; Text Name, Desc; int Cost1, Cost2; Text Discount, Items;)

TABLE(Hengfu1Red,
      int Id; Text Goal; int GoalId, OldGoalCount, GoalCount, RewardID, Istrue; Text Itemtxt, Subtitletxt; int Price;
      float Price1; Text Descrip;)

TABLE(GoldenPassGroup,
      int Type; Text Description, TaskIdList, PopupShowItem, Size; int RewardLimitNum, LoopType, TargetNum;
      Text LoopItemShow; int LoopItemReward;)

TABLE_LIKE(GoldenPassGroup4, GoldenPassGroup)
TABLE(GoldenPassItem, int TaskID; Text Note; int TaskType, TargetNum, FreeItemReward, PassItemReward;)
TABLE_LIKE(GoldenPassItem4, GoldenPassItem)
TABLE(GoldPassGroup, int Type; Text Description, TaskIdList; int LoopLimitNum;)

TABLE(GoldPassItem,
      int TaskID; Text Note; int TaskType, TargetNum; Text FreeItemShow; int FreeItemReward; Text PassItemShow;
      int PassItemReward;)

}  // namespace ZelFramework::Scheme
