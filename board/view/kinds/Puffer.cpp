#include "board/view/kinds/KindView.h"

namespace Tolvar::Eliminate {

const KindView kPufferView = {.Sounds = {.Hit = 2222, .Break = 2221}, .Look = Make<KindLook>};

}  // namespace Tolvar::Eliminate
