#include "board/view/kinds/KindView.h"

namespace Tolvar::Eliminate {

const KindView kMagicDoveView = {.Sounds = {.Click = 2520, .Hit = 2500}};

}  // namespace Tolvar::Eliminate
