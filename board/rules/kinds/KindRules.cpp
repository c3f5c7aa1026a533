#include "board/rules/kinds/KindRules.h"

namespace Tolvar::Eliminate {

const KindRules& KindRules::Of(CellType pType) {
    static constexpr KindRules kNone;
    switch (pType) {
#define CASE(TYPE)       \
    case CellType::TYPE: \
        return k##TYPE##Rules;
        KIND_RULES(CASE)
#undef CASE
        default:
            return kNone;
    }
}

}  // namespace Tolvar::Eliminate
