#include "board/view/kinds/KindView.h"

namespace Tolvar::Eliminate {

const KindView kCabinetView = {};

}  // namespace Tolvar::Eliminate
