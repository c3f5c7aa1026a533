#include "board/view/kinds/KindView.h"

namespace Tolvar::Eliminate {

const KindView kTortoiseView = {.Sounds = {.Click = 2550, .Hit = 2090, .Goal = 2306}};

}  // namespace Tolvar::Eliminate
