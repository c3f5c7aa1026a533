/*
 * Carries out what other rules have scheduled for cells and effects. Each system but the last
 * walks the entities that carry one timed component and acts on those whose time has come; what is
 * not yet due is left for a later tick. On the way in, a conversion request becomes a new piece on
 * its grid, and a finished piece frees its grid and may match, fall on or charge. On the way out,
 * cells and markers let go of what they hold and get IsDestroy, and DestroySystem then removes
 * them. Effects are the exception, as DestroyEffectSystem destroys them itself.
 */
#include "board/model/components/Props.h"
#include "board/rules/ChargeApi.h"
#include "board/rules/FallDownApi.h"
#include "board/rules/GenerateApi.h"
#include "board/rules/LogicApi.h"
#include "board/rules/LogicSystems.h"
#include "board/rules/MatchApi.h"
#include "board/rules/PropApi.h"
#include "board/rules/kinds/KindRules.h"
#include "engine/core/NamedEnum.h"
#include "framework/logging/HLog.h"

/// Cells turn into others, arrive, are thrown and end.
namespace Tolvar::Eliminate {

// ---- Coming

void CheckIsThrowingBottomCellSystem(EcsEnv& pEnv) {
    RemoveDue<IsThrowingBottomCell>(pEnv);
}

void DelayConvertToOtherCellSystem(EcsEnv& pEnv) {
    for (Entity& request : pEnv.Context.Each<DelayConvertToOtherCell>()) {
        if (!IsDue(request.Get<DelayConvertToOtherCell>())) {
            continue;
        }
        // A copy, because the component is removed on the next line while its fields are still
        // needed for the conversion.
        const DelayConvertToOtherCell data = request.Get<DelayConvertToOtherCell>();
        request.Remove<DelayConvertToOtherCell>();
        // The request serves once: it is marked even when there is no grid at its position, and
        // then nothing is converted.
        request.Set<IsDestroy>(true);
        if (Entity* grid = pEnv.LogicApi->GetGrid(data.GPos)) {
            pEnv.GenerateApi->ConvertToOtherCell(data.EliData, data.GeneratingType,
                                                 {data.CellType, data.Color, data.Hp, data.CellParams}, *grid,
                                                 data.EliminatingFrame, data.GeneratingFrame);
        }
    }
}

/// The rainbow had reserved the grid while its piece was being made.
static void PassToRainbow(EcsEnv& pEnv, Entity& pGrid) {
    // Moves the reservation from the grid to the piece now lying on it. It is copied and taken off
    // the grid first, so it is gone from there even when the rainbow or the piece no longer exists
    // and the method stops early.
    const BeRainbowSelected reserved = pGrid.Get<BeRainbowSelected>();
    pGrid.Remove<BeRainbowSelected>();
    Entity* rainbow = pEnv.Context.Find(reserved.Rainbow);
    Entity* cell = pGrid.CellIn<Mid>();
    if (!rainbow || !cell) {
        return;
    }
    pEnv.PropApi->LockGridBeSelectedByRainbow(pGrid);
    auto& selected = rainbow->Get<RainbowSelectTargetData>();
    selected.SelectedCellLst.Set(*cell, reserved.IsBySuper);
    const CellType type = cell->Get<Cell>().CellType;
    // These three types are entered in the second collection too, starting at 0.
    if (type == CellType::Fly || type == CellType::Row || type == CellType::Col) {
        selected.SelectedCellDict.Set(*cell, 0);
    }
    cell->Replace<BeRainbowSelected>(reserved);
}

void GeneratingCellSystem(EcsEnv& pEnv) {
    for (Entity& grid : pEnv.Context.Each<GeneratingCell>()) {
        if (!IsDue(grid.Get<GeneratingCell>())) {
            continue;
        }
        // Removed before anything else, so that the grid is not handled again next tick.
        // CellGeneratingData stays, and the switch below still reads the type from it.
        grid.Remove<GeneratingCell>();
        LogicApi::SetGridState(grid, GridState::Idle);
        pEnv.MatchApi->TryMatchInCurFrame();
        switch (grid.Get<CellGeneratingData>().GeneratingType) {
            case CellGeneratingType::GenerateByRainbow:
                // Without a reservation the piece just stays on its idle grid.
                if (grid.Has<BeRainbowSelected>()) {
                    PassToRainbow(pEnv, grid);
                }
                break;
            case CellGeneratingType::GenerateAnywhere:
            case CellGeneratingType::GenerateByPropEffectRandomPropBox: pEnv.FallDownApi->EndFall(grid); break;
            case CellGeneratingType::GenerateByCharge:
                // The fall is ended before ChargeApi hears of the piece, so OnCellCharged meets a
                // grid that has settled.
                pEnv.FallDownApi->EndFall(grid);
                pEnv.ChargeApi->OnCellCharged(grid);
                break;
            // Other types need no more than the idle grid and the try for a match.
            default: break;
        }
    }
}

void ThrowCellSystem(EcsEnv& pEnv) {
    for (Entity& grid : pEnv.Context.Each<ThrowCellData>()) {
        if (IsDue(grid.Get<ThrowCellData>())) {
            // ThrowCellData is not removed here; its further course is up to Process_Throwing.
            pEnv.PropApi->Process_Throwing(grid);
        }
    }
}

// ---- Going: what an entity holds is released first, and it is gone at the end of the same tick

void DestroyEffectSystem(EcsEnv& pEnv) {
    for (Entity& effect : pEnv.Context.Each<DestroyEffect>()) {
        if (!IsDue(effect.Get<DestroyEffect>())) {
            continue;
        }
        pEnv.LogicApi->TryRemoveOpEffectTag(effect);
        // A rainbow holds more than its view: the cells it selected, and a trigger lock at both
        // ends of its move. All are released while its components can still be read, which is why
        // Destroy comes last.
        if (effect.Get<LogicEffect>().Effect == LogicEffectType::Rainbow) {
            pEnv.PropApi->CleanupRainbowSelectedState(effect);
            pEnv.PropApi->UnlockRainbowTriggerLock(effect.Get<RainbowCfgData>().FromPos);
            pEnv.PropApi->UnlockRainbowTriggerLock(effect.Get<RainbowCfgData>().ToPos);
        }
        pEnv.LogicApi->DespawnEffectView(effect);
        effect.Destroy();
    }
}

/// Flies should have been sent elsewhere when it was hit for the last time.
static void SendFliesAway(EcsEnv& pEnv, Entity& pCell) {
    // A copy, so that the loop below keeps its list even if giving a fly a new target changes the
    // component on the cell.
    const BeFlySelectedData aimed = pCell.Get<BeFlySelectedData>();
    const auto report = [&](const char* pProblem) {
        ZelFramework::HLog::Error("{0} : {1}  {2}  {3}  {4}  count：{5}", pProblem,
                                  pCell.Get<GridPos>().Value.ToString(), Engine::NameOf(pCell.Get<Cell>().CellType),
                                  Engine::NameOf(pCell.Get<CellColor>().Value), pCell.Get<Hp>().Value, aimed.Count);
    };
    report("销毁时不应该还有被Fly选中数据");
    for (EntityRef ref : aimed.FlyLst) {
        Entity* fly = pEnv.Context.Find(ref);
        // The fly may have ended in the meantime; then there is nothing to redirect and it is only
        // reported.
        if (fly && fly->Has<FlyCfgData>()) {
            report("销毁时被Fly选中数据中FlyLst有Fly, 重新设置该Fly目标");
            pEnv.PropApi->OnFlyChangeTarget(*fly);
        } else {
            report("销毁时被Fly选中数据中FlyLst有空Fly");
        }
    }
}

void DestroyCellSystem(EcsEnv& pEnv) {
    for (Entity& cell : pEnv.Context.Each<DestroyCell>()) {
        if (!IsDue(cell.Get<DestroyCell>())) {
            continue;
        }
        const auto* whole = cell.TryGet<BigCell>();
        // Only a big cell whose kind has such a rule gets this call. It comes first, while the
        // cell still has its view and its other components.
        if (const auto onDestroyed = whole ? KindRules::Of(whole->CellType).OnDestroyed : nullptr) {
            onDestroyed(pEnv, cell);
        }
        cell.Remove<DestroyCell>();
        // The same component can sit on entities that are not cells; the report needs Cell and is
        // made for those that have it.
        if (cell.Has<Cell>() && cell.Has<BeFlySelectedData>()) {
            SendFliesAway(pEnv, cell);
        }
        if (cell.Has<LogicView>()) {
            pEnv.LogicApi->DespawnCellView(cell);
        }
        cell.Set<IsDestroy>(true);
    }
}

void DelayDestroySystem(EcsEnv& pEnv) {
    for (Entity& marker : pEnv.Context.Each<DelayDestroy>()) {
        if (!IsDue(marker.Get<DelayDestroy>())) {
            continue;
        }
        marker.Remove<DelayDestroy>();
        marker.Set<IsDestroy>(true);
        // The mark alone does not destroy, so the positions can still be read here. Both ends of
        // the move were locked and both must be freed, or they would stay locked.
        if (marker.Is<IsRainbow2>()) {
            pEnv.PropApi->UnlockRainbowTriggerLock(marker.Get<Rainbow2Data>().FromPos);
            pEnv.PropApi->UnlockRainbowTriggerLock(marker.Get<Rainbow2Data>().ToPos);
        }
    }
}

void DestroySystem(EcsEnv& pEnv) {
    // An entity marked after this system has run lives on until it runs again.
    for (Entity& entity : pEnv.Context.Each<IsDestroy>()) {
        entity.Destroy();
    }
}

}  // namespace Tolvar::Eliminate
