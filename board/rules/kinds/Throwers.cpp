/*
 * Lets suitcases, moles and popcorn machines throw a batch of other cells after enough hits. One
 * manager for each kind holds how many cells are still to be thrown. The Prepare functions create
 * it from the level's goals; for suitcases and popcorn machines, Gather replaces it where
 * collectors want the cells. HitThrower draws on that count, and the CountLayers functions turn it
 * into a score. Without a manager hits are refused and the score is 0, so Prepare and Gather have
 * to come first.
 */
#include "board/rules/PropApi.h"
#include "board/rules/kinds/Hit.h"
#include "board/rules/kinds/Layers.h"
#include "board/rules/kinds/SetUp.h"

namespace Tolvar::Eliminate {
namespace {

// Points into the manager itself, so HitThrower can lower the shared count whatever the kind. Null
// when there is no such manager.
template <class Manager, int Manager::*Left>
int* LeftOf(EcsEnv& pEnv) {
    Manager* all = pEnv.Context.TryGet<Manager>();
    return all ? &(all->*Left) : nullptr;
}

ThrowingTargetSelector SelectorOf(CellType pType) {
    return pType == CellType::Suitcase ? ThrowingTargetSelector::Suitcase
           : pType == CellType::Mole   ? ThrowingTargetSelector::MoleSand
                                       : ThrowingTargetSelector::PopcornMachine;
}

/// They close again, for good when the level wants no more.
bool HitThrower(Hit& pHit) {
    // Equal to HitsToThrow below, from which HitsTaken counts down, so the two have to change
    // together.
    constexpr int ClosedHp = 3;
    const CellType type = pHit.Type();
    const ThrowRules& rules = *KindRules::Of(type).Throws(pHit.Cfg.Cells);
    int* remain = KindRules::Of(type).LeftToThrow(pHit.Env);
    // These refusals stand before Count and Damage, so they return before either runs. A batch is
    // thrown whole or not at all: with 2 left and a ThrowCnt of 3 the hit is refused.
    if (pHit.IsRefusedBomb(pHit.Cell, 1) || pHit.Grid().Has<ThrowCellData>() || !remain || *remain < rules.ThrowCnt) {
        return false;
    }
    pHit.Count(type != CellType::PopcornMachine);
    if (!pHit.Damage()) {
        return false;
    }
    // The thrower is not removed but set back to its closed hit points, so it can be hit open
    // again.
    pHit.Logic.SetHp(pHit.Cell, ClosedHp);
    pHit.Env.PropApi->StartThrowing(pHit.Throw(pHit.Cell, rules, SelectorOf(type)));
    // The test above leaves at least ThrowCnt here, so the count cannot fall below 0. With 3 left
    // and a ThrowCnt of 3 it reaches 0, and all showing throwers of this type close, not just the
    // one that was hit.
    if ((*remain -= rules.ThrowCnt) < 1) {
        pHit.Logic.EachShowingGrid([&](const Entity& pGrid) {
            if (LogicApi::MidType(pGrid) == type) {
                pHit.Logic.CloseCell(*pGrid.CellIn<Mid>(), rules.CloseSelfAllDelayTime);
            }
        });
    }
    return false;
}

// ---- They throw what a goal asks for, or collectors wait for

int ThrownBy(const ThrowRules& pRules) {
    return CellIdOf(pRules.ThrowCellType, pRules.ThrowCellColor, pRules.ThrowCellHp);
}

void PrepareSuitcases(EcsEnv& pEnv, const LevelData& pLevel) {
    if (const auto count = CountOf(pLevel, ThrownBy(pEnv.Settings->Cells.SuitcaseCfg))) {
        pEnv.Context.Replace<SuitcaseMgr>({*count, {}});
    }
}
void PreparePopcornMachines(EcsEnv& pEnv, const LevelData& pLevel) {
    const ThrowRules& rules = pEnv.Settings->Cells.PopcornMachineCfg;
    // Looks for the thrown cell with one hit point, whatever ThrowCellHp says;
    // GatherPopcornMachines builds its id with ThrowCellHp.
    if (const auto count = CountOf(pLevel, CellIdOf(rules.ThrowCellType, rules.ThrowCellColor, 1))) {
        pEnv.Context.Replace<PopcornMachineMgr>({*count});
    }
}
void PrepareMoles(EcsEnv& pEnv, const LevelData& pLevel) {
    const int thrown = ThrownBy(pEnv.Settings->Cells.MoleCfg);
    if (const auto count = CountOf(pLevel, pEnv.Config->GetCell(thrown).GoalId)) {
        pEnv.Context.Replace<MoleMgr>({*count, {}});
    }
}

/// What they throw may be wanted by a collector instead of a goal.
void SetUpThrower(EcsEnv& pEnv, Entity& pCell) {
    const int goal = pCell.Get<CellCfg>().Cfg->GoalId;
    // A valid goal comes first: a collector is looked up only without one. With neither, the cell
    // stays as it is.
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
        // Unlike SetUpThrower this also acts without a collector, and passes -1 both for a valid
        // goal and when nothing wants the cell.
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
        // The front collector alone decides whether a queue matches; the sum below then takes in
        // the whole queue. Two collectors with 5 and 3 left give a Count of 8.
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
    // Looked up after the Replace, which may have created it. Places are appended, so a second
    // call without a fresh manager would enter them twice.
    if (auto* all = pEnv.Context.TryGet<SuitcaseMgr>()) {
        EachOf(pEnv, CellType::Suitcase,
               [&](const Entity& pCell) { all->SuitcaseLst.push_back(pCell.Get<GridPos>().Value); });
    }
}
// No places are kept for popcorn machines; CountLayersOfPopcornMachines finds them on the board
// whenever it is asked.
void GatherPopcornMachines(EcsEnv& pEnv) {
    const Wanted wanted = WantedByCollectors(pEnv, ThrownBy(pEnv.Settings->Cells.PopcornMachineCfg));
    if (wanted.Count > 0) {
        pEnv.Context.Replace<PopcornMachineMgr>({wanted.Count});
        EachOf(pEnv, CellType::PopcornMachine,
               [&](Entity& pCell) { pEnv.LogicApi->UpdateCellScore(pCell, wanted.Score); });
    }
}
void GatherMoles(EcsEnv& pEnv) {
    if (auto* all = pEnv.Context.TryGet<MoleMgr>()) {
        EachOf(pEnv, CellType::Mole, [&](const Entity& pCell) { all->MoleLst.push_back(pCell.Get<GridPos>().Value); });
    }
}

// ---- How often they have to be hit until they have thrown all

constexpr int HitsToThrow = 3;

// With hit points of 3, 2 and 1 this gives 0, 1 and 2 hits. Hit points of 0 count as no hits, not
// as three.
int HitsTaken(int pHp) {
    return pHp == 0 ? 0 : HitsToThrow - pHp;
}
/// The hits taken at those places that still hold a thrower.
int SumHits(EcsEnv& pEnv, const std::vector<GridPosition>& pPlaces) {
    int hits = 0;
    for (const GridPosition place : pPlaces) {
        const Entity* grid = pEnv.LogicApi->GetGrid(place);
        const Entity* cell = grid ? grid->CellIn<Mid>() : nullptr;
        hits += cell && cell->Has<Hp>() ? HitsTaken(cell->Get<Hp>().Value) : 0;
    }
    return hits;
}
// Three hits for each cell left, plus the number of places less one, minus the hits already taken.
// With 4 left and two throwers at 3 and 2 hit points: 12 + 2 - 1 - 1 = 12.
int HitsToCome(EcsEnv& pEnv, int pRemain, const std::vector<GridPosition>& pPlaces) {
    return HitsToThrow * pRemain + static_cast<int>(pPlaces.size()) - 1 - SumHits(pEnv, pPlaces);
}

int CountLayersOfSuitcases(EcsEnv& pEnv) {
    const auto* all = pEnv.Context.TryGet<SuitcaseMgr>();
    if (!all || all->SuitcaseLst.empty()) {
        return 0;
    }
    // Unpacked by position, so the count has to stay before the list in SuitcaseMgr.
    const auto& [remain, places] = *all;
    const Entity* grid = pEnv.LogicApi->GetGrid(places.front());
    const Entity* first = grid ? grid->CellIn<Mid>() : nullptr;
    int thrown = 0;
    if (first) {
        const int goal = first->Get<CellCfg>().Cfg->GoalId;
        for (const Entity& cell : pEnv.Context.Each<Cell, Hp, CellCfg>()) {
            // Adds the cells on the board with hit points left that share the goal of the cell at
            // the first place, since they still have to be collected as well as those not yet
            // thrown.
            thrown += cell.Get<Hp>().Value >= 1 && cell.Get<CellCfg>().Cfg->GoalId == goal;
        }
    }
    const GoalLayerCalculateConfig& scores = LayerScores(pEnv);
    return scores.SuitcaseLayerScore * HitsToCome(pEnv, remain, places) + scores.SuitcaseScore * (remain + thrown);
}

int CountLayersOfMoles(EcsEnv& pEnv) {
    const auto* all = pEnv.Context.TryGet<MoleMgr>();
    return all ? LayerScores(pEnv).MoleLayerScore * HitsToCome(pEnv, all->RemainGoalCnt, all->MoleLst) : 0;
}

int CountLayersOfPopcornMachines(EcsEnv& pEnv) {
    if (!pEnv.Context.Has<PopcornMachineMgr>()) {
        return 0;
    }
    std::vector<GridPosition> places;
    pEnv.LogicApi->EachGrid([&](const Entity& pGrid) {
        if (LogicApi::MidType(pGrid) == CellType::PopcornMachine) {
            places.push_back(pGrid.Get<GridPos>().Value);
        }
    });
    return LayerScores(pEnv).PopcornMachineScore *
           HitsToCome(pEnv, pEnv.Context.Get<PopcornMachineMgr>().RemainGoalCount, places);
}

}  // namespace

// HitThrower uses the result of Throws unchecked and reaches the count through LeftToThrow, so a
// kind that names HitThrower needs both.
constinit const KindRules SuitcaseRules = {.Hit = HitThrower,
                                           .KnowsConversion = false,
                                           .CanLeave = false,
                                           .Prepare = PrepareSuitcases,
                                           .SetUp = SetUpThrower,
                                           .Gather = GatherSuitcases,
                                           .Appraise = AppraiseThrower,
                                           .CountOtherLayers = CountLayersOfSuitcases,
                                           .Throws = ThrowsFrom<&CellConfigs::SuitcaseCfg>,
                                           .LeftToThrow = LeftOf<SuitcaseMgr, &SuitcaseMgr::RemainGoalCnt>,
                                           .Closes = true,
                                           .LeavesFootcloth = true};
constinit const KindRules MoleRules = {.Hit = HitThrower,
                                       .KnowsConversion = false,
                                       .CanLeave = false,
                                       .Prepare = PrepareMoles,
                                       .SetUp = SetUpMole,
                                       .Gather = GatherMoles,
                                       .CountOtherLayers = CountLayersOfMoles,
                                       .Throws = ThrowsFrom<&CellConfigs::MoleCfg>,
                                       .LeftToThrow = LeftOf<MoleMgr, &MoleMgr::RemainGoalCnt>,
                                       .Closes = true};
constinit const KindRules PopcornMachineRules = {
    .Hit = HitThrower,
    .KnowsConversion = false,
    .CanLeave = false,
    .Prepare = PreparePopcornMachines,
    .SetUp = SetUpThrower,
    .Gather = GatherPopcornMachines,
    .Appraise = AppraiseThrower,
    .CountOtherLayers = CountLayersOfPopcornMachines,
    .Throws = ThrowsFrom<&CellConfigs::PopcornMachineCfg>,
    .LeftToThrow = LeftOf<PopcornMachineMgr, &PopcornMachineMgr::RemainGoalCount>,
    .Closes = true,
    .LeavesFootcloth = true};

}  // namespace Tolvar::Eliminate
