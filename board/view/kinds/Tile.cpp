#include "board/view/kinds/KindView.h"

namespace Tolvar::Eliminate {

const KindView kTileView = {.Sounds = {.Hit = 2311, .Break = 2315}};

}  // namespace Tolvar::Eliminate
