#pragma once

#include <filesystem>
#include <span>
#include <stdexcept>
#include <string>
#include <utility>
#include <vector>

/// What the command line asks for.
struct Options {
    bool Help = false;
    bool Headless = false;
    bool InHall = false;  ///< without story and tutorials
    int Frames = 0;       ///< 0 for as many as there come
    int Film = 0;         ///< frames from one picture to the next; 0 for only one
    std::filesystem::path Screenshot;
    std::filesystem::path Input;
    std::filesystem::path Data;
    std::filesystem::path Saves;
    std::string Services;  ///< the address of a server that plays all others
    bool IsDeveloper = false;
    std::vector<std::string> Commands;  ///< for the developers' console
    bool PlaysByItself = false;         ///< records or levels, unseen
    bool Tools = false;                 ///< has what does that
    using Values = std::vector<std::pair<std::string, std::string>>;
    Values DeviceFacts;  ///< without "Device." before their names
    Values Settings;

    /// Throws std::invalid_argument with what is wrong.
    static Options Parse(std::span<const char* const> pArguments);
    static std::string HelpText();
};

/// Throws std::invalid_argument where the device has no such fact, or with another kind of value.
void SetDeviceFact(const std::string& pName, const std::string& pValue);

/// Changes a value of the settings store; of "Player" only the given fields.
void ApplySetting(const std::string& pKey, const std::string& pValue);
