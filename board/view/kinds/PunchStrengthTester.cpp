#include "board/view/kinds/KindView.h"

namespace Tolvar::Eliminate {

const KindView kPunchStrengthTesterView = {.Sounds = {.Hit = 2512, .Break = 2515}};

}  // namespace Tolvar::Eliminate
