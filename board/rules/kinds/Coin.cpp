/*
 * Wears a coin down by one hit point per hit and announces its end with a board event.
 */
#include "board/model/BoardEvents.h"
#include "board/rules/EventApi.h"
#include "board/rules/kinds/Hit.h"

using ZelFramework::EliminateEvent;

namespace Tolvar::Eliminate {
namespace {

bool HitCoin(Hit& pHit) {
    pHit.Count();
    // With 2 hit points, the first hit stops here at 1.
    if (--pHit.Cell.Get<Hp>().Value != 0) {
        return false;
    }
    pHit.ShowDestroyed();
    pHit.Destroy(pHit.DestroyTicks());
    pHit.Env.EventApi->Publish(EliminateEvent::Eli_EliminateCoin, pHit.Cell.Get<Position>().Value.ConvertViewVector3());
    return true;
}

}  // namespace

constinit const KindRules CoinRules = {.Hit = HitCoin, .LayerScore = nullptr};

}  // namespace Tolvar::Eliminate
