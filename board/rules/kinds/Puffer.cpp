/*
 * Bursts puffers in a wave through their shoal. Members share a PufferCtrl, whose Children lists
 * the places of those still there. When a hit finishes one, it leaves the list, the others are
 * released, and its direct neighbours in the shoal are hit later with reason Puffer, which makes
 * them do the same. The layer count turns the hp of a shoal into its share of the score.
 */
#include "board/rules/kinds/Hit.h"
#include "board/rules/kinds/Layers.h"
#include "board/rules/kinds/SetUp.h"

namespace Tolvar::Eliminate {
namespace {

bool HitPuffer(Hit& pHit) {
    constexpr int FirstWaveDelay = 24;
    const PufferConfig& cfg = pHit.Cfg.Cells.PufferCfg;
    // Tells the wave from a hit from outside; timing, damage and view message depend on it.
    const bool isByNeighbour = pHit.Data.Reason == EliminateReason::Puffer;
    if (!pHit.Accept()) {
        return false;
    }
    pHit.EliminateFrame = pHit.Ticks(isByNeighbour ? cfg.EliminatingTime_Adjacent : cfg.EliminatingTime);
    if (!pHit.Damage(isByNeighbour)) {
        return false;
    }
    PufferCtrl& shoal = pHit.GroupOf<PufferCtrl>();
    // Must come before the loops below: the burst puffer is not released again, and the wave
    // cannot run back to its place.
    std::erase(shoal.Children, pHit.Place());
    for (const GridPosition place : shoal.Children) {
        pHit.Release(pHit.Logic.GetGrid(place)->CellIn<Mid>());
    }
    pHit.Tell({.Cmd = ViewCmdType::CellDestroy_Puffer, .BoolArg = isByNeighbour, .IntArg = shoal.Index});
    for (const GridPosition step : GridPosition::FourNeighbours) {
        if (Contains(shoal.Children, pHit.Place() + step)) {
            // The first step of the wave waits 24, the later ones the configured delay. Members
            // that touch no burst puffer are reached through those in between.
            pHit.HitLater(pHit.Place() + step, EliminateReason::Puffer, EliType::Puffer,
                          isByNeighbour ? cfg.DestroyAdjacentPufferDelayFrame : FirstWaveDelay);
        }
    }
    pHit.Destroy(pHit.DestroyTicks());
    pHit.AddToFootclothFilter();
    return true;
}

void SetUpPuffer(EcsEnv& pEnv, Entity& pCell) {
    JoinGroup<PufferCtrl>(pEnv, pCell, ParamsOf(pCell).Dir);
}

/// A shoal is as far as those that have blown up least.
int CountLayersOfPuffers(EcsEnv& pEnv, const GoalLeft&) {
    constexpr int Full = 5;
    const int score = LayerScores(pEnv).PufferScore;
    int layers = 0;
    for (const Entity& group : pEnv.Context.Each<PufferCtrl>()) {
        std::vector<int> hps;
        for (const GridPosition place : group.Get<PufferCtrl>().Children) {
            const Entity* grid = pEnv.LogicApi->GetGrid(place);
            if (grid && LogicApi::MidType(*grid) == CellType::Puffer) {
                hps.push_back(grid->CellIn<Mid>()->Get<Hp>().Value);
            }
        }
        // With no puffer found at the listed places the shoal counts as full. That also keeps the
        // division below away from an empty list, since full shoals are done before it.
        const int lowest = hps.empty() ? Full : std::min(*std::ranges::min_element(hps), Full);
        if (group.Get<PufferCtrl>().Children.empty()) {
            continue;
        }
        if (lowest == Full) {
            layers += score;
            continue;
        }
        // The share of puffers at the lowest hp smooths the steps between layers. Hps 3, 3, 4, 5
        // give a share of 0.5 and 3 + 1 - 0.5 = 3.5 layers left of 5, so a score of 100 counts as
        // 70. Once all four are at 3, it is 3 of 5, or 60.
        const float share = static_cast<float>(std::ranges::count(hps, lowest)) / static_cast<float>(hps.size());
        const float left = static_cast<float>(lowest + 1) - share;
        layers += static_cast<int>(std::nearbyint(left / static_cast<float>(Full) * static_cast<float>(score)));
    }
    return layers;
}

}  // namespace

constinit const KindRules PufferRules = {.Hit = HitPuffer,
                                         .KnowsConversion = false,
                                         .SetUp = SetUpPuffer,
                                         .CountLayers = CountLayersOfPuffers,
                                         .FillsItsGrid = true};

}  // namespace Tolvar::Eliminate
