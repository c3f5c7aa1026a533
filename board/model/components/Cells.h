#pragma once

#include "board/model/BigCellShape.h"
#include "board/model/components/Records.h"

#include <string>

namespace ZelFramework::Scheme {
struct CellItem;
}

/// What every cell can carry: its kind, its state, its view, and its place in a larger one. Times are in logic ticks.
namespace Tolvar::Eliminate {

class EffectViewBase;
class IEliminateView;
class StaticViewBase;

// ---- Kind and state

struct Cell {
    Eliminate::CellType CellType = Eliminate::CellType::None;
    int FallenGrids = 0;  ///< in its life, through portals too
};
struct CellCfg {
    int Id = 0;  ///< 1,000,000 + kind * 10,000 + colour * 100 + hit points
    const ZelFramework::Scheme::CellItem* Cfg = nullptr;
};
struct CellColor {
    ColorType Value = ColorType::None;
};
struct Hp {
    int Value = 0;
};
struct Score {
    int Value = 0;
};
struct ScoreAreaInGroup {
    int Value = 0;
};
struct CellParams {
    int Value = 0;
};
struct ScoreUpdateByGoalLevel2 {
    bool IsUpdated = false;
    int SrcScore = 0;
};
struct LogicLayer {
    int Value = 0;
};
struct ScreenLayer {
    int Value = 0;
};
struct EliminateReasonCfg {
    EliminateReasonSet Data;
};
/// The kind that the random box was used on.
struct SrcCell {
    Eliminate::CellType CellType = Eliminate::CellType::None;
};

// ---- View

struct ResourceInfo {
    std::string TemplateName;
};
struct LogicView {
    Eliminate::ViewType ViewType = Eliminate::ViewType::None;
    ViewLink<IEliminateView> CellView;
    ViewLink<EffectViewBase> EffectView;
    ViewLink<StaticViewBase> StaticView;
};

// ---- Damage under way

struct LockCellEliminate {
    int TargetFrame = 0;
    int CurFrame = 0;
    CellLockReason LockReason = CellLockReason::Default;
};
struct DestroyCell {
    int TargetFrame = 0;
    int CurFrame = 0;
};
struct DirectEliminateCell {
    int TargetFrame = 0;
    int CurFrame = 0;
    Eliminate::EliData EliData;
};
struct DelayEliminateCell {
    int TargetFrame = 0;
    int CurFrame = 0;
    EliData Data;
};
/// How many hits of rainbow-fired bombs a cell took within a window.
struct ValidEliminateData_Bomb {
    int TargetFrame = 0;
    int CurFrame = 0;
    int Count = 0;
};
/// The waves that already hit a big cell within a window.
struct EliDataRecord {
    int TargetFrame = 0;
    int CurFrame = 0;
    std::vector<int> EliIndexLst;
};
/// How a cell left in a match, for what collects it.
struct NormalEliminateData {
    bool IsNormalMatch = false;  ///< removed where it stands, not merged into a special piece
    int EliminateIndex = 0;
    HMath::HVector3 EliminatePos;
};

// ---- Cells of several grids, and groups

struct BigCell {
    Eliminate::CellType CellType = Eliminate::CellType::None;
    std::vector<EntityRef> CellLst;
    std::vector<GridPosition> GPosLst;
};
struct BigCellRef {
    EntityRef BigCell;
};
struct BigCellAnchorData {
    HMath::HVector3 OffsetPos;  ///< from the anchor part to the middle of the footprint
};
struct BigCellSizeReal {
    int Width = 0;
    int Height = 0;
};
struct CombineCell {
    EntityRef Ctrl;
};
struct CollectorRef {
    EntityRef Cell;
};

}  // namespace Tolvar::Eliminate
