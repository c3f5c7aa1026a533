#include "board/view/kinds/KindView.h"

namespace Tolvar::Eliminate {

const KindView kNewCloudView = {.Sounds = {.Hit = 2205, .Break = 2204}};

}  // namespace Tolvar::Eliminate
