/*
 * Applies the effects of a skill to one grid of the board. The entry method finds the grid through
 * the target entity or, when that is gone, through the position stored in the trigger, then hands
 * the effects in their order to a handler for directional skills or to one for the others. The
 * handlers leave the work on the board to the other APIs of the environment. Entities come as
 * handles and are looked up anew between steps, since an effect can end the deployer or the
 * target. The record of random props lives in MagicMgr and outlasts a call.
 */
#include "board/rules/SkillApi.h"

#include "board/rules/EliminateApi.h"
#include "board/rules/GenerateApi.h"
#include "board/rules/LogicApi.h"
#include "board/rules/PropApi.h"
#include "framework/collections/CollectionsExtension.h"
#include "framework/logging/HLog.h"

#include <algorithm>

using ZelFramework::HLog;
using ZelFramework::Extension::Contains;

namespace Tolvar::Eliminate {

void SkillApi::ApplyPropSkillEffect(const DelaySkillTrigger& pTrigger) {
    // A hit on a piece is a hit on its grid, wherever it has got to. What came after a piece that is gone is spared.
    const Entity* target = mEnv.Context.Find(pTrigger.Entity);
    // The present place of the target wins over TargetGPos: a piece aimed at in row 3 that has
    // dropped to row 5 is hit in row 5.
    Entity* grid = mEnv.LogicApi->GetGrid(target ? target->Get<GridPos>().Value : pTrigger.TargetGPos);
    if (!grid) {
        return;
    }
    // Without its target the trigger applies no effect; a fly is merely put away. The grid's lock
    // is touched only if EndFly really ended a fly, so a trigger from another deployer leaves it
    // alone.
    if (!target) {
        if (EndFly(pTrigger)) {
            TryUnlockFlyAttack(pTrigger, *grid);
        }
        return;
    }
    const bool isAimed = pTrigger.SkillCfg->SkillType == SkillType::Directional;
    for (const SkillEffect& effect : pTrigger.SkillCfg->EffectLst()) {
        if (isAimed) {
            ApplySkillEffect_Dir(pTrigger, effect, *grid);
        } else {
            ApplySkillEffect_NonDir(pTrigger, effect, *grid);
        }
        // Looked up after the effect and not before the loop, because a directional effect may
        // already have destroyed the fly through EndFly.
        const Entity* deploy = mEnv.Context.Find(pTrigger.Deploy);
        if (deploy && deploy->Has<FlyCfgData>()) {
            TryUnlockFlyAttack(pTrigger, *grid);
        }
    }
}

namespace {

// Eliminations and conversions both take their origin from here, so they carry the same reason,
// source and EliIndex for one trigger.
EliData HitOf(const DelaySkillTrigger& pTrigger, const SkillEffect& pEffect) {
    return {.Reason = pEffect.EliminateReason,
            .Color = pEffect.Color,
            .EliType = EliType::Prop,
            .SrcEntity = pTrigger.Deploy,
            .EliIndex = pTrigger.EliIndex};
}

}  // namespace

void SkillApi::ApplySkillEffect_NonDir(const DelaySkillTrigger& pTrigger, const SkillEffect& pEffect, Entity& pGrid) {
    // May be null when the deployer is gone. NextRandomProp and PassOpEffectTag both accept that.
    Entity* deploy = mEnv.Context.Find(pTrigger.Deploy);
    switch (pEffect.Effect) {
        case SkillEffectType::Eliminate:
        case SkillEffectType::EliminateRound: mEnv.EliminateApi->EliminateGrid(pGrid, HitOf(pTrigger, pEffect)); break;
        case SkillEffectType::LockGrid: LockGrid(pGrid, pEffect); break;
        case SkillEffectType::ConvertToOtherCell:
            // NextRandomProp records what it returns, so it must run once per conversion and only
            // for ConvertToRandomProp. Calling it for another convert type would use up a prop
            // from the round.
            mEnv.GenerateApi->ConvertToOtherCell(HitOf(pTrigger, pEffect), pEffect.GeneratingType,
                                                 {.Type = pEffect.ConvertType == CellConvertType::ConvertToRandomProp
                                                              ? NextRandomProp(deploy, pGrid.Get<GridPos>().Value)
                                                              : pEffect.ConvertCell,
                                                  .Color = pEffect.ConvertColor,
                                                  .Hp = pEffect.ConvertHp,
                                                  .Params = pEffect.ConvertCellParams},
                                                 pGrid, 0, mEnv.Clock.Ticks(pEffect.GeneratingTime));
            break;
        case SkillEffectType::ConvertToOtherSkillEffect:
            // The tag has to reach the grid before Process_Prop starts the follow-up skill there,
            // or that skill would start from a grid without it.
            PassOpEffectTag(deploy, pGrid);
            mEnv.PropApi->Process_Prop(pGrid, mEnv.Settings->Skill(pEffect.ConvertSkill));
            break;
        case SkillEffectType::HighlightGrid:
            // The cast comes before the division to keep the fraction: 1500 becomes 1.5, not 1.
            mEnv.ViewApi->Tell(pGrid, {.Cmd = ViewCmdType::HighlightGrid,
                                       .Duration = static_cast<float>(pEffect.HighlightTime) / 1000,
                                       .AnimCurve = &pEffect.HighlightAnimCurve});
            break;
    }
}

void SkillApi::ApplySkillEffect_Dir(const DelaySkillTrigger& pTrigger, const SkillEffect& pEffect, Entity& pGrid) {
    switch (pEffect.Effect) {
        case SkillEffectType::Eliminate:
            // The hit names the deployer as its source, so the fly is ended after it. The target
            // is then looked up once more, as the hit may have removed it.
            mEnv.EliminateApi->EliminateGrid(pGrid, HitOf(pTrigger, pEffect));
            EndFly(pTrigger);
            if (Entity* target = mEnv.Context.Find(pTrigger.Entity)) {
                mEnv.PropApi->UnlockBeSelectedByRainbow(*target);
            }
            break;
        case SkillEffectType::EliminateRound: mEnv.EliminateApi->EliminateGrid(pGrid, HitOf(pTrigger, pEffect)); break;
        case SkillEffectType::LockGrid: LockGrid(pGrid, pEffect); break;
        case SkillEffectType::ConvertToOtherCell:
            // Unlike the other handler, this one takes ConvertCell as it stands, with no random
            // draw, and passes no generating time.
            mEnv.GenerateApi->ConvertToOtherCell(HitOf(pTrigger, pEffect), CellGeneratingType::GenerateAnywhere,
                                                 {.Type = pEffect.ConvertCell,
                                                  .Color = pEffect.ConvertColor,
                                                  .Hp = pEffect.ConvertHp,
                                                  .Params = pEffect.ConvertCellParams},
                                                 pGrid, 0);
            break;
        case SkillEffectType::ConvertToOtherSkillEffect: {
            constexpr int LifeTime = 2000;
            Entity* deploy = mEnv.Context.Find(pTrigger.Deploy);
            // A helper entity at the grid's place starts the follow-up skill instead of the grid
            // itself. DelayDestroy clears it away later, so nobody here has to keep hold of it.
            Entity& effect = mEnv.Context.CreateEntity();
            effect.Add<SkillEffectComp>({pEffect.Effect});
            effect.Add<GridPos>({pGrid.Get<GridPos>().Value});
            effect.Add<Position>({pGrid.Get<Position>().Value});
            effect.Add<DelayDestroy>({.TargetFrame = mEnv.Clock.Ticks(LifeTime)});
            // Both tags are read from the deployer and must be on the helper before Process_Prop
            // runs. EndFly follows after that, because it may destroy the deployer.
            if (LogicApi::CheckCellHasFootclothTempTag(deploy)) {
                effect.Add<FootclothTempTag>({LogicApi::Forever});
            }
            PassOpEffectTag(deploy, effect);
            const SkillCfg& skill = mEnv.Settings->Skill(pEffect.ConvertSkill);
            mEnv.PropApi->Process_Prop(effect, skill);
            EndFly(pTrigger);
            mEnv.ViewApi->PlayConvertSkillEffect(skill, pGrid.Get<Position>().Value);
            break;
        }
        case SkillEffectType::HighlightGrid:
            // A directional skill has no highlight: the grid stays as it is, the error is logged,
            // and the remaining effects of the sequence still run.
            HLog::Error("ApplySkillEffect_Dir error! 尚未处理的 SkillEffectType : {0}", pEffect.Effect);
            break;
    }
}

void SkillApi::LockGrid(Entity& pGrid, const SkillEffect& pEffect) {
    const bool isUntilWaveEnds = pEffect.TimeType == LockTimeType::DynamicTime && pGrid.Has<DynamicLockFrame>();
    // With DynamicTime the grid's own DynamicLockFrame is added to the configured time: 10 ticks
    // and a value of 25 make 35. A grid without that component gets the 10 alone.
    mEnv.LogicApi->LockGrid(
        pGrid, pEffect.LockReason,
        mEnv.Clock.Ticks(pEffect.LockTime) + (isUntilWaveEnds ? pGrid.Get<DynamicLockFrame>().Value : 0));
}

bool SkillApi::EndFly(const DelaySkillTrigger& pTrigger) {
    Entity* fly = mEnv.Context.Find(pTrigger.Deploy);
    if (!fly || !fly->Has<FlyCfgData>()) {
        return false;
    }
    Entity* target = mEnv.Context.Find(pTrigger.Entity);
    // The link is undone before the fly is destroyed, since UnlinkTarget_Fly needs both entities.
    // A target that is gone or was not selected has no link to undo.
    if (target && target->Has<BeFlySelectedData>()) {
        mEnv.PropApi->UnlinkTarget_Fly(*fly, *target);
    }
    mEnv.PropApi->DestroyFly(*fly);
    mEnv.ViewApi->PropFlyHit(fly->Get<Position>().Value);
    return true;
}

void SkillApi::TryUnlockFlyAttack(const DelaySkillTrigger& pTrigger, Entity& pGrid) {
    Entity* target = mEnv.Context.Find(pTrigger.Entity);
    // The flag on the target comes first. Failing that, a FlyAttack lock on the grid is released,
    // with the grid itself passed as the attacked entity. If neither is there, nothing happens.
    if (target && target->Is<IsBeFlyAttack>()) {
        mEnv.PropApi->UnlockBeAttackByFly(*target);
    } else if (LogicApi::IsLockedFor(pGrid, GridLockReason::FlyAttack)) {
        const auto& lock = pGrid.Get<LockingGrid>();
        // Logged before the unlock, while the values of the lock can still be read.
        HLog::Warning("[LockTrace][FlyAttack-FallbackUnlock] pos={0} reason={1} frame={2}/{3}",
                      pGrid.Get<GridPos>().Value.ToString(), lock.LockReason, lock.CurFrame, lock.TargetFrame);
        mEnv.PropApi->UnlockBeAttackByFly(pGrid);
    }
}

void SkillApi::PassOpEffectTag(Entity* pDeploy, Entity& pNext) {
    if (const auto* tag = pDeploy ? pDeploy->TryGet<OpEffectTag>() : nullptr) {
        // Copied, because removing the tag from the deployer may leave the pointer dangling. The
        // tag moves rather than doubles, and its index counts the handovers: 2 on the deployer
        // arrives as 3.
        const OpEffectTag passed = *tag;
        mEnv.LogicApi->TryRemoveOpEffectTag(*pDeploy);
        mEnv.LogicApi->AddOpEffectTag(pNext, passed.Recorder, passed.Index + 1, EliType::Prop, -1);
    }
}

CellType SkillApi::NextRandomProp(const Entity* pDeploy, GridPosition pPosition) {
    // The candidates are Count consecutive values of CellType from Row on, so reordering that enum
    // changes what can be drawn.
    constexpr int First = static_cast<int>(CellType::Row);
    constexpr size_t Count = 5;
    const auto* source = pDeploy ? pDeploy->TryGet<SrcCell>() : nullptr;
    auto& magic = mEnv.Context.Get<MagicMgr>();
    std::vector<int>& had = magic.AlreadyConvertPropLst;
    // The record serves one position at a time. A new position, or a record of five, starts a new
    // round, so at least one candidate is left for the draw below.
    if (pPosition != magic.LastRandomPropPos || had.size() == Count) {
        had.clear();
        magic.LastRandomPropPos = pPosition;
    }
    // The prop that the deployer came from counts as already given. If it is one of the five, a
    // round yields four draws before the record is full; without a source it yields five.
    if (had.empty() && source && source->CellType != CellType::Normal) {
        had.push_back(static_cast<int>(source->CellType));
    }
    std::vector<int> candidates;
    for (int prop = First; prop < First + static_cast<int>(Count); ++prop) {
        if (!Contains(had, prop)) {
            candidates.push_back(prop);
        }
    }
    const int next = mEnv.EliminateRand.GetRandomColor(candidates);
    had.push_back(next);
    return static_cast<CellType>(next);
}

}  // namespace Tolvar::Eliminate
