/*
 * Holds the tunable numbers of the board's rules as plain structs, which are filled from text once
 * and then shared read-only. BoardSettings is the root, with one member for each topic and
 * CellConfigs for the single kinds of cells. A struct names its readable members in FIELDS, or in
 * FIELDS_AND when those of its base belong to it too, and the ReadValue overloads cover types that
 * have no such list. BoardSettings::Read is the way in: it has Describe fill, number and check
 * everything, after which rules read the members directly or ask Skill, EffectLst and
 * GetCollectGoalCfg.
 */
#pragma once

#include "board/model/GridPosition.h"
#include "board/model/Vocabulary.h"
#include "board/rules/CurvePaths.h"
#include "engine/core/Data.h"
#include "engine/core/NamedEnum.h"
#include "framework/HInt.h"

#include <array>
#include <map>
#include <memory>
#include <vector>

namespace HMath {
// Stands in the namespace of HInt, where argument-dependent lookup can find it. The number passes
// through a float, so fractions are accepted, but no more digits survive than a float holds.
inline void ReadValue(const Engine::DataNode& pNode, HInt& pValue) {
    pValue = HInt(pNode.As<float>());
}
}  // namespace HMath

/// What can be tuned about the rules. Whole numbers are milliseconds, or ticks where the name ends in Frame or
/// FrameCount; speeds are units of the board a second.
namespace Tolvar::Eliminate {

/// A list of its row and its column.
inline void ReadValue(const Engine::DataNode& pNode, GridPosition& pValue) {
    const auto place = pNode.As<std::array<int, 2>>();
    // The order matters: [3, 5] is row 3, column 5.
    pValue = {place[0], place[1]};
}
inline void ReadValue(const Engine::DataNode& pNode, EliminateReasonSet& pValue) {
    // Cleared first, so the list in the text replaces what the set held before instead of adding
    // to it. An empty list therefore gives an empty set.
    pValue = {};
    for (EliminateReason reason : pNode.As<std::vector<EliminateReason>>()) {
        pValue.Add(reason);
    }
}

// ---- Skills of the special pieces, their combinations and the boosters

/// What happens to a grid that a skill reaches.
struct SkillEffect {
    // A flat record for all kinds of effect: the members for locking, converting, generating and
    // highlighting are present whatever Effect says.
    SkillEffectType Effect = SkillEffectType::Eliminate;
    // The type is written with its namespace because the member has the same name and would
    // otherwise hide it inside the struct.
    Eliminate::EliminateReason EliminateReason = Eliminate::EliminateReason::None;
    ColorType Color = ColorType::None;
    GridLockReason LockReason = GridLockReason::Default;
    LockTimeType TimeType = LockTimeType::StaticTime;
    // Milliseconds, like GeneratingTime and HighlightTime below.
    int LockTime = 0;
    CellConvertType ConvertType = CellConvertType::Default;
    CellType ConvertCell = CellType::None;
    ColorType ConvertColor = ColorType::None;
    int ConvertHp = 0;
    // Starts at -1, unlike ConvertHp, so 0 can be told apart from a value that was never set.
    int ConvertCellParams = -1;
    CellGeneratingType GeneratingType = CellGeneratingType::None;
    int GeneratingTime = 0;
    SkillName ConvertSkill = SkillName::Row;
    int HighlightTime = 0;
    Engine::Curve HighlightAnimCurve;  ///< how bright the grid is; without keys, as the view settings say
    // A member added to the struct has to be added here too, under the same name, or the text
    // cannot set it.
    FIELDS(Effect, EliminateReason, Color, LockReason, TimeType, LockTime, ConvertType, ConvertCell, ConvertColor,
           ConvertHp, ConvertCellParams, GeneratingType, GeneratingTime, ConvertSkill, HighlightTime,
           HighlightAnimCurve)
};

/// An area around a place, reached by a wave or at once.
struct SkillSequence_NonDir {
    // Milliseconds. Directional sequences have a delay of their own under the same name, so only
    // the one in the half that SkillType picks matters.
    int DelayTriggerTime = 0;
    SkillAreaSelector AreaSelector = SkillAreaSelector::SinglePoint;
    bool IsEffectCenter = false;
    // 1 is therefore the centre alone, and 3 is the centre with two rings around it.
    int AreaRange = 1;  ///< rings of rectangles and circles, the centre is the first
    // Decides which of the following numbers must be filled: with ByTime, Describe insists on
    // usable speeds, while with SameTime they may stay 0.
    SkillTriggerType TriggerType = SkillTriggerType::SameTime;
    // The wave may start at 0 if the acceleration is positive: 0 with an acceleration of 20 passes
    // the check in Describe, 0 with 0 does not. A negative acceleration passes only while the sum
    // of the two stays above 0.
    int TriggerBeginVelocity = 0;
    // Must be above 0 for a wave, however large the other two are.
    int TriggerMaxVelocity = 0;
    int TriggerAcceleration = 0;
    int SameTime = 0;
    bool NeedRecordDynamicLockTime = false;
    bool NeedApplyPropRound = false;
    bool NeedApplyPropRoundUp = false;
    bool NeedApplyPropRoundDown = false;
    bool NeedApplyPropRoundLeft = false;
    bool NeedApplyPropRoundRight = false;
    bool NeedCenterPropRound = false;
    // Used only while the sequence is not directional; SkillSequence::EffectLst makes that choice.
    std::vector<SkillEffect> EffectLst;
    FIELDS(DelayTriggerTime, AreaSelector, IsEffectCenter, AreaRange, TriggerType, TriggerBeginVelocity,
           TriggerMaxVelocity, TriggerAcceleration, SameTime, NeedRecordDynamicLockTime, NeedApplyPropRound,
           NeedApplyPropRoundUp, NeedApplyPropRoundDown, NeedApplyPropRoundLeft, NeedApplyPropRoundRight,
           NeedCenterPropRound, EffectLst)
};

/// Flies or a rainbow, which look for their targets.
struct SkillSequence_Dir {
    // Has no speeds, unlike the area above, so Describe checks nothing in this half.
    int DelayTriggerTime = 0;
    SkillTargetSelector TargetSelector = SkillTargetSelector::FlyStrategy;
    // Starts as ByTime, whereas an area starts as SameTime. The wave check in Describe looks only
    // at the area's trigger, so this value never asks for a speed.
    SkillTriggerType TriggerType = SkillTriggerType::ByTime;
    // Milliseconds.
    int TriggerIntervalTime = 0;
    std::vector<SkillEffect> EffectLst;
    FIELDS(DelayTriggerTime, TargetSelector, TriggerType, TriggerIntervalTime, EffectLst)
};

// One step of a skill. Both halves are present at all times and SkillType tells which one counts,
// so code that reads NonDirData or DirData directly must look at SkillType first.
struct SkillSequence {
    Eliminate::SkillType SkillType = Eliminate::SkillType::NonDirectional;
    SkillSequence_NonDir NonDirData;
    SkillSequence_Dir DirData;
    // Not in FIELDS, since Describe assigns it: numbering starts at 0 with the first skill and
    // runs on through all of them. Ids therefore have no gaps and stay below
    // BoardSettings::SequenceCount. Adding a sequence to one skill shifts the ids of the skills
    // after it, so an id means something only together with the settings it came from.
    int Id = 0;  ///< its place among all sequences
    FIELDS(SkillType, NonDirData, DirData)

