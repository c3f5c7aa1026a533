/*
 * Finds the view settings of a cell type and lists all types that have some, both from
 * KindView.def, so one entry there serves both; other types share a plain default.
 */
#include "board/view/kinds/KindView.h"

namespace Tolvar::Eliminate {

const KindView& KindView::Of(CellType pType) {
    static constexpr KindView Plain;
    switch (pType) {
#define KIND(TYPE)       \
    case CellType::TYPE: \
        return TYPE##KindView;
#include "board/view/kinds/KindView.def"
#undef KIND
        default: return Plain;
    }
}

std::span<const CellType> KindView::All() {
    static constexpr CellType Kinds[] = {
#define KIND(TYPE) CellType::TYPE,
#include "board/view/kinds/KindView.def"
#undef KIND
    };
    return Kinds;
}

}  // namespace Tolvar::Eliminate
