/*
 * Describes a kind with settings of its own but no Create.
 */
#include "board/view/kinds/KindView.h"

namespace Tolvar::Eliminate {

const KindView kBirdView = {.Look = Make<KindLook>};

}  // namespace Tolvar::Eliminate
