/*
 * Samples the length of each frame, sums up the latest stretch at every ReportInterval and posts
 * the result as a form. OnUpdate drives it all: it writes a sample into a ring, refreshes the
 * battery reading now and then, and when the interval is over runs CalculateTrueFPS before
 * ReportPerformanceData, so that the report carries fresh figures. The static setters that need
 * the single instance do nothing before Init, whereas the memory interval and the lag threshold
 * live outside it and can be set at any time. A snapshot collects its own samples beside the ring
 * and ends in the log, not in a report.
 */
#include "telemetry/logcollect/TqCollecterMgr.h"

#include "engine/core/Clock.h"
#include "engine/core/Device.h"
#include "engine/core/Log.h"
#include "engine/core/NamedEnum.h"
#include "engine/scene/SceneObject.h"
#include "framework/logging/HLog.h"
#include "framework/util/TimeTickUtil.h"
#include "telemetry/logcollect/TqDeviceTier.h"

#include <algorithm>
#include <cmath>

using Engine::Clock;
using Engine::Device;
using Engine::Log;
using ZelFramework::Format;

namespace Tq {
namespace {

constexpr int SkipFrame = 5;  // the first ones after the start say nothing
constexpr double BatterySampleInterval = 60;
constexpr float LAG_MIN_SEC = 0.05f, LAG_MAX_SEC = 0.5f, LAG_MULTIPLIER = 3;
constexpr float SnapshotLag = 0.1f;
constexpr double RequestTimeout = 10;

Engine::Handle<TqCollecterMgr> sInstance;
// ShutDown leaves this set, so an Init after it does nothing.
bool sInited = false;
float sMemorySampleInterval = 60;
// Negative means that the limit follows from the target frame rate.
float sLagThreshold = -1;

struct Snapshot {
    std::string Label;
    std::vector<FPSSample> Samples;
};
// Holds a value exactly while a snapshot runs. It grows by one sample per counted frame until
// EndSnapshot.
std::optional<Snapshot> sSnapshot;

/// The states as the phone's system numbers them; the reports know fewer.
const char* ThermalStatus(int pState) {
    // The index is the system's number: 2 and 3 both read Serious, 4 to 6 Critical, and anything
    // outside 0 to 6 Unknown.
    static constexpr std::array names = {"None", "Fair", "Serious", "Serious", "Critical", "Critical", "Critical"};
    return pState >= 0 && pState < std::ssize(names) ? names[static_cast<size_t>(pState)] : "Unknown";
}

int Rounded(float pValue) {
    // Halves go to the even neighbour in the default rounding mode: 58.5 gives 58, 59.5 gives 60.
    return static_cast<int>(std::nearbyint(pValue));
}

}  // namespace

void TqCollecterMgr::Init(int pAppId, std::string pPath) {
    if (std::exchange(sInited, true)) {
        return;
    }
    // Rated before the first report can go out, since each report carries the score.
    TqDeviceTier::Init();
    auto* host = Engine::SceneObject::Create("TqCollecterMgr");
    host->KeepAcrossScenes();
    auto& collecter = host->Add<TqCollecterMgr>();
    collecter.mAppId = pAppId;
    collecter.mPath = std::move(pPath);
    // Published only once the id and the path are in place, because the static setters reach the
    // component through this.
    sInstance = &collecter;
    Log::Info("TqCollecter init");
}

void TqCollecterMgr::ShutDown() {
    if (sInstance) {
        sInstance->SetEnabled(false);
        sInstance->Owner().Destroy();
    }
}

void TqCollecterMgr::SetUid(std::string pUid) {
    if (sInstance) {
        sInstance->mInfo.Uid = std::move(pUid);
    }
}
void TqCollecterMgr::SetHotfixVersion(std::string pVersion) {
    if (sInstance) {
        sInstance->mHotfixVersion = std::move(pVersion);
    }
}
void TqCollecterMgr::SetIsInLevel(bool pIsInLevel) {
    if (sInstance) {
        sInstance->mIsInLevel = pIsInLevel;
    }
}
void TqCollecterMgr::SetCustomData(std::string pData) {
    if (sInstance) {
        sInstance->mCustomData = std::move(pData);
    }
}

void TqCollecterMgr::SetMemorySampleInterval(float pSeconds) {
    // The upper end is one day.
    sMemorySampleInterval = std::clamp(pSeconds, 5.0f, 86'400.0f);
}

void TqCollecterMgr::SetLagThreshold(float pSeconds) {
    // Every negative value is stored as -1, the mark for an automatic limit. Zero is not such a
    // mark: it is raised to 0.05.
    sLagThreshold = pSeconds < 0 ? -1 : std::clamp(pSeconds, LAG_MIN_SEC, LAG_MAX_SEC);
}

float TqCollecterMgr::GetLagThresholdSeconds(int pTargetFps) {
    const auto fps = static_cast<float>(pTargetFps < 1 ? 60 : pTargetFps);
    // Without a set limit, three frame lengths count: at 30 FPS 3 / 30 = 0.1 s. At 120 FPS 0.025
    // is raised to 0.05, and at 5 FPS 0.6 is cut to 0.5.
    return sLagThreshold >= 0 ? sLagThreshold : std::clamp(LAG_MULTIPLIER / fps, LAG_MIN_SEC, LAG_MAX_SEC);
}

int TqCollecterMgr::GetUsedMemoryMB() {
    // The device's functions for memory and storage may be unset, hence the test before each call;
    // -1 stands for unknown.
    return Device::Get().ResidentMemoryMb ? Device::Get().ResidentMemoryMb() : -1;
}
int64_t TqCollecterMgr::GetAvailableStorageKB() {
    return Device::Get().FreeStorageKb ? Device::Get().FreeStorageKb() : -1;
}
int64_t TqCollecterMgr::GetAvailableStorageMB() {
    const int64_t free = GetAvailableStorageKB();
    // Unknown is passed on undivided, because -1 / 1024 is 0 in whole numbers and would read as a
    // full disk.
    return free < 0 ? free : free / 1024;
}
int64_t TqCollecterMgr::GetTotalStorageMB() {
    const int64_t total = Device::Get().TotalStorageKb ? Device::Get().TotalStorageKb() : -1;
    return total < 0 ? total : total / 1024;
}

// ---- Frames

void TqCollecterMgr::OnUpdate() {
    // Skipped frames also leave the battery and the report timer untouched.
    if (++mFrameCount <= SkipFrame) {
        return;
    }
    const double now = Clock::RealTime();
    const FPSSample sample = {now, Clock::Frame(), Clock::UnscaledDeltaTime()};
    // The count never wraps back, only the slot does: with 4096 samples taken, the next one
    // overwrites slot 0, the oldest.
    mSamples[mSampleCount++ % SAMPLE_CAPACITY] = sample;
    // A snapshot needs its own copy, since it may last longer than the ring reaches back.
    if (sSnapshot) {
        sSnapshot->Samples.push_back(sample);
    }
    // The start value of -1 forces a reading on the first counted frame, so level and state are
    // filled before any report.
    if (mLastBatterySample < 0 || now - mLastBatterySample >= BatterySampleInterval) {
        const float level = Device::Get().BatteryLevel;
        // The level comes as a share of 1: 0.856 becomes 86. A negative one means unknown and
        // stays -1.
        mBatteryLevel = level < 0 ? -1 : std::clamp(Rounded(level * 100), 0, 100);
        mBatteryState = Engine::NameOf(Device::Get().Battery);
        mLastBatterySample = now;
    }
    if (now - mLastReportTime >= ReportInterval) {
        // Moved forward first, because CalculateTrueFPS derives the start of its window from it.
        // It also moves when no report goes out, so the next try comes a full interval later.
        mLastReportTime = now;
        CalculateTrueFPS();
        ReportPerformanceData();
    }
}

std::vector<FPSSample> TqCollecterMgr::Since(double pTime) const {
    std::vector<FPSSample> samples;
    // Starts at the oldest sample still in the ring: after 5000 samples at 904, before the ring is
    // full at 0. The min keeps the unsigned subtraction from wrapping. The result is in order of
    // time, which the callers need when they take front and back.
    for (size_t i = mSampleCount - std::min(mSampleCount, SAMPLE_CAPACITY); i < mSampleCount; ++i) {
        if (mSamples[i % SAMPLE_CAPACITY].timestamp >= pTime) {
            samples.push_back(mSamples[i % SAMPLE_CAPACITY]);
        }
    }
    return samples;
}

void TqCollecterMgr::CalculateTrueFPS() {
    const std::vector<FPSSample> samples = Since(mLastReportTime - ReportInterval);
    // A span needs two ends. On this and the next early return the earlier figures stay as they
    // are.
    if (samples.size() < 2) {
        Log::Warning("[TqCollecter] 时间窗口内样本不足，跳过本次 FPS 计算");
        return;
    }
    // The rate comes from the distance between the first and the last sample, not from the number
    // of samples: frames 100 to 1900 in 30 s give 1800 / 30 = 60 FPS. It therefore also holds
    // above some 136 FPS, where the 4096 samples cover less than 30 seconds.
    const double seconds = samples.back().timestamp - samples.front().timestamp;
    const int64_t frames = samples.back().frameNumber - samples.front().frameNumber;
    if (seconds < 0.001 || frames < 0) {
        return;  // the clock was set
    }
    mCurrentFPS = Rounded(static_cast<float>(frames) / static_cast<float>(seconds));
    // At least 1 from here on, which opens the first gate in ReportPerformanceData.
    mTargetFPS = Clock::TargetFrameRate() < 1 ? 60 : Clock::TargetFrameRate();
    mTotalFramesInPeriod = static_cast<int>(samples.size());
    mFrames = FrameFigures::Of(samples, GetLagThresholdSeconds(mTargetFPS));
    Log::Info(
        Format("[TqCollecter] FPS统计 周期={0}s 样本数={1} FPS={2} 平均帧时={3:F1}ms 最差帧时={4:F1}ms 卡顿帧={5}",
               ReportInterval, mTotalFramesInPeriod, mCurrentFPS, mFrames.Average * 1000, mFrames.Worst * 1000,
               mFrames.LagFrames));
}

void TqCollecterMgr::ReportPerformanceData() {
    // No report without figures, a player, an address or a sender that is willing. The figures of
    // such a period are not kept for later.
    if (mTargetFPS < 1 || mInfo.Uid.empty() || mPath.empty() || !mSender.CanSend()) {
        return;
    }
    const double now = Clock::RealTime();
    double memoryTime = 0;
    // With the defaults of 60 and 30 seconds about every other report measures; those between
    // repeat the last value and give 0 as the time it took.
    if (mLastMemorySample < 0 || now - mLastMemorySample >= sMemorySampleInterval) {
        mLastMemorySample = now;
        mUsedMemoryMB = GetUsedMemoryMB();
        memoryTime = (Clock::RealTime() - now) * 1000;
    }
    const Device& device = Device::Get();
    // Gives -1 when either figure is unknown, and at most 100: 3072 of 8192 MB are 37.5. The form
    // tests for the -1 before it works out the available share, which would otherwise read 101.
    const auto percent = [&](int pMegabytes) {
        return device.SystemMemoryMb < 1 || pMegabytes < 0
                   ? -1.0
                   : std::min(100.0 * pMegabytes / static_cast<double>(device.SystemMemoryMb), 100.0);
    };
    const auto number = [](const char* pStyle, double pValue) { return Format(pStyle, pValue); };
    const auto flag = [](bool pValue) { return std::string(pValue ? "1" : "0"); };
    const double used = percent(mUsedMemoryMB), batteryAge = now - mLastBatterySample;
    // Only the memory reading is timed, so the total equals it and the other parts are fixed at
    // zero.
    const std::string detail =
        Format("memoryNative={0:F3};lua={1:F3};thermal={2:F3};batteryAgeSec={3:F1};batteryIntervalSec={4};total={5:F3}",
               memoryTime, 0.0, 0.0, batteryAge, static_cast<int>(BatterySampleInterval), memoryTime);

    Engine::HttpRequest request;
    request.Url = mPath;
    request.Method = "POST";
    request.Headers = {{"Content-Type", "application/x-www-form-urlencoded"}, {"User-Agent", "tqcollecter"}};
    request.Timeout = RequestTimeout;
    // The lag ratio divides by the frames of known length, not by the number of samples: 3 of 1800
    // give 0.0017, and no such frames give 0. Without a LuaMemoryKb function that memory is
    // reported as 0.
    request.Body = Engine::Http::Query({
        {"appId", std::to_string(mAppId)},
        {"clientReportAt", ZelFramework::LocalTimeText("%Y-%m-%d %H:%M:%S")},
        {"uid", mInfo.Uid},
        {"isEditor", "No"},
        {"sys", mInfo.OperatingSystem},
        {"osVersion", device.OperatingSystem},
        {"model", device.BuildModel},
        {"engineDeviceModel", device.Model},
        {"androidBrand", device.BuildBrand},
        {"androidManufacturer", device.BuildManufacturer},
        {"androidDeviceCodename", device.BuildProduct},
        {"deviceName", device.Name},
        {"device", device.UniqueId},
        {"cpuCoreCount", std::to_string(device.ProcessorCount)},
        {"gpuMemorySizeMB", std::to_string(device.GraphicsMemoryMb)},
        {"currentFPS", std::to_string(mCurrentFPS)},
        {"targetFPS", std::to_string(mTargetFPS)},
        {"avgFrameTimeMS", number("{0:F2}", mFrames.Average * 1000)},
        {"p99FrameTimeMS", number("{0:F2}", mFrames.Worst * 1000)},
        {"lagFrameCount", std::to_string(mFrames.LagFrames)},
        {"lagFrameRatio",
         number("{0:F4}",
                mFrames.Frames ? static_cast<double>(mFrames.LagFrames) / static_cast<double>(mFrames.Frames) : 0)},
        {"totalFramesInPeriod", std::to_string(mTotalFramesInPeriod)},
        {"ver", mInfo.Version},
        {"hotfixVersion", mHotfixVersion},
        {"scene", SceneID},
        {"luaMemoryMB", std::to_string(LuaMemoryKb ? LuaMemoryKb() / 1024 : 0)},
        {"totalMemoryMB", std::to_string(device.SystemMemoryMb)},
        {"usedMemoryMB", std::to_string(mUsedMemoryMB)},
        {"availableMemoryPercent", number("{0:F1}", used < 0 ? -1 : 100 - used)},
        {"usedMemoryPercent", number("{0:F1}", used)},
        {"supports2DArrayTextures", flag(device.HasTextureArrays)},
        {"appRunTimeSeconds", std::to_string(static_cast<int64_t>(now - mStartTime))},
        {"isInLevel", flag(mIsInLevel)},
        {"score", std::to_string(TqDeviceTier::CurrentScore())},
        {"graphicsDeviceName", device.GraphicsName},
        {"processorType", device.ProcessorName},
        {"batteryLevel", std::to_string(mBatteryLevel)},
        {"batteryTemperature", ""},
        {"batteryState", mBatteryState},
        {"thermalStatusString", ThermalStatus(device.ThermalState)},
        {"customData", mCustomData},
        {"collectTimingMemoryMs", number("{0:F3}", memoryTime)},
        {"collectTimingLuaMs", "0.000"},
        {"collectTimingThermalMs", "0.000"},
        {"collectTimingFormMs", "0.000"},
        {"batterySampleAgeSec", number("{0:F1}", batteryAge)},
        {"collectTimingDetail", detail},
        {"collectTimingTotalMs", number("{0:F3}", memoryTime)},
    });
    StartRoutine(Send(std::move(request)));
}

// Takes the request by value, so that it lives in the coroutine while the sending is awaited;
// ReportPerformanceData has returned by then and its local is gone.
Engine::Task<> TqCollecterMgr::Send(Engine::HttpRequest pRequest) {
    co_await mSender.Send(std::move(pRequest));
}

// ---- Snapshots

void TqCollecterMgr::StartSnapshot(std::string pLabel) {
    // The running snapshot wins: its label and its samples stay, and the new label is dropped.
    if (sSnapshot) {
        Log::Warning("[TqCollecter] 快照已在进行中，忽略 StartSnapshot");
    } else {
        sSnapshot = {.Label = std::move(pLabel)};
    }
}

void TqCollecterMgr::EndSnapshot() {
    if (!sSnapshot) {
        Log::Warning("[TqCollecter] 未在快照中，忽略 EndSnapshot");
        return;
    }
    // Takes the samples out and clears the variable in one step, so OnUpdate adds nothing more and
    // a new snapshot may start at once.
    const Snapshot snapshot = *std::exchange(sSnapshot, std::nullopt);
    const std::vector<FPSSample>& samples = snapshot.Samples;
    // Stays the summary when fewer than two samples came in, for instance when no component was
    // running to collect them.
    std::string summary = Format("总帧数不足(样本数={0})", samples.size());
    if (samples.size() >= 2) {
        const double seconds = samples.back().timestamp - samples.front().timestamp;
        const int64_t frames = samples.back().frameNumber - samples.front().frameNumber;
        // Uses the fixed limit of 0.1 s, whatever SetLagThreshold says, so snapshots compare with
        // each other. A frame of exactly the limit does not count as lag.
        const FrameFigures figures = FrameFigures::Of(samples, SnapshotLag);
        summary = Format("FPS={0:F1} 总帧数={1} 时长={2:F2}s 平均帧时={3:F1}ms 最差帧时={4:F1}ms 卡顿帧={5}",
                         seconds > 0.001 ? static_cast<double>(frames) / seconds : 0, frames, seconds,
                         figures.Average * 1000, figures.Worst * 1000, figures.LagFrames);
    }
    Log::Info(Format("[TqCollecter] 性能快照 [{0}] | {1}", snapshot.Label, summary));
}

}  // namespace Tq
