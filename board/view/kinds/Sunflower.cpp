#include "board/view/kinds/KindView.h"

namespace Tolvar::Eliminate {

const KindView kSunflowerView = {.Sounds = {.Hit = 2319, .Break = 2318}};

}  // namespace Tolvar::Eliminate
