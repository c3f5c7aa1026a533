#pragma once

#include "engine/render/Camera.h"
#include "engine/scene/SceneObject.h"
#include "profiling/extensions/quarn/QuarnRecords.h"

namespace GamePerformanceProfiling::Extensions::Quarn {

/// Switches off all but one part of a land, and other cameras. Its end brings everything back that still exists.
class QuarnActivationIsolationScope {
public:
    /// Notes the root's children and, unless only layers are wanted, theirs. The ignored ones stay as they are.
    QuarnActivationIsolationScope(const Engine::SceneObject& pRoot, bool pIsLayer,
                                  const std::vector<std::string>& pIgnoreNames = {});
    ~QuarnActivationIsolationScope() { Restore(); }
    QuarnActivationIsolationScope(const QuarnActivationIsolationScope&) = delete;
    QuarnActivationIsolationScope& operator=(const QuarnActivationIsolationScope&) = delete;

    /// Whether the name begins with one of these.
    static bool IsIgnored(std::string_view pName, const std::vector<std::string>& pIgnoreNames);

    void SetTarget(const Engine::SceneObject& pTarget);
    void SuppressCameras(const Engine::Camera& pKeepActive);
    void Restore();

    /// While it is set, parts of the land are off that belong to it.
    static inline bool IsIsolationActive = false;

private:
    const Engine::SceneObject* mRoot;
    struct ObjectState {
        Engine::Handle<Engine::SceneObject> Object;
        bool WasActive;
    };
    std::vector<ObjectState> mObjects;
    std::vector<Engine::Handle<Engine::Camera>> mCameras;  // those that were on
};

/// Lets a camera see other layers than usual until its end.
class CameraLayerIsolationScope {
public:
    CameraLayerIsolationScope(Engine::Camera& pCamera, Engine::LayerMask pCullingMask)
        : mCamera(&pCamera), mOriginalCullingMask(std::exchange(pCamera.CullingMask, pCullingMask)) {}
    ~CameraLayerIsolationScope();
    CameraLayerIsolationScope(const CameraLayerIsolationScope&) = delete;
    CameraLayerIsolationScope& operator=(const CameraLayerIsolationScope&) = delete;

    void SetLayerRecursively(Engine::SceneObject& pRoot, int pLayer);

private:
    Engine::Handle<Engine::Camera> mCamera;
    Engine::LayerMask mOriginalCullingMask;
    struct LayerRestore {
        Engine::Handle<Engine::SceneObject> Object;
        int Layer;
    };
    std::vector<LayerRestore> mRestores;
};

namespace QuarnRenderIsolationSampler {
/// What the camera draws of the target alone: the most of 50 frames, after some to warm up.
Engine::Task<QuarnRenderSample> SampleAsync(Engine::Camera& pCamera, const Engine::SceneObject& pTarget,
                                            int pWarmupFrames, QuarnActivationIsolationScope& pSharedScope);
inline QuarnRenderSample LastSample;
/// "BuildingRoot/101 Lighthouse"
std::string BuildTargetPath(const Engine::SceneObject& pTarget);
}  // namespace QuarnRenderIsolationSampler

namespace QuarnCameraLayerSampler {
/// What the camera draws of one engine layer.
Engine::Task<QuarnCameraRenderSample> SampleAsync(Engine::Camera& pCamera, int pLayer);
inline QuarnCameraRenderSample LastSample;
}  // namespace QuarnCameraLayerSampler

}  // namespace GamePerformanceProfiling::Extensions::Quarn
