/*
 * Runs big cells that count down and then open, uncovering the grids beneath them. Set-up turns
 * the parameters into hp and sorts the whole into a queue for the kind it collects; CollectorMgr
 * maps that kind to the entity holding the queue. Hits lower the hp of the whole, and the last one
 * destroys all its parts together. The layer count walks the same queues to add up what is still
 * to be collected.
 */
#include "board/rules/kinds/Hit.h"
#include "board/rules/kinds/Layers.h"
#include "board/rules/kinds/SetUp.h"

namespace Tolvar::Eliminate {
namespace {

bool HitPersiennes(Hit& pHit) {
    Entity& whole = pHit.Whole();
    const PersiennesConfig& cfg = pHit.Cfg.Cells.PersiennesCfg;
    int& hp = whole.Get<Hp>().Value;
    // A hit that comes after the last one is ignored; without this the hp would go below zero and
    // the opening could not be told from a normal hit.
    if (hp == 0) {
        return false;
    }
    pHit.Record(hp);
    if (--hp != 0) {
        pHit.Env.ViewApi->OnHpChanged(whole, hp, -1);
        pHit.Vibrate();
        return false;
    }
    // The same duration locks the grids below, so the hit and the locks end together.
    pHit.EliminateFrame = pHit.Ticks(cfg.LockTimeAfterOpen);
    LogicApi::EachPart(whole, [&](Entity& pPart) {
        pHit.Logic.OnCellHpZero(pPart);
        pPart.Replace<DestroyCell>();
        Entity& grid = *pHit.Logic.GridOf(pPart);
        grid.Replace<Top>();
        pHit.Logic.LockGrid(grid, GridLockReason::PersiennesOpen, pHit.EliminateFrame);
    });
    // The parts were marked without a target frame; the time of the destruction is set here on the
    // whole.
    whole.Replace<DestroyCell>({.TargetFrame = pHit.Ticks(cfg.DestroyTime)});
    pHit.Logic.TryCollectGoal(pHit.Cell);
    pHit.Logic.OnCellDestroy(whole, true);
    pHit.Env.ViewApi->Tell(whole, {.Cmd = ViewCmdType::CellDestroy, .Duration = cfg.OpenAnimTime});
    pHit.Vibrate();
    return true;
}

/// It collects cells of one kind. Of several for the same kind, each waits for its turn.
void SetUpPersiennes(EcsEnv& pEnv, Entity& pWhole, const TopBigCellParam* pParam) {
    // Without parameters there is nothing to collect, so the whole joins no queue.
    if (!pParam) {
        return;
    }
    // IntArg2 fills two fields, which therefore start out equal. Count then becomes the hp.
    const CollectorData data{pParam->IntArg1, pParam->IntArg2, pParam->IntArg2, pParam->IntArg3};
    pWhole.Replace<Hp>({data.Count});
    pWhole.Add<CollectorData>(data);
    auto& queues = pEnv.Context.Get<CollectorMgr>().Data;
    // A kind that is listed but whose holder no longer exists is treated like a new one: it gets a
    // fresh queue, and the entry is overwritten.
    if (Entity* holder = queues.Contains(data.CellId) ? pEnv.Context.Find(queues.At(data.CellId)) : nullptr) {
        auto& waiting = holder->Get<CollectorQue>().Lst;
        // Finds the first with a higher priority and inserts before it, so the queue stays in
        // ascending order and equals keep their order of arrival. A new 2 in 1, 2, 5 lands between
        // 2 and 5.
        const auto later = std::ranges::find_if(waiting, [&](EntityRef pOther) {
            return pEnv.Context.Find(pOther)->Get<CollectorData>().Priority > data.Priority;
        });
        waiting.insert(later, pWhole);
    } else {
        Entity& queue = pEnv.Context.CreateEntity();
        queue.Add<CollectorQue>({{pWhole}});
        queues.Set(data.CellId, queue);
    }
}

BigForm FormOfPersiennes(const CellConfigs& pCells, const Entity&) {
    return {.Reasons = pCells.PersiennesCfg.EliReasonSet, .HasRecord = false};
}

void TiePersiennes(EcsEnv& pEnv, Entity& pWhole) {
    LogicApi::EachPart(pWhole, [&](Entity& pPart) { pEnv.LogicApi->UpdateCellScore(pPart, 0); });
}

int CountLayersToCollect(EcsEnv& pEnv) {
    int layers = 0;
    for (const auto& [id, holder] : pEnv.Context.Get<CollectorMgr>().Data) {
        const Entity* queue = pEnv.Context.Find(holder);
        for (const EntityRef blind : queue ? queue->Get<CollectorQue>().Lst : std::vector<EntityRef>()) {
            const Entity* cell = pEnv.Context.Find(blind);
            // Those waiting count as well as the one in front: 3 and 5 hp at a layer score of 10
            // give 80. Entities that are gone add nothing.
            layers += cell ? cell->Get<Hp>().Value * LayerScores(pEnv).PersiennesLayerScore : 0;
        }
    }
    return layers;
}

/// Blinds are worth nothing to a blast: only what they collect hits them.
int NoAreaScore(const Entity&) {
    return 0;
}

}  // namespace

constinit const KindRules PersiennesRules = {.Hit = HitPersiennes,
                                             .KnowsConversion = false,
                                             .SetUpWhole = SetUpPersiennes,
                                             .Form = FormOfPersiennes,
                                             .Tie = TiePersiennes,
                                             .AreaScore = NoAreaScore,
                                             .CountOtherLayers = CountLayersToCollect};

}  // namespace Tolvar::Eliminate
