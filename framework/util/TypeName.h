#pragma once

#include <string_view>

namespace ZelFramework {

/// "ZelFramework::Core::TimerService"
template <class T>
constexpr std::string_view TypeName() {
    std::string_view text = __PRETTY_FUNCTION__;  // "… [with T = NAME; …]"
    text.remove_prefix(text.find("T = ") + 4);
    return text.substr(0, text.find_first_of(";]"));
}

/// "TimerService"
template <class T>
constexpr std::string_view ShortTypeName() {
    std::string_view text = TypeName<T>();
    return text.substr(text.rfind(':') + 1);
}

}  // namespace ZelFramework
