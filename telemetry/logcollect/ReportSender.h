#pragma once

#include "engine/net/Http.h"

namespace Tq {

/// Sends reports to one address, each up to three times. After five that failed in a row it gives the network a rest:
/// until a minute has passed since the last one, nothing is tried.
class ReportSender {
public:
    bool CanSend() const;
    /// pPause is what lies between two attempts, in seconds; 0 is a frame.
    Engine::Task<Engine::HttpResponse> Send(Engine::HttpRequest pRequest, double pPause = 0);

private:
    int mFailCount = 0;
    double mLastFailTime = 0;
};

/// Who reports, for all that this folder sends.
struct ReportInfo {
    std::string OperatingSystem;
    std::string Version;
    std::string DeviceModel;
    std::string Uid;
    std::string Device;
    std::string ResVersion;
    std::string Tag;

    /// What is known of the device and the program.
    static ReportInfo OfThisDevice();
};

}  // namespace Tq
