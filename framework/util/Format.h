#pragma once

#include <concepts>
#include <cstdint>
#include <initializer_list>
#include <string>
#include <string_view>
#include <type_traits>
#include <variant>

namespace ZelFramework {

/// A number, a text, or the number of an enumeration value or address, to fill into a text.
class FormatArgument {
public:
    template <class T>
    FormatArgument(const T& pValue) {
        if constexpr (std::is_convertible_v<const T&, std::string_view>) {
            mValue = std::string_view(pValue);
        } else if constexpr (std::is_same_v<T, bool>) {
            mValue = std::string_view(pValue ? "true" : "false");
        } else if constexpr (std::floating_point<T>) {
            mValue = static_cast<double>(pValue);
        } else if constexpr (std::unsigned_integral<T>) {
            mValue = static_cast<uint64_t>(pValue);
        } else if constexpr (std::is_pointer_v<T>) {
            mValue = static_cast<uint64_t>(reinterpret_cast<uintptr_t>(pValue));
        } else {
            mValue = static_cast<int64_t>(pValue);
        }
    }

    void AppendTo(std::string& pText, std::string_view pStyle) const;

private:
    std::variant<int64_t, uint64_t, double, std::string_view> mValue;
};

std::string FormatList(std::string_view pText, std::initializer_list<FormatArgument> pArguments);

/// pText with {0}, {1} … replaced by the arguments; {0:F2} or {0:.00} prints a number with two decimals, {0:0.##} with
/// at most two, {0:000} with at least three digits, {0:X4} in hexadecimal ones, at least four. What names no argument
/// stays as it is.
template <class... Arguments>
std::string Format(std::string_view pText, const Arguments&... pArguments) {
    return FormatList(pText, {FormatArgument(pArguments)...});
}

}  // namespace ZelFramework
