#include "board/view/kinds/KindView.h"

namespace Tolvar::Eliminate {

const KindView kBarrelBombView = {.Sounds = {.Click = 2491, .Hit = 2332, .Break = 2335}};

}  // namespace Tolvar::Eliminate
