#pragma once

#include <string>
#include <string_view>

namespace ZelFramework {

std::string ToBase64(std::string_view pBytes);
/// Throws std::runtime_error for a text that is not in Base64.
std::string FromBase64(std::string_view pText);

}  // namespace ZelFramework
