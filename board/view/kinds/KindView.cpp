#include "board/view/kinds/KindView.h"

namespace Tolvar::Eliminate {

const KindView& KindView::Of(CellType pType) {
    static constexpr KindView kPlain;
    switch (pType) {
#define KIND(TYPE)       \
    case CellType::TYPE: \
        return k##TYPE##View;
#include "board/view/kinds/KindView.def"
#undef KIND
        default: return kPlain;
    }
}

std::span<const CellType> KindView::All() {
    static constexpr CellType kAll[] = {
#define KIND(TYPE) CellType::TYPE,
#include "board/view/kinds/KindView.def"
#undef KIND
    };
    return kAll;
}

}  // namespace Tolvar::Eliminate
