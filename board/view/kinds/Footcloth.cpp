#include "board/view/kinds/KindView.h"

namespace Tolvar::Eliminate {

const KindView kFootclothView = {};

}  // namespace Tolvar::Eliminate
