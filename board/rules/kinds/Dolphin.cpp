#include "board/rules/kinds/Hit.h"
#include "board/rules/kinds/SetUp.h"

namespace Tolvar::Eliminate {
namespace {

bool HitPlain(Hit& pHit, const BigCellRules& pRules) {
    Entity& whole = pHit.Whole();
    if (!pHit.HitWhole(whole, pRules)) {
        return false;
    }
    pHit.Logic.OnCellDestroy(whole, true);
    return pHit.Remove(whole, pHit.Ticks(pRules.DestroyCellTime));
}
bool HitDolphin(Hit& pHit) {
    return HitPlain(pHit, pHit.Cfg.Cells.DolphinCfg);
}
bool HitSharkCage(Hit& pHit) {
    return HitPlain(pHit, pHit.Cfg.Cells.SharkCageCfg);
}

BigForm FormOfDolphin(const CellConfigs& pCells, const Entity&) {
    return {&pCells.DolphinCfg};
}
BigForm FormOfSharkCage(const CellConfigs& pCells, const Entity&) {
    return {&pCells.SharkCageCfg};
}

/// Big cells that fall carry their real size.
void TieFalling(EcsEnv&, Entity& pWhole) {
    const BigCellShape shape = ShapeOf(pWhole.Get<BigCell>().CellType, pWhole.Get<BigCellSize>());
    pWhole.Replace<BigCellSizeReal>({shape.Columns, shape.Rows});
}

}  // namespace

constinit const KindRules kDolphinRules = {.Hit = HitDolphin,
                                           .KnowsConversion = false,
                                           .Form = FormOfDolphin,
                                           .Tie = TieFalling,
                                           .LayerScore = &GoalLayerCalculateConfig::DolphinLayerScore,
                                           .CountsInView = true};
constinit const KindRules kSharkCageRules = {.Hit = HitSharkCage,
                                             .KnowsConversion = false,
                                             .Form = FormOfSharkCage,
                                             .Tie = TieFalling,
                                             .LayerScore = &GoalLayerCalculateConfig::SharkCageScore};

}  // namespace Tolvar::Eliminate
