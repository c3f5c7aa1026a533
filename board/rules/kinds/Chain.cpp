#include "board/rules/kinds/Hit.h"

namespace Tolvar::Eliminate {

constinit const KindRules kChainRules = {.Hit = HitBox};

}  // namespace Tolvar::Eliminate
