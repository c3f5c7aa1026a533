#include "board/view/kinds/KindView.h"

namespace Tolvar::Eliminate {

const KindView kRocketView = {.Sounds = {.Click = 2479, .Hit = 2098, .Break = 2472}};

}  // namespace Tolvar::Eliminate
