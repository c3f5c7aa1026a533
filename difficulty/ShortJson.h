#pragma once

#include <nlohmann/json_fwd.hpp>

#include <string>

namespace Tolvar {

/// One line. Its fractions come from 32 bits and are as short as they can be read back: 0.1, not 0.10000000149011612.
/// What is no number is 0.0.
std::string ToShortJson(nlohmann::ordered_json pValue);

}  // namespace Tolvar
