#include "board/view/kinds/KindView.h"

namespace Tolvar::Eliminate {

const KindView kJellyView = {.Sounds = {.Hit = 2039, .Break = 2039, .Goal = 2019}, .Look = Make<KindLook>};

}  // namespace Tolvar::Eliminate
