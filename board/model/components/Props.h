/*
 * Holds the data that special pieces need while their effects run over several ticks; the structs
 * have no methods, so the rules that use them must keep their fields consistent. Many waits are a
 * pair of TargetFrame and CurFrame, both starting at 0, so the target has to be set when the wait
 * begins. Work in progress is tied together by EntityRef links between flies, rainbows, their
 * targets and the waiting skills, while the skill configuration is reached through plain pointers.
 */
#pragma once

#include "board/model/components/Records.h"
#include "framework/OrderedMap.h"
#include "framework/SlotSet.h"

/// Special pieces at work: flies, rainbows, skills that wait, combinations, thrown pieces. Times are in logic ticks.
namespace Tolvar::Eliminate {

// The structs below only point to it, so this declaration is enough; code that looks inside a
// sequence needs the full definition. The pointers start as null, and no struct here frees what
// they point to.
struct SkillSequence;

// ---- Flies

struct LogicEffect {
    LogicEffectType Effect = LogicEffectType::Fly;
};
struct FlyCfgData {
    const SkillSequence* Cfg = nullptr;
};
struct FlySelectCount {
    int Value = 0;
};
struct FlySelectTarget {
    int TargetFrame = 0;
    int CurFrame = 0;
};
struct FlyFlyingData {
    EntityRef Target;
    // The initial 0 lies outside the range, so the first stage has to be set explicitly.
    int Stage = 0;  ///< 1 to 3
    int CurveDataFindKey = 0;
    int Stage2CurveDataKey = 0;
    int PointIndex = 0;
    HMath::HInt CurSRatio;
    HMath::HInt TotalDis;
    HMath::HInt CurDis;
    HMath::HInt StageStartVelocity;
    HMath::HInt VelocityOffset;
    HMath::HVector3 StartPos;
    // A point stored apart from Target: if the target moves, this stays as it was until someone
    // updates it.
    HMath::HVector3 EndPos;
};
/// What flies head for carries it.
struct BeFlySelectedData {
    // Kept apart from FlyLst, and nothing in the struct ties it to the length of that list.
    int Count = 0;
    std::vector<EntityRef> FlyLst;
};
struct DestroyEffect {
    int TargetFrame = 0;
    int CurFrame = 0;
};

// ---- Rainbows

struct RainbowCfgData {
    const SkillSequence* Cfg = nullptr;
    EntityRef DelaySkillTrigger;
    GridPosition FromPos;
    GridPosition ToPos;
};
struct IsSuperProp {
    bool Value = false;
};
struct RainbowSelectTargetData {
    ColorType SelectedColor = ColorType::None;
    ColorType SuperSelectedColor = ColorType::None;
    CellType CreateProp = CellType::None;                       ///< what the selected cells turn into
    ZelFramework::OrderedMap<EntityRef, int> SelectedCellLst;   ///< 1: through the super colour
    ZelFramework::OrderedMap<EntityRef, int> SelectedCellDict;  ///< lines and flies among them
    ZelFramework::SlotSet<GridPosition> SelectedGPosSet;
    int rainbowConvertPropTriggerDelay = 0;
};
struct IsRainbowSelectTarget {
    int TargetDelayFrame = 0;
    int CurDelayFrame = 0;
};
struct CheckSameColorByRainbow {
    int TargetFrame = 0;
    int CurFrame = 0;
    bool NormalSelectFinish = false;
};
struct CheckCount {
    int Value = 0;
};
struct RainbowTimer {
    int Frame = 0;
};
struct FindMaxColor {
    int TargetFrame = 0;
    int CurFrame = 0;
};
struct DelayRainbowTrigger {
    int TargetFrame = 0;
    int CurFrame = 0;
};
/// A selected cell carries it, or its grid while the cell is being generated.
struct BeRainbowSelected {
    // Leads from the cell back to its rainbow, while RainbowSelectTargetData leads from the
    // rainbow to its cells; whoever undoes a selection has to think of both ends.
    EntityRef Rainbow;
    bool IsBySuper = false;
};
struct RainbowSpecialPropData {
    int DelayCreateDelaySkillTriggerFrame = 0;
    EntityRef Rainbow;
    GridPosition GPos;
};
struct Rainbow2Data {
    GridPosition FromPos;
    GridPosition ToPos;
};

// ---- Skills that wait

struct DelaySkillTrigger {
    // It starts off, so whoever sets up the wait must switch it on for the skill to fire.
    bool Enable = false;  ///< off ends it in the next tick, without its skill
    int TargetFrame = 0;
    int CurFrame = 0;
    EntityRef Deploy;
    int EliIndex = 0;
    EntityRef Entity;
    GridPosition TargetGPos;
    const SkillSequence* SkillCfg = nullptr;
    int IntArg = 0;
};
struct DelayProcessDirSkill {
    int TargetFrame = 0;
    int CurFrame = 0;
    EntityRef SrcEntity;
    const SkillSequence* Cfg = nullptr;
    Eliminate::GridPosition GridPos;
    HMath::HVector3 Pos;
    SkillArgs Args;
};
struct DelayProcessNonDirSkill {
    int TargetFrame = 0;
    int CurFrame = 0;
    EntityRef Grid;
    EntityRef Deploy;
    // Row is the number 0 and no value means unset, so a skill that was forgotten looks like a
    // real Row.
    SkillName Skill = SkillName::Row;
    const SkillSequence* Cfg = nullptr;
    SkillArgs Args;
    int PropEliIndex = 0;
};
struct SkillEffectComp {
    SkillEffectType EffectType = SkillEffectType::Eliminate;
};
struct PropEffect {
    SkillName Skill = SkillName::Row;
};
struct ExtraInfoInProp {
    ZelFramework::SlotSet<GridPosition> FilterPosSet;
};
struct DelayDestroy {
    int TargetFrame = 0;
    int CurFrame = 0;
};
struct DelayTriggerProp {
    int TargetFrame = 0;
    int CurFrame = 0;
};

// ---- Combinations and thrown pieces

/// The direction of the swap that fired a special piece.
struct SwapDir {
    SwapDirection Value = SwapDirection::None;
};
struct PropCombineProp {
    bool IsEffectPoint = false;
    CellType FromProp = CellType::None;
    bool isFromSuper = false;
    CellType ToProp = CellType::None;
    bool isToSuper = false;
};
struct ThrowCellData {
    int TargetFrame = 0;
    int CurFrame = 0;
    CellType Cell = CellType::None;
    ColorType Color = ColorType::None;
    int Hp = 0;
    int CellParams = 0;
    int Count = 0;
    // The type is qualified because the member has the same name; without that, the name would
    // change its meaning inside the struct.
    Eliminate::EliData EliData;
    GridPosition StartPos;
    // These delays are HInt, unlike the int counters above, so the two kinds should not be mixed
    // without a deliberate conversion.
    HMath::HInt ThrowDelayTime;
    HMath::HInt ThrowDelayInOneTime;
    HMath::HInt DelayUnlockTimeAfterThrowing;
    ThrowingTargetSelector Selector = ThrowingTargetSelector::Suitcase;
    HMath::HInt GenCellFlyVelocity;
    HMath::HInt GenCellFlyMinTime;
    bool IsDelayDestroySrcCell = false;
    EntityRef SrcCell;
};

}  // namespace Tolvar::Eliminate
