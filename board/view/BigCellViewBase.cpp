#include "board/view/BigCellViewBase.h"

#include "board/rules/RuntimeEliLogicCfg.h"

namespace Tolvar::Eliminate {

void BigCellViewBase::SetSize(int pWidth, int pHeight) {
    SetScale3({pWidth, pHeight, 1});
}

}  // namespace Tolvar::Eliminate
