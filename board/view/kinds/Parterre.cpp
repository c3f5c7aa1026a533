#include "board/view/kinds/KindView.h"

namespace Tolvar::Eliminate {

const KindView kParterreView = {.Sounds = {.Click = 2482, .Hit = 2294, .Break = 2297}};

}  // namespace Tolvar::Eliminate
