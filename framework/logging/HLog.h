#pragma once

#include "framework/util/Format.h"

#include <atomic>
#include <source_location>

namespace ZelFramework {

/// Where lines are printed, and which folder the files lie in.
enum class LogType { Custom, Console, Engine };

enum class LogColor { NoColor, Red, Orange, Yellow, Green, Cyan, Blue, Purple, Pink, White, Gray, Black };

struct LogConfig {
    ZelFramework::LogType LogType = ZelFramework::LogType::Custom;
    bool EnableSaveLocal = false;
    /// One file, emptied at set-up; otherwise a new file with the time in its name.
    bool EnableCovering = false;
    bool EnableDecorateTime = false;
    bool EnableDecorateThread = false;
    /// A stack trace in every line; errors always have one.
    bool EnableTrace = false;

    /// The folder ends with a separator.
    static std::string GetLogSaveFolder(ZelFramework::LogType pType);
    static std::string GetLogSaveFullPath(ZelFramework::LogType pType, std::string_view pSuffix);
    /// "_20240131_09-05-07"
    static std::string GetDatedSuffix();

    /// Ends all writing of logs and deletes the files, when storage runs low.
    static void DeleteLocalLogs();
    /// Set by DeleteLocalLogs(); whoever records to files looks here.
    static std::atomic<bool> IsLowOnStorage;
};

/// A text to log and the place that logs it.
struct LogText {
    template <std::convertible_to<std::string_view> Text>
    LogText(const Text& pText, std::source_location pWhere = std::source_location::current())
        : mText(pText), mWhere(pWhere) {}

    std::string_view mText;
    std::source_location mWhere;
};

/// The calls that led to a line of a log, "\nStackTrace:" first; those of the class that writes it are left out.
std::string TraceFrom(const std::source_location& pWhere, std::string_view pLogger);

/// The log of the game, usable from every thread: to the console and, as set up, to a file. Silent until the driver
/// sets it up. An error takes a stack trace and is slow: not for every frame.
///
///     HLog::Error("{0} GetService error! 尚未创建服务：{1}", context, name);
class HLog {
public:
    template <class... Arguments>
    static void Info(LogText pText, const Arguments&... pArguments) {
        Write(Level::Info, pText, pArguments...);
    }
    template <class... Arguments>
    static void Debug(LogText pText, const Arguments&... pArguments) {
        Write(Level::Debug, pText, pArguments...);
    }
    template <class... Arguments>
    static void Warning(LogText pText, const Arguments&... pArguments) {
        Write(Level::Warning, pText, pArguments...);
    }
    template <class... Arguments>
    static void Error(LogText pText, const Arguments&... pArguments) {
        Write(Level::Error, pText, pArguments...);
    }
    static void ColorLog(LogColor pColor, std::string_view pText);

    static void Setup(const LogConfig& pConfig);
    static void Dispose();
    /// Silent when off; the file stays open.
    static void Enable(bool pEnable);
    static bool IsEnabled();

    /// "#FF0000"; empty for NoColor.
    static std::string_view GetColorStr(LogColor pColor);
    /// "<color=#FF0000>text</color>"
    static std::string AddColor(std::string_view pText, LogColor pColor);

private:
    friend struct LogConfig;
    enum class Level { Info, Debug, Warning, Error };

    template <class... Arguments>
    static void Write(Level pLevel, const LogText& pText, const Arguments&... pArguments) {
        if (!IsEnabled()) {
            return;
        }
        if constexpr (sizeof...(pArguments) == 0) {
            Write(pLevel, pText.mText, pText.mWhere);
        } else {
            Write(pLevel, Format(pText.mText, pArguments...), pText.mWhere);
        }
    }
    static void Write(Level pLevel, std::string_view pText, const std::source_location& pWhere);
    static void StopFile();
};

}  // namespace ZelFramework
