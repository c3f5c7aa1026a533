#include "world/map/CellPoint.h"

#include <charconv>
#include <stdexcept>

namespace Tolvar::Build {

std::string CellPoint::OnKey() const {
    return std::to_string(x) + '_' + std::to_string(y);
}

void CellPoint::OnSet(std::string_view pText) {
    if (pText.empty()) {
        return;
    }
    const char* end = pText.data() + pText.size();
    CellPoint point;
    const auto [middle, error] = std::from_chars(pText.data(), end, point.x);
    if (error != std::errc() || middle == end || *middle != ';' ||
        std::from_chars(middle + 1, end, point.y).ec != std::errc()) {
        throw std::invalid_argument("A cell is written as \"3;12\", not as \"" + std::string(pText) + "\".");
    }
    *this = point;
}

}  // namespace Tolvar::Build
