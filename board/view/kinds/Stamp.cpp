#include "board/view/kinds/KindView.h"

namespace Tolvar::Eliminate {

const KindView kStampView = {.Sounds = {.Click = 2494, .Hit = 2375, .Break = 2372}};
const KindView kStampAlbumView = {};

}  // namespace Tolvar::Eliminate
