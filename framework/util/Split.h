#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace ZelFramework {

/// What stands between the separators, empty parts, too; so there is always one.
inline std::vector<std::string> Split(std::string_view pText, char pSeparator) {
    std::vector<std::string> parts(1);
    for (const char letter : pText) {
        if (letter == pSeparator) {
            parts.emplace_back();
        } else {
            parts.back() += letter;
        }
    }
    return parts;
}

}  // namespace ZelFramework
