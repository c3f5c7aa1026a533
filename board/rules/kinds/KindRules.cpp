/*
 * Expands one list of kinds twice, into the cases of a lookup by cell type and into an array for
 * walking over them, so both cover the same kinds.
 */
#include "board/rules/kinds/KindRules.h"

namespace Tolvar::Eliminate {

const KindRules& KindRules::Of(CellType pType) {
    static constexpr KindRules Empty;
    switch (pType) {
#define KIND(TYPE)       \
    case CellType::TYPE: \
        return TYPE##Rules;
#include "board/rules/kinds/KindRules.def"
#undef KIND
        default: return Empty;
    }
}

std::span<const KindRules* const> KindRules::All() {
    static constexpr const KindRules* Records[] = {
#define KIND(TYPE) &TYPE##Rules,
#include "board/rules/kinds/KindRules.def"
#undef KIND
    };
    return Records;
}

}  // namespace Tolvar::Eliminate
