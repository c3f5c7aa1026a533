/*
 * Lays out the rows of items, of rewards and of the offers that bring them. Tables refer to each
 * other by plain numbers, such as RewardId in Shop or RewardID01 in ShopData, and nothing in these
 * declarations checks that the row exists. Rewards go by their place in the table, so a row put in
 * before row 40 makes each reference to 40 or beyond mean another reward; new rows belong at the
 * end. Reward3 and Reward4 borrow their columns from Reward and change along with it.
 */
#pragma once

#include "config/Table.h"

/// What players can get, and offers of it.
namespace ZelFramework::Scheme {

// Has the same columns as Hengfu1Red in config/tables/Shop.h, in the same order and of the same
// types. Both are written out in full, so a column added here doesn't reach the other. Istrue is
// an int, unlike flags such as IsHide in ShopData, which are bool. Price holds whole numbers only;
// Price1 can hold a fraction.
TABLE(Hengfu2Flyer,
      int Id; Text Goal; int GoalId, OldGoalCount, GoalCount, RewardID, Istrue; Text Itemtxt, Subtitletxt; int Price;
      float Price1; Text Descrip;)

TABLE(InsufficientRes,
      int Id; Text ActivityName, TitleConfig, Description, BgImgConfig, MatchImgConfig, ImgContentConfig; int ViewEnum;)

TABLE(Item,
      int Id; Text Name; int Itemc; Text Icon, Desc; int Permission, Worth; float Worth2; int AddUpAudioId, Type,
      CardNum, MoveTarget, DisplayPriority; Text SkeletalRes; int ActivityRewardType, VisitorId; Text BuffIDList;)

TABLE(RegressReward, int Id; Text SegmentItemName, SegmentItemDesc; int LastLostLevel, RewardId, LimitedRewardId;)

TABLE(RegularSale,
      int Id, ActivityId; Text Description, BgFullConfig, BgLeftConfig, BgRightConfig, BgFrontLeftConfig,
      BgFrontRightConfig, ImgTopFullConfig, ImgTopBackConfig, ImgTopFrontConfig, ImgTitleConfig, TitleKey, TitleConfig,
      TimePartPos; int TimePartStyle; Text BigItemPos, SaleCardPos, ImgSaleLineConfig, ImgSaleCardBgConfig, CardTextKey,
      SaleCardTextConfig, ItemListPos, ImgItemListBgFullConfig, ImgItemListBgLeftConfig, ImgItemListBgRightConfig,
      ItemListNodePos; float ItemListNodeSpacing; Text ButtonBuyPos, ImgBtnBgConfig, ImgBtnImgConfig, BuyTextConfig,
      BtnClosePos, ShopId;)

/// Reward N is the Nth row. CommonItem: "item;count;…;…|item;count;…;…".
TABLE(Reward,
      int Id; Text Commit, Title, Subtitle; int ActivityID, Count; Text ShowItems, CommonItem, VipCardItem, CoinPushtem;
      int Type, ChestOpenType; Text DynamicRewardIDs;)

TABLE_LIKE(Reward3, Reward)
TABLE_LIKE(Reward4, Reward)
TABLE(RewardAminNumber, int Id; float Cnt1, Cnt2, Cnt3, Cnt4, Cnt5, Cnt6, Cnt7, Cnt8, Cnt9, Cnt10, Cnt11, Cnt12, Cnt13;)

/// Multipliers: "item;kind;value|item;kind;value".
TABLE(RewardMultiplier, int Id; Text Multipliers;)

TABLE(RewardPriority, int Id; Text Name; int Priority;)

TABLE(Shop,
      int Id; Text CommodityId, Type, Icon, Title, Tag, Desc; float USD; Text IDR; int GemValue, CashValue, RewardId;
      Text USDType;)

TABLE(ShopData,
      int Id; Text GoogleId, Name, Desc, ShowPrice; float Price; int Line, Style; Text GoodPanelTemplate,
      RewardTemplate, RewardTemplateBg; bool IsNeedPay; Text OtherPay, StartTime, EndTime, OpenCondition,
      DynamicOpenCondition; int GoodsType; Text Group, ShowPriority, DynamicPriority, DiscountTip; int DiscountNum;
      Text ShowPlace, ExtraRewards; bool IsHide; int Good; Text GoodStyleType; int RewardID01; Text RewardID01StyleType;
      int RewardID02; Text RewardID02StyleType; int RewardID03; Text RewardID03StyleType; int Front, Next;
      Text ResetTime; int BuyCnt; Text MoneyType; bool IsShowRedPoint; int GoldValue; Text BottomShopShowIcon;
      int ActivityId; Text MutexIDs, ReplaceIDs;)

TABLE(ShopStyleData, int Id; Text RewardUIConfigIDs, BgWidths, LayoutSpacings, ConstraintCounts;)

TABLE(SlidingGiftPack,
      int ID, giftID; Text slidePlace, GoodPanelTemplate, RewardTemplate, RewardTemplateBg; int giftType; Text giftName;
      int showOrder; Text SpecialConditionList;)

}  // namespace ZelFramework::Scheme
