#include "board/view/kinds/KindView.h"

namespace Tolvar::Eliminate {

const KindView& KindView::Of(CellType pType) {
    static constexpr KindView kPlain;
    switch (pType) {
#define CASE(TYPE) \
    case CellType::TYPE: return k##TYPE##View;
        KIND_VIEWS(CASE)
#undef CASE
        default: return kPlain;
    }
}

std::span<const CellType> KindView::All() {
#define TYPE(TYPE) CellType::TYPE,
    static constexpr CellType kAll[] = {KIND_VIEWS(TYPE)};
#undef TYPE
    return kAll;
}

}  // namespace Tolvar::Eliminate
