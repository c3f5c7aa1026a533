#include "board/view/kinds/KindView.h"

namespace Tolvar::Eliminate {

const KindView kDolphinView = {};

}  // namespace Tolvar::Eliminate
