/*
 * Damages a jellyfish, a big cell with one current colour, and moves it to another of its colours
 * after a turn. TieJellyFish unpacks the colours from a number into JellyFishData, where
 * HitJellyFish compares them with the hit and JellyFishSystem advances them. StartChanging merely
 * arms a countdown in JellyFishCtrl at the end of a turn, and the system does the change when it
 * next runs. Without that manager the colours stay as they are.
 */
#include "board/rules/LogicSystems.h"
#include "board/rules/kinds/Hit.h"
#include "board/rules/kinds/SetUp.h"

namespace Tolvar::Eliminate {
namespace {

bool HitJellyFish(Hit& pHit) {
    Entity& whole = pHit.Whole();
    const BigCellRules& rules = pHit.Cfg.Cells.JellyFishCfg;
    if (!pHit.Accept(whole, rules)) {
        return false;
    }
    JellyFishData& data = whole.Get<JellyFishData>();
    if (pHit.Data.Reason == EliminateReason::ColorRound) {
        // A rainbow takes many pieces around it, which count as one.
        const EntityRef rainbow = pHit.Data.ParentEntity;
        // The colour is tested first, so a hit of the wrong colour does not enter the rainbow in
        // logicEntities and a later matching one can still count. A hit without a parent is not
        // checked for repeats.
        if (pHit.Data.Color != data.Color || (rainbow && !data.logicEntities.Add(rainbow))) {
            return false;
        }
    }
    const int hp = pHit.Damage(whole);
    // Each hit that does damage may collect for the goal, not just the last one.
    pHit.Logic.TryCollectGoal(pHit.Cell);
    if (hp > 0) {
        pHit.ShowStage(whole, hp);
        pHit.Env.ViewApi->Tell(whole, {.Cmd = ViewCmdType::DestroyColor, .TargetColor = pHit.Data.Color});
        pHit.Vibrate();
        return false;
    }
    pHit.Logic.OnCellDestroy(whole, true);
    pHit.Vibrate(EVibrationType::VibrateHeavyShort);
    return pHit.Remove(whole, pHit.Ticks(rules.DestroyCellTime), false);
}

void TieJellyFish(EcsEnv&, Entity& pWhole) {
    const auto [colors, first] = pWhole.Get<BigCellSize>();
    JellyFishData data{.Color = static_cast<ColorType>(first)};
    // Each decimal digit is a colour and zeros are skipped: 5031 yields 1, 3 and 5. Sorting then
    // fixes the order in which the colours follow each other.
    for (int digits = colors; digits > 0; digits /= 10) {
        if (digits % 10 != 0) {
            data.ContainColors.push_back(static_cast<ColorType>(digits % 10));
        }
    }
    std::ranges::sort(data.ContainColors);
    pWhole.Replace<JellyFishData>(std::move(data));
}

void StartChanging(EcsEnv& pEnv) {
    if (auto* all = pEnv.Context.TryGet<JellyFishCtrl>()) {
        all->CompleteFrame = 1;
    }
}

}  // namespace

/// Another colour after each move.
void JellyFishSystem(EcsEnv& pEnv) {
    auto* all = pEnv.Context.TryGet<JellyFishCtrl>();
    // A countdown of 1 drops to 0 and lets this run through; the next run finds 0 and stops, so
    // one turn brings one change.
    if (!all || all->CompleteFrame < 1 || --all->CompleteFrame > 0) {
        return;
    }
    for (Entity& fish : pEnv.Context.Each<JellyFishData>()) {
        const Entity* part = pEnv.Context.Find(fish.Get<BigCell>().CellLst.front());
        // The first part stands for the whole fish: while a cover lies over it, the colour is
        // kept.
        if (!part || pEnv.LogicApi->GridOf(*part)->CellIn<Top>()) {
            continue;
        }
        auto& data = fish.Get<JellyFishData>();
        const auto& colors = data.ContainColors;
        const auto now = std::ranges::find(colors, data.Color);
        // Steps through the list and wraps around: with 1, 3 and 5, 3 becomes 5 and 5 becomes 1. A
        // colour not in the list starts at the front.
        data.Color = colors.empty()                                   ? ColorType::None
                     : now == colors.end() || now + 1 == colors.end() ? colors.front()
                                                                      : *(now + 1);
        pEnv.ViewApi->Tell(fish, {.Cmd = ViewCmdType::ChangeColor, .TargetColor = data.Color});
    }
}

constinit const KindRules JellyFishRules = {.Hit = HitJellyFish,
                                            .KnowsConversion = false,
                                            .Prepare = PrepareForGoal<JellyFishCtrl, CellType::JellyFish, 6>,
                                            .Form = FormFrom<&CellConfigs::JellyFishCfg>,
                                            .Tie = TieJellyFish,
                                            .LayerScore = &GoalLayerCalculateConfig::JellyFishLayerScore,
                                            .OnTurnEnd = StartChanging};

}  // namespace Tolvar::Eliminate
