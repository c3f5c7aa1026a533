#pragma once

#include <string>
#include <string_view>

namespace ZelFramework {

std::string ToBase64(std::string_view pBytes);
/// Throws std::runtime_error when the text is none.
std::string FromBase64(std::string_view pText);

}  // namespace ZelFramework
