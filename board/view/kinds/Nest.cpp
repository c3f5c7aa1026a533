#include "board/view/kinds/KindView.h"

namespace Tolvar::Eliminate {

const KindView kNestView = {.Sounds = {.Click = 2486, .Hit = 2379, .Break = 2388}};

}  // namespace Tolvar::Eliminate
