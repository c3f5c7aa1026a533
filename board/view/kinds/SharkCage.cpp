#include "board/view/kinds/KindView.h"

namespace Tolvar::Eliminate {

const KindView kSharkCageView = {.Sounds = {.Click = 2492, .Hit = 2347, .Break = 2344}};

}  // namespace Tolvar::Eliminate
