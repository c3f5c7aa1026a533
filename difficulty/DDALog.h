/*
 * Puts a prefix before the difficulty's log lines and passes them to HLog. Four public methods
 * each pair a switch with an HLog function and a prefix, and the private Write does the rest. The
 * switches are static and shared by every caller, and start closed, so nothing is logged until one
 * is opened.
 */
#pragma once

#include "framework/logging/HLog.h"

namespace Tolvar::DynamicDifficultyAdjustment {

/// What the difficulty logs, on four channels that its settings open. From every thread.
class DDALog {
public:
    static inline std::atomic<bool> EnableLogInfo = false;
    static inline std::atomic<bool> EnableLogDebug = false;
    static inline std::atomic<bool> EnableLogWarning = false;
    static inline std::atomic<bool> EnableLogError = false;

    template <class... Arguments>
    static void Info(ZelFramework::LogText pText, const Arguments&... pArguments) {
        // Info shares HLog's Debug function with the Debug channel; the prefix and the switch tell
        // them apart.
        Write(EnableLogInfo, &ZelFramework::HLog::Debug<>, "<color=#1BFF00>[DDAModule]</color> [Info] ", pText,
              pArguments...);
    }
    template <class... Arguments>
    static void Debug(ZelFramework::LogText pText, const Arguments&... pArguments) {
        Write(EnableLogDebug, &ZelFramework::HLog::Debug<>, "<color=#1BFF00>[DDAModule]</color> [Debug] ", pText,
              pArguments...);
    }
    template <class... Arguments>
    static void Warning(ZelFramework::LogText pText, const Arguments&... pArguments) {
        Write(EnableLogWarning, &ZelFramework::HLog::Warning<>, "[DDAModule] [Warning] ", pText, pArguments...);
    }
    template <class... Arguments>
    static void Error(ZelFramework::LogText pText, const Arguments&... pArguments) {
        Write(EnableLogError, &ZelFramework::HLog::Error<>, "[DDAModule] [Error] ", pText, pArguments...);
    }

    /// A switch, as logs show it.
    static std::string OnOff(bool pOn) {
        using ZelFramework::LogColor;
        return ZelFramework::HLog::AddColor(pOn ? "开启" : "关闭", pOn ? LogColor::Green : LogColor::Red);
    }

private:
    template <class... Arguments>
    static void Write(bool pIsOn, void (*pLog)(ZelFramework::LogText), std::string pLine,
                      const ZelFramework::LogText& pText, const Arguments&... pArguments) {
        // Checked before the text is put together, so a closed channel costs no formatting. The
        // caller has still evaluated its arguments by then.
        if (!pIsOn) {
            return;
        }
        // Without arguments the text does not go through Format, so braces in it stay as they are.
        if constexpr (sizeof...(pArguments) == 0) {
            pLine += pText.mText;
        } else {
            pLine += ZelFramework::Format(pText.mText, pArguments...);
        }
        // The caller's mWhere goes with the longer line, which is a new text.
        pLog({pLine, pText.mWhere});
    }
};

}  // namespace Tolvar::DynamicDifficultyAdjustment
