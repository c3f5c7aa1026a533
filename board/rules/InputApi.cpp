#include "board/rules/InputApi.h"

#include "board/rules/EliminateApi.h"
#include "board/rules/HintApi.h"
#include "board/rules/LogicApi.h"
#include "framework/core/EventIds.h"

#include <algorithm>
#include <cstdlib>

namespace Tolvar::Eliminate {

void InputApi::ProcessOperation(GridPosition pPosition, GridPosition pDirection) {
    const bool isSwap = pDirection != GridPosition::Zero;
    mEnv.Context.EntityOf<Board>()->Replace<ToLogicInput>({isSwap ? LogicInputType::Swap : LogicInputType::DoubleClick,
                                                           pPosition,
                                                           isSwap ? pPosition + pDirection : GridPosition::Zero});
}

void InputApi::UseMagic(GridPosition pPosition) {
    mEnv.Context.EntityOf<Board>()->Replace<ToLogicInput>({LogicInputType::UseMagic, pPosition});
}

void InputApi::OnValidOperation(RecordableOperationDataType pType, GridPosition pPos1, GridPosition pPos2) {
    if (mEnv.IsMain) {
        const RecordableOperationDataItem item = {0, pType, pPos1, pPos2};
        mEnv.Game.Publish(ZelFramework::AutoTestEvent::OnValidOperation,
                          std::make_shared<RecordableOperationDataItem>(item), {}, true, false);
    }
}

void InputApi::DoubleClick(GridPosition pPosition) {
    LogicApi& logic = *mEnv.LogicApi;
    Entity* grid = logic.GetGrid(pPosition);
    if (!grid || grid->Get<GState>().Value != GridState::Idle || grid->Has<LockingGrid>() ||
        (mEnv.IsEnableView && !logic.CheckHasStep())) {
        return;
    }
    if (LogicApi::CheckHasProp(*grid)) {
        if (grid->CellIn<Top>() || CheckIsRainbow2(*grid)) {
            return;
        }
        OnValidOperation(RecordableOperationDataType::DoubleClick, pPosition, pPosition);
        logic.UseStep(LogicApi::Prop2InputEffectType(LogicApi::MidType(*grid)));
        logic.CreateOpEffectRecorder(logic.GetUseStep());
        mEnv.EliminateApi->EliminateGrid(*grid, {.Reason = EliminateReason::DoubleClick,
                                                 .EliType = EliType::Input,
                                                 .EliIndex = mEnv.EliminateApi->NextEliminateIndex()});
        logic.AddOpEffectTag(*grid->CellIn<Mid>(), logic.GetUseStep(), 0, EliType::Prop, -1);
        mEnv.HintApi->HintCancel();
    }
    mEnv.RecordData(RecordableOperationDataType::DoubleClick, pPosition);
}

/// Two rainbows side by side are to be swapped while there is nothing else for them to take.
bool InputApi::CheckIsRainbow2(const Entity& pGrid) {
    LogicApi& logic = *mEnv.LogicApi;
    const auto isOpen = [](const Entity* pOther, CellType pType) {
        return pOther && !pOther->CellIn<Top>() && LogicApi::MidType(*pOther) == pType;
    };
    const GridPosition place = pGrid.Get<GridPos>().Value;
    if (LogicApi::MidType(pGrid) != CellType::Rainbow ||
        std::ranges::none_of(GridPosition::FourNeighbours, [&](GridPosition pStep) {
            return isOpen(logic.GetGrid(place + pStep), CellType::Rainbow);
        })) {
        return false;
    }
    bool hasNormal = false;
    logic.EachGrid([&](const Entity& pOther) {
        return hasNormal = pOther.Is<IsShowing>() && isOpen(&pOther, CellType::Normal);
    });
    return !hasNormal;
}

int InputApi::GetSwapDirInt(GridPosition pBegin, GridPosition pEnd) {
    const auto [rows, columns] = pEnd - pBegin;
    if (std::abs(rows) > std::abs(columns)) {
        return rows > 0 ? 2 : 4;
    }
    return columns > 0 ? 3 : 1;
}

}  // namespace Tolvar::Eliminate
