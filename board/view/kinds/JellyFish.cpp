#include "board/view/kinds/KindView.h"

namespace Tolvar::Eliminate {

const KindView kJellyFishView = {};

}  // namespace Tolvar::Eliminate
