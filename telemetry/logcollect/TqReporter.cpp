/*
 * Sends error lines of the engine log, and messages handed in by callers, to a server as
 * form-encoded POST requests. Init makes the one Reporter and puts HandleLog on the log; until
 * then the setters and realLog do nothing. A logged error is posted to the frame and goes through
 * log() to realLog, where repeats are dropped, the form is filled and the sending is started
 * without waiting for it. sReporter has no lock, so HandleLog, which may run on any thread, leaves
 * it to the posted work.
 */
#include "telemetry/logcollect/TqReporter.h"

#include "engine/core/Clock.h"
#include "engine/core/Log.h"
#include "telemetry/logcollect/ReportSender.h"

#include <unordered_map>

using Engine::Clock;
using Engine::Log;

namespace Tq {
namespace {

constexpr double ReportTimeout = 10;

struct Reporter {
    int AppId = 0;
    std::string Path;
    ReportInfo Info = ReportInfo::OfThisDevice();
    std::function<std::string()> TagChangeAction;
    int Interval = 10;
    std::unordered_map<std::string, double> ReportedAt;  // by text
    ReportSender Sender;
    int Listener = 0;

    ~Reporter() { Log::RemoveListener(Listener); }

    // Records the text as well as testing it, so ask only when the report can go out. With an
    // interval of 10, a text reported at 100 is refused at 109 and goes again at 110, because its
    // entry is erased first. A refused repeat does not renew the time: emplace leaves an existing
    // entry as it is.
    bool WasJustReported(const std::string& pMessage) {
        const double now = Clock::UnscaledTime();
        std::erase_if(ReportedAt, [&](const auto& pOne) { return now - pOne.second >= Interval; });
        return !ReportedAt.emplace(pMessage, now).second;
    }
};
std::unique_ptr<Reporter> sReporter;
thread_local bool sIsReporting = false;

/// Log lines come from any thread. An error in the reporter is no report.
void HandleLog(const Engine::LogEntry& pEntry) {
    if (pEntry.Level < Engine::LogLevel::Error || sIsReporting) {
        return;
    }
    std::string text(pEntry.Text);
    if (pEntry.Level == Engine::LogLevel::Exception) {
        // The stack becomes part of the text that is compared, so one message thrown from two
        // places counts as two reports.
        text.append("\n").append(pEntry.Stack);
    }
    Engine::Frame::Post([text = std::move(text)] {
        sIsReporting = true;
        TqReporter::log(text);
        sIsReporting = false;
    });
}

// Takes the request by value: the coroutine may go on after realLog has returned and must own it.
Engine::Task<> SendReport(Engine::HttpRequest pRequest) {
    co_await sReporter->Sender.Send(std::move(pRequest));
}

}  // namespace

void TqReporter::Init(int pAppId, std::string pPath) {
    if (sReporter || pPath.empty()) {
        return;
    }
    sReporter = std::make_unique<Reporter>();
    sReporter->AppId = pAppId;
    sReporter->Path = std::move(pPath);
    sReporter->Listener = Log::AddListener(&HandleLog);
}

void TqReporter::Reset() {
    // Unfinished sends use the Sender inside the reporter, so they are stopped before it is
    // destroyed.
    Engine::StopForgotten();
    sReporter = nullptr;
}

void TqReporter::SetUid(std::string pUid) {
    if (sReporter) {
        sReporter->Info.Uid = std::move(pUid);
    }
}

void TqReporter::SetResVersion(std::string pResVersion) {
    if (sReporter) {
        sReporter->Info.ResVersion = std::move(pResVersion);
    }
}

void TqReporter::SetReportInterval(int pSeconds) {
    if (sReporter) {
        sReporter->Interval = pSeconds;
    }
}

void TqReporter::SetTag(std::string pTag) {
    if (sReporter) {
        sReporter->Info.Tag = std::move(pTag);
    }
}

void TqReporter::SetTagChangeAction(std::function<std::string()> pAction) {
    if (sReporter) {
        sReporter->TagChangeAction = std::move(pAction);
    }
}

void TqReporter::realLog(const std::string& pMessage, const std::string& pExtraMessage) {
    if (!sReporter || !sReporter->Sender.CanSend() || sReporter->WasJustReported(pMessage)) {
        return;
    }
    ReportInfo& info = sReporter->Info;
    try {
        // The answer replaces the stored tag. If the action throws, the assignment does not happen
        // and the report carries the previous tag.
        info.Tag = sReporter->TagChangeAction ? sReporter->TagChangeAction() : info.Tag;
    } catch (const std::exception& error) {
        Log::Warning(error.what());
    }
    std::vector<std::pair<std::string, std::string>> form = {{"appId", std::to_string(sReporter->AppId)},
                                                             {"sys", info.OperatingSystem},
                                                             {"ver", info.Version},
                                                             {"model", info.DeviceModel},
                                                             {"uid", info.Uid},
                                                             {"device", info.Device},
                                                             {"msg", pMessage},
                                                             {"extMsg", pExtraMessage},
                                                             {"resVersion", info.ResVersion}};
    if (!info.Tag.empty()) {
        form.emplace_back("tag", info.Tag);
    }
    Engine::HttpRequest request;
    request.Url = sReporter->Path;
    request.Method = "POST";
    request.Headers = {{"Content-Type", "application/x-www-form-urlencoded"}, {"User-Agent", "tqreport"}};
    request.Body = Engine::Http::Query(form);
    request.Timeout = ReportTimeout;
    Engine::Forget(SendReport(std::move(request)));
}

}  // namespace Tq
