#include "board/rules/kinds/Hit.h"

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

}  // namespace

constinit const KindRules kTileRules = {.Hit = HitTile};

}  // namespace Tolvar::Eliminate
