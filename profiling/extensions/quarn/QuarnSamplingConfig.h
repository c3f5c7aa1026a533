#pragma once

#include "profiling/core/ProfileType.h"
#include "profiling/extensions/quarn/QuarnRecords.h"

namespace GamePerformanceProfiling::Extensions::Quarn {

/// A number that is never below Least, whatever a file or a caller wants.
template <auto Least>
class AtLeast {
public:
    using Number = decltype(Least);
    AtLeast(Number pValue) : mValue(std::max(pValue, Least)) {}
    operator Number() const { return mValue; }

private:
    Number mValue;
};
template <auto Least>
void ReadValue(const Engine::DataNode& pNode, AtLeast<Least>& pValue) {
    pValue = pNode.As<decltype(Least)>();
}

/// How an audit goes. Times are seconds of the game.
struct QuarnSamplingConfig : ProfileObject {
    std::vector<int> landIds;  ///< in this order, unless all open ones are wanted
    bool sampleAllOpenQuarns = false;
    bool prepareFullProgress = false;
    bool restoreOriginalQuarn = true;

    AtLeast<1> framesPerQuarn = 120;
    AtLeast<0.1f> stableWaitSeconds = 2;  ///< nothing reads it
    AtLeast<0.0f> postSwitchDelaySeconds = 3;
    AtLeast<0.0f> cameraSettleSeconds = 2;
    AtLeast<0> cameraFocusRetryCount = 2;
    AtLeast<1> cameraSettleStableChecks = 3;
    AtLeast<1> switchTimeoutSeconds = 60;

    /// Whether parts are measured alone, and which.
    bool isolateCameraLayers = true;
    bool samplePerLayer = true;
    QuarnIsolationMode isolationMode = QuarnIsolationMode::Layer;
    // Neither list's names are measured, nor what begins with them. The first ones stay as they are all the time.
    std::vector<std::string> ignoreSampleNames;
    std::vector<std::string> onlySampleNames;
    AtLeast<0> maxObjectSamplesPerLayer = 0;  ///< 0 for all
    AtLeast<1> isolationWarmupFrames = 2;

    // See QuarnHierarchyFilter.
    std::vector<std::string> ignoreLayers;
    std::vector<std::string> ignoreObjectNames;
    bool ignoreNonNumericObjects = true;

    std::vector<int> cameraLayerIds = {7};  ///< nothing reads it
    bool lockCameraDuringSampling = true;
    /// Waits until the land is populated, but no longer than this.
    bool requireStableObjectCounts = true;
    AtLeast<0.5f> objectCountStabilitySeconds = 2;
    std::string sessionPrefix = DefaultPrefix;

    std::string SessionPrefix() const {
        return sessionPrefix.find_first_not_of(" \t\r\n") == std::string::npos ? DefaultPrefix : sessionPrefix;
    }

    void Describe(Engine::Fields& pFields) override;

private:
    static constexpr const char* DefaultPrefix = "quarn-audit";
};

}  // namespace GamePerformanceProfiling::Extensions::Quarn
