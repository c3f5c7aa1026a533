#pragma once

#include "platform/SDKMgr.h"
#include "platform/Services.h"
#include "telemetry/logcollect/TqReporter.h"

/// What went wrong, for those who can mend it. Scripts report by TqLuaReport(message, more).
namespace Tolvar::TqReporter {

inline void Report(const std::string& pMessage, const std::string& pExtraMessage = "") {
    SDKMgr::EventRecord(
        {"Error", {{"message", pMessage}, {"extra", pExtraMessage}, {"resVersion", Services::ContentVersion()}}});
    Tq::TqReporter::realLog(pMessage, pExtraMessage);
}

}  // namespace Tolvar::TqReporter
