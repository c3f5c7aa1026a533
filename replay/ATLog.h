#pragma once

#include "engine/core/Application.h"
#include "framework/logging/HLog.h"

namespace Tolvar::AutoTestNew {

/// The log of the tools that play levels by themselves: to the console and to files of its own, ATLogs/ATLogs_TIME.txt
/// in the persistent data. Silent until a tool opens it; usable from every thread.
class ATLog {
public:
    /// Begins a new file.
    static void Open();
    static void Close();

    template <class... Arguments>
    static void Error(ZelFramework::LogText pText, const Arguments&... pArguments) {
        Write(Level::Error, pText, pArguments...);
    }
    /// What the program was started for cannot be done: it goes on, and its exit code says so, too.
    template <class... Arguments>
    static void Fail(ZelFramework::LogText pText, const Arguments&... pArguments) {
        Engine::Application::Get().HasFailed = true;
        Write(Level::Error, pText, pArguments...);
    }
    template <class... Arguments>
    static void Warning(ZelFramework::LogText pText, const Arguments&... pArguments) {
        Write(Level::Warning, pText, pArguments...);
    }
    template <class... Arguments>
    static void Info(ZelFramework::LogText pText, const Arguments&... pArguments) {
        Write(Level::Info, pText, pArguments...);
    }
    template <class... Arguments>
    static void Debug(ZelFramework::LogText pText, const Arguments&... pArguments) {
        Write(Level::Debug, pText, pArguments...);
    }

private:
    enum class Level { Error, Warning, Info, Debug };

    template <class... Arguments>
    static void Write(Level pLevel, const ZelFramework::LogText& pText, const Arguments&... pArguments) {
        if (sEnable) {
            Write(pLevel, ZelFramework::Format(pText.mText, pArguments...), pText.mWhere);
        }
    }
    static void Write(Level pLevel, std::string pText, const std::source_location& pWhere);
    static void CreateLogWriter();

    static std::atomic<bool> sEnable;
};

}  // namespace Tolvar::AutoTestNew
