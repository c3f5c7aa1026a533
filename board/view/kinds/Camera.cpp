#include "board/view/kinds/KindView.h"

namespace Tolvar::Eliminate {

const KindView kCameraView = {.Sounds = {.Click = 2477, .Hit = 2029}};

}  // namespace Tolvar::Eliminate
