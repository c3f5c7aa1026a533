/*
 * Declares two families of tables, each around a base that ends in 1, and four tables that stand
 * alone. GuideStep3 and GuideStep4 add DialogType after BoatCtrl, which gives them 13 columns
 * against 12 in GuideStep1, while GuideStep drops three and has 9. The variants derive their rows
 * from the base and point to its OwnType, so the base has to stay above them.
 */
#pragma once

#include "config/Table.h"

/// Tutorials, and what players show of themselves.
namespace ZelFramework::Scheme {

// Also sets the columns of GuideGroup3, GuideGroup4 and GuideGroup. Of the 14 here GuideGroup
// leaves out five and keeps 9. A column added here appears in all four tables unless it is also
// named in the list of GuideGroup, and a column renamed here has to be renamed in that list too.
TABLE(GuideGroup1,
      int Id; Text Desc; int Priority, GroupType, SubpackageID, TriggerConditions; Text Conditions; int TriggerTimeMax;
      Text GuideStepList; bool TaskEndShowUI; Text EndOpen, OpenUIName, Turn2RunningCondition;
      bool BreakAndResetOnEnterLevel;)

TABLE_LIKE(GuideGroup3, GuideGroup1)
TABLE_LIKE(GuideGroup4, GuideGroup1)

TABLE_WITHOUT(GuideGroup, GuideGroup1, GroupType, SubpackageID, TaskEndShowUI, Turn2RunningCondition,
              BreakAndResetOnEnterLevel)

TABLE(GuideStep1,
      int Id; Text Desc; int ProceType; bool IsKeyStep; int Front, Next; bool IsShowHallUI, IsShowStarBar;
      Text ActionData; int RoleFree; Text AIGroup, BoatCtrl;)

TABLE_WITH(GuideStep3, GuideStep1, BoatCtrl, int DialogType;)
TABLE_WITH(GuideStep4, GuideStep1, BoatCtrl, int DialogType;)
TABLE_WITHOUT(GuideStep, GuideStep1, IsShowStarBar, AIGroup, BoatCtrl)

TABLE(GameHallEventPriority,
      int Id, Priority; Text Info; int Type; Text Module; int Layer, CompleteMode; bool IsSave; Text ViewName;
      int Enforce, Group; float Delay; bool IsUnlock; int ClearQueueId, ActivityType, TriggerCount; bool ClearByPush,
      AllowInGuide; Text Depends, DependEventId, ForceEventId, BindView; bool PauseQueue;)

TABLE(AvatarFrame,
      int ID; Text Description; bool IsInitOpen, IsStatic; Text Sprite, Skeletal, Template, LockText; bool LockDisplay;
      int ActivityID, ItemID, ShowPriority; bool IsTimeLimited;)

TABLE(Badge,
      int ID; Text Description; bool IsInitOpen; Text Sprite, Skeletal, Template, LockText; bool LockDisplay;
      int CardStyleID, ItemID, ShowPriority;)

TABLE(HeadIcon,
      int ID; Text Description; int Type; bool IsInitOpen; Text Sprite, Skeletal, LockText; bool LockDisplay;
      int ItemID, ShowPriority, LandId;)

}  // namespace ZelFramework::Scheme
