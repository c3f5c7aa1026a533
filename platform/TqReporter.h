#pragma once

#include "platform/SDKMgr.h"

/// What went wrong, for those who can mend it. Scripts report by TqLuaReport(message, more).
namespace Tolvar::TqReporter {

inline void Report(const std::string& pMessage, const std::string& pExtraMessage = "") {
    SDKMgr::EventRecord({"Error", {{"message", pMessage}, {"extra", pExtraMessage}}});
}

}  // namespace Tolvar::TqReporter
