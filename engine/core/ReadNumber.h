#pragma once

#include <charconv>
#include <cmath>
#include <optional>
#include <stdexcept>
#include <string>
#include <string_view>

namespace Engine {

/// Reads a text as a number, the same way on machines of all languages. Returns nothing when the text has anything
/// else in it, is "nan" or "inf", or does not fit into a T. Whole numbers may have another base than 10.
template <class T, class... Base>
std::optional<T> ReadNumber(std::string_view pText, Base... pBase) {
    T number = 0;
    const char* const end = pText.data() + pText.size();
    const auto [stop, error] = std::from_chars(pText.data(), end, number, pBase...);
    const bool isNumber = error == std::errc() && stop == end && std::isfinite(static_cast<double>(number));
    return isNumber ? std::optional(number) : std::nullopt;
}

/// Like ReadNumber, but throws std::invalid_argument with the text in its message when that is no such number.
template <class T>
T RequireNumber(std::string_view pText) {
    const std::optional<T> number = ReadNumber<T>(pText);
    return number ? *number : throw std::invalid_argument("\"" + std::string(pText) + "\" is no number that fits here");
}

}  // namespace Engine
