#include "board/view/kinds/KindView.h"

namespace Tolvar::Eliminate {

const KindView kPersiennesView = {.Sounds = {.Hit = 2070, .Break = 2072}};

}  // namespace Tolvar::Eliminate
