#include "board/rules/kinds/KindRules.h"

namespace Tolvar::Eliminate {

const KindRules& KindRules::Of(CellType pType) {
    static constexpr KindRules kNone;
    switch (pType) {
#define KIND(TYPE)       \
    case CellType::TYPE: \
        return k##TYPE##Rules;
#include "board/rules/kinds/KindRules.def"
#undef KIND
        default: return kNone;
    }
}

std::span<const KindRules* const> KindRules::All() {
    static constexpr const KindRules* kAll[] = {
#define KIND(TYPE) &k##TYPE##Rules,
#include "board/rules/kinds/KindRules.def"
#undef KIND
    };
    return kAll;
}

}  // namespace Tolvar::Eliminate
