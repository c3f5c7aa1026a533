/*
 * Turns a chosen booster and a place on the board into its effect. The dice rearranges the pieces
 * at once through HintApi, while the other boosters become an effect entity that is handed to
 * Process_Prop. Either way a successful use is recorded, shown by the view and published as a
 * global event, and its duration comes back; an empty result means there was no effect. The table
 * is read at booster number minus one, so its order has to follow that numbering.
 */
#include "board/rules/PropApi.h"
#include "board/model/Boosters.h"
#include "board/rules/EliminateApi.h"
#include "board/rules/EventApi.h"
#include "board/rules/HintApi.h"
#include "board/rules/LogicApi.h"
#include "board/rules/MagicTimes.h"
#include "framework/logging/HLog.h"
#include "ids/GlobalEvent.h"

#include <algorithm>
#include <cmath>

using HMath::HInt;
using ZelFramework::GlobalEvent;
using ZelFramework::HLog;

namespace Tolvar::Eliminate {

namespace {

/// What else there is to a booster.
struct BoosterUse {
    EliDataItemType Item;
    GlobalEvent::Id Used;
    // Null for the dice, which returns from Trigger_PropEffect before this pointer is called.
    void (ViewApi::*Show)(GridPosition pPosition) = nullptr;
    int EliLogicCfg::*UsingTime = nullptr;  ///< once it has reached the board
};

/// By number.
constexpr BoosterUse BoosterUses[] = {
    {EliDataItemType::TriggerMagic_Hammer, GlobalEvent::Global_EliUseCompletedMagic1, &ViewApi::MagicTrigger_Hammer,
     &EliLogicCfg::HammerUsingTime},
    {EliDataItemType::TriggerMagic_RandomPropBox, GlobalEvent::Global_EliUseCompletedMagic2,
     &ViewApi::MagicTrigger_RandomPropBox, &EliLogicCfg::RandomPropBoxUsingTime},
    {EliDataItemType::TriggerMagic_ShuffleDice, GlobalEvent::Global_EliUseCompletedMagic3, nullptr,
     &EliLogicCfg::ShuffleDiceUsingTime},
    {EliDataItemType::TriggerMagic_Row, GlobalEvent::Global_EliUseCompletedMagic4, &ViewApi::MagicTrigger_Row},
    {EliDataItemType::TriggerMagic_Col, GlobalEvent::Global_EliUseCompletedMagic5, &ViewApi::MagicTrigger_Col}};
// A booster without a row here would be looked up past the end of the table.
static_assert(std::size(BoosterUses) == std::size(AllBoosters));

// Flies or a rainbow already count on such a cell, so neither the hammer nor the prop box may take
// it.
bool IsSelected(const Entity& pCell) {
    return pCell.Has<BeFlySelectedData>() || pCell.Has<BeRainbowSelected>();
}

bool CanHammer(const Entity& pGrid) {
    const Entity* cell = LogicApi::TryGetMaxTopCell(&pGrid).Cell;
    return !pGrid.Has<LockingGrid>() && LogicApi::CheckGridHasCanEliCell(pGrid) && cell &&
           EliminateApi::CheckCanEliminateCell(*cell, EliminateReason::Hammer, ColorType::None) && !IsSelected(*cell);
}

bool CanTurnIntoProp(const Entity& pGrid) {
    const Entity* cell = pGrid.CellIn<Mid>();
    return !pGrid.Has<LockingGrid>() && !pGrid.CellIn<Top>() && cell &&
           LogicApi::CheckIsPiece(cell->Get<Cell>().CellType) &&
           EliminateApi::CheckCanEliminateCell(*cell, EliminateReason::RandomPropBox, ColorType::None) &&
           !IsSelected(*cell);
}

/// The whole row, from its left end.
GridPosition FindLeftFirstGPos(LogicApi& pLogic, GridPosition pPosition) {
    // Gaps at the left are skipped: with the first grid in column 2, a use at column 4 starts from
    // column 2.
    for (int column = 0; column < pPosition.Column; ++column) {
        if (pLogic.GetGrid({pPosition.Row, column})) {
            return {pPosition.Row, column};
        }
    }
    return pPosition;
}

/// The highest grid in view above a place.
GridPosition FindUpFirstGPos(LogicApi& pLogic, GridPosition pPosition) {
    GridPosition found = pPosition;
    // Gaps and hidden grids are passed over, but a grid out of view ends the climb. From row 3,
    // with a gap at 4, a visible grid at 5 and one out of view at 6, the result is row 5.
    for (GridPosition place = pPosition; place.Row < pLogic.GetBoard().Rows; place = place + GridPosition::Up) {
        const Entity* grid = pLogic.GetGrid(place);
        if (grid && !grid->Is<IsShowing>()) {
            break;
        }
        found = grid && !grid->Is<IsHideGrid>() ? place : found;
    }
    return found;
}

}  // namespace

std::optional<HInt> PropApi::Trigger_PropEffect(SkillName pBooster, GridPosition pPosition) {
    // Numbers start at 1, which leaves 0 for a skill that is no booster.
    const int number = BoosterNumber(pBooster, &Booster::Skill);
    if (number == 0) {
        HLog::Error("Trigger_PropEffect error! 尚未处理的道具类型：{0}", pBooster);
        return {};
    }
    const BoosterUse& use = BoosterUses[number - 1];
    const int usingTime = use.UsingTime ? Cfg().*use.UsingTime : 0;
    LogicApi& logic = *mEnv.LogicApi;
    const auto record = [&](GridPosition pPlace) {
        mEnv.RecordData(BoosterOf(number).Record, pPlace);
        mEnv.RecordEliDataItem(use.Item, CellType::None, ColorType::None, 0);
    };
    if (pBooster == SkillName::ShuffleDice) {
        record({});
        if (!Trigger_ShuffleDice()) {
            return {};
        }
        mEnv.ViewApi->MagicTrigger_ShuffleDice();
        mEnv.ViewApi->PlayVibration(EVibrationType::VibrateMediumShort);
        mEnv.EventApi->PublishGlobal(use.Used);
        return HInt(usingTime);
    }

    const GridPosition place = pBooster == SkillName::MagicRow   ? FindLeftFirstGPos(logic, pPosition)
                               : pBooster == SkillName::MagicCol ? FindUpFirstGPos(logic, pPosition)
                                                                 : pPosition;
    const Entity* grid = logic.GetGrid(place);
    // Refusals come before the entity is created, so they leave no effect and no record.
    if (!grid || (pBooster == SkillName::Hammer && !CanHammer(*grid)) ||
        (pBooster == SkillName::RandomPropBox && !CanTurnIntoProp(*grid))) {
        return {};
    }
    Entity& effect = mEnv.Context.CreateEntity();
    effect.Add<PropEffect>({pBooster});
    effect.Add<GridPos>({place});
    effect.Add<Position>({grid->Get<Position>().Value});
    if (pBooster == SkillName::RandomPropBox) {
        effect.Add<SrcCell>({LogicApi::MidType(*grid)});
    } else if (logic.CheckIsFootclothLevel()) {
        effect.Add<FootclothTempTag>({LogicApi::Forever});
    }
    const SkillCfg& skill = mEnv.Settings->Skill(pBooster);
    const bool isSweep = pBooster == SkillName::MagicRow || pBooster == SkillName::MagicCol;
    const float reach = isSweep ? MagicTimes::SweepOf(mEnv, pBooster, place).Reach : 0;
    // A reach of 0.45 becomes 450, the scale of the configured times it is added to below.
    const auto way = static_cast<int>(std::nearbyint(reach * 1000));
    Process_Prop(effect, skill, {}, {}, way);
    record(place);
    (mEnv.ViewApi->*use.Show)(place);
    mEnv.EventApi->PublishGlobal(use.Used);
    // With a trigger delay of 100, a way of 450 and no using time the caller gets 550. The skill
    // needs at least one entry in its sequence.
    return HInt(skill.SkillSeqLst.front().NonDirData.DelayTriggerTime + way + usingTime);
}

void PropApi::DestroyPropEffect(Entity* pEffect) {
    if (pEffect && pEffect->Has<PropEffect>()) {
        pEffect->Destroy();
    }
}

// Returns false without touching the board when no collected grid holds a prop, so that the caller
// can fall back on an arrangement from HintApi.
bool PropApi::TryShuffleBoard_HasProp() {
    HintApi::Arrangement pieces;
    bool hasProp = false;
    mEnv.LogicApi->EachShowingGrid([&](Entity& pGrid) {
        const Entity* cell = pGrid.CellIn<Mid>();
        if (cell && !pGrid.CellIn<Top>() && LogicApi::IsResting(pGrid) && !pGrid.Has<FallingCell>() &&
            LogicApi::CheckGridIsShiftable(pGrid)) {
            // Cells and grids are pairs by index. Shuffling the grids alone below therefore deals
            // every collected cell a place, possibly its own.
            pieces.Cells.push_back(*cell);
            pieces.Grids.push_back(pGrid);
            hasProp = hasProp || LogicApi::CheckHasProp(pGrid);
        }
    });
    if (hasProp) {
        mEnv.EliminateRand.Rand.Shuffle(pieces.Grids);
        mEnv.HintApi->ShuffleBoard(pieces, true);
        HLog::Debug("有道具重排!");
    }
    return hasProp;
}

bool PropApi::Trigger_ShuffleDice() {
    if (TryShuffleBoard_HasProp()) {
        return true;
    }
    // Without a prop the arrangement has to come from HintApi, which may find none; the board is
    // then not shuffled.
    const auto pieces = mEnv.HintApi->TryGetShuffleDatas(0);
    if (!pieces) {
        HLog::Error("Trigger_ShuffleDice error! 无法重排!");
        return false;
    }
    mEnv.HintApi->ShuffleBoard(*pieces, true, Cfg().ShuffleDiceDelayTime);
    HLog::Debug("无道具重排!");
    return true;
}

}  // namespace Tolvar::Eliminate
