#pragma once

#include <string>
#include <string_view>

/// Numbers in texts, as lands and prices have them.
struct NumberUtil {
    /// 0, with a line in the log, for what is no integer. White space around it is fine.
    static int OnIntParse(std::string_view pText);

    /// 1234567 becomes 1 234 567.
    static std::string AddThousandthPlace(std::string_view pText);
    static bool IsPureNumber(std::string_view pText);
    /// True for texts as AddThousandthPlace() writes them.
    static bool IsThousandthPlaceNumber(std::string_view pText);

    /// The integer that is the whole text, or pDefault.
    template <class T = int>
    static T Parse(std::string_view pText, T pDefault);
};
