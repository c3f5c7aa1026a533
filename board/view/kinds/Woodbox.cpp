#include "board/view/kinds/KindView.h"

namespace Tolvar::Eliminate {

const KindView kWoodboxView = {.Sounds = {.Click = 2473, .Hit = 2025, .Break = 2024, .Goal = 2019}};
const KindView kWoodboxColorfulView = {.Sounds = {.Click = 2473, .Hit = 2131, .Break = 2130, .Goal = 2019}};

}  // namespace Tolvar::Eliminate
