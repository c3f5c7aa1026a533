/*
 * Lays out the rows of the card and coin pusher tables and enters each table in the catalogue. No
 * table here builds on another, so they can be changed one at a time and their order in the file
 * has no effect on the columns. Values that name rows elsewhere, such as ItemId or CardIDs, are
 * plain numbers or texts, and nothing in these declarations ties them to the other table.
 * CardRoundData spells its first column id where CardData has Id, and only Keys::AnyCase has a
 * lookup that ignores this difference.
 */
#pragma once

#include "config/Table.h"

/// The collection of cards, and the coin pusher.
namespace ZelFramework::Scheme {

// The numbered fields are separate columns, not arrays, so each needs its own key and code cannot
// index them by number. The five minimum values come first and the five maximum values after them,
// so the two bounds of a round are not neighbours in the payload. There are 32 columns, 13 int and
// 19 Text. A row whose texts are all missing takes 129 bytes: 1 for presence and 32 times 4, as a
// missing text is only its length of -1. The payload carries no names, so swapping two int columns
// would go unnoticed by a reader of older data.
TABLE(CardData,
      int Id; Text Name, Img, Description; int CardType; Text Decompose; int Star; Text Rates1, Rates2, Rates3, Rates4,
      Rates5, Rates6, Rates7, Rates8, Rates9, Rates10, Rates11, Rates12, Rates13, Rates14, Rates15;
      int Round1_MinCumulativeValue, Round2_MinCumulativeValue, Round3_MinCumulativeValue, Round4_MinCumulativeValue,
      Round5_MinCumulativeValue, Round1_MaxCumulativeValue, Round2_MaxCumulativeValue, Round3_MaxCumulativeValue,
      Round4_MaxCumulativeValue, Round5_MaxCumulativeValue;)

TABLE(CardGroupData,
      int Id; Text Name, CName, Img, EnterIconImgPos, Description, CardIDs, CompleteCardShowOrder, RewardId,
      VisitorInfo; int Theme, VipId, ColorType; bool DefaultUnLock; int UnLockTaskId; bool ShowOnLockView;
      Text EnterIconBg, EnterIconNameBg, EnterIconNameCfg, DetailIconBg, DetailRewardIconBg, DetailTitleCfg, LockedImg,
      DetailBgAddress, DetailRoleIcon; int OffsetY; Text CelebrateViewRoleBgSpName, CelebrateViewLogoSpName,
      CelebrateViewShadowSpName, CelebrateViewNameBgSpName, CelebrateViewNameTextMat; int VipGiftRewardID;
      Text MailContent, MailHeadAddress; int LensGiftAIStep; Text WildExchangeBarBgL, WildExchangeBarBgR,
      WildExchangeBarLabelTextCfg, CardBottomBg, CardNameTextCfg;)

TABLE(CardPackData,
      int Id, ItemId; Text Desc, Img, BubbleIcon; int CardNum, GuaranteeStar, MaxGoldCard; Text CardPoolWeighting;
      int GuaranteeType, GuaranteeNum, GuaranteeReward, GuaranteePackOpenNum;)

TABLE(CardRoundData,
      int id, CardSessionId, RoundId; Text RoundName, Img, Item1, Item2, Item3Type; int Item3Num; Text RewardTitle,
      Rates, CumulativeValue, MaxCumulativeValue;)

TABLE(CardSessionUIConfig,
      int Id, SubPackageID, GuideInfoID, PushViewSoundId; Text MainViewLockGraphic, MainViewBaseBgGraphic,
      MainViewBaseBgGrainGraphic, MainViewTopGraphic, MainViewCenterBaseBgGraphic, MainViewGrandPrizeBgGraphic,
      MainViewGrandPrizeLabelBgGraphic, MainViewGrandPrizeLabelMat, MainViewRoundBgCfg, MainViewRoundTitleTextCfg,
      MainViewGrandPrizeTreasureGraphic, GrandPrizeTreasureSkeletalTemplateAddress, MainViewCompleteLabelTextMat,
      PopViewBoardGraphic, PopViewTitleConfig, PopViewTitleCntGraphic, PushViewTextMatName, PushViewCntCfg,
      ExchangeBoxBaseBgGraphic, ExchangeMainViewTitleMat, ExchangeMainViewBannerTextMat, ExchangeMainViewBannerGraphic,
      ExchangeMainViewCurrencyBarGraphic, ExchangeMainViewTreasureBarGraphic, ExchangeTreasureGraphicArray,
      ExchangeConfirmViewTitleMat, ExchangeConfirmCntBgGraphic, ExchangeConfirmTopArrowGraphic,
      ExchangeConfirmBottomArrowGraphic, CountDownViewLabelMat, CountDownViewCntGraphic, BadgeItemID, BadgeRewardPosCfg,
      BadgeUserInfoPosCfg, CommonTabBtnGraph;)

TABLE(CoinPusherAnimation, int Stage, Score; bool Change, IconChange;)

TABLE(CoinPusherCoinDrop,
      int CoinType; float Probability, DynamicRate, PushLimitProbability; int PushLimit,
      NewbieTriggerRequiredPushCoinCount, CoolingLowerLimit, BottomTriggerRequiredPushCoinCount,
      PushLimitBottomTriggerRequiredPushCoinCount, CollectScore, InvalidDropCollectScore, CompensationPushCoinCount;
      bool BlockersUpGuaranteed;)

TABLE(CoinPusherFrame, int Id; Text Sprite, SkeletalRes;)
TABLE(CoinPusherLevelConfig, int Index, LevelInterval, Level;)
TABLE(CoinPusherRobotFrame, int Day; float Rate;)
TABLE(CoinPusherStageConfig, int Stage, Score, Reward;)

TABLE(CoinPusherValueConfig,
      int Day; float Rate; Text LevelBall; bool HFDouble; int InitialConsumables; Text InvationRank; int BlockersPush,
      DynamicRateMinMagicBall, DynamicRateReacueMinRate, FarmeItemId, FarmeId;)

}  // namespace ZelFramework::Scheme
