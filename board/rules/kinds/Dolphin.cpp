/*
 * Lets two kinds of big cells be hit in the same plain way: the whole loses hit points, whichever
 * part is reached, and goes with all its parts at the last one. The settings are a template
 * argument, so each kind has its own hit function with its own times and bomb limit.
 */
#include "board/rules/kinds/Hit.h"
#include "board/rules/kinds/SetUp.h"

namespace Tolvar::Eliminate {
namespace {

template <BigCellRules CellConfigs::*Settings>
bool HitPlain(Hit& pHit) {
    const BigCellRules& rules = pHit.Cfg.Cells.*Settings;
    Entity& whole = pHit.Whole();
    // False stands for a refused hit as well as for one that leaves hit points, so what follows
    // runs only when the whole has just come to zero.
    if (!pHit.HitWhole(whole, rules)) {
        return false;
    }
    pHit.Logic.OnCellDestroy(whole, true);
    return pHit.Remove(whole, pHit.Ticks(rules.DestroyCellTime));
}
/// Big cells that fall carry their real size.
void TieFalling(EcsEnv&, Entity& pWhole) {
    const BigCellShape shape = ShapeOf(pWhole.Get<BigCell>().CellType, pWhole.Get<BigCellSize>());
    pWhole.Replace<BigCellSizeReal>({shape.Columns, shape.Rows});
}

}  // namespace

constinit const KindRules DolphinRules = {.Hit = HitPlain<&CellConfigs::DolphinCfg>,
                                          .KnowsConversion = false,
                                          .Form = FormFrom<&CellConfigs::DolphinCfg>,
                                          .Tie = TieFalling,
                                          .LayerScore = &GoalLayerCalculateConfig::DolphinLayerScore,
                                          .CountsInView = true};
constinit const KindRules SharkCageRules = {.Hit = HitPlain<&CellConfigs::SharkCageCfg>,
                                            .KnowsConversion = false,
                                            .Form = FormFrom<&CellConfigs::SharkCageCfg>,
                                            .Tie = TieFalling,
                                            .LayerScore = &GoalLayerCalculateConfig::SharkCageScore};

}  // namespace Tolvar::Eliminate
