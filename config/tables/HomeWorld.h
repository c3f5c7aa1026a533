#pragma once

#include "config/Table.h"

/// The home world: its lands, buildings and visitors.
namespace ZelFramework::Scheme {

TABLE(Area,
      int Id; Text Name; int Land; Text UnlockValue, Cost; int NewVistor; Text BuildingContain, ObstaclesContain, Cells,
      Cells1, CenterCellPoint, ExpandCameraCellPoint; float ExpandCameraOrthographicSize; bool IsCameraFocus;)

/// What players build on a land, stage by stage. Lands are drawn in GameData/Lands; cell "0,0" is the first of the first
/// line.
///
/// - Place. Scope is how many cells its square has on a side, and CellPoint the cell in the middle, "x,y", both even: a
///   square of 8 on "48,34" covers 44 to 51 and 30 to 37. DoneCells has a digit for each of its cells, line by line: 1
///   where the building stands. It needs lawn or beach, and no other building there. It opens with its Area.
/// - Stages. Cost has the price of each, "280,1600,3600", and Reward the decoration that each brings, by its Id in
///   GlobalDecoration, 0 for none.
/// - Looks. AssetID is its row in MetaAsset; Name is a term.
///
/// The other columns are empty in the rows that ship.
TABLE(Building,
      int Id, AssetID; Text Name, Desc, DescOffset; int Land, Area; Text UnlockValue, Cost, Reward; int Scope;
      Text TodoCells, DoingCells, DoneCells, CellPoint, CellSize; int BuildType, NewVistor; Text Parameter,
      BuildVisitor, IconPoint; int CelebrateNum; Text CelebrateNextAI, FormulaStartPosOffset, FormulaIDList;
      int CameraOrthographicSize; Text Focus, CenterOffset, EmployeeStart, EmployeeEnd; int RndObstacleRange;
      Text RndObstacles, StarEmojis, BuildingDialogues, BuildingActionInfos; float BuildDelayShowHallUI;)

TABLE_LIKE(Building3, Building)
TABLE_LIKE(Building4, Building)

TABLE(BuildFormula,
      int Id; Text Name, CNName, Desc, SecondTitle, Consume; int StarExp; Text IconRes; int HangingType, MountID;
      float ProduceSec; Text Price, FormulaDialogues; int ReviewRate; Text ReviewIDList;)

TABLE_WITHOUT(BuildFormula3, BuildFormula, ReviewRate, ReviewIDList)
TABLE_WITHOUT(BuildFormula4, BuildFormula, ReviewRate, ReviewIDList)
TABLE(FormulaData, int Id; Text Name, NameCN, Desc, IconRes; int Consume;)

TABLE(GlobalDecoration,
      int Id, AssetID, Order; Text Name; int Land, Area; Text UnlockValue; bool IsOpen; Text Cost, Reward;
      int DecorationType, Scope; Text Cells, CellSize; bool IsContinuously; int CelebrateNum; Text Description;)

TABLE(BoatGroup, int Id; Text BoatRouteIDs; int FirstID; Text ShowNum;)

TABLE(BoatsRoute,
      int Id, LandId; Text Boats, EnterRoute, OutRoute, Cycle, RepairCycle; int VisitorLeaveTime, BuildId, RouteType;
      bool IsManned; int SeatingCapacity; Text ActivationType; float QuickSpeed; int ForwardType; Text ShowHideTime,
      Actions;)

TABLE_LIKE(BoatsRoute4, BoatsRoute)
TABLE(Character, Text Id, Template, BodyMesh, HeadMesh, ToolsMesh, BodyTexture, HeadTexture, ToolsTexture;)

TABLE(GroupVisitor,
      int Id; Text VisitorNum, VisitorGroup1, VisitorGroup2, VisitorGroup3, VisitorGroup4, VisitorGroup5; int GroupAIId;)

TABLE(EventAI,
      int Id; bool IsOpen; int Priority; Text Conditions; int Rate, LandID; Text VisitorNum, AIGroupIDs, RangeType;)

TABLE(AIGroup, int Id; Text AIStepList, Name; int Priority;)

TABLE(AIStep,
      int Id; Text ConditionList, ActionInfo, NextAIId; int InterruptedAIID; Text Desc; int ActionType; bool IsShowCash;
      int RepeatCnt; bool IsSave, IsInteractionAction;)

TABLE(CameraLens,
      int Id; Text Desc; int Priority; bool CanBreakSelf, CanExecuteDuringGuide; Text LensInfo;
      bool NotChangeCameraLensSize;)

TABLE(Emoticon, int Id; Text Res; int EmoticonType; Text Parameter;)

TABLE(Land,
      int Id; Text Name, EditorName; int LandIndex, LandStarMax; Text UnlockValue; int VistorMax; Text LandAsset,
      AreaContain, LandStarXP, LandStarIncome; int Scope; Text Cells, Cells1, MoveScope, Bg, BgPos, BgSize, BgBottom,
      BgBottomScale, MinBgPos, WaterEffect, BoatsRouteIds, VisitorList, StarIcon; int SubpackageID; Text CameraRange,
      NpcPos, Lighting, GroupVisitorIDList, BgmBanks, Banks, RestartVisitorAI, VipGenerateRate, LandDialogues;
      int NormalAIGroupID; Text BoatGroups;)

TABLE(MetaAsset,
      int Id; Text TodoSprite, TodoSpritePos, TodoEffect, DoingSprite, DoingSpritePos, DoingEffect, DoingLightEffect,
      DoneSprite, DoneSpritePos, DoneEffect, DoneSkeletalEffect; int Is3D; Text Icon, Box, BuildVisitorPos, Interaction,
      BuildPart, RuinMesh;)

TABLE(MountAsset,
      int Id; Text Name; int MountAssetType; Text Res; float ContinueTime; int SkeletonIndex; float ShowTime,
      ReleaseTime; int FormulaID;)

TABLE(Obstacles,
      int Id, AssetID, Land, Area; Text Reward; int Scope; float ClearTime; Text TodoCells, DoingCells, DoneCells,
      CellPoint;)

TABLE(StarLeveUp,
      int ID, LandID, LandStar, HourlyEarning, Max, EntryPrice, StepEarn, BasicEarn, Exchange; bool IsSkipView;
      int RewardID, LevelEndCashAdd, KeyToCash;)

TABLE(Subpackage,
      int Id; Text Icon; int Condition; Text SubpackageNames; int RewardId; bool IsLock; int Next, LandId;
      float PackageLength; int SubpackageType, AutoPriority; Text Name;)

TABLE(TableTaskData,
      int Id; Text Name, Desc, Icon; int TaskType, Priority, SubType; bool IsInScene; Text VisitorAI; int VersionLimit;
      bool IsAutoAccept; Text AcceptConditions, ExpiredConditions; bool IsCanAcceptRepeat; int RepeatType, RepeatLimit;
      Text OriginSysType; int ConditionAccum; Text Conditions, ConditionsRnd; int StartStory, EndStory, ResetTime,
      EffectTime; bool IsAutoReward; Text Rewards; int RandomCnt; Text RandomRewards; int Point; Text Jump; int LandID,
      AreaID; Text TapDesc;)

TABLE_WITHOUT(TableTaskData3, TableTaskData, TapDesc)
TABLE_LIKE(TableTaskData4, TableTaskData3)

TABLE(Terrain,
      int Id; Text Sprite, SpritePos, Effect, EffectPos, CellPoint; int Is3D, UnlockAreaId, HideWhenUnlockAreaId,
      UnlockBuildId, HideWhenUnlockBuildId; Text SpriteScale, MaterialName;)

TABLE(TimeObstacles, int Id, RewardType, ItemId; Text NumList, StarAdd; int WeightValue;)
TABLE_LIKE(TimeObstacle4, TimeObstacles)
TABLE_LIKE(TimeObstacles4, TimeObstacles)
TABLE(VisitorDialogue, int Id; Text DialogueGroup; int MemberCnt;)

TABLE(VisitorInteractive,
      int Id; Text Desc, States; bool IsPendant; Text HelloActions, PendantActions; bool IsForwardScreen;
      int DialogueRate; Text DialogueTypesRate, RepeatDialogueTypesRate, ResortDialoguesRate, NormalDialoguesRate;)

TABLE(Vistor,
      int Id; Text Name; int Type; Text Description; float Speed; int MoveTime, QuarnStayTime, ActionId; Text AI,
      BoardAI, Asset, EffectsNode, InteractionPosOffset; int BodyType;)

TABLE(VistorAction,
      int Id; Text ActionName, Celebrate, Idle, IdleLoop, Walk, WalkSpeed, Wait, Greet, Run, RunSpeed, PendantIdle,
      PendantIdleLoop, PendantWalk, PendantWait, PendantRelease; float PendantWalkSpeed; Text BuildIdle, BuildIdleLoop,
      Interaction, SitOffset, Sitdown, SitIdle, SitIdleLoop, DineInSitOffset, DineIn, Build, MountAssetArgs;)

TABLE(VistorModel, int Id; Text Asset, Head, Root, FootLeft, FootRight, HandLeft, HandRight;)
TABLE(WorldBox, int Id, LandId; Text CellPoint, Scale, Effect; int RewardId, Type;)

TABLE(WorldCloud,
      int Id; Text Name; int Unlock; Text CellPoint, Sprite, SpritePos, Scale, Effect, CloudUnlock, Cells; bool IsOpen;
      int LandIndex; Text LevelBg;)

TABLE_LIKE(WorldLand, WorldCloud)
TABLE(WorldTerrain, int Id; Text CellPoint, Sprite, Scale, Effect;)

}  // namespace ZelFramework::Scheme
