/*
 * Shortens a big cell from the end of its part list as its hit points fall, and removes it whole
 * at zero. HitSunflower queues the removals one after another through a completion frame kept on
 * the whole, so quick hits in a row do not overlap.
 */
#include "board/rules/kinds/Hit.h"
#include "board/rules/kinds/SetUp.h"

namespace Tolvar::Eliminate {
namespace {

/// A line that gets shorter, part by part.
bool HitSunflower(Hit& pHit) {
    Entity& whole = pHit.Whole();
    const SunflowerConfig& rules = pHit.Cfg.Cells.SunflowerCfg;
    if (!pHit.Accept(whole, rules)) {
        return false;
    }
    const int hp = pHit.Damage(whole);
    pHit.Vibrate();
    if (hp < 0) {
        return false;
    }
    const int busy = pHit.EliminateFrame;
    const int destroyTicks = pHit.Ticks(rules.DestroyCellTime);
    // A reference, so popping shortens the cell's own list.
    std::vector<EntityRef>& parts = whole.Get<BigCell>().CellLst;

    // The next part goes when the last one has gone.
    const auto removeLast = [&](int pEarlier) {
        const int now = pHit.Logic.GetCurTick();
        int& completed = whole.GetOrAdd<SunflowerData>().ChildEliminateCompletedFrame;
        // With busy 6 at tick 100, two removals complete at 106 and 112. A hit at 103 then
        // continues from 112 to 118, a delay of 15.
        completed = std::max(completed, now) + busy;
        Entity& part = *pHit.Env.Context.Find(parts.back());
        parts.pop_back();
        pHit.Logic.RemovePart(part, destroyTicks, completed - now - pEarlier);
        return pHit.Logic.GridOf(part);
    };
    if (hp > 0) {
        // Two parts stay beyond the hit points: at 3, five are kept.
        const size_t left = static_cast<size_t>(hp) + 2;
        while (parts.size() > left) {
            removeLast(0)->GetOrAdd<BunnyDataComp>().TurnDestroyFlag = true;
        }
        pHit.ShowStage(whole, hp);
        return false;
    }
    // Looked up now because the loop empties the list, and the goal is collected from this part
    // afterwards.
    Entity& root = *pHit.Env.Context.Find(parts.front());
    while (!parts.empty()) {
        // The last two parts go early. Three parts at busy 6 would have delays of 6, 12 and 18;
        // they get 6, 9 and 12.
        removeLast(parts.size() == 1 ? busy : parts.size() == 2 ? busy / 2 : 0);
    }
    whole.Replace<DestroyCell>({.TargetFrame = destroyTicks});
    pHit.Logic.TryCollectGoal(root);
    pHit.Logic.OnCellDestroy(whole, true);
    pHit.Env.ViewApi->Tell(whole, {.Cmd = ViewCmdType::CellDestroy, .Duration = rules.Sunflower_DestroyAnimTime});
    return true;
}

// Only the last digit of Value1 counts: 23 gives 3 hit points.
void SetUpSunflower(EcsEnv&, Entity& pWhole, const TopBigCellParam*) {
    pWhole.Get<Hp>().Value = pWhole.Get<BigCellSize>().Value1 % 10;
}

void TieSunflower(EcsEnv&, Entity& pWhole) {
    LogicApi::PassOnRow(pWhole);
}

}  // namespace

constinit const KindRules SunflowerRules = {.Hit = HitSunflower,
                                            .KnowsConversion = false,
                                            .SetUpWhole = SetUpSunflower,
                                            .Form = FormFrom<&CellConfigs::SunflowerCfg>,
                                            .Tie = TieSunflower,
                                            .LayerScore = &GoalLayerCalculateConfig::SunflowerLayerScore,
                                            .CountsInView = true,
                                            .Grows = true};

}  // namespace Tolvar::Eliminate
