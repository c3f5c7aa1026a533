/*
 * Keeps the places and the number of tiles in one shared TileCtrl, which SetUpTile adds to and
 * HitTile takes from once HitFloor succeeds.
 */
#include "board/rules/kinds/Hit.h"
#include "board/rules/kinds/SetUp.h"

namespace Tolvar::Eliminate {
namespace {

bool HitTile(Hit& pHit) {
    if (!pHit.HitFloor()) {
        return false;
    }
    TileCtrl& tiles = pHit.Logic.GetTileCtrl();
    tiles.Children.Remove(pHit.Place());
    --tiles.TileCount;
    return true;
}

void SetUpTile(EcsEnv& pEnv, Entity& pCell) {
    TileCtrl& tiles = pEnv.LogicApi->GetTileCtrl();
    ++tiles.TileCount;
    tiles.Children.Add(pCell.Get<GridPos>().Value);
    // The result of EntityOf is used unchecked, so an entity with TileCtrl has to exist by now.
    pCell.Add<CombineCell>({*pEnv.Context.EntityOf<TileCtrl>()});
}

}  // namespace

constinit const KindRules TileRules = {.Hit = HitTile,
                                       .BelowPieces = FloorHits::Own,
                                       .SetUp = SetUpTile,
                                       .LayerScore = &GoalLayerCalculateConfig::TileLayerScore};

}  // namespace Tolvar::Eliminate
