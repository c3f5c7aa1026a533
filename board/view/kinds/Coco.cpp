#include "board/view/kinds/KindView.h"

namespace Tolvar::Eliminate {

const KindView kCocoView = {.Sounds = {.Click = 2478, .Hit = 2048, .Break = 2047, .Goal = 2019}};

}  // namespace Tolvar::Eliminate
