#pragma once

#include <string>

namespace Tolvar {

/// What the developers' panel does with a line that is typed into it. Gives the text to show, also when the line has done
/// nothing, or an empty one to hide what is shown.
std::string RunGMCommand(const std::string& pText);

}  // namespace Tolvar
