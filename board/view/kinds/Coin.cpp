#include "board/view/kinds/KindView.h"

namespace Tolvar::Eliminate {

const KindView kCoinView = {.Sounds = {.Click = 2478, .Break = 2109}};

}  // namespace Tolvar::Eliminate
