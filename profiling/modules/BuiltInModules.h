/*
 * Declares the settings, records and classes of the modules that record audio, environment, frame,
 * memory, physics and rendering. Each module follows one pattern: a config with its id, a
 * snapshot, a sample and a class that ties them to the SamplingModule template. The module's
 * CaptureSnapshot() and Measure() fill the records, and Measure() hands the sample to the base
 * together with its context. Some records are filled by position, so the order of their fields
 * matters to the code that builds them.
 */
#pragma once

#include "profiling/modules/SamplingModule.h"

#include <array>
#include <functional>

/// The modules that every plan can use. The fields of their records are the columns of all exports.
namespace GamePerformanceProfiling::BuiltIn {

namespace Audio {

// Declared ahead because config and module name each other: the config takes the module as a
// template argument, and the module takes the config. The other modules do the same.
class AudioProfileModule;
struct AudioModuleConfig : SamplingModuleConfig<AudioModuleConfig, AudioProfileModule, 30> {
    static constexpr const char* ModuleIdConst = "audio";
};

// Every member is named again in FIELDS, here and in the other records, so a new one has to be
// entered in both places.
struct AudioProfileSnapshot {
    std::string platform;
    int dspBufferSize = 0;
    int numBuffers = 0;
    int outputSampleRate = 0;
    std::string driverCaps;
    int activeListeners = 0;
    FIELDS(platform, dspBufferSize, numBuffers, outputSampleRate, driverCaps, activeListeners)
};
struct AudioProfileSample {
    // Measure() doesn't set this or the time below when it builds a sample. The same holds for the
    // first two fields of the other samples.
    int frameIndex = 0;
    double realtimeSeconds = 0;
    int dspBufferSize = 0;
    int numBuffers = 0;
    int outputSampleRate = 0;
    double dspTime = 0;  ///< seconds that were heard
    std::string driverCaps;
    FIELDS(frameIndex, realtimeSeconds, dspBufferSize, numBuffers, outputSampleRate, dspTime, driverCaps)
};

// The class passes itself to its base as a template argument, and its two methods carry no
// override. Their names and signatures therefore have to fit what the template calls.
class AudioProfileModule : public SamplingModule<AudioProfileModule, AudioModuleConfig> {
public:
    using SamplingModule::SamplingModule;
    AudioProfileSnapshot CaptureSnapshot() const;
    void Measure(const ProfileSampleContext& pContext);
};

}  // namespace Audio

namespace Environment {

class EnvironmentProfileModule;
struct EnvironmentModuleConfig : SamplingModuleConfig<EnvironmentModuleConfig, EnvironmentProfileModule, 60> {
    static constexpr const char* ModuleIdConst = "environment";
};

// CaptureSnapshot() fills this by position, so the order of the members is part of the contract
// with it.
struct EnvironmentProfileSnapshot {
    std::string platform;
    std::string deviceModel;
    std::string operatingSystem;
    std::string processorType;
    int processorCount = 0;
    int systemMemorySizeMB = 0;
    std::string graphicsDeviceName;
    int graphicsMemorySizeMB = 0;
    std::string graphicsDeviceVersion;
    std::string engineVersion;
    FIELDS(platform, deviceModel, operatingSystem, processorType, processorCount, systemMemorySizeMB,
           graphicsDeviceName, graphicsMemorySizeMB, graphicsDeviceVersion, engineVersion)
};
struct EnvironmentProfileSample {
    int frameIndex = 0;
    double realtimeSeconds = 0;
    double uptimeSeconds = 0;
    // Narrowed to int from the clock's frame number.
    int frameCount = 0;
    double managedMemoryMB = 0;  ///< of scripts
    FIELDS(frameIndex, realtimeSeconds, uptimeSeconds, frameCount, managedMemoryMB)
};

class EnvironmentProfileModule : public SamplingModule<EnvironmentProfileModule, EnvironmentModuleConfig> {
public:
    using SamplingModule::SamplingModule;
    EnvironmentProfileSnapshot CaptureSnapshot() const;
    void Measure(const ProfileSampleContext& pContext);
};

}  // namespace Environment

namespace Frame {

class FrameProfileModule;
struct FrameModuleConfig : SamplingModuleConfig<FrameModuleConfig, FrameProfileModule, 1> {
    static constexpr const char* ModuleIdConst = "frame";
    bool recordGcAlloc = true;  ///< for tools
    // This config adds a field of its own, so it names that field along with the base. The configs
    // without further fields need no such line.
    OVERRIDE_FIELDS_AND(SamplingModuleConfig, recordGcAlloc)
};

struct FrameProfileSnapshot {
    std::string platform;
    std::string engineVersion;
    int targetFrameRate = 0;
    // 1 when targetFrameRate is 0 or less, otherwise 0; the two fields are never independent.
    int vsyncCount = 0;
    // A name such as "High" here, whereas the rendering snapshot holds the number of the same
    // setting: "High" is 0 there.
    std::string qualityLevel;
    std::string deviceModel;
    FIELDS(platform, engineVersion, targetFrameRate, vsyncCount, qualityLevel, deviceModel)
};
struct FrameProfileSample {
    int frameIndex = 0;
    double realtimeSeconds = 0;
    float deltaTimeMs = 0;
    // Holds the same number as deltaTimeMs; this is the one that is also passed on as a single
    // value.
    float frameTimeMs = 0;
    // In bytes, while the memory module reports the same counter in megabytes.
    int64_t totalAllocatedBytes = 0;
    // Comes from the time of this one frame, rounded to a whole number, and is not an average.
    int fps = 0;
    FIELDS(frameIndex, realtimeSeconds, deltaTimeMs, frameTimeMs, totalAllocatedBytes, fps)
};

class FrameProfileModule : public SamplingModule<FrameProfileModule, FrameModuleConfig> {
public:
    using SamplingModule::SamplingModule;
    FrameProfileSnapshot CaptureSnapshot() const;
    void Measure(const ProfileSampleContext& pContext);
};

}  // namespace Frame

namespace Memory {

class MemoryProfileModule;
struct MemoryModuleConfig : SamplingModuleConfig<MemoryModuleConfig, MemoryProfileModule, 30> {
    static constexpr const char* ModuleIdConst = "memory";
};

struct MemoryProfileSnapshot {
    std::string platform;
    int systemMemorySizeMB = 0;
    int graphicsMemorySizeMB = 0;
    std::string operatingSystem;
    std::string processorType;
    FIELDS(platform, systemMemorySizeMB, graphicsMemorySizeMB, operatingSystem, processorType)
};
// The four amounts are whole megabytes, rounded down, so anything below one megabyte shows as 0.
// The single values that Measure() passes on keep their fractions.
struct MemoryProfileSample {
    int frameIndex = 0;
    double realtimeSeconds = 0;
    ProfileMetricValue totalReservedMB;
    ProfileMetricValue totalAllocatedMB;
    ProfileMetricValue managedHeapUsedMB;
    ProfileMetricValue managedHeapReservedMB;
    FIELDS(frameIndex, realtimeSeconds, totalReservedMB, totalAllocatedMB, managedHeapUsedMB, managedHeapReservedMB)
};

class MemoryProfileModule : public SamplingModule<MemoryProfileModule, MemoryModuleConfig> {
public:
    using SamplingModule::SamplingModule;
    MemoryProfileSnapshot CaptureSnapshot() const;
    void Measure(const ProfileSampleContext& pContext);
};

}  // namespace Memory

namespace Physics {

class PhysicsProfileModule;
struct PhysicsModuleConfig : SamplingModuleConfig<PhysicsModuleConfig, PhysicsProfileModule, 30> {
    static constexpr const char* ModuleIdConst = "physics";
};

struct PhysicsProfileSnapshot {
    std::string platform;
    // "Script" when the first physics world is stepped by hand, otherwise "FixedUpdate", also when
    // there is no world.
    std::string simulationMode;
    // In seconds, unlike the sample's fixedDeltaTimeMs: a step of 0.02 here is 20 there.
    float fixedDeltaTime = 0;
    FIELDS(platform, simulationMode, fixedDeltaTime)
};
struct PhysicsProfileSample {
    int frameIndex = 0;
    double realtimeSeconds = 0;
    float fixedDeltaTimeMs = 0;
    // This and the numbers below stay 0 while no physics world exists, so a world that appears or
    // goes away usually counts as a change.
    float gravityY = 0;
    float contactOffset = 0;
    int solverIterations = 0;
    int solverVelocityIterations = 0;
    std::string simulationMode;
    FIELDS(frameIndex, realtimeSeconds, fixedDeltaTimeMs, gravityY, contactOffset, solverIterations,
           solverVelocityIterations, simulationMode)
};

/// Takes a sample only when something has changed since the last one.
class PhysicsProfileModule : public SamplingModule<PhysicsProfileModule, PhysicsModuleConfig> {
public:
    using SamplingModule::SamplingModule;
    // Not const, unlike in the other modules, because it clears mLast for the recording that
    // follows.
    PhysicsProfileSnapshot CaptureSnapshot();
    void Measure(const ProfileSampleContext& pContext);

private:
    // Empty until the first measurement after a snapshot. It is replaced only when a sample is
    // stored, so each comparison is with the last stored state.
    std::optional<PhysicsProfileSample> mLast;
};

}  // namespace Physics

namespace Rendering {

class RenderingProfileModule;
struct RenderingModuleConfig : SamplingModuleConfig<RenderingModuleConfig, RenderingProfileModule, 1> {
    static constexpr const char* ModuleIdConst = "rendering";
};

// Filled by position as well, with the platform last and not first as in the other snapshots.
struct RenderingProfileSnapshot {
    std::string renderPipeline;
    std::string graphicsDeviceName;
    std::string graphicsDeviceType;
    int screenWidth = 0;
    int screenHeight = 0;
    int vsyncCount = 0;
    int qualityLevel = 0;
    std::string platform;
    FIELDS(renderPipeline, graphicsDeviceName, graphicsDeviceType, screenWidth, screenHeight, vsyncCount, qualityLevel,
           platform)
};
struct RenderingProfileSample {
    int frameIndex = 0;
    double realtimeSeconds = 0;
    // Each of the four can be unset on its own when its counter isn't registered, so check the
    // flag before using the number.
    ProfileMetricValue drawCalls;
    ProfileMetricValue setPassCalls;
    ProfileMetricValue triangles;
    ProfileMetricValue vertices;
    FIELDS(frameIndex, realtimeSeconds, drawCalls, setPassCalls, triangles, vertices)
};

class RenderingProfileModule : public SamplingModule<RenderingProfileModule, RenderingModuleConfig> {
public:
    using SamplingModule::SamplingModule;
    // Calls the base's Initialize() first and then fills mRecorders. Until it has run, Measure()
    // finds no counters and stores samples with all four values unset.
    void Initialize(const ProfileContext& pContext) override;
    RenderingProfileSnapshot CaptureSnapshot() const;
    void Measure(const ProfileSampleContext& pContext);

private:
    // The size is tied to the two lists of names in the source file; a further counter needs an
    // entry in both, a larger array here and a field in the sample.
    std::array<std::function<int64_t()>, 4> mRecorders;  // in the order of the sample; empty where there is no counter
};

}  // namespace Rendering
}  // namespace GamePerformanceProfiling::BuiltIn
