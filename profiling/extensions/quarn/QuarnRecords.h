#pragma once

#include "engine/core/Data.h"

#include <cstdint>
#include <string>
#include <vector>

/// Measures the home world land by land: what stands on it, and what each part of it costs to draw.
///
/// A land's scene has one root, whose children are its layers (buildings, visitors, …); their children are its objects,
/// named with their number first.
namespace GamePerformanceProfiling::Extensions::Quarn {

/// The object that holds a land's scene.
constexpr const char* RootName = "[BuildSceneRoot]";

enum class QuarnIsolationMode { None, Layer, Object };
enum class QuarnSamplingStage {
    Idle,
    ResolvingQuarns,
    Preparing,
    Switching,
    WaitingStable,
    FocusingQuarn,
    SamplingHierarchy,
    SamplingCameraLayers,
    Restoring,
    Completed,
    Failed
};

struct QuarnInfo {
    int id = 0;
    std::string name;
    bool isOpen = false;
};

struct QuarnBuildingRecord {
    int buildingId = 0;
    int areaId = 0;
    FIELDS(buildingId, areaId)
};
struct QuarnCharacterCounts {
    int visitorCount = 0;
    FIELDS(visitorCount)
};
/// Renderers that are to be seen. Those of no known kind only count among all.
struct QuarnRendererCounts {
    int activeRendererCount = 0;
    int skinnedRendererCount = 0;
    int meshRendererCount = 0;
    int particleRendererCount = 0;
    int spriteRendererCount = 0;
    FIELDS(activeRendererCount, skinnedRendererCount, meshRendererCount, particleRendererCount, spriteRendererCount)
};
/// Renderers that are switched off.
struct QuarnHiddenRendererCounts {
    int total = 0;
    int building = 0;
    int visitor = 0;
    int obstacle = 0;
    int terrain = 0;
    bool warning = false;
    std::string warningText;
    FIELDS(total, building, visitor, obstacle, terrain, warning, warningText)
};

struct QuarnLayerSample {
    std::string layerName;
    int objectCount = 0;
    int hiddenRendererCount = 0;
    int activeRendererCount = 0;
    int meshRendererCount = 0;
    int skinnedRendererCount = 0;
    int spriteRendererCount = 0;
    int particleRendererCount = 0;
    int materialSlotCount = 0;
    FIELDS(layerName, objectCount, hiddenRendererCount, activeRendererCount, meshRendererCount, skinnedRendererCount,
           spriteRendererCount, particleRendererCount, materialSlotCount)
};
struct QuarnObjectSample {
    std::string layerName;
    int64_t objectId = 0;
    std::string objectName;
    bool active = false;
    int hiddenRendererCount = 0;
    int rendererCount = 0;
    int materialSlotCount = 0;
    float boundsExtent = 0;  ///< half the diagonal of its largest renderer
    int skinnedRendererCount = 0;
    int meshRendererCount = 0;
    int spriteRendererCount = 0;
    int particleRendererCount = 0;
    FIELDS(layerName, objectId, objectName, active, hiddenRendererCount, rendererCount, materialSlotCount, boundsExtent,
           skinnedRendererCount, meshRendererCount, spriteRendererCount, particleRendererCount)
};

/// One frame of a land.
struct QuarnProfileSample {
    int frameIndex = 0;
    double realtimeSeconds = 0;
    int landId = 0;
    bool isSwitching = false;
    bool loadComplete = false;
    bool fmodLoadComplete = false;
    int buildingCount = 0;
    QuarnCharacterCounts characters;
    QuarnRendererCounts renderers;
    QuarnHiddenRendererCounts hiddenRenderers;
    std::vector<QuarnLayerSample> layers;
    bool rootAvailable = false;
    int layerCount = 0;
    int objectCount = 0;
    int obstacleCount = 0;
    int terrainCount = 0;
    int drawCalls = 0;
    int setPassCalls = 0;
    int triangles = 0;
    int vertices = 0;
    FIELDS(frameIndex, realtimeSeconds, landId, isSwitching, loadComplete, fmodLoadComplete, buildingCount, characters,
           renderers, hiddenRenderers, layers, rootAvailable, layerCount, objectCount, obstacleCount, terrainCount,
           drawCalls, setPassCalls, triangles, vertices)
};
/// A land as a whole.
struct QuarnProfileSnapshot {
    std::string platform;
    int landId = 0;
    std::string landName;
    int buildingCount = 0;
    QuarnCharacterCounts characters;
    QuarnRendererCounts renderers;
    QuarnHiddenRendererCounts hiddenRenderers;
    std::vector<QuarnBuildingRecord> buildings;
    bool rootAvailable = false;
    bool isSwitching = false;
    bool loadComplete = false;
    int layerCount = 0;
    int objectCount = 0;
    int obstacleCount = 0;
    int terrainCount = 0;
    std::vector<QuarnLayerSample> layers;
    std::vector<QuarnObjectSample> objects;
    FIELDS(platform, landId, landName, buildingCount, characters, renderers, hiddenRenderers, buildings, rootAvailable,
           isSwitching, loadComplete, layerCount, objectCount, obstacleCount, terrainCount, layers, objects)
};

/// What one camera draws of one engine layer.
struct QuarnCameraRenderSample {
    int layer = 0;
    int drawCalls = 0;
    int setPassCalls = 0;
    int triangles = 0;
    int vertices = 0;
    float frameTimeMs = 0;
};
/// What one part of a land costs when nothing else of it is seen.
struct QuarnRenderSample {
    std::string targetName;
    std::string targetPath;  ///< from below the land's root
    int drawCalls = 0;
    int setPassCalls = 0;
    int triangles = 0;
    int vertices = 0;
    float frameTimeMs = 0;
    bool valid = false;  ///< something was drawn
};

struct QuarnSamplingSessionReport {
    int landId = 0;
    std::string landName;
    bool prepared = false;
    bool unlockApplied = false;
    bool switched = false;  ///< false when the land was there already, too
    bool cameraFocused = false;
    bool cameraLocked = false;
    int cameraFocusRetries = 0;
    float cameraPositionX = 0, cameraPositionY = 0, cameraPositionZ = 0;
    float cameraOrthographicSize = 0;
    int sampleCount = 0;
    QuarnSamplingStage stage = QuarnSamplingStage::Idle;
    QuarnProfileSnapshot snapshot;
    std::vector<QuarnCameraRenderSample> cameraSamples;
    std::vector<QuarnRenderSample> renderSamples;
    std::vector<QuarnLayerSample> layerSamples;
    std::vector<std::string> errors;
};

/// All lands of one audit.
struct QuarnSamplingRunReport {
    QuarnSamplingStage stage = QuarnSamplingStage::Idle;
    int originalLandId = 0;
    bool restoredOriginalQuarn = false;
    bool canceled = false;
    std::vector<QuarnSamplingSessionReport> sessions;

    int SucceededCount() const {
        return static_cast<int>(
            std::ranges::count(sessions, QuarnSamplingStage::Completed, &QuarnSamplingSessionReport::stage));
    }
    int FailedCount() const { return static_cast<int>(sessions.size()) - SucceededCount(); }
};

}  // namespace GamePerformanceProfiling::Extensions::Quarn
