#include "board/rules/kinds/Hit.h"

namespace Tolvar::Eliminate {

constinit const KindRules kFootclothRules = {};

}  // namespace Tolvar::Eliminate
