#include "board/view/kinds/KindView.h"

namespace Tolvar::Eliminate {

const KindView kIceView = {.Sounds = {.Hit = 2049, .Break = 2050}};

}  // namespace Tolvar::Eliminate
