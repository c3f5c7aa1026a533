/*
 * Fills the records of the built-in modules from the engine's clock, device, mixer, physics and
 * named counters. In each module, CaptureSnapshot() returns what describes the setting, and
 * Measure() builds a sample, hands it to Store() and passes selected numbers to AddValue(). Two
 * modules keep something between calls: physics remembers its last sample to leave out repeats,
 * and rendering looks up its counters in Initialize(), which must therefore run before the first
 * Measure().
 */
#include "profiling/modules/BuiltInModules.h"

#include "engine/audio/AudioClip.h"
#include "engine/audio/Mixer.h"
#include "engine/core/Clock.h"
#include "engine/core/Device.h"
#include "engine/physics/PhysicsWorld.h"
#include "engine/scene/Scene.h"
#include "framework/util/Format.h"
#include "level/GameFacts.h"
#include "profiling/modules/ProfileCounters.h"

#include <cmath>

namespace GamePerformanceProfiling::BuiltIn {
namespace {

using Engine::Clock;
using Engine::Device;

constexpr int64_t BytesPerMegabyte = 1'048'576;
constexpr const char* EngineVersion = "1.0";

// Meant for counters that are sure to be registered. Those that may be missing are looked up with
// Find() in the rendering module instead.
int64_t Count(const char* pCounter) {
    return ProfileCounters().At(pCounter)();
}
double Megabytes(int64_t pBytes) {
    // The division is done in floating point, so 1,572,864 bytes give 1.5.
    return static_cast<double>(pBytes) / BytesPerMegabyte;
}
int VsyncCount() {
    // Derived from the frame rate setting, not asked of the display: a target of 60 gives 0, and a
    // target of 0 or less gives 1.
    return Clock::TargetFrameRate() <= 0;
}
int Quality() {
    return static_cast<int>(Tolvar::GameFacts::Get().Quality.currentQuality);
}

}  // namespace

namespace Audio {

constexpr const char* DriverCaps = "Stereo";
constexpr int Buffers = 2;

AudioProfileSnapshot AudioProfileModule::CaptureSnapshot() const {
    using Engine::Mixer;
    // The mixer being open stands for the number of listeners.
    return {.platform = Device::Get().Platform,
            .dspBufferSize = Mixer::BufferFrames,
            .numBuffers = Buffers,
            .outputSampleRate = Engine::AudioClip::Rate,
            .driverCaps = DriverCaps,
            .activeListeners = Mixer::IsOpen()};
}

void AudioProfileModule::Measure(const ProfileSampleContext& pContext) {
    using Engine::Mixer;
    Store(pContext, AudioProfileSample{.dspBufferSize = Mixer::BufferFrames,
                                       .numBuffers = Buffers,
                                       .outputSampleRate = Engine::AudioClip::Rate,
                                       .dspTime = Mixer::Time(),
                                       .driverCaps = DriverCaps});
    // Only these two go out as single values; the remaining fields are found in the stored sample
    // alone.
    AddValue(pContext, "dspBufferSize", Mixer::BufferFrames);
    AddValue(pContext, "outputSampleRate", Engine::AudioClip::Rate);
}

}  // namespace Audio

namespace Environment {

EnvironmentProfileSnapshot EnvironmentProfileModule::CaptureSnapshot() const {
    const Device& device = Device::Get();
    // The values are matched to the fields by position. A field added or moved in
    // EnvironmentProfileSnapshot needs the same change here, and two neighbours of one type would
    // swap without an error.
    return {device.Platform,        device.Model,          device.OperatingSystem, device.ProcessorName,
            device.ProcessorCount,  device.SystemMemoryMb, device.GraphicsName,    device.GraphicsMemoryMb,
            device.GraphicsVersion, EngineVersion};
}

void EnvironmentProfileModule::Measure(const ProfileSampleContext& pContext) {
    // The sample is built once and read again below, so the stored record and the single values
    // can't differ.
    const EnvironmentProfileSample sample = {.uptimeSeconds = Clock::RealTime(),
                                             .frameCount = static_cast<int>(Clock::Frame()),
                                             .managedMemoryMB = Megabytes(Count("GC Used Memory"))};
    Store(pContext, sample);
    AddValue(pContext, "uptimeSeconds", sample.uptimeSeconds);
    AddValue(pContext, "managedMemoryMB", sample.managedMemoryMB);
}

}  // namespace Environment

namespace Frame {

FrameProfileSnapshot FrameProfileModule::CaptureSnapshot() const {
    // The order must be that of the quality enum, whose number is the index: 2 gives "Low". A
    // further quality level needs an entry here, or the access runs past the end.
    constexpr std::array Levels = {"High", "Medium", "Low", "OldLow"};
    return {Device::Get().Platform,
            EngineVersion,
            Clock::TargetFrameRate(),
            VsyncCount(),
            Levels[static_cast<size_t>(Quality())],
            Device::Get().Model};
}

void FrameProfileModule::Measure(const ProfileSampleContext& pContext) {
    const float milliseconds = pContext.DeltaTime * 1000;
    // The lower limit keeps a frame time of zero from dividing by zero and caps the rate at about
    // 10,000. A frame of 0.02 s gives 50. The milliseconds above are not limited.
    const double rate = 1 / std::max(pContext.DeltaTime, 0.0001f);
    Store(pContext, FrameProfileSample{.deltaTimeMs = milliseconds,
                                       .frameTimeMs = milliseconds,
                                       .totalAllocatedBytes = Count("Total Used Memory"),
                                       .fps = static_cast<int>(std::nearbyint(rate))});
    AddValue(pContext, "frameTimeMs", milliseconds);
}

}  // namespace Frame

namespace Memory {

MemoryProfileSnapshot MemoryProfileModule::CaptureSnapshot() const {
    const Device& device = Device::Get();
    return {device.Platform, device.SystemMemoryMb, device.GraphicsMemoryMb, device.OperatingSystem,
            device.ProcessorName};
}

void MemoryProfileModule::Measure(const ProfileSampleContext& pContext) {
    // Each counter is read once, so the whole megabytes in the sample and the fractions passed on
    // below come from the same reading.
    const int64_t reserved = Count("Total Reserved Memory"), allocated = Count("Total Used Memory"),
                  scripts = Count("GC Used Memory"), scriptsReserved = Count("GC Reserved Memory");
    // This is integer division, which drops the fraction: 1,572,864 bytes become 1 here but 1.5 in
    // Megabytes(). The flag marks the number as really measured.
    const auto whole = [](int64_t pBytes) { return ProfileMetricValue{true, pBytes / BytesPerMegabyte}; };
    Store(pContext, MemoryProfileSample{.totalReservedMB = whole(reserved),
                                        .totalAllocatedMB = whole(allocated),
                                        .managedHeapUsedMB = whole(scripts),
                                        .managedHeapReservedMB = whole(scriptsReserved)});
    AddValue(pContext, "totalAllocatedMB", Megabytes(allocated));
    AddValue(pContext, "managedHeapUsedMB", Megabytes(scripts));
}

}  // namespace Memory

namespace Physics {
namespace {

/// The numbers of the physics that runs now, if any does.
PhysicsProfileSample Now() {
    const std::vector<Engine::PhysicsWorld*> worlds = Engine::Scene::FindAll<Engine::PhysicsWorld>();
    // Without a world these two values are all there is; gravity, contact offset and iterations
    // stay 0.
    PhysicsProfileSample now = {.fixedDeltaTimeMs = Clock::FixedDeltaTime * 1000, .simulationMode = "FixedUpdate"};
    if (!worlds.empty()) {
        // With several worlds only the first one found is described.
        const Engine::PhysicsWorld& world = *worlds.front();
        now.gravityY = world.Gravity.y;
        now.contactOffset = Engine::PhysicsWorld::ContactOffset;
        // The engine's world gives one number of iterations, which serves for both fields.
        now.solverIterations = now.solverVelocityIterations = world.SolverIterations();
        now.simulationMode = world.Manual ? "Script" : now.simulationMode;
    }
    return now;
}

bool IsSame(const PhysicsProfileSample& pA, const PhysicsProfileSample& pB) {
    // Frame index and time are left out, as they say nothing about the settings. The velocity
    // iterations need no test because Now() sets them equal to solverIterations. Comparing floats
    // exactly is right here: unchanged settings give the very same values.
    return pA.fixedDeltaTimeMs == pB.fixedDeltaTimeMs && pA.gravityY == pB.gravityY &&
           pA.contactOffset == pB.contactOffset && pA.solverIterations == pB.solverIterations &&
           pA.simulationMode == pB.simulationMode;
}

}  // namespace

PhysicsProfileSnapshot PhysicsProfileModule::CaptureSnapshot() {
    // Forgetting the last sample makes the first Measure() after a snapshot store one even if
    // nothing has changed, so each recording has a starting value.
    mLast.reset();
    return {Device::Get().Platform, Now().simulationMode, Clock::FixedDeltaTime};
}

void PhysicsProfileModule::Measure(const ProfileSampleContext& pContext) {
    const PhysicsProfileSample now = Now();
    // A gap in the samples thus means "as before". If gravity changes once during a recording,
    // there are two samples: the first and the one after the change.
    if (mLast && IsSame(*mLast, now)) {
        return;
    }
    mLast = now;
    Store(pContext, now);
    AddValue(pContext, "fixedDeltaTimeMs", now.fixedDeltaTimeMs);
    AddValue(pContext, "gravityY", now.gravityY);
    AddValue(pContext, "contactOffset", now.contactOffset);
}

}  // namespace Physics

namespace Rendering {

void RenderingProfileModule::Initialize(const ProfileContext& pContext) {
    ProfileModuleBase::Initialize(pContext);
    constexpr std::array Names = {"Draw Calls Count", "SetPass Calls Count", "Triangles Count", "Vertices Count"};
    for (size_t i = 0; i < Names.size(); ++i) {
        // The function is copied, so measuring needs no further lookup by name. A counter that is
        // missing leaves its place empty instead of failing.
        const std::function<int64_t()>* counter = ProfileCounters().Find(Names[i]);
        mRecorders[i] = counter ? *counter : nullptr;
    }
}

RenderingProfileSnapshot RenderingProfileModule::CaptureSnapshot() const {
    const Device& device = Device::Get();
    // Four integers follow one another here by position, so a wrong order would compile and only
    // show in the export.
    return {"Built-in",          device.GraphicsName, device.GraphicsApi, device.ScreenWidth,
            device.ScreenHeight, VsyncCount(),        Quality(),          device.Platform};
}

void RenderingProfileModule::Measure(const ProfileSampleContext& pContext) {
    // The order must match the counter names in Initialize(), since both lists share the index
    // into mRecorders.
    constexpr std::array Names = {"drawCalls", "setPassCalls", "triangles", "vertices"};
    std::array<ProfileMetricValue, 4> values;
    for (size_t i = 0; i < Names.size(); ++i) {
        // Without a counter the sample keeps an unset value and no single value is added, which
        // tells "not measured" apart from a measured 0.
        if (mRecorders[i]) {
            values[i] = {true, mRecorders[i]()};
            AddValue(pContext, Names[i], static_cast<double>(values[i].value));
        }
    }
    Store(pContext,
          RenderingProfileSample{
              .drawCalls = values[0], .setPassCalls = values[1], .triangles = values[2], .vertices = values[3]});
}

}  // namespace Rendering
}  // namespace GamePerformanceProfiling::BuiltIn
