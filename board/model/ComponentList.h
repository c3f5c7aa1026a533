/*
 * Numbers the component types at compile time by their places in one list. Numbers start at 0:
 * ApplyChargeEffect has 0, and WinStreakReward, the last of 210, has 209. Writing struct before a
 * name declares the type in Tolvar::Eliminate where it is not known yet, so this header needs no
 * component's definition. The names stand in alphabetical order without regard to case, so a new
 * one usually lands in the middle and moves all that follow up by one. The checks after the list
 * pin its length and three of its places, so that such a move shows when compiling.
 */
#pragma once

#include "framework/TypeList.h"

namespace Tolvar::Eliminate {

/// Everything an entity can carry; a component's place here is its number. This also declares them. Flags have no
/// definition anywhere: only their presence counts.
using ComponentTypes = ZelFramework::TypeList<
    struct ApplyChargeEffect, struct AutoTriggerProp, struct AutoTriggerPropCtrl, struct BeFlySelectedData,
    struct BeRainbowSelected, struct BigCell, struct BigCellAnchorData, struct BigCellRef, struct BigCellSize,
    struct BigCellSizeReal, struct BirdExitComp, struct Board, struct BoardEnterProcessor, struct BombWaveDatas,
    struct Bottom, struct BottomCollection, struct BunnyCellDataComp, struct BunnyCtrl, struct BunnyDataComp,
    struct CameraMovingTask, struct Cell, struct CellCfg, struct CellColor, struct CellGeneratingData,
    struct CellParams, struct ChainData, struct ChangeFallingState, struct ChargeItem, struct ChargeLockData,
    struct ChargeLockOperation, struct ChargeMgr, struct ChargeScore, struct CheckCount, struct CheckSameColorByRainbow,
    struct ClickAnimEffectComp, struct CloudCellData, struct CloudCtrl, struct CloudMovingData, struct CloudsCtrl,
    struct CollectorData, struct CollectorMgr, struct CollectorQue, struct CollectorRef, struct CombineCell,
    struct CrabCtrl, struct DDAMgr, struct DelayCameraMoving, struct DelayCollectFootcloth,
    struct DelayCompleteRewardGive, struct DelayConvertToOtherCell, struct DelayDestroy, struct DelayEliminateCell,
    struct DelayEliminateCrab, struct DelayEliminateGrid, struct DelayGenerateCloudData, struct DelayHintComp,
    struct DelayProcessDirSkill, struct DelayProcessNonDirSkill, struct DelayRainbowTrigger, struct DelaySkillTrigger,
    struct DelayTriggerProp, struct DestroyCell, struct DestroyEffect, struct DirectEliminateCell,
    struct DivingHelmetCtrl, struct DynamicLockFrame, struct EliDataRecord, struct EliminateAndGenerateCellData,
    struct EliminateCellData, struct EliminateDataRecorder, struct EliminateReasonCfg, struct EliminatingCell,
    struct ExtraInfoInProp, struct FallingCell, struct FallingCompletedData, struct FallingData, struct FallingState,
    struct FindMaxColor, struct FlyCfgData, struct FlyFlyingData, struct FlySelectCount, struct FlySelectTarget,
    struct FootclothGenerateType, struct FootclothTempTag, struct GeneratingCell, struct GoalMgr,
    struct GoalsLayersRecorder, struct GridPos, struct GState, struct GuideMgr, struct HintMgr, struct Hp,
    struct IceCellData, struct IceCtrl, struct IsBeFlyAttack, struct IsBigCell, struct IsBigCellAnchor,
    struct IsBigCellCanFalling, struct IsBirdExit, struct IsBombWaving, struct IsConvertToOtherCell, struct IsDestroy,
    struct IsEliminateCell, struct IsFootclothLevel, struct IsGoalLevel1, struct IsGoalLevel2, struct IsGrid,
    struct IsHasCrab, struct IsHasOctopus, struct IsHideGrid, struct IsInfiniteHp, struct IsJoinMatch,
    struct IsLockGridMovable, struct IsMovable, struct IsNeedDelayMatchAll, struct IsNeedEliminateAfterSwap,
    struct IsNeedMatchAll, struct IsNeedMove, struct IsRainbow2, struct IsRainbowSelectTarget, struct IsSelectedByFly,
    struct IsSelectedByRainbow, struct IsShiftable, struct IsShowing, struct IsSlideEnter, struct IsSlideExit,
    struct IsStable, struct IsSuperProp, struct IsSwappable, struct IsThrowingBottomCell, struct IsTriggerByRainbow,
    struct IsTriPropByInput, struct IsUnselectable, struct JellyCtrl, struct JellyFishCtrl, struct JellyFishData,
    struct LastFallingDirData, struct LastInfluencedTime, struct LevelStateMgr, struct LightBoxData,
    struct LockAndDelayEliminate, struct LockCellEliminate, struct LockingGrid, struct LockMatch, struct LogicEffect,
    struct LogicFrameScale, struct LogicLayer, struct LogicView, struct MagicDoveCtrl, struct MagicMgr, struct Mid,
    struct MoleMgr, struct MoveCoolTime, struct MultiBoardGoals, struct MultiBoardMgr, struct NeedEliminateIce,
    struct NeedGenerateFootcloth, struct NewCloudCtrl, struct NewPointMgr, struct NextHintData,
    struct NormalEliminateData, struct OpEffectRecorderCtrl, struct OpEffectTag, struct PopcornMachineMgr,
    struct Position, struct PropCombineProp, struct PropEffect, struct PufferCtrl, struct PunchStrengthTesterCheckData,
    struct PunchStrengthTesterCtrl, struct PunchStrengthTesterPropData, struct PurpleGrassCtrl, struct Rainbow2Data,
    struct RainbowCfgData, struct RainbowSelectTargetData, struct RainbowSpecialPropData, struct RainbowTimer,
    struct ReadyChargeTimer, struct ResourceInfo, struct RewardMgr, struct RocketData, struct RocketFlyData,
    struct Score, struct ScoreAreaInGroup, struct ScoreUpdateByCollector, struct ScoreUpdateByGoalLevel2,
    struct ScreenLayer, struct ShufflingBoard, struct SkillEffectComp, struct SlideEnterComp, struct SlideExitComp,
    struct SlideIndex, struct SrcCell, struct StampAlbumCtrl, struct StepMgr, struct SuitcaseMgr, struct SunflowerData,
    struct SushiCtrl, struct SwapDir, struct SwapGridData, struct SwappingCell, struct ThrowCellData, struct Tick,
    struct TileCtrl, struct ToLogicInput, struct Top, struct TortoiseCtrl, struct ValidEliminateData_Bomb,
    struct Widget, struct WinStreakReward>;

// Catches a name that is added or lost by accident, for instance when two changes to the list are
// merged. It sees only the length: one type taken out and another put in leaves 210 and passes. A
// misspelt name is no error in the list itself, since struct declares whatever it does not find;
// it simply counts as one more component with a number of its own, and this line is then the first
// to fail.
static_assert(ComponentTypes::Size == 210);  // a new component: one more here, and the places below move on
// Three samples of the numbering, which tell roughly where the list has changed. A type put in
// before GridPos moves them to 88, 89 and 203; one between GState and Tick moves only Tick, to
// 203; one after Tick moves none of them, and only the length above tells. GridPos and GState also
// pin the sorting: a sort that puts capitals before small letters would swap them, as S then comes
// before r. Types that trade places elsewhere go unnoticed here, though their numbers change.
static_assert(ComponentTypes::IndexOf<GridPos> == 87 && ComponentTypes::IndexOf<GState> == 88 &&
              ComponentTypes::IndexOf<Tick> == 202);

}  // namespace Tolvar::Eliminate
