/*
 * Changes, compares and cuts texts byte by byte; only A to Z have a case, so the bytes of longer
 * UTF-8 characters pass unchanged.
 */
#include "engine/core/Strings.h"

#include <algorithm>

namespace Engine {
namespace {

constexpr char LowerLetter(char pLetter) {
    return pLetter >= 'A' && pLetter <= 'Z' ? static_cast<char>(pLetter + ('a' - 'A')) : pLetter;
}
constexpr char UpperLetter(char pLetter) {
    return pLetter >= 'a' && pLetter <= 'z' ? static_cast<char>(pLetter - ('a' - 'A')) : pLetter;
}

}  // namespace

std::string Lower(std::string_view pText) {
    std::string text(pText);
    std::ranges::transform(text, text.begin(), LowerLetter);
    return text;
}

std::string Upper(std::string_view pText) {
    std::string text(pText);
    std::ranges::transform(text, text.begin(), UpperLetter);
    return text;
}

bool EqualIgnoringCase(std::string_view pOne, std::string_view pOther) {
    return std::ranges::equal(pOne, pOther, {}, LowerLetter, LowerLetter);
}

std::string_view Trimmed(std::string_view pText) {
    constexpr std::string_view Blanks = " \t\n\v\f\r";
    // A text of nothing but blanks gives npos here; the smaller one, its size, then takes off all
    // of it and no more.
    pText.remove_prefix(std::min(pText.find_first_not_of(Blanks), pText.size()));
    // For an empty text, npos + 1 wraps round to 0. The result looks into the caller's text and
    // lives no longer than that.
    return pText.substr(0, pText.find_last_not_of(Blanks) + 1);
}

std::vector<std::string> Split(std::string_view pText, char pSeparator) {
    // Beginning with one part makes "" give one empty part, and "a,,b" give "a", "" and "b".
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

}  // namespace Engine
