/*
 * Turns trimmed text into numbers and truth values, and passes strings through whole, spaces
 * included.
 */
#include "config/Scalars.h"

#include "engine/core/ReadNumber.h"
#include "engine/core/Strings.h"

namespace Json2Bytes {

template <class T>
std::optional<T> ParseScalar(std::string_view pText) {
    std::string text(Engine::Trimmed(pText));
    if constexpr (std::is_floating_point_v<T>) {
        std::erase(text, ',');  // thousands
    }
    // "+5" loses its plus before it is read. "+-5" keeps it, or it would pass as -5.
    const bool hasPlus = text.size() > 1 && text[0] == '+' && text[1] != '-';
    return Engine::ReadNumber<T>(std::string_view(text).substr(hasPlus));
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

// The template's body is in this file, so other files can use just these types and the two
// specialised above.
template std::optional<int> ParseScalar(std::string_view);
template std::optional<int64_t> ParseScalar(std::string_view);
template std::optional<float> ParseScalar(std::string_view);
template std::optional<double> ParseScalar(std::string_view);

}  // namespace Json2Bytes
