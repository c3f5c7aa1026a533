#include "board/view/kinds/KindView.h"

namespace Tolvar::Eliminate {

const KindView kPurpleGrassView = {.Sounds = {.Hit = 2303, .Break = 2303}};

}  // namespace Tolvar::Eliminate
