#pragma once

#include <optional>
#include <string>

namespace Tolvar {

/// What the developers' panel does with a line that is typed into it. Gives the text to show, an empty one to hide what
/// is shown, or nothing.
std::optional<std::string> RunGMCommand(const std::string& pText);

}  // namespace Tolvar
