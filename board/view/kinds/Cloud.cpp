#include "board/view/kinds/KindView.h"

namespace Tolvar::Eliminate {

const KindView kCloudView = {.Sounds = {.Hit = 2097, .Break = 2097}};

}  // namespace Tolvar::Eliminate
