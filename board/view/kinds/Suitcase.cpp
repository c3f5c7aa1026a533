#include "board/view/kinds/KindView.h"

namespace Tolvar::Eliminate {

const KindView kSuitcaseView = {.Sounds = {.Click = 2483, .Hit = 2044}};

}  // namespace Tolvar::Eliminate
