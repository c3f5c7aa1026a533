/*
 * Writes a cell as the key by which a CellDic holds it, (3, 12) as "3_12", and reads one from
 * another form, "3;12", with a semicolon.
 */
#include "world/map/CellPoint.h"

#include "engine/core/ReadNumber.h"
#include "engine/core/Strings.h"

namespace Tolvar::Build {

std::string CellPoint::OnKey() const {
    return std::to_string(x) + '_' + std::to_string(y);
}

void CellPoint::OnSet(std::string_view pText) {
    if (pText.empty()) {
        return;
    }
    std::vector<std::string> parts = Engine::Split(pText, ';');
    parts.emplace_back();  // a missing one is no number
    *this = {Engine::RequireNumber<int>(parts[0]), Engine::RequireNumber<int>(parts[1])};
}

}  // namespace Tolvar::Build
