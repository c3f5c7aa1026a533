#pragma once

#include "profiling/core/ProfileRingBuffer.h"
#include "profiling/core/ProfileServices.h"
#include "profiling/modules/SamplingModule.h"

/// Named times that some other part of the game measures.
namespace GamePerformanceProfiling::Extensions::Marker {

struct MarkerProfileEvent {
    std::string name;
    std::string category;
    double startRealtimeSeconds = 0;
    double durationMs = 0;
    FIELDS(name, category, startRealtimeSeconds, durationMs)
};
struct MarkerProfileSnapshot {
    std::string platform;
    int markerCount = 0;
    FIELDS(platform, markerCount)
};
struct MarkerProfileSample {
    int frameIndex = 0;
    double realtimeSeconds = 0;
    int activeMarkerCount = 0;
    int eventCount = 0;
    double averageDurationMs = 0;
    double longestDurationMs = 0;
    std::vector<std::string> activeMarkerNames;
    std::vector<MarkerProfileEvent> events;
    FIELDS(frameIndex, realtimeSeconds, activeMarkerCount, eventCount, averageDurationMs, longestDurationMs,
           activeMarkerNames, events)
};

struct IMarkerProfileProvider : IProfileProvider {
    virtual MarkerProfileSnapshot CaptureSnapshot() = 0;
    virtual MarkerProfileSample CaptureSample() = 0;
    /// The events since the last call. To be called before CaptureSample, which sums them up.
    virtual std::vector<MarkerProfileEvent> CollectEvents() = 0;
};

/// Has no markers.
struct DefaultMarkerProfileProvider : IMarkerProfileProvider {
    MarkerProfileSnapshot CaptureSnapshot() override;
    MarkerProfileSample CaptureSample() override { return {}; }
    std::vector<MarkerProfileEvent> CollectEvents() override { return {}; }
};

/// The steps of the game's own frame, with the whole frame's own work and graphics time.
class GameMarkerProfileProvider : public IMarkerProfileProvider {
public:
    GameMarkerProfileProvider();
    ~GameMarkerProfileProvider() override;
    MarkerProfileSnapshot CaptureSnapshot() override;
    MarkerProfileSample CaptureSample() override { return mSample; }
    std::vector<MarkerProfileEvent> CollectEvents() override;

private:
    void Add(const char* pName, const char* pCategory, double pMilliseconds);
    ProfileRingBuffer<MarkerProfileEvent> mEvents{1000};  // since the last call; it may take long to come
    MarkerProfileSample mSample;                          // of the events that were collected
    int mListener;
};

class MarkerProfileModule;
struct MarkerModuleConfig : SamplingModuleConfig<MarkerModuleConfig, MarkerProfileModule, 1> {
    static constexpr const char* ModuleIdConst = "marker";
};

class MarkerProfileModule : public SamplingModule<MarkerProfileModule, MarkerModuleConfig> {
public:
    using SamplingModule::SamplingModule;
    void Initialize(const ProfileContext& pContext) override;
    MarkerProfileSnapshot CaptureSnapshot() const { return mProvider->CaptureSnapshot(); }
    void Measure(const ProfileSampleContext& pContext);
    void Dispose() override;

private:
    IMarkerProfileProvider* mProvider = nullptr;
};

struct MarkerEventSummary {
    std::string Name;
    std::string Category;
    double DurationMs = 0;
};
namespace MarkerEventSummaryBuilder {
/// The last events of a module's records, the newest first; at least one.
std::vector<MarkerEventSummary> Build(const std::vector<ProfileRecord>& pSamples, int pMaxItems);
}  // namespace MarkerEventSummaryBuilder

}  // namespace GamePerformanceProfiling::Extensions::Marker
