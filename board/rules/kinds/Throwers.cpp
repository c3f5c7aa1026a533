#include "board/rules/PropApi.h"
#include "board/rules/kinds/Hit.h"
#include "board/rules/kinds/SetUp.h"

namespace Tolvar::Eliminate {
namespace {

/// Those that close again, as long as the level wants what they throw.
struct Thrower {
    const ThrowRules& Rules;
    ThrowingTargetSelector Selector;
    bool (LogicApi::*CanThrow)(int pCount);
    bool (LogicApi::*OnThrown)(int pCount);
};

Thrower ThrowerOf(const Hit& pHit) {
    const CellConfigs& cells = pHit.Cfg.Cells;
    if (pHit.Type() == CellType::Suitcase) {
        return {cells.SuitcaseCfg, ThrowingTargetSelector::Suitcase, &LogicApi::CheckSuitcaseCanThrow,
                &LogicApi::DecreaseSuitcaseThrowRemainCount};
    }
    if (pHit.Type() == CellType::Mole) {
        return {cells.MoleCfg, ThrowingTargetSelector::MoleSand, &LogicApi::CheckMoleCanThrow,
                &LogicApi::DecreaseMoleThrowRemainCount};
    }
    return {cells.PopcornMachineCfg, ThrowingTargetSelector::PopcornMachine, &LogicApi::CheckPopcornMachineCanThrow,
            &LogicApi::ReducePopcornMachineThrowRemainCount};
}

bool HitThrower(Hit& pHit) {
    constexpr int ClosedHp = 3;
    const Thrower kind = ThrowerOf(pHit);
    if (pHit.IsRefusedBomb(pHit.Cell, 1) || pHit.Grid().Has<ThrowCellData>() ||
        !(pHit.Logic.*kind.CanThrow)(kind.Rules.ThrowCnt)) {
        return false;
    }
    pHit.Count(pHit.Type() != CellType::PopcornMachine);
    if (pHit.Damage()) {
        pHit.SetHp(ClosedHp);
        pHit.Env.PropApi->StartThrowing(pHit.Throw(pHit.Cell, kind.Rules, kind.Selector));
        (pHit.Logic.*kind.OnThrown)(kind.Rules.ThrowCnt);
    }
    return false;
}

// ---- They throw what a goal asks for, or collectors wait for

int ThrownBy(const ThrowRules& pRules) {
    return LogicApi::TransformCellType2CellId(pRules.ThrowCellType, pRules.ThrowCellColor, pRules.ThrowCellHp);
}

void PrepareSuitcases(EcsEnv& pEnv, const LevelData& pLevel) {
    if (const auto count = CountOf(pLevel, ThrownBy(pEnv.RuntimeEliLogicCfg->Cells.SuitcaseCfg))) {
        pEnv.Context.Replace<SuitcaseMgr>({*count, {}});
    }
}
void PreparePopcornMachines(EcsEnv& pEnv, const LevelData& pLevel) {
    const ThrowRules& rules = pEnv.RuntimeEliLogicCfg->Cells.PopcornMachineCfg;
    if (const auto count =
            CountOf(pLevel, LogicApi::TransformCellType2CellId(rules.ThrowCellType, rules.ThrowCellColor, 1))) {
        pEnv.Context.Replace<PopcornMachineMgr>({*count});
    }
}
void PrepareMoles(EcsEnv& pEnv, const LevelData& pLevel) {
    const int thrown = ThrownBy(pEnv.RuntimeEliLogicCfg->Cells.MoleCfg);
    if (const auto count = CountOf(pLevel, pEnv.Config->GetCell(thrown).GoalId)) {
        pEnv.Context.Replace<MoleMgr>({*count, {}});
    }
}

/// What they throw may be wanted by a collector instead of a goal.
void SetUpThrower(EcsEnv& pEnv, Entity& pCell) {
    const int goal = pCell.Get<CellCfg>().Cfg->GoalId;
    if (Entity* collector =
            pEnv.LogicApi->CheckIsValidGoal(goal) ? nullptr : pEnv.LogicApi->TryGetValidCollector(goal)) {
        pEnv.LogicApi->AimAtCollector(pCell, *collector);
    }
}
void AppraiseThrower(EcsEnv& pEnv, Entity& pCell) {
    const int goal = pCell.Get<CellCfg>().Cfg->GoalId;
    Entity* collector = pEnv.LogicApi->CheckIsValidGoal(goal) ? nullptr : pEnv.LogicApi->TryGetValidCollector(goal);
    if (collector) {
        pEnv.LogicApi->AimAtCollector(pCell, *collector);
    } else {
        pEnv.LogicApi->UpdateCellScore(pCell, -1);
    }
}
void SetUpMole(EcsEnv& pEnv, Entity&) {
    pEnv.LogicApi->InitPurpleGrassCtrl();
}

struct Wanted {
    int Count = 0;
    int Score = 0;
};
/// How many of a cell the first queue of collectors for it still takes.
Wanted WantedByCollectors(EcsEnv& pEnv, int pCellId) {
    for (const auto& [id, holder] : pEnv.Context.Get<CollectorMgr>().Data) {
        const std::vector<EntityRef>& queue = pEnv.Context.Find(holder)->Get<CollectorQue>().Lst;
        const Entity* first = queue.empty() ? nullptr : pEnv.Context.Find(queue.front());
        if (!first || first->Get<CollectorData>().CellId != pCellId) {
            continue;
        }
        Wanted wanted = {.Score = std::max(first->Get<CellCfg>().Cfg->Score, 0)};
        for (EntityRef collector : queue) {
            wanted.Count += pEnv.Context.Find(collector)->Get<CollectorData>().RemainCount;
        }
        return wanted;
    }
    return {};
}

void GatherSuitcases(EcsEnv& pEnv) {
    const Wanted wanted = WantedByCollectors(pEnv, ThrownBy(pEnv.Settings->Cells.SuitcaseCfg));
    if (wanted.Count > 0) {
        pEnv.Context.Replace<SuitcaseMgr>({.RemainGoalCnt = wanted.Count});
        EachOf(pEnv, CellType::Suitcase, [&](Entity& pCell) { pEnv.LogicApi->UpdateCellScore(pCell, wanted.Score); });
    }
    if (pEnv.Context.Has<SuitcaseMgr>()) {
        EachOf(pEnv, CellType::Suitcase, [&](const Entity& pCell) {
            pEnv.Context.Get<SuitcaseMgr>().SuitcaseLst.push_back(pCell.Get<GridPos>().Value);
        });
    }
}
void GatherPopcornMachines(EcsEnv& pEnv) {
    const Wanted wanted = WantedByCollectors(pEnv, ThrownBy(pEnv.Settings->Cells.PopcornMachineCfg));
    if (wanted.Count > 0) {
        pEnv.Context.Replace<PopcornMachineMgr>({wanted.Count});
        EachOf(pEnv, CellType::PopcornMachine,
               [&](Entity& pCell) { pEnv.LogicApi->UpdateCellScore(pCell, wanted.Score); });
    }
}
void GatherMoles(EcsEnv& pEnv) {
    if (pEnv.Context.Has<MoleMgr>()) {
        EachOf(pEnv, CellType::Mole,
               [&](const Entity& pCell) { pEnv.Context.Get<MoleMgr>().MoleLst.push_back(pCell.Get<GridPos>().Value); });
    }
}

}  // namespace

constinit const KindRules kSuitcaseRules = {.Hit = HitThrower,
                                            .KnowsConversion = false,
                                            .CanLeave = false,
                                            .Prepare = PrepareSuitcases,
                                            .SetUp = SetUpThrower,
                                            .Gather = GatherSuitcases,
                                            .Appraise = AppraiseThrower};
constinit const KindRules kMoleRules = {.Hit = HitThrower,
                                        .KnowsConversion = false,
                                        .CanLeave = false,
                                        .Prepare = PrepareMoles,
                                        .SetUp = SetUpMole,
                                        .Gather = GatherMoles};
constinit const KindRules kPopcornMachineRules = {.Hit = HitThrower,
                                                  .KnowsConversion = false,
                                                  .CanLeave = false,
                                                  .Prepare = PreparePopcornMachines,
                                                  .SetUp = SetUpThrower,
                                                  .Gather = GatherPopcornMachines,
                                                  .Appraise = AppraiseThrower};

}  // namespace Tolvar::Eliminate
