#include "board/rules/kinds/KindRules.h"

namespace Tolvar::Eliminate {

const KindRules& KindRules::Of(CellType pType) {
    static constexpr KindRules kNone;
    switch (pType) {
#define CASE(TYPE) \
    case CellType::TYPE: return k##TYPE##Rules;
        KIND_RULES(CASE)
#undef CASE
        default: return kNone;
    }
}

std::span<const KindRules* const> KindRules::All() {
#define RULES(TYPE) &k##TYPE##Rules,
    static constexpr const KindRules* kAll[] = {KIND_RULES(RULES)};
#undef RULES
    return kAll;
}

}  // namespace Tolvar::Eliminate
