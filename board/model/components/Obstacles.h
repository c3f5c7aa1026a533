#pragma once

#include "board/model/components/Records.h"
#include "framework/OrderedMap.h"
#include "framework/SlotSet.h"

/// Obstacles that act in groups or remember something between moves. Times are in logic ticks.
namespace Tolvar::Eliminate {

// ---- Groups that lie on several grids

struct PufferCtrl {
    int Index = 0;
    std::vector<GridPosition> Children;
};
struct SushiCtrl {
    int Index = 0;
    std::vector<GridPosition> Children;
    int RemainCount = 0;
};
struct StampAlbumCtrl {
    int Index = 0;
    int Priority = 0;
    bool IsDestroy = false;  ///< complete
    std::vector<GridPosition> Children;
    std::vector<GridPosition> RemainEmptyList;
    std::vector<EntityRef> StampList;
};
struct JellyCtrl {
    int OctopusCount = 0;
    std::vector<GridPosition> Children;
};
struct IceCtrl {
    int MermaidCount = 0;
    std::vector<GridPosition> Children;
};
struct PurpleGrassCtrl {
    int ParterreCount = 0;
    ZelFramework::SlotSet<GridPosition> Children;
};
struct NewCloudCtrl {
    std::vector<GridPosition> Children;
};
struct TileCtrl {
    int TileCount = 0;
    ZelFramework::SlotSet<GridPosition> Children;
};

// ---- Clouds

struct CloudsCtrl {
    bool IsNeedMove = false;
    HMath::HInt BeginVelocity;
    HMath::HInt Acceleration;
    HMath::HInt MinVelocity;
    HMath::HInt MaxVelocity;
};
struct CloudCtrl {
    int Index = 0;
    std::vector<GridPosition> StableClouds;  ///< places of those at rest, from the centre
    bool IsEliminatedInCurStep = false;
    GridPosition CenterPos;
    std::vector<EntityRef> Children;
    std::vector<std::vector<GridPosition>> LayersData;  ///< where it grows, ring by ring
    int MovingCloudCount = 0;
};
struct CloudCellData {
    int Index = 0;
    bool IsCenter = false;
};
struct CloudMovingData {
    GridPosition BeginGPos;
    GridPosition TargetGPos;
    HMath::HVector3 TargetPos;
    GridPosition CurGPos;
    HMath::HVector3 CurPos;
    HMath::HInt CurVelocity;
    HMath::HVector3 Direction;
    HMath::HVector3 PosOffset;
};
struct DelayGenerateCloudData {
    int TargetFrame = 0;
    int CurFrame = 0;
};

// ---- Those that act when a turn ends

struct CrabCtrl {
    bool NeedMove = false;
    int CrabCount = 0;
    std::vector<GridPosition> Children;
    bool HasDestroyAll = false;
    GridPosition LastCrabGPos = GridPosition::None;
};
struct DelayEliminateCrab {
    int RemainFrame = 0;
    GridPosition CrabGPos;
};
struct MoveCoolTime {
    int TargetFrame = 0;
    int CurFrame = 0;
};
struct TortoiseCtrl {
    int OpenedInTurn = 0;  ///< all have opened, and stay so when it ends
    bool IsNeedChangeState = false;
    bool IsNeedOpenAll = false;
};
struct MagicDoveCtrl {
    bool IsNeedChangeState = false;
    bool IsGoalComplete = false;
};
struct DivingHelmetCtrl {
    int RemainCount = 0;
    std::vector<EntityRef> Children;
};
struct BunnyCtrl {
    int CompleteFrame = 0;
    std::vector<GridPosition> Hopping;  ///< those that wait for the piece above to rest
};
/// What a bunny's grid remembers.
struct BunnyDataComp {
    EntityRef Comp;
    bool TurnDestroyFlag = false;
};
/// What a bunny itself knows.
struct BunnyCellDataComp {
    EntityRef Comp;
    int SkinIndex = 0;
};
struct JellyFishCtrl {
    int CompleteFrame = 0;
};
struct JellyFishData {
    std::vector<ColorType> ContainColors;
    ColorType Color = ColorType::None;
    ZelFramework::SlotSet<EntityRef> logicEntities;  ///< whose colour hits it took already
};

// ---- Those that throw goals, and those that collect

struct SuitcaseMgr {
    int RemainGoalCnt = 0;
    std::vector<GridPosition> SuitcaseLst;
};
struct MoleMgr {
    int RemainGoalCnt = 0;
    std::vector<GridPosition> MoleLst;
};
struct PopcornMachineMgr {
    int RemainGoalCount = 0;
};
struct CollectorMgr {
    ZelFramework::OrderedMap<int, EntityRef> Data;  ///< the queue of each collected cell id
};
struct CollectorQue {
    std::vector<EntityRef> Lst;  ///< by Priority
};
struct CollectorData {
    int CellId = 0;
    int Count = 0;
    int RemainCount = 0;
    int Priority = 0;
};

// ---- The punch-strength tester

struct PunchStrengthTesterCtrl {
    std::vector<EntityRef> Children;
    std::vector<GridPosition> Landings;  ///< where prizes are still to land
};
struct PunchStrengthTesterCheckData {
    bool roundHadBeenEliminated = false;
};
struct PunchStrengthTesterPropData {
    CellType PropType = CellType::None;
    int RewardCount = 0;
    int SequenceSlot = 0;
};

// ---- Single obstacles

struct ChainData {
    bool HasChain = false;
};
struct IceCellData {
    bool BottomHasMermaid = false;
};
struct LightBoxData {
    /// The colours of its lights, in the order in which they break.
    static constexpr std::array LIGHT_COLORS = {ColorType::Color1, ColorType::Color3, ColorType::Color4,
                                                ColorType::Color2, ColorType::Color1, ColorType::Color3,
                                                ColorType::Color4, ColorType::Color2};
    std::vector<ColorType> RemainColors;
};
struct RocketData {
    ColorType Color = ColorType::None;
};
struct RocketFlyData {
    int TargetFrame = 0;
    int CurFrame = 0;
};
struct SunflowerData {
    int ChildEliminateCompletedFrame = 0;
};
struct FootclothGenerateType {
    int Value = 0;
};
struct DelayCollectFootcloth {
    int DelayFrame = 0;
};

}  // namespace Tolvar::Eliminate
