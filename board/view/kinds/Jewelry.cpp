#include "board/view/kinds/KindView.h"

namespace Tolvar::Eliminate {

const KindView kJewelryView = {.Sounds = {.Click = 2487, .Hit = 2190, .Break = 2189, .Goal = 2019}};

}  // namespace Tolvar::Eliminate
