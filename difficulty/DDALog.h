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
        if (EnableLogInfo) {
            ZelFramework::HLog::Debug(
                {"<color=#1BFF00>[DDAModule]</color> [Info] " + Fill(pText, pArguments...), pText.mWhere});
        }
    }
    template <class... Arguments>
    static void Debug(ZelFramework::LogText pText, const Arguments&... pArguments) {
        if (EnableLogDebug) {
            ZelFramework::HLog::Debug(
                {"<color=#1BFF00>[DDAModule]</color> [Debug] " + Fill(pText, pArguments...), pText.mWhere});
        }
    }
    template <class... Arguments>
    static void Warning(ZelFramework::LogText pText, const Arguments&... pArguments) {
        if (EnableLogWarning) {
            ZelFramework::HLog::Warning({"[DDAModule] [Warning] " + Fill(pText, pArguments...), pText.mWhere});
        }
    }
    template <class... Arguments>
    static void Error(ZelFramework::LogText pText, const Arguments&... pArguments) {
        if (EnableLogError) {
            ZelFramework::HLog::Error({"[DDAModule] [Error] " + Fill(pText, pArguments...), pText.mWhere});
        }
    }

    /// A switch, as logs show it.
    static std::string OnOff(bool pOn) {
        using ZelFramework::LogColor;
        return ZelFramework::HLog::AddColor(pOn ? "开启" : "关闭", pOn ? LogColor::Green : LogColor::Red);
    }

private:
    template <class... Arguments>
    static std::string Fill(const ZelFramework::LogText& pText, const Arguments&... pArguments) {
        if constexpr (sizeof...(pArguments) == 0) {
            return std::string(pText.mText);
        } else {
            return ZelFramework::Format(pText.mText, pArguments...);
        }
    }
};

}  // namespace Tolvar::DynamicDifficultyAdjustment
