#include "config/Scalars.h"

#include "engine/core/Strings.h"

#include <algorithm>
#include <charconv>

namespace Json2Bytes {

template <class T>
std::optional<T> ParseScalar(std::string_view pText) {
    std::string text(Engine::Trimmed(pText));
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
        if (Engine::EqualIgnoringCase(Engine::Trimmed(pText), truth ? "true" : "false")) {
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
