#include "board/view/kinds/KindView.h"

namespace Tolvar::Eliminate {

const KindView kLightBoxView = {};

}  // namespace Tolvar::Eliminate
