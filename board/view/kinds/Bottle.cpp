#include "board/view/kinds/KindView.h"

namespace Tolvar::Eliminate {

const KindView kBottleView = {.Sounds = {.Click = 2475, .Hit = 2103, .Break = 2106, .Goal = 2019}};

}  // namespace Tolvar::Eliminate
