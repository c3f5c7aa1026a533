#pragma once

#include "engine/core/Data.h"
#include "engine/core/Files.h"
#include "engine/core/Log.h"

namespace Engine {

/// Takes over what a file of the data folder says. Settings stay as they are, and it answers false, when there is no
/// such file, or a wrong one, which the log tells.
template <class T>
bool ReadSettings(const std::string& pFile, T& pSettings) {
    const std::optional<std::string> text = ReadFile(Folders::Get().Data / pFile);
    if (!text) {
        return false;
    }
    try {
        T settings = pSettings;
        ReadValue(DataFile(*text, pFile).Root(), settings);
        pSettings = std::move(settings);
        return true;
    } catch (const DataError& error) {
        Log::Error(error.what());
        return false;
    }
}

}  // namespace Engine
