#include "board/view/kinds/KindView.h"

namespace Tolvar::Eliminate {

const KindView kSandwichView = {.Sounds = {.Click = 2481, .Hit = 2080, .Break = 2079, .Goal = 2019}};

}  // namespace Tolvar::Eliminate
