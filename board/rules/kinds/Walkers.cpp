#include "board/rules/kinds/Hit.h"
#include "board/rules/kinds/SetUp.h"

namespace Tolvar::Eliminate {
namespace {

/// They leave through exits only.
bool HitWalker(Hit& pHit) {
    pHit.ShowHp();
    return false;
}

void PrepareBunnies(EcsEnv& pEnv, const LevelData& pLevel) {
    if (CountOf(pLevel, GoalOf(pEnv, CellType::Bunny, 0))) {
        pEnv.Context.Replace<BunnyCtrl>();
    }
}

void SetUpBunny(EcsEnv& pEnv, Entity& pCell) {
    const int skin = ParamsOf(pCell).Cnt;
    pCell.Add<BunnyCellDataComp>({pCell, skin == 0 ? pEnv.EliminateRand.Rand.GetInt(1, 3) : skin});
}

void StartHopping(EcsEnv& pEnv) {
    if (pEnv.Context.Has<BunnyCtrl>()) {
        pEnv.Context.Get<BunnyCtrl>().CompleteFrame = 1;
    }
}

}  // namespace

constinit const KindRules kBirdRules = {.Hit = HitWalker, .KnowsConversion = false, .CanLeave = false};
constinit const KindRules kBunnyRules = {.Hit = HitWalker,
                                         .KnowsConversion = false,
                                         .CanLeave = false,
                                         .Prepare = PrepareBunnies,
                                         .SetUp = SetUpBunny,
                                         .OnTurnEnd = StartHopping};

}  // namespace Tolvar::Eliminate
