/*
 * Puts new cells onto grids, at once, after a hit or after a delay. The code mostly attaches data
 * to the grid, such as a cell in its middle or bottom layer, a timer or a description of what is
 * to come, and sets the grid's state. ConvertToOtherCell is the general way in: it decides between
 * the floor, a hit with a successor and a new piece on an empty place. CreateByTest goes through
 * it, and EliminateAndGenerateCell is the hit followed by LeaveBehind.
 */
#include "board/rules/GenerateApi.h"
#include "board/model/BoardEvents.h"
#include "board/rules/EliminateApi.h"
#include "board/rules/EliminateConfigs.h"
#include "board/rules/LogicApi.h"
#include "board/rules/kinds/KindRules.h"
#include "engine/core/NamedEnum.h"
#include "framework/logging/HLog.h"

namespace Tolvar::Eliminate {

// Shared by all ways to make a middle piece. It sets no timer, so the caller has to see to the end
// of the Generating state: GenerateMidCell adds GeneratingCell, the spawn point and slide exit
// versions tell FallDownApi.
Entity& GenerateApi::CreateMidCell(CellGeneratingType pType, const NewCell& pNew, Entity& pGrid) {
    Entity& cell = mEnv.LogicApi->CreateCell(pNew.Type, pNew.Color, pNew.Hp, pGrid.Get<GridPos>().Value, pNew.Params);
    pGrid.Replace<Mid>({cell});
    pGrid.Replace<CellGeneratingData>({pType});
    LogicApi::SetGridState(pGrid, GridState::Generating);
    return cell;
}

void GenerateApi::GenerateMidCell(CellGeneratingType pType, const NewCell& pNew, Entity& pGrid, int pDuration) {
    Entity& cell = CreateMidCell(pType, pNew, pGrid);
    pGrid.Replace<GeneratingCell>({.TargetFrame = pDuration});
    // While pieces go off by themselves, a new prop is booked for its own elimination as soon as
    // it is made, with a fresh index so that it counts as a hit of its own.
    if (mEnv.LogicApi->CheckIsAutoTriggerProp() && LogicApi::CheckIsProp(pNew.Type)) {
        const int delay = mEnv.Clock.Ticks(mEnv.Settings->LevelSuccess.PropTriggerDelayTime);
        mEnv.EliminateApi->DelayEliminateCell(cell,
                                              {.Reason = EliminateReason::OnLevelSuccess,
                                               .Color = pNew.Color,
                                               .EliType = EliType::OnLevelSuccess,
                                               .EliIndex = mEnv.EliminateApi->NextEliminateIndex()},
                                              delay);
    }
}

void GenerateApi::GenerateBottomCell(CellGeneratingType pType, const NewCell& pNew, Entity& pGrid) {
    pGrid.Replace<Bottom>(
        {mEnv.LogicApi->CreateCell(pNew.Type, pNew.Color, pNew.Hp, pGrid.Get<GridPos>().Value, pNew.Params)});
    // The type already on the grid is overwritten, with one exception: where a rainbow is
    // generating, a parterre conversion of the floor leaves GenerateByRainbow standing. Both
    // layers share this one component, so replacing it would lose the rainbow as the source.
    const auto* before = pGrid.TryGet<CellGeneratingData>();
    if (!before || pType != CellGeneratingType::GenerateByParterreConvert ||
        before->GeneratingType != CellGeneratingType::GenerateByRainbow) {
        pGrid.Replace<CellGeneratingData>({pType});
    }
}

void GenerateApi::EliminateAndGenerateCell(const EliData& pData, CellGeneratingType pType, const NewCell& pNew,
                                           Entity& pGrid, int pEliminatingFrame, int pGeneratingFrame) {
    mEnv.EliminateApi->EliminateGrid(pGrid, pData);
    LeaveBehind(pType, pNew, pGrid, pEliminatingFrame, pGeneratingFrame);
}

void GenerateApi::LeaveBehind(CellGeneratingType pType, const NewCell& pNew, Entity& pGrid, int pEliminatingFrame,
                              int pGeneratingFrame) {
    // Only -1 stands for the setting, which is in milliseconds and becomes ticks here. Any other
    // number is taken as ticks already, so 0 means no wait and not the default.
    const auto orSetting = [&](int pFrame, int pMilliseconds) {
        return pFrame == -1 ? mEnv.Clock.Ticks(pMilliseconds) : pFrame;
    };
    pGrid.Replace<EliminateAndGenerateCellData>(
        {.GeneratingType = pType,
         .EliminatingFrame = orSetting(pEliminatingFrame, mEnv.Settings->Logic.EliminatingTime),
         .GeneratingFrame = orSetting(pGeneratingFrame, mEnv.Settings->Logic.GeneratingTime),
         .GenerateCell = pNew.Type,
         .Color = pNew.Color,
         .Hp = pNew.Hp,
         .CellParams = pNew.Params});
}

void GenerateApi::ConvertToOtherCell(const EliData& pData, CellGeneratingType pType, const NewCell& pNew, Entity& pGrid,
                                     int pEliminatingFrame, int pGeneratingFrame) {
    // A kind with a floor rule never reaches the middle layer. The piece above is not hit by this
    // method then, and pData and both times go unused.
    if (const auto layOnFloor = KindRules::Of(pNew.Type).LayOnFloor) {
        layOnFloor(mEnv, pType, pNew, pGrid);
        return;
    }
    LogicApi& logic = *mEnv.LogicApi;
    logic.TryUnlockGridOnConvertToOtherCell(pGrid);
    // With a piece in the middle the grid is marked and hit, and the new cell waits in
    // EliminateAndGenerateCellData. Without one there is nothing to hit, so pData is not used and
    // the new cell is made below right away.
    if (pGrid.CellIn<Mid>()) {
        pGrid.Set<IsConvertToOtherCell>(true);
        EliminateAndGenerateCell(pData, pType, pNew, pGrid, pEliminatingFrame, pGeneratingFrame);
        return;
    }
    pGrid.TryRemove<EliminateAndGenerateCellData>();  // it comes instead of what a match has just made there
    GenerateMidCell(pType, pNew, pGrid, pGeneratingFrame);
    // The comparison relies on the order of CellType: the kinds from Row to Bomb have to stay
    // together. The tag needs the middle cell, so it can only follow GenerateMidCell.
    if (pType == CellGeneratingType::GenerateByRainbow && pNew.Type >= CellType::Row && pNew.Type <= CellType::Bomb) {
        logic.AddOpEffectTag(*pGrid.CellIn<Mid>(), logic.GetUseStep(), 0, EliType::Prop, -1);
    }
}

void GenerateApi::DelayConvertToOtherCell(int pDelayFrame, const EliData& pData, CellGeneratingType pType,
                                          const NewCell& pNew, Entity& pGrid, int pEliminatingFrame,
                                          int pGeneratingFrame) {
    // Each request is an entity of its own, so several can wait for the same grid. It keeps the
    // grid's position, not the grid itself, and copies all other arguments; a time of -1 is kept
    // as it is.
    mEnv.Context.CreateEntity().Add<Eliminate::DelayConvertToOtherCell>({.TargetFrame = pDelayFrame,
                                                                         .EliData = pData,
                                                                         .GeneratingType = pType,
                                                                         .CellType = pNew.Type,
                                                                         .Color = pNew.Color,
                                                                         .Hp = pNew.Hp,
                                                                         .CellParams = pNew.Params,
                                                                         .EliminatingFrame = pEliminatingFrame,
                                                                         .GeneratingFrame = pGeneratingFrame,
                                                                         .GPos = pGrid.Get<GridPos>().Value});
}

void GenerateApi::CreateByTest(const NewCell& pNew, GridPosition pPosition) {
    Entity* grid = mEnv.LogicApi->GetGrid(pPosition);
    if (grid && mEnv.Config->HasCell(CellIdOf(pNew.Type, pNew.Color))) {
        // The eliminating time is 0, so an old piece holds up the new one for no ticks, while the
        // generating time stays that of the settings.
        ConvertToOtherCell({.Reason = EliminateReason::Test,
                            .EliType = EliType::Test,
                            .EliIndex = mEnv.EliminateApi->NextEliminateIndex()},
                           CellGeneratingType::GenerateAnywhere, pNew, *grid, 0);
    } else {
        ZelFramework::HLog::Error("A record puts {0} of {1} at {2}: there is no such {3}.", Engine::NameOf(pNew.Type),
                                  Engine::NameOf(pNew.Color), pPosition.ToString(), grid ? "piece" : "grid");
    }
    // Told also when the request was refused with an error above.
    mEnv.Game.Publish(ZelFramework::AutoTestEvent::OnCheatingOperation);
}

}  // namespace Tolvar::Eliminate
