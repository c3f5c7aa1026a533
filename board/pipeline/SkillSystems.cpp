/*
 * Acts on what skills and props have put off until its time. The waits lie on entities as
 * components, and the systems go through those that carry one and ask IsDue. One-shot waits sit on
 * entities that are destroyed after acting; waits on grids and cells are taken off, and the entity
 * stays. The effects themselves are left to PropApi, SkillApi, EliminateApi and ViewApi.
 */
#include "board/model/BoardEvents.h"
#include "board/rules/EliminateApi.h"
#include "board/rules/EventApi.h"
#include "board/rules/LogicApi.h"
#include "board/rules/LogicSystems.h"
#include "board/rules/PropApi.h"
#include "board/rules/SkillApi.h"
#include "framework/logging/HLog.h"

/// Skills, which reach each place at its own time.
namespace Tolvar::Eliminate {

// UsingTime falls only while IsEnable holds and it is above 0, so the step from 1 to 0 is met once
// and clears the selection; a time of 0 stays at 0.
void MagicSystem(EcsEnv& pEnv) {
    auto& magic = pEnv.Context.Get<MagicMgr>();
    if (magic.IsEnable && magic.UsingTime > 0 && --magic.UsingTime == 0) {
        ZelFramework::HLog::Warning("付费道具 {0} 使用完成", magic.CurSelectedMagicIndex);
        magic.CurSelectedMagicIndex = -1;
    }
}

/// Entities that wait to act once.
template <class Step, class Act>
static void ActWhenDue(EcsEnv& pEnv, Act&& pAct) {
    for (Entity& entity : pEnv.Context.Each<Step>()) {
        if (IsDue(entity.Get<Step>())) {
            // The act gets a reference into the entity's component, so it must run before Destroy.
            pAct(entity.Get<Step>());
            entity.Destroy();
        }
    }
}

void DelayProcessNonDirSkillSystem(EcsEnv& pEnv) {
    ActWhenDue<DelayProcessNonDirSkill>(pEnv, [&](const auto& pStep) { pEnv.PropApi->Process_NonDir(pStep); });
}

void DelayProcessDirSkillSystem(EcsEnv& pEnv) {
    ActWhenDue<DelayProcessDirSkill>(pEnv, [&](const auto& pStep) { pEnv.PropApi->Process_Dir(pStep); });
}

void BombWaveSystem(EcsEnv& pEnv) {
    for (Entity& grid : pEnv.Context.Each<IsBombWaving>()) {
        auto& waves = grid.Get<BombWaveDatas>().Datas;
        // From last to first, so that erasing does not shift the waves still to come: with index 1
        // of three gone, the old third wave sits at 1 and has had its turn.
        for (size_t i = waves.size(); i-- > 0;) {
            if (IsDue(waves[i])) {
                pEnv.ViewApi->AddBombWave(grid, waves[i]);
                waves.erase(waves.begin() + static_cast<std::ptrdiff_t>(i));
            }
        }
        grid.Set<IsBombWaving>(!waves.empty());
    }
}

static void Trigger(EcsEnv& pEnv, const DelaySkillTrigger& pTrigger) {
    Entity* target = pEnv.Context.Find(pTrigger.Entity);
    if (pTrigger.IntArg == PropApi::RainbowBombFirstWaveTriggerArg) {
        if (pTrigger.Enable) {
            pEnv.PropApi->TriggerRainbowBombFirstWave(target, pTrigger.EliIndex);
        }
        return;
    }
    const bool isSecondWave = pTrigger.IntArg == PropApi::RainbowBombSecondWaveTriggerArg;
    const auto* lock = isSecondWave && target ? target->TryGet<LockCellEliminate>() : nullptr;
    // This lock goes even if the trigger is disabled; a lock for another reason stays.
    if (lock && lock->LockReason == CellLockReason::SuperRainbowBombBetweenWaves) {
        target->Remove<LockCellEliminate>();
    }
    const bool isBomb = target && target->Has<Cell>() && target->Get<Cell>().CellType == CellType::Bomb;
    // The second wave needs a target that still is a bomb; other triggers go ahead even without a
    // target.
    if (pTrigger.Enable && (!isSecondWave || isBomb)) {
        pEnv.SkillApi->ApplyPropSkillEffect(pTrigger);
    }
    // Runs whether or not the effect was applied, so that a lost bomb does not hold up the
    // unlocking.
    if (isSecondWave) {
        pEnv.PropApi->UnlockRainbowSelectedTarget(pTrigger.Deploy, pTrigger.TargetGPos);
    }
}

void DelaySkillTriggerSystem(EcsEnv& pEnv) {
    for (Entity& entity : pEnv.Context.Each<DelaySkillTrigger>()) {
        auto& trigger = entity.Get<DelaySkillTrigger>();
        // A disabled trigger does not wait: Trigger runs at once for its unlocking, without the
        // effect.
        if (!trigger.Enable || IsDue(trigger)) {
            Trigger(pEnv, trigger);
            entity.Destroy();
        }
    }
}

void DelayTriggerPropSystem(EcsEnv& pEnv) {
    if (!pEnv.LogicApi->CheckAutoTriggerPropState()) {
        return;
    }
    for (Entity& cell : pEnv.Context.Each<DelayTriggerProp>()) {
        if (cell.Has<DestroyCell>() || !cell.Has<Cell>()) {
            cell.Remove<DelayTriggerProp>();
            continue;
        }
        if (!IsDue(cell.Get<DelayTriggerProp>())) {
            continue;
        }
        Entity& grid = *pEnv.LogicApi->GridOf(cell);
        if (!LogicApi::IsResting(grid) || grid.Has<FallingCell>()) {
            // The grid is busy, so the count goes back to 0 and the prop waits anew.
            cell.Get<DelayTriggerProp>().CurFrame = 0;
            continue;
        }
        pEnv.EliminateApi->EliminateGrid(grid, {.Reason = EliminateReason::AutoTriggerProp,
                                                .EliType = EliType::OnLevelSuccess,
                                                .EliIndex = pEnv.EliminateApi->NextEliminateIndex()});
        cell.Remove<DelayTriggerProp>();
        pEnv.EventApi->Publish(ZelFramework::EliminateEvent::Eli_AutoTriggerProp, cell.Get<Cell>().CellType,
                               cell.Get<GridPos>().Value);
    }
}

}  // namespace Tolvar::Eliminate
