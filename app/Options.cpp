#include "app/Options.h"

#include "engine/core/Device.h"
#include "engine/core/Settings.h"

#include <algorithm>
#include <charconv>
#include <cstdio>
#include <map>
#include <string_view>
#include <variant>

namespace {

template <class T>
bool ReadNumber(std::string_view pText, T& pNumber) {
    const char* end = pText.data() + pText.size();
    auto [stop, error] = std::from_chars(pText.data(), end, pNumber);
    return error == std::errc() && stop == end;
}

using DeviceField = std::variant<std::string Engine::Device::*, int Engine::Device::*>;
const std::map<std::string_view, DeviceField> DeviceFields = {
    {"Device.Platform", &Engine::Device::Platform},
    {"Device.Model", &Engine::Device::Model},
    {"Device.UniqueId", &Engine::Device::UniqueId},
    {"Device.AppVersion", &Engine::Device::AppVersion},
    {"Device.Language", &Engine::Device::Language},
    {"Device.Country", &Engine::Device::Country},
    {"Device.ScreenWidth", &Engine::Device::ScreenWidth},
    {"Device.ScreenHeight", &Engine::Device::ScreenHeight},
    {"Device.SystemMemoryMb", &Engine::Device::SystemMemoryMb},
};

void SetSafeArea(const std::string& pText) {
    Engine::Device& device = Engine::Device::Get();
    auto& area = device.SafeArea;
    int end = 0;
    const int count = std::sscanf(pText.c_str(), "%d,%d,%d,%d%n", &area.X, &area.Y, &area.Width, &area.Height, &end);
    if (count < 4 || pText.c_str()[end] || std::min({area.X, area.Y, area.Width - 1, area.Height - 1}) < 0 ||
        area.Width > device.ScreenWidth - area.X || area.Height > device.ScreenHeight - area.Y) {
        throw std::invalid_argument("Device.SafeArea needs left, bottom, width and height of a part of the screen.");
    }
}

}  // namespace

const char* Options::HelpText() {
    return R"(A match-three game with a world around it.

  --headless             without a window; time advances by the frame, so that equal runs give equal pictures
  --frames N             ends after N frames
  --screenshot FILE.png  writes the last frame's picture
  --film N               writes one of every Nth frame, too: FILE-00120.png
  --input FILE           plays touches and keys from a file, a line each: "10 tap 540 960", "20 key Escape";
                         places are counted in pixels from the lower left
  --data DIR             takes the game's data from this folder
  --saves DIR            keeps saved games and settings here; a headless run usually begins with none and keeps none
  --services URL         reports to this server; ./play --server starts one and shows its page's address
  --developer            runs as a build for developers: five circles in one stroke open their console; keys change
                         the game's speed, and more
  --console LINE         has the developers' console run this once the game has started, such as "JumpLevel 7";
                         "ConnectRemoteConsole" lets tools/remote_console.py take over. May be given several times
  --set KEY=VALUE        sets a stored setting, or a fact of the device such as Device.Language=zh;
                         a phone with a notch: Device.ScreenHeight=2340, then Device.SafeArea=0,60,1080,2160
                         (left, bottom, width, height)
  -customData "readfolder=DIR|outfolder=DIR|levelrange=1,20|logpath=FILE"
                         replays records and keeps their boards; see docs/architecture.md
  --autotest FILE        plays levels by itself, as this file says
  --tools                shows a panel for both
  --help                 shows this
)";
}

Options Options::Parse(std::span<const char* const> pArguments) {
    Options options;
    const std::map<std::string_view, std::filesystem::path Options::*> paths = {{"--screenshot", &Options::Screenshot},
                                                                                {"--input", &Options::Input},
                                                                                {"--data", &Options::Data},
                                                                                {"--saves", &Options::Saves}};
    const std::map<std::string_view, bool Options::*> flags = {
        {"--help", &Options::Help}, {"--headless", &Options::Headless}, {"--developer", &Options::IsDeveloper},
        {"--tools", &Options::Tools}};
    const std::map<std::string_view, int Options::*> numbers = {{"--frames", &Options::Frames},
                                                                {"--film", &Options::Film}};
    for (size_t i = 0; i < pArguments.size(); ++i) {
        std::string name = pArguments[i];
        if (const auto flag = flags.find(name); flag != flags.end()) {
            options.*flag->second = true;
            continue;
        }
        if (name == "-customData" || name == "--autotest") {  // read by the tools themselves
            options.PlaysByItself = options.Tools = true;
            if (++i == pArguments.size()) {
                throw std::invalid_argument(name + " needs a value.");
            }
            continue;
        }
        auto path = paths.find(name);
        auto number = numbers.find(name);
        if (path == paths.end() && number == numbers.end() && name != "--set" && name != "--services" &&
            name != "--console") {
            throw std::invalid_argument("There is no option " + name + "; --help lists them.");
        }
        if (++i == pArguments.size()) {
            throw std::invalid_argument(name + " needs a value.");
        }
        std::string value = pArguments[i];
        if (path != paths.end()) {
            options.*path->second = value;
        } else if (number != numbers.end()) {
            if (!ReadNumber(value, options.*number->second) || options.*number->second < 1) {
                throw std::invalid_argument(name + " needs a number from 1.");
            }
        } else if (name == "--services") {
            options.Services = value;
        } else if (name == "--console") {
            options.Commands.push_back(value);
        } else {
            size_t equals = value.find('=');
            if (equals == std::string::npos || equals == 0) {
                throw std::invalid_argument("--set needs KEY=VALUE.");
            }
            options.Settings.emplace_back(value.substr(0, equals), value.substr(equals + 1));
        }
    }
    return options;
}

void ApplySetting(const std::string& pKey, const std::string& pValue) {
    int whole = 0;
    float number = 0;
    bool isWhole = ReadNumber(pValue, whole);
    if (auto field = DeviceFields.find(pKey); field != DeviceFields.end()) {
        Engine::Device& device = Engine::Device::Get();
        if (auto* text = std::get_if<std::string Engine::Device::*>(&field->second)) {
            device.*(*text) = pValue;
        } else if (isWhole && whole > 0) {
            device.*std::get<int Engine::Device::*>(field->second) = whole;
            device.SafeArea = {0, 0, device.ScreenWidth, device.ScreenHeight};
        } else {
            throw std::invalid_argument(pKey + " needs a number from 1.");
        }
    } else if (pKey == "Device.SafeArea") {
        SetSafeArea(pValue);
    } else if (pKey.starts_with("Device.")) {
        throw std::invalid_argument("The device has no " + pKey + ".");
    } else if (isWhole) {
        Engine::Settings::Get().SetInt(pKey, whole);
    } else if (ReadNumber(pValue, number)) {
        Engine::Settings::Get().SetFloat(pKey, number);
    } else {
        Engine::Settings::Get().SetText(pKey, pValue);
    }
}
