/*
 * Game steps arrive through a listener and wait in a buffer until the module's next sample drains
 * them into one record with their count, mean and longest duration. The module borrows its
 * provider from the services between Initialize and Dispose, and stores the figures as series and
 * the record as a whole. A separate builder reads such records back, newest first.
 */
#include "profiling/modules/MarkerModule.h"

#include "engine/core/Clock.h"
#include "engine/core/Device.h"
#include "engine/render/Display.h"
#include "game/GameRoot.h"

#include <algorithm>
#include <ranges>

namespace GamePerformanceProfiling::Extensions::Marker {

MarkerProfileSnapshot DefaultMarkerProfileProvider::CaptureSnapshot() {
    return {.platform = Engine::Device::Get().Platform};
}

// The listener captures this, so the destructor has to remove it before the object goes.
GameMarkerProfileProvider::GameMarkerProfileProvider()
    : mListener(Tolvar::GameRoot::OnStep.Add(
          [this](const char* pStep, double pMilliseconds) { Add(pStep, "GameRoot", pMilliseconds); })) {}
GameMarkerProfileProvider::~GameMarkerProfileProvider() {
    Tolvar::GameRoot::OnStep.Remove(mListener);
}

void GameMarkerProfileProvider::Add(const char* pName, const char* pCategory, double pMilliseconds) {
    mEvents.Add({pName, pCategory, Engine::Clock::RealTime(), pMilliseconds});
}

MarkerProfileSnapshot GameMarkerProfileProvider::CaptureSnapshot() {
    return {.platform = Engine::Device::Get().Platform, .markerCount = mEvents.Count()};
}

std::vector<MarkerProfileEvent> GameMarkerProfileProvider::CollectEvents() {
    const Engine::Display::Statistics& frame = Engine::Display::LastFrame();
    // The two whole-frame times go in before Take, so that they belong to this batch.
    Add("OwnWork", "Frame", frame.CpuMilliseconds);
    Add("Graphics", "Frame", frame.GpuMilliseconds);
    std::vector<MarkerProfileEvent> events = mEvents.Take();
    mSample = {.activeMarkerCount = static_cast<int>(events.size())};
    for (const MarkerProfileEvent& event : events) {
        mSample.activeMarkerNames.push_back(event.name);
        // Each event adds its share of the mean: 2, 4 and 6 ms give 0.67 + 1.33 + 2 = 4. An empty
        // batch skips the loop, so nothing is divided by zero.
        mSample.averageDurationMs += event.durationMs / static_cast<double>(events.size());
        mSample.longestDurationMs = std::max(mSample.longestDurationMs, event.durationMs);
    }
    return events;
}

void MarkerProfileModule::Initialize(const ProfileContext& pContext) {
    ProfileModuleBase::Initialize(pContext);
    mProvider = &pContext.GetRequiredService<IMarkerProfileProvider>();
}

void MarkerProfileModule::Measure(const ProfileSampleContext& pContext) {
    // CollectEvents goes first because the game's provider computes there the sample that
    // CaptureSample returns.
    std::vector<MarkerProfileEvent> events = mProvider->CollectEvents();
    MarkerProfileSample sample = mProvider->CaptureSample();
    sample.eventCount = static_cast<int>(events.size());
    sample.events = std::move(events);
    AddValue(pContext, "markerCount", sample.activeMarkerCount);
    AddValue(pContext, "eventCount", sample.eventCount);
    AddValue(pContext, "averageDurationMs", sample.averageDurationMs);
    AddValue(pContext, "longestDurationMs", sample.longestDurationMs);
    // Comes last, since the sample is moved away here.
    Store(pContext, std::move(sample));
}

void MarkerProfileModule::Dispose() {
    mProvider = nullptr;
    ProfileModuleBase::Dispose();
}

std::vector<MarkerEventSummary> MarkerEventSummaryBuilder::Build(const std::vector<ProfileRecord>& pSamples,
                                                                 int pMaxItems) {
    std::vector<MarkerEventSummary> summaries;
    for (const ProfileRecord& record : std::views::reverse(pSamples)) {
        if (const auto* sample = record.As<MarkerProfileSample>()) {
            for (const MarkerProfileEvent& event : std::views::reverse(sample->events)) {
                summaries.push_back({event.name, event.category, event.durationMs});
                // The test follows the push, and a limit of 0 or less counts as 1. With a limit of
                // 3, records {e1, e2} and {e3, e4} give e4, e3, e2.
                if (static_cast<int>(summaries.size()) >= std::max(1, pMaxItems)) {
                    return summaries;
                }
            }
        }
    }
    return summaries;
}

}  // namespace GamePerformanceProfiling::Extensions::Marker
