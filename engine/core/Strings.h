#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace Engine {

// Only the letters A to Z have a case here: the same on machines of all languages, and all other characters stay whole.
std::string Lower(std::string_view pText);
std::string Upper(std::string_view pText);
bool EqualIgnoringCase(std::string_view pOne, std::string_view pOther);

/// The text without white space at both ends.
std::string_view Trimmed(std::string_view pText);

/// What stands between the separators, empty parts, too; so there is always one.
std::vector<std::string> Split(std::string_view pText, char pSeparator);

}  // namespace Engine
