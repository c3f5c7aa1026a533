#pragma once

#include "profiling/core/ProfileContracts.h"

#include <cctype>

namespace GamePerformanceProfiling {

/// What the settings of all sampling modules have in common. Self names its module:
///
///     struct FrameModuleConfig : SamplingModuleConfig<FrameModuleConfig, FrameProfileModule, 1> {
///         static constexpr const char* ModuleIdConst = "frame";
template <class Self, class Module, int Interval>
struct SamplingModuleConfig : ProfileModuleConfig {
    int sampleInterval = Interval;  ///< frames; 1 or less for every frame

    std::string ModuleId() const override { return Self::ModuleIdConst; }
    std::string DisplayName() const override {
        std::string name = ModuleId();
        name[0] = static_cast<char>(std::toupper(name[0]));
        return name;
    }
    int DefaultSampleInterval() const override { return sampleInterval; }
    std::unique_ptr<IProfileModule> CreateModule() const override {
        return std::make_unique<Module>(static_cast<const Self&>(*this));
    }
    OVERRIDE_FIELDS(sampleInterval)
};

/// A module that stores a snapshot when a session begins, and then takes a sample in every so many frames. Self has
/// CaptureSnapshot() and Measure(context).
template <class Self, class Config>
class SamplingModule : public ProfileModuleBase {
public:
    explicit SamplingModule(const Config& pConfig) : mConfig(pConfig) {}
    std::string ModuleId() const override { return Config::ModuleIdConst; }

    void OnSessionStart(const ProfileSession& pSession) override {
        ProfileModuleBase::OnSessionStart(pSession);
        Context().DataStore.SetSnapshot(ModuleId(), static_cast<Self*>(this)->CaptureSnapshot());
    }
    void OnSample(const ProfileSampleContext& pContext) final {
        if (mConfig.sampleInterval <= 1 || pContext.FrameIndex % mConfig.sampleInterval == 0) {
            static_cast<Self*>(this)->Measure(pContext);
        }
    }

protected:
    template <class Sample>
    void Store(const ProfileSampleContext& pContext, Sample pSample) {
        pSample.frameIndex = pContext.FrameIndex;
        pSample.realtimeSeconds = pContext.RealtimeSeconds;
        Context().DataStore.AddSample(ModuleId(), pSample);
    }
    void AddValue(const ProfileSampleContext& pContext, std::string_view pSeriesName, double pValue) {
        Context().DataStore.AddNumericValue(Config::ModuleIdConst, pSeriesName, pValue, pContext.FrameIndex,
                                            pContext.RealtimeSeconds);
    }

    const Config mConfig;
};

}  // namespace GamePerformanceProfiling
