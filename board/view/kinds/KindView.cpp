#include "board/view/kinds/KindView.h"

namespace Tolvar::Eliminate {

const KindView& KindView::Of(CellType pType) {
    static constexpr KindView Plain;
    switch (pType) {
#define KIND(TYPE)       \
    case CellType::TYPE: \
        return TYPE##Record;
#include "board/view/kinds/KindView.def"
#undef KIND
        default: return Plain;
    }
}

std::span<const CellType> KindView::All() {
    static constexpr CellType Records[] = {
#define KIND(TYPE) CellType::TYPE,
#include "board/view/kinds/KindView.def"
#undef KIND
    };
    return Records;
}

}  // namespace Tolvar::Eliminate
