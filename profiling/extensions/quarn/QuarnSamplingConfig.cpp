/*
 * Names the settings of an audit for whatever goes through an object's fields, so a new setting
 * needs an entry here, too.
 */
#include "profiling/extensions/quarn/QuarnSamplingConfig.h"

namespace GamePerformanceProfiling::Extensions::Quarn {

void QuarnSamplingConfig::Describe(Engine::Fields& pFields) {
    // Lower limits are kept by AtLeast, not here: a framesPerQuarn of 0 that comes through
    // ReadValue becomes 1.
    LIST_FIELDS(landIds, sampleAllOpenQuarns, prepareFullProgress, restoreOriginalQuarn, framesPerQuarn,
                stableWaitSeconds, postSwitchDelaySeconds, cameraSettleSeconds, cameraFocusRetryCount,
                cameraSettleStableChecks, switchTimeoutSeconds, isolateCameraLayers, samplePerLayer, ignoreSampleNames,
                onlySampleNames, maxObjectSamplesPerLayer, isolationWarmupFrames, ignoreLayers, ignoreObjectNames,
                ignoreNonNumericObjects, cameraLayerIds, lockCameraDuringSampling, requireStableObjectCounts,
                objectCountStabilitySeconds, sessionPrefix, isolationMode);
}

}  // namespace GamePerformanceProfiling::Extensions::Quarn
