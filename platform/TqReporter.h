#pragma once

#include "platform/SDKMgr.h"
#include "telemetry/logcollect/TqReporter.h"

/// What went wrong, for those who can mend it. Scripts report by TqLuaReport(message, more).
namespace Tolvar::TqReporter {

/// The version of the content, which each report tells.
inline std::string ResVersion = "0";

inline void Report(const std::string& pMessage, const std::string& pExtraMessage = "") {
    SDKMgr::EventRecord({"Error", {{"message", pMessage}, {"extra", pExtraMessage}, {"resVersion", ResVersion}}});
    Tq::TqReporter::realLog(pMessage, pExtraMessage);
}

}  // namespace Tolvar::TqReporter
