#include "board/view/kinds/KindView.h"

namespace Tolvar::Eliminate {

const KindView kPopcornMachineView = {.Sounds = {.Click = 2490, .Hit = 2291}};
const KindView kPopcornView = {.Sounds = {.Hit = 2282, .Break = 2279, .Goal = 2019}};

}  // namespace Tolvar::Eliminate
