/*
 * Turns the command line into an Options value, and later puts the pairs given with --set into the
 * device and the settings store. Parse looks up each argument in one table, whose rows say whether
 * a value follows and which function stores it; HelpText prints the same table. Parsing only
 * collects: facts and settings stay text, in the order given, until SetDeviceFact and ApplySetting
 * are called for each pair. What is wrong with the input is thrown as std::invalid_argument, with
 * a message meant for whoever typed it.
 */
#include "app/Options.h"

#include "engine/core/Device.h"
#include "engine/core/ReadNumber.h"
#include "engine/core/Settings.h"
#include "engine/core/Strings.h"

#include <nlohmann/json.hpp>

#include <algorithm>
#include <map>
#include <string_view>
#include <variant>

namespace {

using DeviceField = std::variant<std::string Engine::Device::*, int Engine::Device::*>;
// The kind of member pointer tells SetDeviceFact how to read a value: text is taken as it stands,
// an int has to be a number from 1. SafeArea is not in here because it consists of four numbers.
const std::map<std::string_view, DeviceField> DeviceFields = {
    {"Platform", &Engine::Device::Platform},
    {"Model", &Engine::Device::Model},
    {"UniqueId", &Engine::Device::UniqueId},
    {"AppVersion", &Engine::Device::AppVersion},
    {"Language", &Engine::Device::Language},
    {"Country", &Engine::Device::Country},
    {"ScreenWidth", &Engine::Device::ScreenWidth},
    {"ScreenHeight", &Engine::Device::ScreenHeight},
    {"SystemMemoryMb", &Engine::Device::SystemMemoryMb},
};

// Measures the area against the screen's size of this moment, so facts that change the size have
// to be set before.
void SetSafeArea(const std::string& pText) {
    Engine::Device& device = Engine::Device::Get();
    std::vector<int> area;
    for (const std::string& number : Engine::Split(pText, ',')) {
        // What is no number becomes -1, so the test below refuses it together with negative ones.
        area.push_back(Engine::ReadNumber<int>(number).value_or(-1));
    }
    // The count is tested first, since the rest reads four elements. Taking 1 from width and
    // height makes an empty area negative, too. Both are compared with what the screen has left:
    // on a screen of 1080 by 2340, 0,60,1080,2160 passes because 2160 is at most 2340 - 60 = 2280.
    if (area.size() != 4 || std::min({area[0], area[1], area[2] - 1, area[3] - 1}) < 0 ||
        area[2] > device.ScreenWidth - area[0] || area[3] > device.ScreenHeight - area[1]) {
        throw std::invalid_argument("Device.SafeArea needs left, bottom, width and height of a part of the screen.");
    }
    device.SafeArea = {area[0], area[1], area[2], area[3]};
}

/// Keeps what the player owns, but for the given fields.
void LayOverPlayer(const std::string& pFields) {
    constexpr const char* Key = "Player";
    // With false as its last argument, parse gives a discarded value instead of throwing. That is
    // no object either, so broken JSON and a bare number end in the same message.
    const auto fields = nlohmann::json::parse(pFields, nullptr, false);
    if (!fields.is_object()) {
        throw std::invalid_argument("--set Player needs a JSON object, as in 'Player={\"level\":46}'.");
    }
    auto player = nlohmann::json::parse(Engine::Settings::Get().GetText(Key, "{}"), nullptr, false);
    // A merge patch replaces the given fields and keeps the others: {"level":7,"coins":50} with
    // {"level":46} becomes {"level":46,"coins":50}. A null removes its field, and an array is
    // replaced as a whole.
    player.merge_patch(fields);
    Engine::Settings::Get().SetText(Key, player.dump());
}

// ---- The options

template <auto Member>
void Take(Options& pOptions, const std::string& pValue) {
    // The member is a template argument, so each instance is a plain function that fits the table.
    // An option given twice keeps its last value.
    pOptions.*Member = pValue;
}
template <auto Member>
void TakeFlag(Options& pOptions, const std::string&) {
    pOptions.*Member = true;
}
template <auto Member>
void TakeNumber(Options& pOptions, const std::string& pValue) {
    const auto number = Engine::ReadNumber<int>(pValue);
    // Refusing 0 leaves it free to mean "not given" in Options. The message lacks its subject
    // because Parse puts the option's name before it.
    if (number.value_or(0) < 1) {
        throw std::invalid_argument("needs a number from 1.");
    }
    pOptions.*Member = *number;
}
void TakeSetting(Options& pOptions, const std::string& pValue) {
    constexpr std::string_view Device = "Device.";
    // Only the first equals sign divides, so a value may contain more of them: "a=b=c" gives the
    // key "a" and the value "b=c". The value may be empty, the key may not.
    const size_t equals = pValue.find('=');
    if (equals == std::string::npos || equals == 0) {
        throw std::invalid_argument("needs KEY=VALUE.");
    }
    const std::string key = pValue.substr(0, equals), value = pValue.substr(equals + 1);
    if (key.starts_with(Device)) {
        // "Device.Language=zh" is kept as "Language" and "zh". Whether the device has such a fact
        // is found out in SetDeviceFact.
        pOptions.DeviceFacts.emplace_back(key.substr(Device.size()), value);
    } else {
        pOptions.Settings.emplace_back(key, value);
    }
}
/// The tools read the value themselves.
void PlayByItself(Options& pOptions, const std::string&) {
    pOptions.PlaysByItself = pOptions.Tools = true;
}

// A row with an empty Value takes nothing after its name; otherwise Value is only a hint for the
// help, and the next argument is taken whatever it looks like. The order here is that of the help.
constexpr struct {
    std::string_view Name;
    std::string_view Value;  // what has to follow it
    void (*Take)(Options& pOptions, const std::string& pValue);
    std::string_view Help;
} Known[] = {
    {"--headless", "", &TakeFlag<&Options::Headless>,
     "without a window; time advances by the frame, so that equal runs give equal pictures"},
    {"--hall", "", &TakeFlag<&Options::InHall>, "starts in the hall, without story and tutorials"},
    {"--frames", "N", &TakeNumber<&Options::Frames>, "ends after N frames"},
    {"--screenshot", "FILE.png", &Take<&Options::Screenshot>, "writes the last frame's picture"},
    {"--film", "N", &TakeNumber<&Options::Film>, "writes one of every Nth frame, too: FILE-00120.png"},
    {"--input", "FILE", &Take<&Options::Input>,
     "plays touches and keys from a file, a line each: \"10 tap 540 960\", \"20 key Escape\";\n"
     "places are counted in pixels from the lower left"},
    {"--data", "DIR", &Take<&Options::Data>, "takes the game's data from this folder"},
    {"--saves", "DIR", &Take<&Options::Saves>,
     "keeps saved games and settings here; a headless run usually begins with none and keeps none"},
    {"--services", "URL", &Take<&Options::Services>,
     "reports to this server; ./play --server starts one and shows its page's address"},
    {"--developer", "", &TakeFlag<&Options::IsDeveloper>,
     "runs as a build for developers: five circles in one stroke open their console; keys change\n"
     "the game's speed, and more"},
    {"--console", "LINE", [](Options& pOptions, const std::string& pLine) { pOptions.Commands.push_back(pLine); },
     "has the developers' console run this once the game has started, such as \"JumpLevel 7\";\n"
     "\"ConnectRemoteConsole\" lets tools/remote_console.py take over. May be given several times"},
    {"--set", "KEY=VALUE", &TakeSetting,
     "sets a stored setting, or a fact of the device such as Device.Language=zh;\n"
     "a phone with a notch: Device.ScreenHeight=2340, then Device.SafeArea=0,60,1080,2160\n"
     "(left, bottom, width, height). Player={…} changes only these fields of the player"},
    {"-customData", "\"readfolder=DIR|outfolder=DIR|levelrange=1,20|logpath=FILE\"", &PlayByItself,
     "replays records and keeps their boards; see docs/architecture.md"},
    {"--autotest", "FILE", &PlayByItself, "plays levels by itself, as this file says"},
    {"--tools", "", &TakeFlag<&Options::Tools>, "shows a panel for both"},
    {"--help", "", &TakeFlag<&Options::Help>, "shows this"},
};

}  // namespace

