#include "board/view/kinds/KindView.h"

namespace Tolvar::Eliminate {

const KindView kCrabView = {.Sounds = {.Click = 2480, .Hit = 2086, .Break = 2086, .Goal = 2087}};

}  // namespace Tolvar::Eliminate
