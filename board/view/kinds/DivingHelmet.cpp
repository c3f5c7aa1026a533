#include "board/view/kinds/KindView.h"

namespace Tolvar::Eliminate {

const KindView kDivingHelmetView = {.Sounds = {.Click = 2489, .Break = 2150, .Goal = 2270}};

}  // namespace Tolvar::Eliminate
