#include "config/Scalars.h"

#include <algorithm>
#include <cctype>
#include <charconv>

namespace Json2Bytes {

namespace {

std::string_view Trim(std::string_view pText) {
    constexpr std::string_view kSpaces = " \t\n\v\f\r";
    pText.remove_prefix(std::min(pText.find_first_not_of(kSpaces), pText.size()));
    return pText.substr(0, pText.find_last_not_of(kSpaces) + 1);
}

}  // namespace

bool EqualIgnoringCase(std::string_view pA, std::string_view pB) {
    return std::ranges::equal(pA, pB,
                              [](unsigned char a, unsigned char b) { return std::tolower(a) == std::tolower(b); });
}

template <class T>
std::optional<T> ParseScalar(std::string_view pText) {
    std::string text(Trim(pText));
    if constexpr (std::is_floating_point_v<T>) {
        std::erase(text, ',');  // thousands
    }
    const char* first = text.data() + (text.size() > 1 && text[0] == '+' && text[1] != '-');
    const char* last = text.data() + text.size();
    T value{};
    const auto [end, error] = std::from_chars(first, last, value);
    return error == std::errc() && end == last ? std::optional(value) : std::nullopt;
}

template <>
std::optional<bool> ParseScalar(std::string_view pText) {
    for (const bool truth : {false, true}) {
        if (EqualIgnoringCase(Trim(pText), truth ? "true" : "false")) {
            return truth;
        }
    }
    return std::nullopt;
}

template <>
std::optional<std::string> ParseScalar(std::string_view pText) {
    return std::string(pText);
}

template std::optional<int> ParseScalar(std::string_view);
template std::optional<float> ParseScalar(std::string_view);
template std::optional<double> ParseScalar(std::string_view);

}  // namespace Json2Bytes
