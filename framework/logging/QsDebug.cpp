/*
 * Prints diagnostic messages whose type is switched on. Each call has its type looked up by the
 * shared ZLogTypeConfigSO, in the list read from LogTypeConfig.json, and stops there when the type
 * is closed. The plain calls pass the text on as it is, while the Dv ones colour it line by line
 * under the type's name. The same list can be edited, and Toggle() tells listeners of a changed
 * switch.
 */
#include "framework/logging/QsDebug.h"

#include "engine/core/Log.h"
#include "engine/core/ReadSettings.h"
#include "framework/util/Format.h"

#include <algorithm>
#include <cctype>

namespace ZelFramework {
namespace {

struct DeveloperStyle {
    Engine::LogLevel mLevel;
    // Without "#", which GenerateDvContentConsiderSwitchLine() puts in front.
    std::string_view mLineColor;
    std::string_view mFormat;
};
constexpr DeveloperStyle Plain = {Engine::LogLevel::Info, "178E00",
                                  "<color=#2BFF00>Dv </color><color=#00FFD5>{0}</color> \n {1}"};
constexpr DeveloperStyle Warning = {Engine::LogLevel::Warning, "FFCC00",
                                    "<color=#F2FF00>Dv </color><color=#DEFF00>{0}</color> \n {1}"};
constexpr DeveloperStyle Error = {Engine::LogLevel::Error, "D90002",
                                  "<color=#FF1A00>Dv </color><color=#FF8B00>{0}</color> \n {1}"};

void Print(Engine::LogLevel pLevel, std::string_view pText, std::string_view pLogType, int pContext) {
    if (ZLogTypeConfigSO::Instance().GetOpenStateByType(pLogType)) {
        Engine::Log::Write(pLevel, pText, pContext);
    }
}

// Type and text stand in the opposite order to the overload above; both are string views, so a
// swapped pair still compiles.
void Print(const DeveloperStyle& pStyle, std::string_view pLogType, std::string_view pText, int pContext) {
    const ZLogTypeConfigSO& config = ZLogTypeConfigSO::Instance();
    if (!config.GetOpenStateByType(pLogType)) {
        return;
    }
    const std::string lines = QsDebug::GenerateDvContentConsiderSwitchLine(pText, pStyle.mLineColor);
    Engine::Log::Write(pStyle.mLevel, Format(pStyle.mFormat, config.GetTypeName(pLogType), lines), pContext);
}

}  // namespace

void ZLogTypeConfigSO::Item::Describe(Engine::Fields& pFields) {
    LIST_FIELDS(Type, Name, IsOpen, IsOpenOnReleaseMode);
}

ZLogTypeConfigSO& ZLogTypeConfigSO::Instance() {
    // Built once, even when several threads arrive together. If no items are read, the list is
    // empty and every type prints.
    static ZLogTypeConfigSO sInstance = [] {
        ZLogTypeConfigSO config;
        Engine::ReadSettings("LogTypeConfig.json", config.Items);
        return config;
    }();
    return sInstance;
}

const ZLogTypeConfigSO::Item* ZLogTypeConfigSO::Find(std::string_view pType) const {
    // The pointer goes into Items, so Add() or RemoveByType() may invalidate it.
    auto found = std::find_if(Items.begin(), Items.end(), [&](const Item& pItem) { return pItem.Type == pType; });
    return found == Items.end() ? nullptr : &*found;
}

bool ZLogTypeConfigSO::GetOpenStateByType(std::string_view pType) const {
    // No item means open, whether everything was opened or the type is not listed. A listed type
    // with the default switches prints in a normal package but not in a release.
    const Item* item = mAllOpen ? nullptr : Find(pType);
    return !item || (IsReleaseMode ? item->IsOpenOnReleaseMode : item->IsOpen);
}

std::string ZLogTypeConfigSO::GetTypeName(std::string_view pType) const {
    const Item* item = Find(pType);
    return item ? item->Name : std::string(pType);
}

LogOpenType ZLogTypeConfigSO::GetOpenType(bool Item::*pSwitch) const {
    auto open = std::count_if(Items.begin(), Items.end(), [&](const Item& pItem) { return pItem.*pSwitch; });
    // An empty list has 0 of 0 items open; without the test for open > 0 it would count as all
    // open. With 2 of 3 open, the answer is the partial one.
    if (mAllOpen || (open > 0 && open == std::ssize(Items))) {
        return LogOpenType::全开;
    }
    return open == 0 ? LogOpenType::全关 : LogOpenType::允许部分打印;
}

bool ZLogTypeConfigSO::Add(std::string pType, std::string pName) {
    if (pType.empty() || pName.empty()) {
        Engine::Log::Error("LogType 或 LogName 不能为空");
        return false;
    }
    // The cast is needed because isalnum() is undefined for negative values, which bytes beyond
    // ASCII can have as char. "Net1" passes and "Net_1" does not; a duplicate is refused without a
    // message.
    const bool isGood = !Find(pType) && std::ranges::all_of(pType, [](char pLetter) {
        return std::isalnum(static_cast<uint8_t>(pLetter));
    });
    if (isGood) {
        Items.push_back({std::move(pType), std::move(pName)});
    }
    return isGood;
}

void ZLogTypeConfigSO::RemoveByType(std::string_view pType) {
    // A removed type counts as unlisted afterwards, so it prints even if its switch was off.
    std::erase_if(Items, [&](const Item& pItem) { return pItem.Type == pType; });
}

std::vector<ZLogTypeConfigSO::Item> ZLogTypeConfigSO::Filtered(std::string_view pFilter) const {
    std::vector<Item> found;
    std::ranges::copy_if(Items, std::back_inserter(found),
                         [&](const Item& pItem) { return pItem.Type.find(pFilter) != std::string::npos; });
    return found;
}

void ZLogTypeConfigSO::Toggle(std::string_view pType, bool Item::*pSwitch) {
    if (auto* item = const_cast<Item*>(Find(pType))) {
        item->*pSwitch = !(item->*pSwitch);
        // Sent after the change, so a listener reads the new state; an unknown type sends nothing.
        OnLogStateChanged(pSwitch == &Item::IsOpenOnReleaseMode);
    }
}

std::string QsDebug::GenerateDvContentConsiderSwitchLine(std::string_view pText, std::string_view pColor) {
    std::string lines;
    while (!pText.empty()) {
        std::string_view line = pText.substr(0, pText.find('\n'));
        // Drops the line and its break; min() covers a last line without one. The text "a\n\nb"
        // gives two coloured lines, for a and b, each ending in a line break.
        pText.remove_prefix(std::min(line.size() + 1, pText.size()));
        if (!line.empty()) {
            lines += Format("<color=#{0}>{1}</color>\n", pColor, line);
        }
    }
    return lines;
}

void QsDebug::Log(std::string_view pText, std::string_view pLogType, int pContext) {
    Print(Engine::LogLevel::Info, pText, pLogType, pContext);
}
void QsDebug::LogWarning(std::string_view pText, std::string_view pLogType, int pContext) {
    Print(Engine::LogLevel::Warning, pText, pLogType, pContext);
}
void QsDebug::LogError(std::string_view pText, std::string_view pLogType, int pContext) {
    Print(Engine::LogLevel::Error, pText, pLogType, pContext);
}
void QsDebug::DvLog(std::string_view pLogType, std::string_view pText, int pContext) {
    Print(Plain, pLogType, pText, pContext);
}
void QsDebug::DvLogWarn(std::string_view pLogType, std::string_view pText, int pContext) {
    Print(Warning, pLogType, pText, pContext);
}
void QsDebug::DvLogError(std::string_view pLogType, std::string_view pText, int pContext) {
    Print(Error, pLogType, pText, pContext);
}

}  // namespace ZelFramework