    const std::vector<SkillEffect>& EffectLst() const {
        // Spares callers the choice between the halves. Any type but Directional gets the area's
        // list. The result is a reference into this sequence and lasts no longer than it does.
        return SkillType == Eliminate::SkillType::Directional ? DirData.EffectLst : NonDirData.EffectLst;
    }
};
// Has no FIELDS because it is not read directly: Describe collects the lists by skill name and
// moves each one here.
struct SkillCfg {
    // Set by Describe to the position in BoardSettings::Skills, so the first entry's Row holds
    // only until then for the others.
    SkillName Skill = SkillName::Row;
    // Empty for a skill that the text does not mention, which is not an error; loops over it then
    // do nothing.
    std::vector<SkillSequence> SkillSeqLst;
};

// ---- The board's own rules

enum class ETurnSwitchType { BoardStable, OpEffectComplete };

/// What a goal still asks for counts as so many layers, by kind.
struct GoalLayerCalculateConfig {
    // These are weights, all starting at 1, so that kinds count alike until the text says
    // otherwise. With 2 for BirdScore, a bird still asked for counts as two layers.
    int GeneralLayerScore = 1, WoodboxLayerScore = 1, CabinetLayerScore = 1, CameraScore = 1, BottleLayerScore = 1,
        BirdScore = 1, SunflowerLayerScore = 1, IceLayerScore = 1, JellyScore = 1, CocoLayerScore = 1,
        SuitcaseScore = 1, SuitcaseLayerScore = 1, NestLayerScore = 1, PufferScore = 1, PersiennesLayerScore = 1,
        Sandwich1Score = 1, Sandwich2Score = 1, LightBoxScore = 1, CrabScore = 1, DolphinLayerScore = 1,
        TortoiseScore = 1, RocketScore = 1, WoodboxColorfulScore = 1, FootclothScore = 1, ParterreProvideLayer = 1,
        ParterreScore = 1, SandScoreE = 1, SandScore = 1, DivingHelmetScore = 1, PopcornMachineScore = 1,
        PopcornScore = 1, WalrusScore = 1, JewelryLayerScore = 1, NewCloudLayerScore = 1, SushiScore = 1,
        TileLayerScore = 1, BarrelBombLayerScore = 1, SharkCageScore = 1, StampScore = 1, BunnyScore = 1,
        JellyFishLayerScore = 1, MoleSandLayerScore = 1, MoleLayerScore = 1, ChainLayerScore = 1, MagicDoveScore = 1;
    FIELDS(GeneralLayerScore, WoodboxLayerScore, CabinetLayerScore, CameraScore, BottleLayerScore, BirdScore,
           SunflowerLayerScore, IceLayerScore, JellyScore, CocoLayerScore, SuitcaseScore, SuitcaseLayerScore,
           NestLayerScore, PufferScore, PersiennesLayerScore, Sandwich1Score, Sandwich2Score, LightBoxScore, CrabScore,
           DolphinLayerScore, TortoiseScore, RocketScore, WoodboxColorfulScore, FootclothScore, ParterreProvideLayer,
           ParterreScore, SandScoreE, SandScore, DivingHelmetScore, PopcornMachineScore, PopcornScore, WalrusScore,
           JewelryLayerScore, NewCloudLayerScore, SushiScore, TileLayerScore, BarrelBombLayerScore, SharkCageScore,
           StampScore, BunnyScore, JellyFishLayerScore, MoleSandLayerScore, MoleLayerScore, ChainLayerScore,
           MagicDoveScore)
};

// The largest group, covering turns, falling, swapping, generating, hints and the special pieces.
// Its numbers start at 0, which is no usable setting for the speeds: Describe refuses a board on
// which nothing would fall.
struct EliLogicCfg {
    // Matching, turns, input
    bool EnableMatchFilter = true;
    bool EnableMatchPointSelector = true;
    int AddScore_Goal = 0;
    // Ticks, as is the count in the next member; neither may be compared with the millisecond
    // values further down.
    int CheckBoardStableFrameCount = 0;
    int CheckOpEffectCompleteFrameCount = 0;
    ETurnSwitchType TurnSwitchType = ETurnSwitchType::BoardStable;
    GoalLayerCalculateConfig GoalLayerCalculateCfg;

