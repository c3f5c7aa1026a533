#include "board/view/kinds/KindView.h"

namespace Tolvar::Eliminate {

const KindView kChainView = {.Sounds = {.Click = 2442, .Hit = 2443, .Break = 2444}};

}  // namespace Tolvar::Eliminate
