#pragma once

#include <filesystem>
#include <string>

namespace Tolvar {

/// The machine's time, written as strftime does, and with a number behind it where anything in the folder has that in
/// its name. The game's own clock begins anew in each headless run.
std::string NewRunName(const std::filesystem::path& pFolder, const char* pForm);

}  // namespace Tolvar
