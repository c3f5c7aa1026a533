#pragma once

#include <functional>
#include <string>
#include <string_view>

namespace Engine {

enum class LogLevel { Info, Warning, Error, Exception };

struct LogEntry {
    LogLevel Level;
    std::string_view Text;
    /// The calls that led here, a line each; only errors carry them.
    std::string_view Stack;
    /// Instance id of the scene object that the message is about, or 0.
    int Context;
};

/// Lines for the console and for whoever listens. Usable from every thread; listeners run on the thread that logs.
class Log {
public:
    static void Info(std::string_view pText, int pContext = 0) { Write(LogLevel::Info, pText, pContext); }
    static void Warning(std::string_view pText, int pContext = 0) { Write(LogLevel::Warning, pText, pContext); }
    static void Error(std::string_view pText, int pContext = 0) { Write(LogLevel::Error, pText, pContext); }
    static void Write(LogLevel pLevel, std::string_view pText, int pContext = 0);

    /// Reports the exception being handled; for the catch blocks at the boundaries.
    static void CurrentException(std::string_view pWhere, int pContext = 0);

    using Listener = std::function<void(const LogEntry&)>;
    static int AddListener(Listener pListener);
    static void RemoveListener(int pId);
};

/// What the exception being handled says.
std::string CurrentExceptionText();

/// The calls that led here, a line each, without the pSkip innermost ones.
std::string StackTrace(int pSkip = 0);

}  // namespace Engine
