#include "board/view/kinds/KindView.h"

namespace Tolvar::Eliminate {

const KindView kMoleView = {.Sounds = {.Click = 2496, .Hit = 2436, .Break = 2438}};

}  // namespace Tolvar::Eliminate