    // Falling: 0 plain, 1 scans several times, 2 the same faster
    int FallingStrategy = 0;
    // Being percentages, these are exceptions to the rule that whole numbers are milliseconds.
    int FallingLeftThreshold = 0, FallingCompletedThreshold = 0, FallingBevelSpeedRatio = 0;  ///< percent
    bool EnableNewPointFallingVelocityInherit = true;
    bool EnableSlideExitFallingVelocityInherit = true;
    // Selects where falling speeds come from: FallingVelocityList if true, otherwise
    // BeginVelocity, MaxVelocity and Acceleration. Describe checks only the chosen source, so
    // switching this on requires a list with at least one entry.
    bool UseFallingCurve = false;
    bool EnableFallingSmooth = false;  ///< the last two steps of a segment are alike
    // Without the curve, MaxVelocity must be above 0, and so must BeginVelocity plus Acceleration.
    // For example 0, 900 and 30 pass, while 0, 900 and 0 are refused because nothing would ever
    // start to move.
    int BeginVelocity = 0, MaxVelocity = 0, Acceleration = 0;
    // An entry of 250 thus stands for a speed of 2.5. May stay empty while UseFallingCurve is
    // false.
    std::vector<int> FallingVelocityList;                  ///< a speed for each falling step, in hundredths
    int ThroughSlideFallDownVelocityAttenuationRatio = 0;  ///< percent
    int FallingDirDataValidTime = 0;
    // Floats, so that a new piece can start at a fraction of a grid.
    float GeneratingNewPointHeight = 0, GeneratingSlideExitHeight = 0;  ///< grids

    // Swapping, eliminating, generating
    int SwappingTime = 0, SwappingPingPongTime = 0, SwapDataRecordTime = 0, EasySwappingTime = 0, GeneratingTime = 0;
    int EliminatingTime = 0, EliminatingTime_RowBeTrigger = 0, EliminatingTime_ColBeTrigger = 0,
        EliminatingTime_FlyBeTrigger = 0, EliminatingTime_BombBeTrigger = 0, EliminatingTime_RainbowBeTrigger = 0,
        EliminatingTime_SlideEnter = 0;
    int EliDataRecordValidTime = 0, CollectTime = 0;
    int DestroyCellTime = 0, DestroyRainbow2CellTime = 0, DestroyCellCombineTime = 0, DestroyCellTime_SlideEnter = 0;
    // The two use different units: the interval is in milliseconds, the lock in ticks.
    int ThrowCheckIntervalTime = 0, ThrowLockFrame = 0;

    // Hints and shuffles
    int HintIntervalTime = 0, HintIntervalTime2 = 0, HintDuration = 0, ShuffleBoardDelayTime = 0, ShuffleBoardTime = 0;

    // Special pieces
    int Line2PointLockTime = 0, BombLinePointLockTime = 0, Bomb2PointLockTime = 0, BombSpecialLockTime = 0;
    int Fly2CreateCount = 0;
    // A new size belongs at its place by value, not at the end, and the array has room for exactly
    // 12.
    std::array<int, 12> FlyAdjacentGridSizes{};  ///< ascending
    int FlyAdjacentGridSize = 0, FlyHitFootclothScore = 0;
    int BoardEnterDelayTime = 0, BoardEnterTime = 0, PropGenFlyTime = 0;
    int HammerUsingTime = 0, RandomPropBoxUsingTime = 0, ShuffleDiceDelayTime = 0, ShuffleDiceUsingTime = 0;

