#pragma once

#include "board/model/components/Records.h"

/// What grids carry: their place, their layers, and what is under way on them. Times are in logic ticks.
namespace Tolvar::Eliminate {

struct GridPos {
    GridPosition Value;
};
struct GState {
    GridState Value = GridState::None;
};
/// A point in board space, x along the columns, y along the rows.
struct Position {
    HMath::HVector3 Value;
};

// ---- Layers, from the top down

struct Widget {
    EntityRef Cell;  ///< can keep flies off
};
struct Top {
    EntityRef Cell;  ///< covers
};
struct Mid {
    EntityRef Cell;  ///< pieces
};
struct Bottom {
    EntityRef Cell;  ///< floors
};
struct BottomCollection {
    EntityRef Cell;  ///< what lies under the floor
};

// ---- Falling

struct FallingState {
    FallingStateType Value = FallingStateType::FallingBegin;
};
struct ChangeFallingState {
    int TargetFrame = 0;
    int CurFrame = 0;
    FallingStateType ChangeState = FallingStateType::FallingBegin;
    int TargetFrame2 = 0;  ///< when FallingLeft becomes FallingCompleted
};
struct FallingCell {
    HMath::HVector3 BeginPos;
    HMath::HVector3 EndPos;
    HMath::HInt TotalDis;
};
struct FallingData {
    HMath::HInt CurVelocity;
    HMath::HInt CurMoveDis;
    bool NextFrameArrived = false;
    bool IsBevelMoving = false;
    int FallingFrameCount = 0;
};
struct FallingCompletedData {
    int FallCompletedFrame = 0;
};
/// The last fall out of this grid, remembered for a short time.
struct LastFallingDirData {
    int MaxValidFrame = 0;
    int CurFrame = 0;
    bool IsValid = false;
    GridPosition FallDir;
    GridPosition FallingGPos;
};

// ---- Elimination and generation

struct EliminateCellData {
    std::vector<EliData> EliDataLst;  ///< hits of this tick
};
struct DelayEliminateGrid {
    std::vector<DelayedEliData> EliDataLst;
};
/// The cell that comes once the one there has gone; see GenerateApi::LeaveBehind.
struct EliminateAndGenerateCellData {
    CellGeneratingType GeneratingType = CellGeneratingType::None;
    int EliminatingFrame = 0;
    int GeneratingFrame = 0;
    CellType GenerateCell = CellType::None;
    ColorType Color = ColorType::None;
    int Hp = 0;
    int CellParams = 0;
};
struct CellGeneratingData {
    CellGeneratingType GeneratingType = CellGeneratingType::None;
};
struct DelayConvertToOtherCell {
    int TargetFrame = 0;
    int CurFrame = 0;
    Eliminate::EliData EliData;
    CellGeneratingType GeneratingType = CellGeneratingType::None;
    Eliminate::CellType CellType = Eliminate::CellType::None;
    ColorType Color = ColorType::None;
    int Hp = 0;
    int CellParams = 0;
    int EliminatingFrame = 0;
    int GeneratingFrame = 0;
    GridPosition GPos;
};
struct BombWaveDatas {
    std::vector<BombWaveLogicData> Datas;
};
struct DynamicLockFrame {
    int Value = 0;
};
struct SwappingCell {
    int TargetFrame = 0;
    int CurFrame = 0;
};
struct GeneratingCell {
    int TargetFrame = 0;
    int CurFrame = 0;
};
struct EliminatingCell {
    int TargetFrame = 0;
    int CurFrame = 0;
};
struct IsThrowingBottomCell {
    int TargetFrame = 0;
    int CurFrame = 0;
};
/// A wait on an entity of its own.
struct LockAndDelayEliminate {
    int TargetFrame = 0;
    int CurFrame = 0;
    EntityRef Grid;
    Eliminate::EliData EliData;
};

// ---- Locks, swaps, matching

struct LockingGrid {
    int TargetFrame = 0;
    int CurFrame = 0;
    GridLockReason LockReason = GridLockReason::Default;
    bool PreserveOnConvertToOtherCell = false;
};
/// The board entity carries it.
struct LockMatch {
    int TargetFrame = 0;
    int CurFrame = 0;
};
/// A recent swap, on an entity of its own.
struct SwapGridData {
    int TargetFrame = 0;
    int CurFrame = 0;
    GridPosition BeginPos;
    GridPosition EndPos;
};
/// What to hit when the swap ends.
struct IsNeedEliminateAfterSwap {
    Eliminate::EliminateReason EliminateReason = Eliminate::EliminateReason::None;
    ColorType Color = ColorType::None;
    EntityRef SrcCell;
};

// ---- Exits and slides

struct BirdExitComp {
    EntityRef Comp;
};
struct SlideEnterComp {
    EntityRef Comp;
    GridPosition ExitPos;
};
struct SlideExitComp {
    EntityRef Comp;
    GridPosition EnterPos;
};
struct SlideIndex {
    int Value = 0;
};

// ---- Footcloth

struct NeedGenerateFootcloth {
    FootclothSide GenerateType = FootclothSide::Nowhere;
    bool IsCollectGoal = false;
};
struct FootclothTempTag {
    int ValidFrameCount = 0;
};

}  // namespace Tolvar::Eliminate
