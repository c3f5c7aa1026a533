#pragma once

#include <functional>
#include <string>

namespace Tq {

/// Reports errors to the makers: those of the engine's log, with what scripts report. The same text is told at most
/// once in ten seconds. Warnings are nobody's business.
class TqReporter {
public:
    /// Once; without an address nothing is reported.
    static void Init(int pAppId, std::string pPath);
    static void SetUid(std::string pUid);
    static void SetResVersion(std::string pResVersion);
    static void SetReportInterval(int pSeconds);

    /// Goes along with every report; the callback is asked anew each time.
    static void SetTag(std::string pTag);
    static void SetTagChangeAction(std::function<std::string()> pAction);

    static void log(const std::string& pMessage) { realLog(pMessage, ""); }
    static void realLog(const std::string& pMessage, const std::string& pExtraMessage);

    /// Begins as a new program does, at the end of a test.
    static void Reset();
};

}  // namespace Tq
