#pragma once

#include <nlohmann/json_fwd.hpp>

#include <string_view>

namespace Engine {

/// Reads a JSON text that may come from anywhere; comments are allowed, as in data files. Throws a std::exception for
/// what is none, and for one that is nested more than a hundred times: whoever copies or walks through such a value
/// would run out of stack.
nlohmann::json ReadJson(std::string_view pText);

}  // namespace Engine
