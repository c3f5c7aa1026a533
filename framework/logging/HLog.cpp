/*
 * Turns log calls into lines for the console and, if configured, for a file. A call that finds the
 * log enabled takes the mutex, puts time and thread before the text, adds a stack trace where
 * wanted, prints by LogType and appends to the file. Config and stream are shared between threads
 * under the mutex, while the enabled flag is atomic and read without it. Setup() has to run first,
 * since the flag starts false. The paths made here serve the engine's persistent log as well.
 */
#include "framework/logging/HLog.h"

#include "engine/core/Clock.h"
#include "engine/core/Files.h"
#include "engine/core/Log.h"
#include "framework/util/TimeTickUtil.h"

#include <unistd.h>

#include <array>
#include <atomic>
#include <cerrno>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <iostream>
#include <mutex>

namespace ZelFramework {
namespace {

namespace fs = std::filesystem;

// Recursive: what listens to the console may log, too.
std::recursive_mutex sMutex;
std::atomic<bool> sEnabled = false;
LogConfig sConfig;
std::ofstream& sFile = *new std::ofstream;  // never destroyed: static objects log when they end

struct Color {
    std::string_view mCode;
    int mConsole;  // of the terminal
};
// Indexed by LogColor, so the order must follow that enum: Red is 1 and gives "#FF0000" for rich
// text and 31 for the terminal.
constexpr std::array<Color, 12> Colors = {{{"", 0},
                                           {"#FF0000", 31},
                                           {"#FF7F00", 33},
                                           {"#FFFE00", 93},
                                           {"#1BFF00", 92},
                                           {"#00FFCD", 96},
                                           {"#265FFF", 94},
                                           {"#9E00FF", 34},
                                           {"#FF2D8D", 95},
                                           {"#FFFFFF", 97},
                                           {"#808080", 37},
                                           {"#000000", 30}}};

void PrintToTerminal(LogColor pColor, std::string_view pText) {
    if (pColor == LogColor::NoColor) {
        std::cout << pText << std::endl;
    } else {
        std::cout << "\033[" << Colors[static_cast<size_t>(pColor)].mConsole << 'm' << pText << "\033[0m" << std::endl;
    }
}

std::string Decoration() {
    std::string text;
    if (sConfig.EnableDecorateTime) {
        // Adding 1000 keeps the leading zeros: 7 ms becomes "1007", and substr(1) leaves "007".
        std::string milliseconds = std::to_string(1000 + Engine::Clock::UtcMilliseconds() % 1000);
        text = LocalTimeText("%H:%M:%S-") + milliseconds.substr(1);
    }
    if (sConfig.EnableDecorateThread) {
        text += "  ThreadID:" + std::to_string(gettid());
    }
    return text.empty() ? text : text + "  >>";
}

void AppendToFile(std::string_view pPrefix, std::string_view pText) {
    if (!sConfig.EnableSaveLocal || !sFile.is_open()) {
        return;
    }
    sFile << pPrefix << pText << std::endl;
    if (!sFile) {
        // errno is read first because close() may change it. The file must be closed before
        // Error(), which comes back to this function: is_open() is false by then and ends the
        // recursion.
        std::string reason = std::strerror(errno);
        sFile.close();
        HLog::Error("HLog Write2File error! \nException:{0}", reason);
    }
}

void DeleteFolder(const std::string& pFolder) {
    std::error_code error;
    fs::remove_all(pFolder, error);
    if (error) {
        Engine::Log::Warning("[LogConfig] 清理目录失败: " + pFolder + " => " + error.message());
    }
}

}  // namespace

// Only the place that logs is known with its line; above it stand the names of the functions.
std::string TraceFrom(const std::source_location& pWhere, std::string_view pLogger) {
    std::string text =
        Format("\nStackTrace:\n    {0}::{1} Line:{2}", pWhere.file_name(), pWhere.function_name(), pWhere.line());
    std::string stack = Engine::StackTrace(1);
    std::string_view rest = stack;
    bool inside = true;  // the logger's own functions and the caller
    // Skips the logger's frames and the first one after them, which the text already names with
    // its line number. With the frames "HLog::Write", "HLog::Error", "Load" and "Start", Load is
    // tested while inside is still true and only then clears it, so Start is the first one added.
    while (!rest.empty()) {
        std::string_view line = rest.substr(0, rest.find('\n'));
        rest.remove_prefix(std::min(line.size() + 1, rest.size()));
        if (!inside) {
            text.append("\n    ").append(line);
        }
        inside = inside && line.find(pLogger) != line.npos;
    }
    return text;
}

std::atomic<bool> LogConfig::IsLowOnStorage = false;

std::string LogConfig::GetLogSaveFolder(ZelFramework::LogType pType) {
    switch (pType) {
        case LogType::Custom: return Engine::Folders::Get().Persistent.string() + "/CustomLogs/";
        case LogType::Console: {
            std::error_code error;  // without the program's own folder it is the current one
            return (fs::read_symlink("/proc/self/exe", error).parent_path() / "ConsoleLogs/").string();
        }
        case LogType::Engine: return Engine::Folders::Get().Persistent.string() + "/EngineLogs/";
    }
    return {};
}

std::string LogConfig::GetLogSaveFullPath(ZelFramework::LogType pType, std::string_view pSuffix) {
    return GetLogSaveFolder(pType).append("HLogs").append(pSuffix).append(".txt");
}

std::string LogConfig::GetDatedSuffix() {
    return LocalTimeText("_%Y%m%d_%H-%M-%S");
}

void LogConfig::DeleteLocalLogs() {
    Engine::Log::Info("======> [LogConfig] 删除本地日志 并关闭所有日志的读入");
    // The flag goes up before the folders go: the persistent log would otherwise keep writing and
    // create its folder again. StopFile() likewise closes HLog's own file first. The folder of
    // LogType::Console is left alone.
    IsLowOnStorage = true;
    HLog::StopFile();
    DeleteFolder(GetLogSaveFolder(LogType::Custom));
    DeleteFolder(GetLogSaveFolder(LogType::Engine));
}

void HLog::Setup(const LogConfig& pConfig) {
    std::lock_guard lock(sMutex);
    sConfig = pConfig;
    // Enabled before the file is opened, so that the Error() below is not swallowed.
    sEnabled = true;
    sFile.close();
    if (!pConfig.EnableSaveLocal) {
        return;
    }
    fs::path file =
        LogConfig::GetLogSaveFullPath(pConfig.LogType, pConfig.EnableCovering ? "" : LogConfig::GetDatedSuffix());
    std::error_code ignored;  // opening the file tells
    fs::create_directories(file.parent_path(), ignored);
    // close() sets the fail bit when no file was open, and a failed write leaves its bits behind;
    // both are reset before opening.
    sFile.clear();
    // Dated names are exact to the second, so another set-up within the same second appends and
    // keeps the earlier lines.
    sFile.open(file, pConfig.EnableCovering ? std::ios::trunc : std::ios::app);
    if (!sFile) {
        Error("HLog Setup error! \nException:{0}", std::strerror(errno));
    }
}

void HLog::Dispose() {
    // A thread that passed the IsEnabled() test before this may still print its line;
    // AppendToFile() then finds the file closed and returns.
    std::lock_guard lock(sMutex);
    sFile.close();
    sEnabled = false;
}

void HLog::StopFile() {
    std::lock_guard lock(sMutex);
    // The log itself stays enabled: lines still go to the console, and errors keep their trace.
    sConfig.EnableTrace = false;
    sConfig.EnableSaveLocal = false;
    sFile.close();
}

void HLog::Enable(bool pEnable) {
    sEnabled = pEnable;
}

bool HLog::IsEnabled() {
    return sEnabled;
}

std::string_view HLog::GetColorStr(LogColor pColor) {
    auto index = static_cast<size_t>(pColor);
    return index < Colors.size() ? Colors[index].mCode : std::string_view();
}

std::string HLog::AddColor(std::string_view pText, LogColor pColor) {
    std::string_view code = GetColorStr(pColor);
    return code.empty() ? std::string(pText) : Format("<color={0}>{1}</color>", code, pText);
}

void HLog::Write(Level pLevel, std::string_view pText, const std::source_location& pWhere) {
    struct Way {
        std::string_view mPrefix;
        Engine::LogLevel mEngine;
        LogColor mColor;
    };
    // Indexed by Level, in that enum's order: Warning is 2 and gives "[W]  ". The prefix goes to
    // the file only, the colour matters just for the terminal, and Debug reaches the engine as
    // Info.
    static constexpr std::array<Way, 4> Ways = {{{"[I]  ", Engine::LogLevel::Info, LogColor::NoColor},
                                                 {"[D]  ", Engine::LogLevel::Info, LogColor::Green},
                                                 {"[W]  ", Engine::LogLevel::Warning, LogColor::Orange},
                                                 {"[E]  ", Engine::LogLevel::Error, LogColor::Red}}};
    const Way& way = Ways[static_cast<size_t>(pLevel)];

    std::lock_guard lock(sMutex);
    std::string text = Decoration().append(pText);
    if (pLevel == Level::Error || sConfig.EnableTrace) {
        text += TraceFrom(pWhere, "HLog::");
    }
    // LogType::Engine matches neither branch, so its lines go to the file only.
    if (sConfig.LogType == LogType::Custom) {
        Engine::Log::Write(way.mEngine, text);
    } else if (sConfig.LogType == LogType::Console) {
        PrintToTerminal(way.mColor, text);
    }
    AppendToFile(way.mPrefix, text);
}

void HLog::ColorLog(LogColor pColor, std::string_view pText) {
    // The template Write() is not involved here, so the flag is tested separately; the text is
    // taken as it is, without placeholders, and reaches the file without colour tags.
    if (!IsEnabled()) {
        return;
    }
    std::lock_guard lock(sMutex);
    std::string text = Decoration().append(pText);
    if (sConfig.LogType == LogType::Console) {
        PrintToTerminal(pColor, text);
    } else if (sConfig.LogType == LogType::Custom) {
        Engine::Log::Info(AddColor(text, pColor));
    }
    AppendToFile("[C]  ", text);
}

}  // namespace ZelFramework
