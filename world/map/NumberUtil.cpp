/*
 * Reads integers from texts, and writes or recognises digits in groups of three. Both readers go
 * through Json2Bytes::ParseScalar and differ on failure: Parse quietly gives the caller's default,
 * OnIntParse logs the text and gives 0.
 */
#include "world/map/NumberUtil.h"

#include "config/Scalars.h"
#include "framework/logging/HLog.h"

#include <algorithm>
#include <cstdint>
#include <optional>

namespace {

bool IsDigit(char pCharacter) {
    return pCharacter >= '0' && pCharacter <= '9';
}

bool IsSpace(char pCharacter) {
    return std::string_view(" \t\n\v\f\r").find(pCharacter) != std::string_view::npos;
}

}  // namespace

template <class T>
T NumberUtil::Parse(std::string_view pText, T pDefault) {
    return Json2Bytes::ParseScalar<T>(pText).value_or(pDefault);
}
// The template's body is visible only here, so a further type needs its own instantiation.
template int NumberUtil::Parse(std::string_view, int);
template int64_t NumberUtil::Parse(std::string_view, int64_t);

int NumberUtil::OnIntParse(std::string_view pText) {
    const std::optional<int> value = Json2Bytes::ParseScalar<int>(pText);
    if (!value) {
        ZelFramework::HLog::Info("======> IntParse Error : {0}", pText);
    }
    return value.value_or(0);
}

std::string NumberUtil::AddThousandthPlace(std::string_view pText) {
    std::string grouped;
    for (size_t i = 0; i < pText.size(); ++i) {
        // Counting what is left fills the groups from the right: "1234567" gets spaces at i = 1
        // and i = 4, with 6 and 3 characters left.
        if (i > 0 && (pText.size() - i) % 3 == 0) {
            grouped += ' ';
        }
        grouped += pText[i];
    }
    return grouped;
}

bool NumberUtil::IsPureNumber(std::string_view pText) {
    if (pText.ends_with('\n')) {
        pText.remove_suffix(1);
    }
    return !pText.empty() && std::ranges::all_of(pText, IsDigit);
}

bool NumberUtil::IsThousandthPlaceNumber(std::string_view pText) {
    if (pText.ends_with('\n')) {
        pText.remove_suffix(1);
    }
    const size_t first = std::min(pText.find_first_not_of("0123456789"), pText.size());
    // After one to three digits come whole groups of four, a space and three digits: "1 234 567"
    // has first = 1 and 8 more.
    if (first < 1 || first > 3 || (pText.size() - first) % 4 != 0) {
        return false;
    }
    for (size_t i = first; i < pText.size(); ++i) {
        if ((i - first) % 4 == 0 ? !IsSpace(pText[i]) : !IsDigit(pText[i])) {
            return false;
        }
    }
    return true;
}