    // Rainbows, and the two halves of super ones
    int RainbowDelayBeginLinkTime = 0, RainbowAnimMinTime = 0, RainbowFindColorCheckMaxCnt = 0,
        RainbowFindColorCheckMinIntervalTime = 0, RainbowFindCellCheckMaxCnt = 0,
        RainbowFindCellCheckMinIntervalTime = 0, RainbowSelectMinIntervalTime = 0, RainbowConvertDelayTime = 0,
        RainbowSelectCellMaxEmptyGridCountInBottom = 0, RainbowTriggerDelayTime = 0;
    bool EnableRainbowTriggerLock = false;
    int RainbowExplodeDelayTime = 0;
    // A float, so the rule that whole numbers are milliseconds does not cover it; the same holds
    // for the durations of super rainbows.
    float RainbowLinkTrailBreakDuration = 0;
    // Names that end in 1 or 2 come in pairs, one for each half, and can be tuned apart. The
    // delays for linking, converting, triggering and exploding exist once and have no such ending.
    int SuperRainbowDelayBeginLinkTime = 0, SuperRainbowAnimMinTime1 = 0, SuperRainbowFindColorCheckMaxCnt1 = 0,
        SuperRainbowFindColorCheckMinIntervalTime1 = 0, SuperRainbowFindCellCheckMaxCnt1 = 0,
        SuperRainbowFindCellCheckMinIntervalTime1 = 0, SuperRainbowSelectMinIntervalTime1 = 0,
        SuperRainbowAnimMinTime2 = 0, SuperRainbowFindColorCheckMaxCnt2 = 0,
        SuperRainbowFindColorCheckMinIntervalTime2 = 0, SuperRainbowFindCellCheckMaxCnt2 = 0,
        SuperRainbowFindCellCheckMinIntervalTime2 = 0, SuperRainbowSelectMinIntervalTime2 = 0,
        SuperRainbowConvertDelayTime = 0, SuperRainbowSelectIntervalTime = 0, SuperRainbowTriggerDelayTime = 0,
        SuperRainbowExplodeDelayTime = 0;
    float SuperRainbowLinkTrailBreakDuration1 = 0, SuperRainbowLinkTrailBreakDuration2 = 0;
    int SuperRainbowTriggerBombDelayTime = 0, SuperRainbow2TriggerDelayTime = 0;
    // Floats, unlike SuperRainbowTriggerBombDelayTime beside them, so do not mix them with
    // millisecond values without checking the unit.
    float SuperRainbowTriggerBombDecayTime = 0, SuperRainbowTriggerBombMinIntervalTime = 0;

