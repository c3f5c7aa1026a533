#pragma once

#include <charconv>
#include <cmath>
#include <optional>
#include <stdexcept>
#include <string>
#include <string_view>

namespace ZelFramework {

/// The number that a text is, whatever the language of the machine; nothing when there is anything else in it, "nan" and
/// "inf" among that, or when no T can hold it.
template <class T>
std::optional<T> ReadNumber(std::string_view pText) {
    T number = 0;
    const char* const end = pText.data() + pText.size();
    const auto [stop, error] = std::from_chars(pText.data(), end, number);
    const bool isNumber = error == std::errc() && stop == end && std::isfinite(static_cast<double>(number));
    return isNumber ? std::optional(number) : std::nullopt;
}

/// The same for a text that must be a number: throws std::invalid_argument, which names it.
template <class T>
T RequireNumber(std::string_view pText) {
    const std::optional<T> number = ReadNumber<T>(pText);
    return number ? *number : throw std::invalid_argument("\"" + std::string(pText) + "\" is no number that fits here");
}

}  // namespace ZelFramework
