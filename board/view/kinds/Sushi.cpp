#include "board/view/kinds/KindView.h"

namespace Tolvar::Eliminate {

const KindView kSushiView = {.Sounds = {.Hit = 2124, .Break = 2329}};

}  // namespace Tolvar::Eliminate