    // Lists the settings by name, so their order need not match the declarations. Nested groups
    // such as GoalLayerCalculateCfg appear as a single field and bring their own list.
    FIELDS(EnableMatchFilter, EnableMatchPointSelector, AddScore_Goal, CheckBoardStableFrameCount,
           CheckOpEffectCompleteFrameCount, TurnSwitchType, GoalLayerCalculateCfg, FallingStrategy,
           FallingLeftThreshold, FallingCompletedThreshold, FallingBevelSpeedRatio,
           EnableNewPointFallingVelocityInherit, EnableSlideExitFallingVelocityInherit, UseFallingCurve,
           EnableFallingSmooth, BeginVelocity, MaxVelocity, Acceleration, FallingVelocityList,
           ThroughSlideFallDownVelocityAttenuationRatio, FallingDirDataValidTime, GeneratingNewPointHeight,
           GeneratingSlideExitHeight, SwappingTime, SwappingPingPongTime, SwapDataRecordTime, EasySwappingTime,
           GeneratingTime, EliminatingTime, EliminatingTime_RowBeTrigger, EliminatingTime_ColBeTrigger,
           EliminatingTime_FlyBeTrigger, EliminatingTime_BombBeTrigger, EliminatingTime_RainbowBeTrigger,
           EliminatingTime_SlideEnter, EliDataRecordValidTime, CollectTime, DestroyCellTime, DestroyRainbow2CellTime,
           DestroyCellCombineTime, DestroyCellTime_SlideEnter, ThrowCheckIntervalTime, ThrowLockFrame, HintIntervalTime,
           HintIntervalTime2, HintDuration, ShuffleBoardDelayTime, ShuffleBoardTime, Line2PointLockTime,
           BombLinePointLockTime, Bomb2PointLockTime, BombSpecialLockTime, Fly2CreateCount, FlyAdjacentGridSizes,
           FlyAdjacentGridSize, FlyHitFootclothScore, BoardEnterDelayTime, BoardEnterTime, PropGenFlyTime,
           HammerUsingTime, RandomPropBoxUsingTime, ShuffleDiceDelayTime, ShuffleDiceUsingTime,
           RainbowDelayBeginLinkTime, RainbowAnimMinTime, RainbowFindColorCheckMaxCnt,
           RainbowFindColorCheckMinIntervalTime, RainbowFindCellCheckMaxCnt, RainbowFindCellCheckMinIntervalTime,
           RainbowSelectMinIntervalTime, RainbowConvertDelayTime, RainbowSelectCellMaxEmptyGridCountInBottom,
           RainbowTriggerDelayTime, EnableRainbowTriggerLock, RainbowExplodeDelayTime, RainbowLinkTrailBreakDuration,
           SuperRainbowDelayBeginLinkTime, SuperRainbowAnimMinTime1, SuperRainbowFindColorCheckMaxCnt1,
           SuperRainbowFindColorCheckMinIntervalTime1, SuperRainbowFindCellCheckMaxCnt1,
           SuperRainbowFindCellCheckMinIntervalTime1, SuperRainbowSelectMinIntervalTime1, SuperRainbowAnimMinTime2,
           SuperRainbowFindColorCheckMaxCnt2, SuperRainbowFindColorCheckMinIntervalTime2,
           SuperRainbowFindCellCheckMaxCnt2, SuperRainbowFindCellCheckMinIntervalTime2,
           SuperRainbowSelectMinIntervalTime2, SuperRainbowConvertDelayTime, SuperRainbowSelectIntervalTime,
           SuperRainbowTriggerDelayTime, SuperRainbowExplodeDelayTime, SuperRainbowLinkTrailBreakDuration1,
           SuperRainbowLinkTrailBreakDuration2, SuperRainbowTriggerBombDelayTime, SuperRainbow2TriggerDelayTime,
           SuperRainbowTriggerBombDecayTime, SuperRainbowTriggerBombMinIntervalTime)
};

// Scores and times for charging. Enable starts as false, so charging is off until the text turns
// it on.
struct EliChargeCfg {
    bool Enable = false;
    int GenCount = 0, ChargeIntervalTime = 0, ChargePrepareTime = 0, ChargeItemFlyTime = 0, SliderSpeed = 0,
        ChargeReleaseIntervalTime = 0, TurretLaunchTime = 0, TurretLaunchAnimTime = 0, ChargeReadyMaxTime = 0,
        MaxScore = 0;
    // The first colour has the number 1 but index 0: colour 3 is found at index 2. Using the
    // colour's number directly would read the neighbour's score and, for colour 5, run past the
    // end.
    std::array<int, 5> EliNormalScore{};  ///< by colour, from 1 on
    // Indexed by the enumerator's own value, without the shift that colours need. Its size equals
    // that of BoardSettings::Skills, and a further SkillName requires both to grow.
    std::array<int, 26> TriggerScore{};   ///< by SkillName
    FIELDS(Enable, GenCount, ChargeIntervalTime, ChargePrepareTime, ChargeItemFlyTime, SliderSpeed,
           ChargeReleaseIntervalTime, TurretLaunchTime, TurretLaunchAnimTime, ChargeReadyMaxTime, MaxScore,
           EliNormalScore, TriggerScore)
};

// The speed of the camera between boards and its pauses. CameraCfg in CellConfigs belongs to a
// kind of cell instead.
struct MultiBoardCfg {
    // 250 is therefore 2.5 units a second. Describe demands more than 0, because a camera without
    // speed would never arrive; the starting value does not pass, so the text has to give one.
    int CameraMoveVelocity = 0;  ///< hundredths
    int CameraMoveDelayTime = 0;
    int CameraMoveIntervalTime = 0;
    FIELDS(CameraMoveVelocity, CameraMoveDelayTime, CameraMoveIntervalTime)
};

/// How far and how exactly a piece must be drawn to be swapped, in grids and degrees.
struct SwapTouchCfg {
    // Distances and tolerances in this struct count grids, so they do not depend on how large the
    // board is drawn.
    float SwapCheckDistance = 0;
    bool IsEnableSpecialSwapStrategy = false;
    float SwapCheckDistanceInEdge = 0;
    float SwapCalculateBeginGPosToleranceHorizontal = 0;
    float SwapCalculateBeginGPosToleranceVertical = 0;
    bool IsSwapCalculateBeginGPosToleranceForWholeBoard = false;
    // The only value here in degrees.
    float SwapCheckHalfAngle = 0;
    FIELDS(SwapCheckDistance, IsEnableSpecialSwapStrategy, SwapCheckDistanceInEdge,
           SwapCalculateBeginGPosToleranceHorizontal, SwapCalculateBeginGPosToleranceVertical,
           IsSwapCalculateBeginGPosToleranceForWholeBoard, SwapCheckHalfAngle)
};

/// How far the boosters that sweep along a row and down a column begin and end beyond the screen, in the board's units.
struct SweepCfg {
    // X belongs to the sweep along a row, Y to the one down a column. These four are in the
    // board's units, whereas the two trigger offsets below count whole grids.
    float BeginXOffset = 0, EndXOffset = 0, BeginYOffset = 0, EndYOffset = 0;
    float BurstBeforeEnd = 0;  ///< seconds from the burst that ends a row's to its last place
    /// How many grids right of the first one, or above it, the rules begin their work.
    int MagicRowBeginTriggerGPosOffset = 0, MagicColBeginTriggerGPosOffset = 0;
    FIELDS(BeginXOffset, EndXOffset, BeginYOffset, EndYOffset, BurstBeforeEnd, MagicRowBeginTriggerGPosOffset,
           MagicColBeginTriggerGPosOffset)
};

// Both values are milliseconds.
struct EliLevelSuccessCfg {
    int AnimTime = 0;
    int PropTriggerDelayTime = 0;
    FIELDS(AnimTime, PropTriggerDelayTime)
};

/// The flight of something collected, to the icon of its goal or to what collects it on the board.
struct CollectGoalConfig {
    // Starts at 1 and not 0, since nothing would arrive at speed 0. Describe checks the names of
    // the kinds but not this number.
    int CollectGoalVelocity = 1;
    // Two times in milliseconds; the array is read as a pair, so the text needs both.
    std::array<int, 2> CollectTimeRange{};
    int CollectGoalDelayTime = 0;
    FIELDS(CollectGoalVelocity, CollectTimeRange, CollectGoalDelayTime)
};

/// How long things take on the screen that the rules have to wait for, in seconds, and the board's size on it.
struct EliViewCfg {
    // A whole number but no time: 100 is the full width, 50 would be half of it.
    int BoardWidthRatio = 100;  ///< percent
    float CellAndGridScale = 1;
    // Seconds, where EliLogicCfg has milliseconds: 0.25 here is as long as 250 there. Exceptions
    // in this declaration are RainbowLinkFlyVelocity, a speed, and FlyingMaxHeight, a height.
    float CombineAnimTime = 0, CombineDelayAnimTime = 0, CombineDelayIntervalTime = 0, CombineAnimTime_Colorful = 0,
          CombineDelayAnimTime_Colorful = 0, CombineDelayIntervalTime_Colorful = 0, CellNormalDestroyAnimTime = 0,
          CellFallCompletedAnimTime = 0, ShuffleFlyTime = 0, GeneratingPropTime = 0, RainbowLinkFlyVelocity = 0,
          FlyingMaxHeight = 1;
    // Its times are whole numbers and so milliseconds, although the floats around it are seconds.
    CollectGoalConfig CollectGoalCfg;                          ///< of kinds that have none of their own
    // Keys are the names of CellType values. Describe refuses any other key, since the lookup
    // below could never reach it.
    std::map<std::string, CollectGoalConfig> CollectGoalCfgs;  ///< by CellType
    const CollectGoalConfig& GetCollectGoalCfg(CellType pKind) const {
        // Looks for an entry under the kind's name and falls back to the general one. An own entry
        // replaces the general one as a whole; the two are not merged field by field. The
        // reference points into these settings, so it must not outlive them.
        const auto own = CollectGoalCfgs.find(Engine::NameOf(pKind));
        return own == CollectGoalCfgs.end() ? CollectGoalCfg : own->second;
    }
    FIELDS(BoardWidthRatio, CellAndGridScale, CombineAnimTime, CombineDelayAnimTime, CombineDelayIntervalTime,
           CombineAnimTime_Colorful, CombineDelayAnimTime_Colorful, CombineDelayIntervalTime_Colorful,
           CellNormalDestroyAnimTime, CellFallCompletedAnimTime, ShuffleFlyTime, GeneratingPropTime,
           RainbowLinkFlyVelocity, FlyingMaxHeight, CollectGoalCfg, CollectGoalCfgs)
};

// ---- Single kinds

/// Big cells: what damages them, and how often bombs of one rainbow may.
struct BigCellRules {
    // Reasons missing from the set do no damage, so an empty set makes the cell immune to whatever
    // is judged by it.
    EliminateReasonSet EliReasonSet;
    int EliminatingTime = 0, DestroyCellTime = 0, BombEliminateCountLimit = 0, BombEliminateTimeLimit = 0;
    FIELDS(EliReasonSet, EliminatingTime, DestroyCellTime, BombEliminateCountLimit, BombEliminateTimeLimit)
};

/// What a kind throws onto the board.
struct ThrowRules {
    // Shared by kinds that hold it as a member and by the sandwich, which inherits it. Describe
    // names each thrower one by one, so a new kind that throws must be added there for its speed
    // to be checked.
    int ThrowCnt = 0;
    CellType ThrowCellType = CellType::None;
    ColorType ThrowCellColor = ColorType::None;
    int ThrowCellHp = 0;
    int GenCellDelayTime = 0, GenCellFlyMinTime = 0, GenIntervalInOneTime = 0, GenSelfLockTime = 0;
    // Read through the HInt overload above, so the text may give a fraction such as 2.5. Must be
    // above 0, or what is thrown would never land.
    HMath::HInt GenCellFlyVelocity = 1;
    float CloseSelfAllDelayTime = 0;
    FIELDS(ThrowCnt, ThrowCellType, ThrowCellColor, ThrowCellHp, GenCellDelayTime, GenCellFlyMinTime,
           GenIntervalInOneTime, GenSelfLockTime, GenCellFlyVelocity, CloseSelfAllDelayTime)
};

// Inherits the rules of big cells, and FIELDS_AND puts their fields beside its own, so in the text
// they form one group without nesting. The other structs based on BigCellRules work alike.
struct CabinetConfig : BigCellRules {
    // Kept apart from the inherited EliReasonSet, so a shut door can withstand things that harm
    // the cabinet otherwise. Changing one set leaves the other as it is.
    EliminateReasonSet EliReasonSet_9;  ///< while its door is shut
    int DestroyCabinetDoorLockTime = 0;
    float Cabinet_DestroyAnimTime = 0;
    FIELDS_AND(BigCellRules, EliReasonSet_9, DestroyCabinetDoorLockTime, Cabinet_DestroyAnimTime)
};
struct SunflowerConfig : BigCellRules {
    float Sunflower_DestroyAnimTime = 0;
    FIELDS_AND(BigCellRules, Sunflower_DestroyAnimTime)
};
// Settings of a cell that is a camera, not of the view's camera, which MultiBoardCfg moves.
struct CameraConfig {
    int EliminatingTime = 0;
    FIELDS(EliminatingTime)
};
struct BirdConfig {
    int CollectTime = 0;
    FIELDS(CollectTime)
};
// Both a big cell and a thrower: the first comes by inheritance, the second as a member, so the
// text gives the throwing rules in a group named Throw.
struct NestConfig : BigCellRules {
    ThrowRules Throw;
    FIELDS_AND(BigCellRules, Throw)
};
struct PufferConfig {
    // The last of the three is in ticks, the first two are in milliseconds.
    int EliminatingTime = 0, EliminatingTime_Adjacent = 0, DestroyAdjacentPufferDelayFrame = 0;
    FIELDS(EliminatingTime, EliminatingTime_Adjacent, DestroyAdjacentPufferDelayFrame)
};
struct JellyConfig {
    int EliminatingTime_Interval = 0;
    FIELDS(EliminatingTime_Interval)
};
struct IceConfig {
    int DelayEliminateRemainIceTimeAfterCollectedAllMermaid = 0, EliminatingTime_Interval = 0;
    FIELDS(DelayEliminateRemainIceTimeAfterCollectedAllMermaid, EliminatingTime_Interval)
};
// Not based on BigCellRules, so it has no limits for bombs of a rainbow.
struct PersiennesConfig {
    EliminateReasonSet EliReasonSet;
    int DestroyTime = 0, LockTimeAfterOpen = 0;
    float OpenAnimTime = 0;
    // A flight held by the kind itself. GetCollectGoalCfg does not look here, so a change to the
    // view's flights leaves this one alone.
    CollectGoalConfig CollectGoalCfg;
    FIELDS(EliReasonSet, DestroyTime, LockTimeAfterOpen, OpenAnimTime, CollectGoalCfg)
};
// Is a ThrowRules by inheritance, so its throwing fields stand directly in its group and not under
// a Throw as with the nest.
struct SandwichConfig : ThrowRules {
    float DestroyAnimTime = 0;
    FIELDS_AND(ThrowRules, DestroyAnimTime)
};
struct CrabConfig {
    int MoveCoolTime = 0, EliminatingTime_Interval = 0;
    FIELDS(MoveCoolTime, EliminatingTime_Interval)
};
struct TortoiseConfig {
    // A shorter time would release the lock while the shell is still opening.
    int HitLockTime = 0;  ///< at least as long as the shell takes to open on the screen
    FIELDS(HitLockTime)
};
struct CloudConfig {
    EliminateReasonSet CenterEliReasonSet;
    int DestroyCloudCenterTime = 0, DelayEliminateCloudCenter = 0, SizeRatioForCalGPos = 0, BeginVelocity = 0,
        Acceleration = 0;
    std::array<int, 2> VelocityRange{};
    int CloudGrowTime = 0;
    // Offsets, so they may be negative and one list serves clouds anywhere: with the centre at row
    // 4, column 5, the pair [-1, 0] means row 3, column 5. The outer list is the order of growth,
    // so moving a ring changes when it is reached.
    std::vector<std::vector<std::array<int, 2>>>
        Layers;  ///< where it grows, ring by ring: row and column from its centre
    FIELDS(CenterEliReasonSet, DestroyCloudCenterTime, DelayEliminateCloudCenter, SizeRatioForCalGPos, BeginVelocity,
           Acceleration, VelocityRange, CloudGrowTime, Layers)
};
// Big-cell rules with the flights of rockets added. Rocket1Cfg in CellConfigs is a separate group
// with only the plain rules.
struct RocketConfig : BigCellRules {
    int BigRocketFlyHeight_100 = 0, BigRocketFlyTime = 0, SmallRocketFlyVelocity_100 = 1, DestroyRocketDoorLockTime = 0;
    std::array<int, 2> SmallRocketCtrlYOffsetRange_100{}, SmallRocketCtrlXOffsetRange_100{};
    FIELDS_AND(BigCellRules, BigRocketFlyHeight_100, BigRocketFlyTime, SmallRocketFlyVelocity_100,
               DestroyRocketDoorLockTime, SmallRocketCtrlYOffsetRange_100, SmallRocketCtrlXOffsetRange_100)
};
struct PurpleGrassConfig {
    int GenTime = 0, LockTime = 0;
    FIELDS(GenTime, LockTime)
};
struct DivingHelmetConfig {
    int EliminatingTime = 0;
    FIELDS(EliminatingTime)
};
struct SushiConfig {
    int DestroyCellTime = 0;
    // 0.5 here is half a second, while the same length in DestroyCellTime is written as 500.
    float ShakeValidTime = 0;  ///< seconds for which a hit counts when its group shakes
    FIELDS(DestroyCellTime, ShakeValidTime)
};
struct BarrelBombConfig {
    int EliminateTime = 0, DestroyTime = 0;
    FIELDS(EliminateTime, DestroyTime)
};
enum class ESelectStampAlbumType { Random, MaxDistance, RandomMaxDistance };
enum class ECalculateFlyTimeType { UseCurveDistance, UseDirectDistance, UseHeightDistance, UseXYDistance };
struct StampConfig {
    ESelectStampAlbumType SelectStampAlbumType = ESelectStampAlbumType::Random;
    // FlyVelocity starts at 1 while the times start at 0. The upper limit is declared before the
    // lower one, but fields go by name, so this order has no effect on the text.
    int StampCollectTime = 0, FlyCtrlRatio = 0, FlyVelocity = 1, FlyTimeMax = 0, FlyTimeMin = 0;
    ECalculateFlyTimeType CalculateFlyTimeType = ECalculateFlyTimeType::UseDirectDistance;
    FIELDS(SelectStampAlbumType, StampCollectTime, FlyCtrlRatio, FlyVelocity, FlyTimeMax, FlyTimeMin,
           CalculateFlyTimeType)
};
struct StampAlbumConfig {
    int StampAlbumCollectCompleteLockGridTime = 0, StampAlbumDelayDestroyTime = 0, DestroyAnimTime = 0,
        AfterDestroyAnimTime = 0;
    FIELDS(StampAlbumCollectCompleteLockGridTime, StampAlbumDelayDestroyTime, DestroyAnimTime, AfterDestroyAnimTime)
};
struct MagicDoveConfig {
    int EliminatingTime = 0;
    FIELDS(EliminatingTime)
};
struct PunchStrengthTesterConfig : BigCellRules {
    // With 4 hit points this set decides, with 3 the inherited EliReasonSet does; a hit that takes
    // the fourth point therefore changes what can do damage next.
    EliminateReasonSet EliReasonSet_Cover;  ///< at 4 hit points and more; EliReasonSet below
    int GiveRewardNum = 0;
    // The rewards. Describe demands at least two entries, so the empty list it starts with is
    // refused. It counts entries only and does not ask whether they differ.
    std::vector<CellType> CellTypeLst;
    int TwinkleTime = 0, WaitToTwinkleTime = 0, GenTargetGridLockTime = 0;
    // Its speed is checked in Describe together with those of the other throwers.
    ThrowRules Throw;
    FIELDS_AND(BigCellRules, EliReasonSet_Cover, GiveRewardNum, CellTypeLst, TwinkleTime, WaitToTwinkleTime,
               GenTargetGridLockTime, Throw)
};

// One group for each configurable kind. Kinds without settings of their own share the plain
// BigCellRules or ThrowRules types but still have separate values. A new kind needs its member and
// an entry in FIELDS.
struct CellConfigs {
    CabinetConfig CabinetCfg;
    CameraConfig CameraCfg;
    BirdConfig BirdCfg;
    SunflowerConfig SunflowerCfg;
    BigCellRules MermaidCfg, LightBoxCfg, DolphinCfg, ParterreCfg, SharkCageCfg, JellyFishCfg, Rocket1Cfg;
    ThrowRules SuitcaseCfg, PopcornMachineCfg, MoleCfg;
    NestConfig NestCfg;
    PufferConfig PufferCfg;
    JellyConfig JellyCfg;
    IceConfig IceCfg;
    PersiennesConfig PersiennesCfg;
    SandwichConfig SandwichCfg;
    CrabConfig CrabCfg;
    TortoiseConfig TortoiseCfg;
    CloudConfig CloudCfg;
    RocketConfig RocketCfg;
    PurpleGrassConfig PurpleGrassCfg;
    DivingHelmetConfig DivingHelmetCfg;
    SushiConfig SushiCfg;
    BarrelBombConfig BarrelBombCfg;
    StampConfig StampCfg;
    StampAlbumConfig StampAlbumCfg;
    MagicDoveConfig MagicDoveCfg;
    PunchStrengthTesterConfig PunchStrengthTesterCfg;
    FIELDS(CabinetCfg, CameraCfg, BirdCfg, SunflowerCfg, MermaidCfg, LightBoxCfg, DolphinCfg, ParterreCfg, SharkCageCfg,
           JellyFishCfg, Rocket1Cfg, SuitcaseCfg, PopcornMachineCfg, NestCfg, PufferCfg, JellyCfg, IceCfg,
           PersiennesCfg, SandwichCfg, CrabCfg, TortoiseCfg, CloudCfg, RocketCfg, PurpleGrassCfg, DivingHelmetCfg,
           SushiCfg, BarrelBombCfg, StampCfg, StampAlbumCfg, MoleCfg, MagicDoveCfg, PunchStrengthTesterCfg)
};

/// All of it, as shipped. Read once and never changed, so that any number of boards share it.
struct BoardSettings {
    EliLogicCfg Logic;
    SwapTouchCfg SwapTouch;
    SweepCfg Sweep;
    EliChargeCfg Charge;
    Eliminate::MultiBoardCfg MultiBoard;
    EliLevelSuccessCfg LevelSuccess;
    EliViewCfg View;
    CellConfigs Cells;
    // Filled by Describe rather than straight from the text, so that position i always belongs to
    // the SkillName of value i. The size must cover all values of SkillName.
    std::array<SkillCfg, 26> Skills;  ///< by SkillName
    // One more than the highest sequence id, or 0 without sequences; a table with this many
    // entries can be indexed by SkillSequence::Id.
    int SequenceCount = 0;
    // Comes from the second text that Read gets, so Describe does not list it.
    CurvePathConfig Curves;

    // Plain indexing with the enumerator's value, which must be below 26. A skill without
    // sequences still yields its entry, with an empty list.
    const SkillCfg& Skill(SkillName pName) const { return Skills[static_cast<size_t>(pName)]; }

    /// Throws Engine::DataError, with file and field, when a text does not fit.
    static std::shared_ptr<const BoardSettings> Read(std::string_view pRules, std::string_view pCurves);

    // Does more than list fields: it also sorts the skills, numbers the sequences and checks the
    // result. Numbering goes on from the present SequenceCount, so ids start at 0 only on a new
    // object such as the one Read makes.
    void Describe(Engine::Fields& pFields);
};

}  // namespace Tolvar::Eliminate