std::string Options::HelpText() {
    constexpr size_t Column = 25;
    const std::string indent(Column, ' ');
    std::string text = "A match-three game with a world around it.\n\n";
    for (const auto& option : Known) {
        std::string line = "  " + std::string(option.Name) + " " + std::string(option.Value);
        // "  --hall " has 9 characters and gets 16 spaces to reach the column. A line that already
        // has 25 or more continues below, so that its value never touches the help.
        line += line.size() < Column ? std::string(Column - line.size(), ' ') : "\n" + indent;
        for (const char letter : option.Help) {
            line += letter == '\n' ? "\n" + indent : std::string(1, letter);
        }
        text += line + "\n";
    }
    return text;
}

Options Options::Parse(std::span<const char* const> pArguments) {
    Options options;
    for (size_t i = 0; i < pArguments.size(); ++i) {
        const std::string name = pArguments[i];
        // Names have to match as a whole: neither short forms nor "--frames=10" are found.
        const auto option = std::ranges::find(Known, name, [](const auto& pOne) { return pOne.Name; });
        if (option == std::end(Known)) {
            throw std::invalid_argument("There is no option " + name + "; --help lists them.");
        }
        // The index moves only for options with a value, and then stands on that value for the
        // call below.
        if (!option->Value.empty() && ++i == pArguments.size()) {
            throw std::invalid_argument(name + " needs a value.");
        }
        try {
            option->Take(options, option->Value.empty() ? "" : pArguments[i]);
        } catch (const std::invalid_argument& error) {
            throw std::invalid_argument(name + " " + error.what());
        }
    }
    // Tested after all arguments are read, so the two options may come in either order.
    if (options.Film > 0 && options.Screenshot.empty()) {
        throw std::invalid_argument("--film needs --screenshot for the names of its pictures.");
    }
    return options;
}

