/*
 * Notes down which grids and pieces are to be hit, at once or after some frames, and carries out a
 * single hit through the rules of the piece's kind. The marking methods only store EliData in
 * components; EliminateCell looks up KindRules and lets their Hit do the work. Further methods
 * lock the grids involved when a rainbow is triggered, or describe a hit as text.
 */
#include "board/rules/EliminateApi.h"

#include "board/model/components/Props.h"
#include "board/rules/kinds/Hit.h"
#include "engine/core/NamedEnum.h"
#include "framework/logging/HLog.h"
#include "framework/util/Format.h"

namespace Tolvar::Eliminate {

int EliminateApi::NextEliminateIndex() {
    // Wraps round to 0 after one below Forever, so Forever itself is never handed out.
    return State.EliminateIndex = (State.EliminateIndex + 1) % LogicApi::Forever;
}

void EliminateApi::EliminateGrid(Entity& pGrid, const EliData& pData) {
    pGrid.Set<IsEliminateCell>(true);
    // Hits add up: a second one on the same grid is stored beside the first, not in its place.
    pGrid.Get<EliminateCellData>().EliDataLst.push_back(pData);
}

void EliminateApi::DelayEliminateGrid(Entity& pGrid, const EliData& pData, int pDelayFrame) {
    pGrid.Get<Eliminate::DelayEliminateGrid>().EliDataLst.push_back({.TargetFrame = pDelayFrame, .Data = pData});
    State.HasDelayedHits = true;
}

void EliminateApi::DelayEliminateCell(Entity& pCell, const EliData& pData, int pDelayFrame) {
    // Replace keeps a single waiting hit for each piece, so a later call displaces the earlier
    // one; DelayEliminateGrid collects its hits in a list instead.
    pCell.Replace<Eliminate::DelayEliminateCell>({.TargetFrame = pDelayFrame, .Data = pData});
}

void EliminateApi::DirectEliminateCell(Entity& pCell, const EliData& pData, int pDelayFrame) {
    pCell.Replace<Eliminate::DirectEliminateCell>({.TargetFrame = pDelayFrame, .EliData = pData});
}

void EliminateApi::LockAndDelayEliminate(Entity& pGrid, const EliData& pData, int pDelayFrame) {
    // The lock has no end of its own, so whatever handles the entity added below has to take it
    // off.
    mEnv.LogicApi->LockGrid(pGrid, GridLockReason::LockAndDelayEliminate, LogicApi::Forever);
    mEnv.Context.CreateEntity().Add<Eliminate::LockAndDelayEliminate>(
        {.TargetFrame = pDelayFrame, .Grid = pGrid, .EliData = pData});
}

void EliminateApi::StopEliminateGrid(Entity& pGrid) {
    pGrid.Set<IsEliminateCell>(false);
    pGrid.Set<IsConvertToOtherCell>(false);
    // Delayed hits live in another component and are not cleared here.
    pGrid.Get<EliminateCellData>().EliDataLst.clear();
}

bool EliminateApi::CheckCanEliminateCell(const Entity& pCell, EliminateReason pReason, ColorType pColor) {
    if (pCell.Has<LockCellEliminate>() || !pCell.Get<EliminateReasonCfg>().Data.Contains(pReason)) {
        return false;
    }
    const ColorType color = pCell.Get<CellColor>().Value;
    // Colour matters only for ColorRound, and there a piece without colour passes as well.
    return pReason != EliminateReason::ColorRound || color == ColorType::None || color == pColor;
}

EliminateApi::Outcome EliminateApi::EliminateCell(Entity& pCell, const EliData& pData, bool pIsConvertToOtherCell) {
    const CellType type = pCell.Get<Cell>().CellType;
    const KindRules& rules = KindRules::Of(type);
    if (!rules.Hit) {
        ZelFramework::HLog::Error("EliminateCell error! cellType : {0}", type);
        // A kind without a Hit rule gets the same first value as a piece that leaves.
        return {true};
    }
    Hit hit = {mEnv, pCell, pData, pIsConvertToOtherCell && rules.KnowsConversion};
    const bool hasLeft = rules.Hit(hit);
    // The rule has run by now even if CanLeave is false; that only keeps the piece from leaving.
    return {hasLeft && rules.CanLeave, hit.EliminateFrame};
}

void EliminateApi::TryAddExtraPropInfo(const EliData& pData, std::span<const GridPosition> pPositions) {
    constexpr EliminateReasonSet reasons = {EliminateReason::Row, EliminateReason::Col, EliminateReason::Bomb,
                                            EliminateReason::Rainbow2, EliminateReason::SpecialCellEliminate};
    Entity* source = mEnv.Context.Find(pData.SrcEntity);
    if (source && source->Has<ExtraInfoInProp>() && reasons.Contains(pData.Reason) &&
        mEnv.LogicApi->CheckIsFootclothLevel()) {
        for (const GridPosition position : pPositions) {
            source->Get<ExtraInfoInProp>().FilterPosSet.Add(position);
        }
    }
}

std::string EliminateApi::ToString(const EliData& pData) {
    using Engine::NameOf;
    std::string text = ZelFramework::Format("EliType : {0} --- {1} --- 有效\n", NameOf(pData.EliType), pData.EliIndex);
    const Entity* source = mEnv.Context.Find(pData.SrcEntity);
    if (!source) {
        text += "SrcEntity is null\n";
    } else if (source->Has<Cell>()) {
        text += ZelFramework::Format("SrcEntity is cell, {0}--{1}\n", NameOf(source->Get<Cell>().CellType),
                                     NameOf(source->Get<CellColor>().Value));
    } else if (source->Has<FlyCfgData>() || source->Has<RainbowCfgData>()) {
        text += source->Has<FlyCfgData>() ? "SrcEntity is fly\n" : "SrcEntity is rainbow\n";
    } else {
        ZelFramework::HLog::Error("尚未处理的SrcEntity!");
    }
    return text;
}

void EliminateApi::LockRainbowPropPropWithPropCombineGrids(Entity& pCell, bool pIsEffectPoint, CellType pFromProp,
                                                           CellType pToProp) {
    const SwapDirection direction = LogicApi::SwapDirOf(pCell);
    if ((pFromProp != CellType::Rainbow && pToProp != CellType::Rainbow) || direction == SwapDirection::None) {
        return;
    }
    const GridPosition here = pCell.Get<GridPos>().Value;
    const GridPosition from = LogicApi::GetFromPos(here, direction);
    const auto lock = [&](GridPosition pPlace) {
        if (Entity* grid = mEnv.LogicApi->GetGrid(pPlace)) {
            mEnv.LogicApi->LockGrid(*grid, GridLockReason::RainbowTrigger, LogicApi::Forever);
        }
    };
    lock(pIsEffectPoint ? here : from);
    // The second grid follows only with the setting or when both props are rainbows, which is what
    // equal props mean here, since one of them is known to be a rainbow. A rainbow and a Row piece
    // without the setting lock just one grid for each call.
    if (mEnv.Settings->Logic.EnableRainbowTriggerLock || pFromProp == pToProp) {
        lock(pIsEffectPoint ? from : here);
    }
}

void EliminateApi::LockRainbowStandardTriggerCombineGrids(Entity& pCell, const EliData& pData) {
    const SwapDirection direction = LogicApi::SwapDirOf(pCell);
    const bool isSwapped = pData.Reason == EliminateReason::Swap && direction != SwapDirection::None;
    // A real swap or a double click locks in any case, other reasons only with the setting. A Swap
    // without a direction counts as no swap.
    if (!isSwapped && pData.Reason != EliminateReason::DoubleClick && !mEnv.Settings->Logic.EnableRainbowTriggerLock) {
        return;
    }
    mEnv.LogicApi->LockCell(pCell, GridLockReason::RainbowTrigger, LogicApi::Forever, false);
    Entity* from =
        isSwapped ? mEnv.LogicApi->GetGrid(LogicApi::GetFromPos(pCell.Get<GridPos>().Value, direction)) : nullptr;
    if (from) {
        mEnv.LogicApi->LockGrid(*from, GridLockReason::RainbowTrigger, LogicApi::Forever);
    }
}

}  // namespace Tolvar::Eliminate
