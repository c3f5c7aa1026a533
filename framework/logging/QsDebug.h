#pragma once

#include "engine/core/Signal.h"

#include <string>
#include <string_view>
#include <vector>

namespace Engine {
class Fields;
}

namespace ZelFramework {

enum class LogOpenType { 全开, 全关, 允许部分打印 };

/// Which types of diagnostic messages are printed; the shipped file LogTypeConfig.json lists them. A type that is not
/// in it is always printed.
class ZLogTypeConfigSO {
public:
    struct Item {
        std::string Type;
        std::string Name;
        bool IsOpen = true;
        bool IsOpenOnReleaseMode = false;
        void Describe(Engine::Fields& pFields);
    };
    std::vector<Item> Items;

    /// Whether this package is a release; set when the program starts.
    bool IsReleaseMode = false;

    /// Read from the file at its first use.
    static ZLogTypeConfigSO& Instance();

    bool GetOpenStateByType(std::string_view pType) const;
    /// The type itself when it has no name.
    std::string GetTypeName(std::string_view pType) const;

    /// Prints everything, until the program ends.
    void OpenAllLogOnRunning() { mAllOpen = true; }
    LogOpenType GetDebugModeLogOpenType() const { return GetOpenType(&Item::IsOpen); }
    LogOpenType GetReleaseModeLogOpenType() const { return GetOpenType(&Item::IsOpenOnReleaseMode); }

    // Whoever edits the list calls these. Add() refuses a type that is there or is not made of letters and digits.
    bool Add(std::string pType, std::string pName);
    void RemoveByType(std::string_view pType);
    /// The items whose type contains a text.
    std::vector<Item> Filtered(std::string_view pFilter) const;
    /// One of the two switches.
    void Toggle(std::string_view pType, bool Item::*pSwitch);
    /// Told after a switch has changed: whether it was the one for releases.
    Engine::Signal<bool> OnLogStateChanged;

private:
    const Item* Find(std::string_view pType) const;
    LogOpenType GetOpenType(bool Item::*pSwitch) const;

    bool mAllOpen = false;
};

/// Diagnostic messages for the engine's console, each of a type that can be switched off. pContext is
/// the instance id of the scene object that the message is about.
class QsDebug {
public:
    static void Log(std::string_view pText, std::string_view pLogType, int pContext = 0);
    static void LogWarning(std::string_view pText, std::string_view pLogType, int pContext = 0);
    static void LogError(std::string_view pText, std::string_view pLogType, int pContext = 0);

    // Developers' lines: coloured, under the name of the type.
    static void DvLog(std::string_view pLogType, std::string_view pText, int pContext = 0);
    static void DvLogWarn(std::string_view pLogType, std::string_view pText, int pContext = 0);
    static void DvLogError(std::string_view pLogType, std::string_view pText, int pContext = 0);
    /// Each line that is not empty in a colour such as "178E00".
    static std::string GenerateDvContentConsiderSwitchLine(std::string_view pText, std::string_view pColor);
};

}  // namespace ZelFramework
