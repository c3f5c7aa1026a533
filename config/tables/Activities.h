/*
 * Declares row structs, table classes and the TableType objects through which the catalogue and
 * the payload writer reach them. Most tables stand alone; ActivityNew3, ActivityNew4 and
 * MiniLevelInGmae are built on another table, which has to be declared above them. MiniLevelInGmae
 * and MiniLevelInGame are two different tables whose names differ by two swapped letters. The
 * first lacks four columns in its payload, yet its row struct inherits those fields, so code that
 * reads them compiles and sees 0 or a missing text. Field names double as JSON keys, so correcting
 * a spelling such as ActiityID or KictOutIDs makes the lookup ask for another key.
 */
#pragma once

#include "config/Table.h"

/// Events that last for a time, teams, and what is pushed to phones or asked of players.
namespace ZelFramework::Scheme {

// The field list is used twice, as members of the struct and as the text from which the columns
// come, so moving or inserting a field also changes the payload and older payloads no longer fit.
// A row with Type 7, ActivityName "Dig", two flags and UnlockTask 0 begins with 1 presence byte, 4
// for Type, 4 + 3 for the name, 1 + 1 for the flags and 4 for UnlockTask: 18 bytes up to there.
// ActivityNew3 and ActivityNew4 take their columns from here, so an edit changes all three tables.
TABLE(ActivityNew,
      int Type; Text ActivityName; bool IsDynamicActivity, IsOpen; int UnlockTask; bool IsNeedRequestData;
      Text OpenSegmentType, Date, DaySec, WeekDays, PerStatePush; int JoinType; Text OpenCondition; bool IsLocalAward;
      int AutoAward; bool ManualAward; int Priority, GroupId, PriorityInGroup, GameHallNode; Text SkeletalIdle,
      SkeletalRunning, SkeletalCollect; int SkeletalInterval; bool NeedEntryAndExitAni; Text ExtraArgs, MutexIDs,
      ReplaceIDs; int SubpackageId, ParticipationCount, VictoryCount; Text MiniCycleDuration; int MiniCycleCooldown;
      Text NextActivityId; int UnitType, TotalUnitCnt, UnitInternalCnt; bool IsPlayerInEachUnit; Text Bot,
      RealPlayerMatchingRule; int Ranking; Text RankingReward; int InternalRanking; Text InternalRankingReward,
      StagePoints, StageReward; int StageRewardDistribution, StageFailureType; Text ActivityEndRule, SelfEndRule,
      ActivityResourceCost, EndConversionRule, ActivityExtraParams, NetworkParams;)

TABLE_LIKE(ActivityNew3, ActivityNew)
TABLE_LIKE(ActivityNew4, ActivityNew)

TABLE(ActivityEvent,
      int Id; Text Name, Desc, Template, Entrance, EntranceScript; bool IsOpen; int Weight, DateType; Text Date, Time,
      UnlockTaskAndConditions, UnlockTaskOrConditions, UnlockUserSegmentItems, CompleteTaskConditions;
      int CompletePayCondition, Duration; bool IsAutoReward; Text Rewards; bool CloseWhenAward, TimeoutClose; int Next;
      Text Cooldown; int PerDayLimit; Text PushIDs; int ActivityPriorityChange, ActivityID;)

TABLE(ActivityMultiple,
      int Id, ActivityType; Text Description; int BaseNumType; Text BaseNum; int IsDifficultyMultiply;
      Text LevelMultiple; int IsItemMultiply; Text ItemMultiply, PreselectNewShowIcon;)

TABLE(ActivityStatusOrder, int Id; Text ActivityName; int ActivityStatus, StatusPriority;)
TABLE(Activity50PVPreward, int Id, RewardId; Text Icon;)
TABLE(ActivityDigPieceConfig, int ID; Text PieceName, Sprite, SpriteBg, Size, SpritePos, MovePos; int MoveRotate;)

TABLE(ActivityDigStageConfig,
      int Id; Text StageNameKey, PieceContain, BoardGrids, FullIdle, Idle, Open, OpenIdle; bool Is2Layers;
      Text TemplateName, HallAnim, GateName, CheckerBoard;)

TABLE(ExchangeReward, int Type; Text Title, Copywriting, ActivityResourceCost, EndConversionRule;)

TABLE(ACTInsufficientRes,
      int Id; Text ActivityName, TitleConfig, Description, BgImgConfig, MatchImgConfig, ImgContentConfig; int ViewEnum;)

TABLE(ActivityInsufficientR,
      int Id, ActivityId; Text TitleConfig, Description, BgImgConfig, MatchImgConfig, ImgContentConfig;)

TABLE(ActivityLastChance,
      int Id; Text ActivityName, TitleConfig, Description01, Description02, BgImgConfig, ImgContentConfig; int ItemId;)

TABLE(ActivityFinishPopup,
      int Id, ActivityId; Text Description, ImgTitleConfig, TitleKey, TitleConfig, ImgContentConfig, TimePartPos,
      InfoKey, InfoConfig, BtnImageBgConfig, BtnImageConfig, BtnTextKey, SkeletalMaskSpirte, BtnTextConfig, BtnClosePos;)

TABLE(ActivityPushPopup,
      int ActivityId; Text Description, TopImgConfig, ImgTitleConfig, TitleKey, TitleConfig, ImgContentConfig,
      TimePartPos; int TimePartStyle; Text InfoKey, InfoConfig, BtnImageBgConfig, BtnImageConfig, BtnTextKey,
      BtnTextConfig, BtnClosePos, BtnInfoPos; bool IsNeedInfo; Text MaskSkeletalConfig, SkeletalPosConfig,
      UpperLevelSkeletalConfig; float MaskSkeletalPlayTime, UpperLevelSkeletalPlayTime; Text DelayedDisplayNode;
      float DelayedDisplayTime; Text SkeletalMaskSpirte, LeftSkeletalMaskSpritePos, RightSkeletalMaskSpritePos, Sounds,
      SoundsLenth, VideoAppear, VideoIdle, VideoFirstTexture;)

TABLE(ActivityStageStart,
      int Id, ActivityId; Text Description, BgConfig, ImgTitleConfig, TitleKey, TitleConfig, ImgContentConfig,
      TimePartPos; int TimePartStyle; Text InfoKey, InfoConfig, BtnImageBgConfig, BtnImageConfig, BtnTextKey,
      BtnTextConfig, BtnClosePos, BtnInfoPos; bool IsNeedInfo;)

TABLE(ActivityGuide, int ID; Text Commit, Title, Subtitle, Step1, Step2, Step3, Icon1, Icon2, Icon3;)
TABLE(KestrunFinalStageConfig, int Id; Text Des; int FinalMemberNum, Prob, RewardId;)
TABLE(KestrunHeadStageConfig, int Id; Text Des; int SuccessNum, FailNum;)
TABLE(KestrunReward, int Id, Next; Text RType, Reward;)
TABLE(KestrunScore, int Id, UserSegmentItemID; Text Desc; int Score;)
TABLE(KestrunScoreToReward, int Id, Score; Text Reward;)

TABLE(MiniLevelGlobal,
      int MiniLevelID; Text Title; int ConditionTask; Text Image, Template; int Reward, SubpackageID; Text Sounds;)

TABLE(MiniLevelInGame,
      int MinigameID; Text BG, CleanCompleteImage; float Stage1Target; int Stage1CollectTarget; Text Stage1Tool,
      Stage1ToolSounds, Stage1Obstacle, Stage1RealTexture, Stage1ObstacleEffect; float Stage2Target; Text Stage2Tool,
      Stage2Obstacle, Stage2ObstacleEffect; float Stage3Target; Text Stage3Tool, Stage3Obstacle, Stage3ObstacleEffect;)

TABLE_WITHOUT(MiniLevelInGmae, MiniLevelInGame, CleanCompleteImage, Stage1CollectTarget, Stage1ToolSounds,
              Stage1RealTexture)

TABLE(NameStyle,
      int ID; Text Description; bool IsInitOpen; Text Material, Skeletal, LockText; bool LockDisplay; int ActivityID,
      ItemID, ShowPriority; bool IsTimeLimited;)

TABLE(Push,
      int Pushid; Text PushType, description; int type; Text PushData; int PushTimes; bool status; Text PushCondition,
      ActivityPushTime, ABTest; bool IsIgnoreTimeLimit;)

TABLE(RndNickName, int Id; Text NickName, HeadRes; int GoldFrame, GoldName; Text BadgeTimeRange;)
TABLE(RobotElo, int Id, ActiityID, Level, Elo;)

TABLE(SurveyData,
      int Id; Text Title, SubTitle, Image, BtnText; int FrameType; Text QuestionLink, SurveyCode, Condition, StartTime,
      EndTime; int Priority; Text MutexIDs, KictOutIDs; int CD, RewardID;)

TABLE(TeamLogo, int Id; Text Base, Image, Description;)
TABLE(TeamMessageNotifyConfig, int NotificationMsgType; Text Desc, SubTypeArr; int RewardId;)

TABLE(TeamMessageUIConfig,
      int Type; Text Desc; bool ShowHeadIcon; Text HeadIconNodeScaleFactor, HeadIconNodePosLeft, HeadIconNodePosRight,
      MsgTypeUIPosLeft, MsgTypeUIPosRight;)

TABLE(TeamScore, int Id, Stage1Score, Stage2Score, Stage3Score; Text Stage1RewardID, Stage2RewardID, Stage3RewardID;)
TABLE(TimeParameter, int Id; Text TimeType; int ParameterValue; Text SegmentItemDesc; int SegmentID;)

TABLE(TorviskStageConfig,
      int Stage, InitialTokensNumber, Reward, PerShotTokens, PerShotMarbles; Text LuckyShot, DynamicLuckyShot,
      DynamicDeviate, DynamicTendency;)

TABLE(UserSegment, int Id; Text SegmentType, SegmentName, SegmentDesc, ItemIDs;)
TABLE(UserSegmentItem, int Id; Text SegmentItemName, SegmentItemDesc, TaskIDs, Properties;)

}  // namespace ZelFramework::Scheme
