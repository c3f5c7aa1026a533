#include "board/view/kinds/KindView.h"

namespace Tolvar::Eliminate {

const KindView kMermaidView = {.Sounds = {.Break = 2051}};

}  // namespace Tolvar::Eliminate
