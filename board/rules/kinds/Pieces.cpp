/*
 * Decides what a hit does to plain pieces and to special ones. HitSpecialPiece handles five kinds:
 * a hit with reason PropWithProp goes through Combine, where a PropPair picks the joint effect,
 * while other hits set the piece off alone unless it is being converted. HitNormal removes plain
 * pieces and passes a rainbow's hit on to the neighbours. Both carry footcloth along and choose
 * how long the destroyed piece remains. The blasts themselves are started through PropApi.
 */
#include "board/rules/kinds/Hit.h"
#include "board/rules/kinds/SetUp.h"

#include "board/model/BoardEvents.h"
#include "board/model/components/Props.h"
#include "board/rules/EventApi.h"
#include "board/rules/PropApi.h"
#include "board/rules/PropPair.h"
#include "framework/logging/HLog.h"

using ZelFramework::EliminateEvent;
using ZelFramework::HLog;

namespace Tolvar::Eliminate {

namespace {

constexpr EliminateReasonSet PropReasons = {EliminateReason::Row,  EliminateReason::Col,     EliminateReason::Fly,
                                            EliminateReason::Bomb, EliminateReason::Rainbow, EliminateReason::Rainbow2};

/// What a special piece hits belongs to the move that set it off.
void PassOpEffectTag(const Hit& pHit) {
    // The source may be gone by now, in which case the piece gets no tag. Otherwise the recorder
    // is kept and the index grows by one with each link of the chain: a source with index 2 gives
    // this piece 3.
    const Entity* source = pHit.Env.Context.Find(pHit.Data.SrcEntity);
    if (source && source->Has<OpEffectTag>() && PropReasons.Contains(pHit.Data.Reason)) {
        const OpEffectTag& tag = source->Get<OpEffectTag>();
        pHit.Logic.AddOpEffectTag(pHit.Cell, tag.Recorder, tag.Index + 1, EliType::Prop, -1);
    }
}

/// The piece was swapped off a footcloth and takes it along.
void SpreadFootclothOfSwap(const Hit& pHit) {
    if (LogicApi::CheckCellHasFootclothTempTag(&pHit.Cell)) {
        pHit.Logic.CreateFootcloth(pHit.Grid(),
                                   LogicApi::CalculateFootclothGenerateType(LogicApi::SwapDirOf(pHit.Cell)), true);
    }
}

/// What hits a special piece may come from a footcloth, which the piece then carries on.
void CarryFootclothOn(const Hit& pHit) {
    // A rainbow spreads the footcloth in place, the other kinds pass Nowhere as their side.
    const FootclothSide side = pHit.Type() == CellType::Rainbow ? FootclothSide::InPlace : FootclothSide::Nowhere;
    Entity& grid = pHit.Grid();
    // Both are needed: the hit must spread a footcloth and the grid must then have one. The tag is
    // given without an end, so it stays with the piece through its own effect.
    if (pHit.Logic.SpreadFootcloth(pHit.Data, grid, side) && pHit.Logic.CheckHasFootcloth(grid)) {
        pHit.Cell.Replace<FootclothTempTag>({LogicApi::Forever});
    }
}

// ---- Two special pieces in one

/// Lines and bombs hold their grid until their blast is over.
void LockForCombination(const Hit& pHit, SkillName pSkill) {
    // Combine calls this for both pieces of the swap, so both grids are held, not just the one
    // where the effect starts. Skills not named here add no lock of this kind.
    const EliLogicCfg& cfg = pHit.Cfg.Logic;
    const auto lock = [&](GridLockReason pReason, int pTime) {
        pHit.Logic.LockCell(pHit.Cell, pReason, pHit.Ticks(pTime), false);
    };
    if (pSkill == SkillName::Line2) {
        lock(GridLockReason::RowTrigger, cfg.Line2PointLockTime);
    } else if (pSkill == SkillName::Bomb2) {
        lock(GridLockReason::BombTrigger, cfg.Bomb2PointLockTime);
    } else if (pSkill == SkillName::BombRow || pSkill == SkillName::BombCol) {
        // The reason follows the piece that was hit, not the skill: in a bomb and line pair the
        // line locks as row or column and the bomb as bomb, for the same time.
        lock(pHit.Type() == CellType::Row   ? GridLockReason::RowTrigger
             : pHit.Type() == CellType::Col ? GridLockReason::ColTrigger
                                            : GridLockReason::BombTrigger,
             cfg.BombLinePointLockTime);
    }
}

void StartCombination(const Hit& pHit, const PropPair& pPair, CellType pPartner) {
    const CellType type = pHit.Type();
    const SwapDirection direction = LogicApi::SwapDirOf(pHit.Cell);
    PropApi& props = *pHit.Env.PropApi;
    ViewApi& view = *pHit.Env.ViewApi;
    switch (pPair.Skill) {
        case SkillName::BombRow:
        case SkillName::BombCol:  // they go across the swap
            // The swap alone decides between the two: a sideways swap gives BombCol and one up or
            // down gives BombRow, whichever of them the pair names. Without a direction no effect
            // is started.
            if (direction == SwapDirection::None) {
                HLog::Error("SkillName BombRow error! 无滑动方向数据");
            } else if (direction == SwapDirection::Left || direction == SwapDirection::Right) {
                props.Trigger_PropCombineProp(pHit.Cell, SkillName::BombCol);
                view.Tell(pHit.Cell, {ViewCmdType::BombColTrigger});
            } else {
                props.Trigger_PropCombineProp(pHit.Cell, SkillName::BombRow);
                view.Tell(pHit.Cell, {ViewCmdType::BombRowTrigger});
            }
            break;
        case SkillName::Line2:
            props.Trigger_PropCombineProp(pHit.Cell, pPair.Skill);
            view.Tell(pHit.Cell, {.Cmd = ViewCmdType::Line2Trigger, .SwapDir = direction, .FromCell = pPartner});
            break;
        case SkillName::Bomb2:
            props.Trigger_PropCombineProp(pHit.Cell, pPair.Skill);
            view.Tell(pHit.Cell, {.Cmd = ViewCmdType::Bomb2Trigger, .SwapDir = direction});
            break;
        // The tag packs both kinds into one number with the partner in the tens: partner 3 and own
        // type 4 give 34. It can be taken apart as long as the values of the kinds stay below 10.
        default:
            // What a fly carries is told by the two kinds.
            props.Trigger_PropCombineProp(pHit.Cell, pPair.Skill,
                                          {.Pos = pHit.Place(),
                                           .SwapDir = direction,
                                           .Tag = static_cast<int>(pPartner) * 10 + static_cast<int>(type)});
    }
    pHit.Env.RecordEliDataItem(pPair.Item, type, ColorType::None, 0);
    pHit.Vibrate(pPair.Vibration);
}

/// Returns how long the piece is still there.
int Combine(const Hit& pHit) {
    int ticks = pHit.Ticks(pHit.Cfg.Logic.DestroyCellTime);
    // Without swap data there is no partner to look up, so the piece just goes after the usual
    // time.
    if (!pHit.Cell.Has<PropCombineProp>()) {
        return ticks;
    }
    const PropCombineProp& swap = pHit.Cell.Get<PropCombineProp>();
    // Picks the other piece of the swap. The piece at the effect point has FromProp as its
    // partner, the other one has ToProp.
    const CellType partner = swap.IsEffectPoint ? swap.FromProp : swap.ToProp;
    if (const PropPair* pair = PropPair::Find(pHit.Type(), partner)) {
        LockForCombination(pHit, pair->Skill);
        // One of the two pieces starts the joint effect. If both did, it would go off twice.
        if (swap.IsEffectPoint) {
            StartCombination(pHit, *pair, partner);
            // The piece must outlast its own grid lock here: a lock of 30 ticks keeps it for 35.
            // Two rainbows have a time of their own, and the other pairs keep the default.
            if (pair->Skill == SkillName::Bomb2) {
                ticks = pHit.Ticks(pHit.Cfg.Logic.Bomb2PointLockTime) + 5;
            } else if (pair->Skill == SkillName::Rainbow2) {
                ticks = pHit.Ticks(pHit.Cfg.Logic.DestroyRainbow2CellTime);
            }
        }
    } else {
        // An unknown pair is logged and has no joint effect, but the steps below still run and the
        // piece is destroyed after the usual time.
        HLog::Error("Trigger_PropCombineProp error! fromProp : {0}  toProp : {1}", partner, pHit.Type());
    }
    pHit.Env.EliminateApi->LockRainbowPropPropWithPropCombineGrids(pHit.Cell, swap.IsEffectPoint, swap.FromProp,
                                                                   swap.ToProp);
    SpreadFootclothOfSwap(pHit);
    return ticks;
}

// ---- Special pieces

struct SpecialPiece {
    // A pointer to the config field rather than a value, so the table can be constant while the
    // time is read from the current config at each hit.
    int EliLogicCfg::*EliminatingTime;
    EVibrationType Vibration;
};
// Indexed by the kind minus Row, so the entries must keep the order of CellType and the five kinds
// must have consecutive values there. A kind added in between needs its entry at the same
// position.
constexpr SpecialPiece SpecialPieces[] = {
    // from Row on
    {&EliLogicCfg::EliminatingTime_RowBeTrigger, EVibrationType::VibrateMediumLong},
    {&EliLogicCfg::EliminatingTime_ColBeTrigger, EVibrationType::VibrateMediumLong},
    {&EliLogicCfg::EliminatingTime_FlyBeTrigger, EVibrationType::VibrateMediumShort},
    {&EliLogicCfg::EliminatingTime_BombBeTrigger, EVibrationType::VibrateHeavyShort},
    {&EliLogicCfg::EliminatingTime_RainbowBeTrigger, EVibrationType::VibrateMediumShort},
};

// Fly and rainbow send no message from here.
void ShowTrigger(const Hit& pHit) {
    if (pHit.Type() == CellType::Row) {
        pHit.Tell({ViewCmdType::RowTrigger});
    } else if (pHit.Type() == CellType::Col) {
        pHit.Tell({ViewCmdType::ColTrigger});
    } else if (pHit.Type() == CellType::Bomb) {
        pHit.Tell({.Cmd = ViewCmdType::BombTrigger, .BoolArg = true});
    }
}

void Trigger(const Hit& pHit, SwapDirection pDirection) {
    PropApi& props = *pHit.Env.PropApi;
    // A bomb that a rainbow set off takes the index of that hit along. It must carry the rainbow
    // mark and be hit by the rainbow itself; a marked bomb hit by something else goes off the
    // ordinary way.
    if (pHit.Type() == CellType::Bomb && pHit.Cell.Is<IsTriggerByRainbow>() &&
        pHit.Data.Reason == EliminateReason::Rainbow) {
        props.Trigger_Bomb(pHit.Cell, pHit.Data.EliIndex);
    } else {
        props.Trigger_Prop(pHit.Cell, false, {.Pos = pHit.Place(), .SwapDir = pDirection, .Color = pHit.Data.Color});
    }
}

bool HitSpecialPiece(Hit& pHit) {
    constexpr EliminateReasonSet reachesFloor = {EliminateReason::Row,      EliminateReason::Col,
                                                 EliminateReason::Fly,      EliminateReason::Bomb,
                                                 EliminateReason::Rainbow2, EliminateReason::SpecialCellEliminate};
    const CellType type = pHit.Type();
    const EliminateReason reason = pHit.Data.Reason;
    // Holds for Row to Rainbow alone; another kind registered with this method would read outside
    // the table.
    const SpecialPiece& piece = SpecialPieces[static_cast<int>(type) - static_cast<int>(CellType::Row)];
    const Entity* source = pHit.Env.Context.Find(pHit.Data.SrcEntity);
    pHit.EliminateFrame = pHit.Ticks(pHit.Cfg.Logic.*piece.EliminatingTime);

    // A bomb picked by a rainbow can be reached by its own blast. That hit is recognised by the
    // source being the piece itself, and it costs no hp.
    const bool isOwnBlast = type == CellType::Bomb && reason == EliminateReason::Bomb && source == &pHit.Cell &&
                            pHit.Cell.Is<IsTriggerByRainbow>() && pHit.Cell.Has<BeRainbowSelected>();
    // The order matters: for its own blast the left side is already true, so the decrement on the
    // right does not run. Other hits take one hp, and the piece stays until none is left.
    if (isOwnBlast || --pHit.Cell.Get<Hp>().Value != 0) {
        return false;
    }

    const SwapDirection direction = LogicApi::SwapDirOf(pHit.Cell);
    const bool isByRainbow = reason == EliminateReason::Rainbow;
    bool goesOff = false;
    int destroyFrame = pHit.Ticks(pHit.Cfg.Logic.DestroyCellTime);
    // Starts out false and stays so for a combination and for a fly hit by a rainbow. In the
    // remaining cases the reason decides whether the ice below is hit too.
    pHit.Cell.Set<NeedEliminateIce>(false);
    if (reason == EliminateReason::PropWithProp) {
        destroyFrame = Combine(pHit);
    } else {
        PassOpEffectTag(pHit);
        // This fly is triggered right here with its own flag, record and vibration. goesOff stays
        // false, since otherwise the common part below would launch it a second time.
        if (type == CellType::Fly && isByRainbow) {
            pHit.Env.PropApi->Trigger_Prop(pHit.Cell, true);
            pHit.Env.RecordEliDataItem(EliDataItemType::TriggerProp, type, ColorType::None, 1, true);
            pHit.Vibrate(piece.Vibration);
        } else {
            pHit.Cell.Set<NeedEliminateIce>(reachesFloor.Contains(reason));
            // A fly remains 20 ticks longer than the other kinds.
            destroyFrame += type == CellType::Fly ? 20 : 0;
            // A piece that is being turned into another one is removed without its effect.
            goesOff = !pHit.IsConvertToOtherCell;
        }
        // A rainbow that carries footcloth lays it under the special pieces it hits. Another
        // rainbow is left out.
        if (isByRainbow && type != CellType::Rainbow && LogicApi::CheckCellHasFootclothTempTag(source)) {
            pHit.Logic.CreateFootcloth(pHit.Grid(), FootclothSide::InPlace, true);
        }
    }
    if (goesOff) {
        ShowTrigger(pHit);
        if (type == CellType::Rainbow) {
            pHit.Env.EliminateApi->LockRainbowStandardTriggerCombineGrids(pHit.Cell, pHit.Data);
        }
        pHit.Env.RecordEliDataItem(EliDataItemType::TriggerProp, type, ColorType::None, 1,
                                   isByRainbow && type != CellType::Rainbow);
        SpreadFootclothOfSwap(pHit);
        pHit.Vibrate(piece.Vibration);
    }

    pHit.ShowDestroyed();
    // Comes before Trigger, so the footcloth tag is already on the piece when its effect starts.
    CarryFootclothOn(pHit);
    if (goesOff) {
        Trigger(pHit, direction);
    }
    // The piece is destroyed after its effect was started, because Trigger reads place, type and
    // marks from it.
    pHit.Destroy(destroyFrame);
    if (pHit.Cell.Has<DelayTriggerProp>()) {
        pHit.Env.EventApi->Publish(EliminateEvent::Eli_AutoTriggerProp, type, pHit.Place());
    }
    if (type == CellType::Rainbow) {
        pHit.Env.EventApi->Publish(EliminateEvent::Eli_TriggerRainbow);
    }
    return true;
}

// A bomb without the extras of HitSpecialPiece: no combination, footcloth, chain tag or record.
// Here the effect is started before the view is told.
bool HitBombSpecial(Hit& pHit) {
    pHit.EliminateFrame = pHit.Ticks(pHit.Cfg.Logic.EliminatingTime_BombBeTrigger);
    if (--pHit.Cell.Get<Hp>().Value != 0) {
        return false;
    }
    pHit.Env.PropApi->Trigger_Prop(pHit.Cell, false);
    pHit.Tell({.Cmd = ViewCmdType::BombTrigger, .BoolArg = true});
    pHit.ShowDestroyed();
    pHit.Destroy(pHit.Ticks(pHit.Cfg.Logic.DestroyCellTime));
    return true;
}

// ---- Plain pieces

/// What a rainbow takes away hurts what lies beside it.
void HitNeighbours(const Hit& pHit) {
    // The neighbours share one fresh index, which marks the four hits as one elimination. This
    // piece is the source, and whatever hit it becomes the parent. As the reason is ColorRound and
    // not Rainbow, plain neighbours do not pass the hit on again.
    const EliData data = {.Reason = EliminateReason::ColorRound,
                          .Color = pHit.Cell.Get<CellColor>().Value,
                          .EliType = EliType::ColorRound,
                          .SrcEntity = pHit.Cell,
                          .EliIndex = pHit.Env.EliminateApi->NextEliminateIndex(),
                          .ParentEntity = pHit.Data.SrcEntity};
    for (const GridPosition step : GridPosition::FourNeighbours) {
        // At the edge of the board there may be no grid, and that side is skipped.
        if (Entity* grid = pHit.Logic.GetGrid(pHit.Place() + step)) {
            pHit.Env.EliminateApi->EliminateGrid(*grid, data);
        }
    }
}

bool HitNormal(Hit& pHit) {
    pHit.Record(1, pHit.Cell.Get<CellColor>().Value);
    pHit.EliminateFrame = pHit.Ticks(pHit.Cfg.Logic.EliminatingTime);
    // The hit was recorded above even if hp is left, but nothing below happens until it reaches
    // zero.
    if (--pHit.Cell.Get<Hp>().Value != 0) {
        return false;
    }
    pHit.Logic.TryRemoveOpEffectTag(pHit.Cell);
    pHit.Cell.Set<NeedEliminateIce>(true);
    int destroyFrame = pHit.Ticks(pHit.Cfg.Logic.DestroyCellCombineTime);
    // Pieces merging in a match, and hits marked IsColorFul, keep the combine time and skip this
    // block: they are not shown as destroyed, hurt no neighbours and are not offered to TryCollect
    // here.
    if (pHit.Data.Reason != EliminateReason::ColorCombineMatch && !pHit.Data.IsColorFul) {
        // A converted piece goes after one tick to make room for the new one.
        destroyFrame = pHit.IsConvertToOtherCell ? 1 : pHit.Ticks(pHit.Cfg.Logic.DestroyCellTime);
        // A conversion with a LogicView skips the usual destroy display.
        if (!pHit.IsConvertToOtherCell || !pHit.Cell.Has<LogicView>()) {
            pHit.ShowDestroyed();
        }
        if (pHit.Data.Reason == EliminateReason::Rainbow) {
            HitNeighbours(pHit);
        }
        pHit.Env.Game.TryCollect(pHit.Cell.Get<CellCfg>().Id, 1, pHit.Place(), -1);
    }
    pHit.Logic.SpreadFootcloth(pHit.Data, pHit.Grid());
    pHit.Destroy(destroyFrame);
    return true;
}

void SetUpSpecialPiece(EcsEnv&, Entity& pCell) {
    pCell.Add<IsSuperProp>({false});
}
void SetUpRainbow(EcsEnv& pEnv, Entity& pCell) {
    // The state is taken when the rainbow is set up; this code does not update it if the setting
    // changes later.
    pCell.Add<IsSuperProp>({pEnv.IsSuperRainbowActive});
}

}  // namespace

constinit const KindRules NormalRules = {.Hit = HitNormal};
constinit const KindRules RowRules = {.Hit = HitSpecialPiece, .SetUp = SetUpSpecialPiece};
constinit const KindRules ColRules = {.Hit = HitSpecialPiece, .SetUp = SetUpSpecialPiece};
constinit const KindRules FlyRules = {.Hit = HitSpecialPiece, .SetUp = SetUpSpecialPiece};
constinit const KindRules BombRules = {.Hit = HitSpecialPiece, .SetUp = SetUpSpecialPiece};
constinit const KindRules RainbowRules = {.Hit = HitSpecialPiece, .SetUp = SetUpRainbow};
constinit const KindRules BombSpecialRules = {.Hit = HitBombSpecial};

}  // namespace Tolvar::Eliminate