void SetDeviceFact(const std::string& pName, const std::string& pValue) {
    const auto field = DeviceFields.find(pName);
    // Has to come before the test for unknown names, as the table does not know this one.
    if (pName == "SafeArea") {
        return SetSafeArea(pValue);
    } else if (field == DeviceFields.end()) {
        throw std::invalid_argument("The device has no " + pName + ".");
    }
    Engine::Device& device = Engine::Device::Get();
    if (auto* text = std::get_if<std::string Engine::Device::*>(&field->second)) {
        device.*(*text) = pValue;
    } else if (const int number = Engine::ReadNumber<int>(pValue).value_or(0); number > 0) {
        device.*std::get<int Engine::Device::*>(field->second) = number;
        // A new number lays the safe area over the whole screen again, so a SafeArea set earlier
        // is lost.
        device.SafeArea = {0, 0, device.ScreenWidth, device.ScreenHeight};
    } else {
        throw std::invalid_argument("Device." + pName + " needs a number from 1.");
    }
}

// The look of the value decides its type: "7" is stored as an int, "0.5" as a float, "zh" as text.
// Whole numbers are tried first, since they could be read as floats as well.
void ApplySetting(const std::string& pKey, const std::string& pValue) {
    if (pKey == "Player") {
        LayOverPlayer(pValue);
    } else if (const auto whole = Engine::ReadNumber<int>(pValue)) {
        Engine::Settings::Get().SetInt(pKey, *whole);
    } else if (const auto number = Engine::ReadNumber<float>(pValue)) {
        Engine::Settings::Get().SetFloat(pKey, *number);
    } else {
        Engine::Settings::Get().SetText(pKey, pValue);
    }
}
