#include "board/rules/kinds/Hit.h"

namespace Tolvar::Eliminate {
namespace {

/// They leave through exits only.
bool HitWalker(Hit& pHit) {
    pHit.ShowHp();
    return false;
}

}  // namespace

constinit const KindRules kBirdRules = {.Hit = HitWalker, .KnowsConversion = false, .CanLeave = false};
constinit const KindRules kBunnyRules = {.Hit = HitWalker, .KnowsConversion = false, .CanLeave = false};

}  // namespace Tolvar::Eliminate
