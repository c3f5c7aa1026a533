#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace Json2Bytes {

/// A value out of its text, surrounding spaces ignored: numbers with a sign, "true" or "false" in any letter case.
/// Nothing when the text is something else. Made for int, int64_t, float, double,
/// bool and std::string.
template <class T>
std::optional<T> ParseScalar(std::string_view pText);

}  // namespace Json2Bytes
