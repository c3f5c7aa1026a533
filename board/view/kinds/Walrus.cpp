#include "board/view/kinds/KindView.h"

namespace Tolvar::Eliminate {

const KindView kWalrusView = {.Sounds = {.Click = 2485, .Goal = 2019}};

}  // namespace Tolvar::Eliminate
