/*
 * Damages ice in the Bottom layer and frees the mermaids hidden under it in BottomCollection.
 * HitIce removes a cover and hands a mermaid's part below to UncoverMermaid, which ends the whole
 * mermaid with its last part. The ice of one group shares an IceCtrl with the places still iced
 * and a count of mermaids. TieMermaid or CountMermaids fills that count and HitIce lowers it; when
 * it reaches zero, the rest of the group's ice goes by itself.
 */
#include "board/rules/kinds/Hit.h"
#include "board/rules/kinds/Layers.h"
#include "board/rules/kinds/SetUp.h"

namespace Tolvar::Eliminate {
namespace {

/// The ice over a part of a mermaid is gone. True when it was the last part.
bool UncoverMermaid(const Hit& pHit, Entity& pPart) {
    constexpr int PartTicks = 5;
    Entity& whole = *LogicApi::WholeOf(pPart);
    std::vector<EntityRef>& parts = whole.Get<BigCell>().CellLst;
    pHit.Logic.OnCellHpZero(pPart);
    // CellLst serves as the list of parts still covered: with two parts, the first call leaves one
    // and returns false, the second leaves none and goes on. GPosLst is not shortened, so the loop
    // below still reaches the grids of parts uncovered earlier.
    std::erase(parts, EntityRef(pPart));
    pHit.Logic.GridOf(pPart)->Replace<BottomCollection>();
    pPart.Replace<DestroyCell>({.TargetFrame = PartTicks});
    if (!parts.empty()) {
        return false;
    }
    pHit.Logic.TryCollectGoal(pPart);
    for (const GridPosition place : whole.Get<BigCell>().GPosLst) {
        if (Entity* grid = pHit.Logic.GetGrid(place)) {
            EliData data = pHit.NewHit(EliminateReason::Mermaid, EliType::Mermaid);
            data.Color = pPart.Get<CellColor>().Value;
            data.SrcEntity = whole;
            pHit.Env.EliminateApi->EliminateGrid(*grid, data);
        }
    }
    whole.Replace<DestroyCell>({.TargetFrame = pHit.Ticks(pHit.Cfg.Cells.MermaidCfg.DestroyCellTime)});
    pHit.Logic.OnCellDestroy(whole, true);
    pHit.Vibrate();
    pHit.Env.RecordEliDataItem(EliDataItemType::Eliminate, CellType::Mermaid, ColorType::None, 0);
    return true;
}

bool HitIce(Hit& pHit) {
    // Damage comes second, so a hit that is not accepted costs nothing. The flag tells it that the
    // hit comes from the chain below, which carries the reason Ice.
    if (!pHit.Accept() || !pHit.Damage(pHit.Data.Reason == EliminateReason::Ice)) {
        return false;
    }
    IceCtrl& ice = pHit.GroupOf<IceCtrl>();
    // The place must leave the group before RestOf reads Children, or this cell would be part of
    // its own chain.
    std::erase(ice.Children, pHit.Place());
    pHit.ShowDestroyed();
    pHit.Destroy(pHit.DestroyTicks());
    Entity& grid = pHit.Grid();
    grid.Replace<Bottom>();

    Entity* below = grid.CellIn<BottomCollection>();
    // The order of the conditions counts: MermaidCount goes down just when UncoverMermaid reports
    // a last part, not for each part.
    if (below && below->Get<Cell>().CellType == CellType::Mermaid && UncoverMermaid(pHit, *below) &&
        --ice.MermaidCount == 0) {
        const IceConfig& cfg = pHit.Cfg.Cells.IceCfg;
        // With a first wait of 30 ticks and an interval of 3, the remaining cells go after 30, 33
        // and 36 ticks.
        int delay = pHit.Ticks(cfg.DelayEliminateRemainIceTimeAfterCollectedAllMermaid);
        for (Entity* rest : pHit.RestOf<Bottom>(ice.Children)) {
            pHit.Env.EliminateApi->DirectEliminateCell(*rest, pHit.NewHit(EliminateReason::Ice, EliType::Ice), delay);
            delay += pHit.Ticks(cfg.EliminatingTime_Interval);
        }
    }
    return true;
}

void SetUpIce(EcsEnv& pEnv, Entity& pCell) {
    pCell.Add<IceCellData>();
    JoinGroup<IceCtrl>(pEnv, pCell);
}

/// The ice over a mermaid hides it, and counts as much.
void AppraiseIce(EcsEnv& pEnv, Entity& pCell) {
    const Entity* grid = pEnv.LogicApi->GridOf(pCell);
    const Entity* hidden = grid ? grid->CellIn<BottomCollection>() : nullptr;
    // TieMermaid sets BottomHasMermaid, so ice appraised before that passes -1, like ice with no
    // mermaid below.
    const Entity* mermaid = pCell.Get<IceCellData>().BottomHasMermaid && hidden ? LogicApi::WholeOf(*hidden) : nullptr;
    pEnv.LogicApi->UpdateCellScore(pCell, mermaid ? mermaid->Get<CellCfg>().Cfg->GoalScore : -1);
}

BigForm FormOfMermaid(const CellConfigs& pCells, const Entity&) {
    return {.Reasons = pCells.MermaidCfg.EliReasonSet, .HasRecord = false};
}

void TieMermaid(EcsEnv& pEnv, Entity& pWhole) {
    bool hasCounted = false;
    LogicApi::EachPart(pWhole, [&](const Entity& pPart) {
        Entity* ice = pEnv.LogicApi->GridOf(pPart)->CellIn<Bottom>();
        if (!ice || ice->Get<Cell>().CellType != CellType::Ice) {
            return;
        }
        pEnv.LogicApi->UpdateCellScore(*ice, pWhole.Get<CellCfg>().Cfg->GoalScore);
        ice->Replace<IceCellData>({true});
        Entity* group = ice->Has<CombineCell>() ? pEnv.Context.Find(ice->Get<CombineCell>().Ctrl) : nullptr;
        // A mermaid counts once, however many iced parts it has: three parts under one group add
        // 1, not 3. The group is tested first, so a part whose ice has no group does not use up
        // the one count.
        if (group && !std::exchange(hasCounted, true)) {
            ++group->Get<IceCtrl>().MermaidCount;
        }
    });
}

/// The ice over them.
int CountLayersOfMermaids(EcsEnv& pEnv, const GoalLeft& pGoal) {
    const int ice = CellIdOf(CellType::Ice);
    // Measures the goal by the hit points of ice, since a mermaid is freed by breaking what covers
    // it.
    return CountLayers(pEnv, {ice, pGoal.Count}, LayerScores(pEnv).IceLayerScore);
}

void CountMermaids(EcsEnv& pEnv, ZelFramework::OrderedMap<int, int>& pGoals) {
    int count = 0;
    if (pGoals.Contains(GoalOf(pEnv, CellType::Mermaid, 0))) {
        for (const Entity& whole : pEnv.Context.Each<BigCell>()) {
            bool isInView = false;
            if (whole.Get<BigCell>().CellType == CellType::Mermaid) {
                LogicApi::EachPart(
                    whole, [&](const Entity& pPart) { isInView |= pEnv.LogicApi->GridOf(pPart)->Is<IsShowing>(); });
            }
            // One part in view is enough, and a mermaid with several still adds 1. Without a
            // mermaid goal the count stays 0.
            count += isInView;
        }
    }
    for (Entity& ice : pEnv.Context.Each<IceCtrl>()) {
        ice.Get<IceCtrl>().MermaidCount = count;
        break;
    }
}

}  // namespace

constinit const KindRules IceRules = {.Hit = HitIce,
                                      .BelowPieces = FloorHits::All,
                                      .SetUp = SetUpIce,
                                      .Appraise = AppraiseIce,
                                      .LayerScore = &GoalLayerCalculateConfig::IceLayerScore,
                                      .HidesOthers = true};
constinit const KindRules MermaidRules = {.Form = FormOfMermaid,
                                          .Tie = TieMermaid,
                                          .CountLayers = CountLayersOfMermaids,
                                          .CountsInView = true,
                                          .OnPartInView = CountMermaids};

}  // namespace Tolvar::Eliminate
