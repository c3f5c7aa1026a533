#include "telemetry/logcollect/ReportSender.h"

#include "engine/core/Clock.h"
#include "engine/core/Device.h"

namespace Tq {
namespace {

constexpr int RetryMaxCount = 3;
constexpr int FailDisableCount = 5;
constexpr double FailCheckInterval = 60;

}  // namespace

bool ReportSender::CanSend() const {
    return mFailCount < FailDisableCount || Engine::Clock::UnscaledTime() - mLastFailTime >= FailCheckInterval;
}

Engine::Task<Engine::HttpResponse> ReportSender::Send(Engine::HttpRequest pRequest, double pPause) {
    Engine::HttpResponse response;
    for (int attempt = 1; attempt <= RetryMaxCount; ++attempt) {
        response = co_await Engine::Http::Send(pRequest);
        if (response.Succeeded()) {
            mFailCount = 0;
            co_return response;
        }
        if (attempt < RetryMaxCount) {
            co_await Engine::Seconds(pPause);
        }
    }
    ++mFailCount;
    mLastFailTime = Engine::Clock::UnscaledTime();
    co_return response;
}

ReportInfo ReportInfo::OfThisDevice() {
    const Engine::Device& device = Engine::Device::Get();
    return {.OperatingSystem = device.Platform,
            .Version = device.AppVersion,
            .DeviceModel = device.Model,
            .Device = device.UniqueId};
}

}  // namespace Tq
