/*
 * Describes a kind that leaves its KindView members at their defaults.
 */
#include "board/view/kinds/KindView.h"

namespace Tolvar::Eliminate {

const KindView kBunnyView = {};

}  // namespace Tolvar::Eliminate
