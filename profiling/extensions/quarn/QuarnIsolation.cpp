/*
 * Measures what a camera draws of one part of a scene by switching off or masking out the rest for
 * some frames. The scope classes note the earlier state, change it and put it back when they end;
 * the samplers are coroutines that hold such scopes while they wait for frames. Objects and
 * cameras are kept by handles that are tested before restoring, since they may be gone by then.
 */
#include "profiling/extensions/quarn/QuarnIsolation.h"

#include "engine/core/Clock.h"
#include "engine/render/Display.h"

namespace GamePerformanceProfiling::Extensions::Quarn {
namespace {

using Engine::Camera;
using Engine::Handle;
using Engine::SceneObject;

/// Switches off all cameras but one.
std::vector<Handle<Camera>> SuppressOtherCameras(const Camera& pKept) {
    const std::span<Camera* const> all = Camera::All();
    // Copied into handles first, so that the loop below does not walk the engine's own list while
    // it switches cameras off.
    std::vector<Handle<Camera>> suppressed(all.begin(), all.end());
    std::erase_if(suppressed, [&](const Handle<Camera>& pCamera) { return pCamera == &pKept; });
    for (const Handle<Camera>& camera : suppressed) {
        camera->SetEnabled(false);
    }
    return suppressed;
}

void RestoreCameras(std::vector<Handle<Camera>>& pSuppressed) {
    for (const Handle<Camera>& camera : pSuppressed) {
        if (camera) {
            camera->SetEnabled(true);
        }
    }
    // Emptied so that a second restore does not switch on cameras that were turned off in the
    // meantime.
    pSuppressed.clear();
}

/// Both kinds of samples have these.
template <class Sample>
void RaiseToLastFrame(Sample& pSample) {
    // The four counts keep their highest value, while the frame time is overwritten each time:
    // draw calls of 120, 150 and 130 leave 150, but the time is that of the third frame. Seconds
    // become milliseconds, so 0.02 gives 20.
    const Engine::Display::Statistics& frame = Engine::Display::LastFrame();
    pSample.drawCalls = std::max(pSample.drawCalls, frame.DrawCalls);
    pSample.setPassCalls = std::max(pSample.setPassCalls, frame.MaterialChanges);
    pSample.triangles = std::max(pSample.triangles, frame.Triangles);
    pSample.vertices = std::max(pSample.vertices, frame.Vertices);
    pSample.frameTimeMs = Engine::Clock::UnscaledDeltaTime() * 1000;
}

}  // namespace

QuarnActivationIsolationScope::QuarnActivationIsolationScope(const SceneObject& pRoot, bool pIsLayer,
                                                             const std::vector<std::string>& pIgnoreNames)
    : mRoot(&pRoot) {
    // The result tells the loop below whether to go on to the children, so those of an ignored
    // layer are left alone as well.
    const auto note = [&](SceneObject& pObject) {
        const bool isNoted = !IsIgnored(pObject.Name, pIgnoreNames);
        if (isNoted) {
            mObjects.push_back({&pObject, pObject.ActiveSelf()});
        }
        return isNoted;
    };
    for (SceneObject* layer : pRoot.Children()) {
        if (note(*layer) && !pIsLayer) {
            std::ranges::for_each(layer->Children(), [&](SceneObject* pObject) { note(*pObject); });
        }
    }
}

bool QuarnActivationIsolationScope::IsIgnored(std::string_view pName, const std::vector<std::string>& pIgnoreNames) {
    // Compares beginnings, with case: "Light" also ignores "Lighthouse", but not "light".
    return std::ranges::any_of(pIgnoreNames, [&](const std::string& pBegin) { return pName.starts_with(pBegin); });
}

void QuarnActivationIsolationScope::SetTarget(const SceneObject& pTarget) {
    // A target directly below the root is its own layer; otherwise its parent is. The layer has to
    // stay on, because an object below an inactive parent is not shown.
    const SceneObject* keptLayer = pTarget.Parent() == mRoot ? &pTarget : pTarget.Parent();
    for (const ObjectState& state : mObjects) {
        if (state.Object) {
            state.Object->SetActive(state.Object == &pTarget || state.Object == keptLayer);
        }
    }
}

void QuarnActivationIsolationScope::SuppressCameras(const Camera& pKeepActive) {
    // Brings back the cameras of an earlier call first; otherwise the assignment would drop their
    // handles and they would stay off.
    RestoreCameras(mCameras);
    mCameras = SuppressOtherCameras(pKeepActive);
}

// The noted objects are kept, so the scope can take another target afterwards. The destructor
// calls this again.
void QuarnActivationIsolationScope::Restore() {
    for (const ObjectState& state : mObjects) {
        if (state.Object) {
            state.Object->SetActive(state.WasActive);
        }
    }
    RestoreCameras(mCameras);
}

CameraLayerIsolationScope::~CameraLayerIsolationScope() {
    if (mCamera) {
        mCamera->CullingMask = mOriginalCullingMask;
    }
    for (const LayerRestore& restore : mRestores) {
        if (restore.Object) {
            restore.Object->Layer = restore.Layer;
        }
    }
}

void CameraLayerIsolationScope::SetLayerRecursively(SceneObject& pRoot, int pLayer) {
    // The exchange sets the new layer and yields the old one, so each object is noted with the
    // layer it had just before.
    mRestores.push_back({&pRoot, std::exchange(pRoot.Layer, pLayer)});
    for (SceneObject* child : pRoot.Children()) {
        SetLayerRecursively(*child, pLayer);
    }
}

// The camera, target and scope are references, so the caller must keep them alive until the task
// has ended.
Engine::Task<QuarnRenderSample> QuarnRenderIsolationSampler::SampleAsync(Camera& pCamera, const SceneObject& pTarget,
                                                                         int pWarmupFrames,
                                                                         QuarnActivationIsolationScope& pSharedScope) {
    constexpr int MeasuredFrames = 50;
    // Its destructor restores the scope and clears the flag on every way out, also when the
    // coroutine is destroyed while it waits. It is therefore set up before anything is switched
    // off.
    struct Isolation {
        QuarnActivationIsolationScope& Scope;
        explicit Isolation(QuarnActivationIsolationScope& pScope) : Scope(pScope) {
            QuarnActivationIsolationScope::IsIsolationActive = true;
        }
        ~Isolation() {
            Scope.Restore();
            QuarnActivationIsolationScope::IsIsolationActive = false;
        }
    } isolation(pSharedScope);
    pSharedScope.SetTarget(pTarget);
    pSharedScope.SuppressCameras(pCamera);
    QuarnRenderSample sample = {.targetName = pTarget.Name, .targetPath = BuildTargetPath(pTarget)};
    for (int i = 0; i < pWarmupFrames; ++i) {
        co_await Engine::NextFrame();
    }
    for (int i = 0; i < MeasuredFrames; ++i) {
        co_await Engine::NextFrame();
        co_await Engine::EndOfFrame();
        RaiseToLastFrame(sample);
    }
    // A sample without a single draw call, material change, triangle or vertex means that nothing
    // was drawn, so it is marked as not valid.
    sample.valid = sample.drawCalls > 0 || sample.setPassCalls > 0 || sample.triangles > 0 || sample.vertices > 0;
    QuarnRenderIsolationSampler::LastSample = sample;
    co_return sample;
}

std::string QuarnRenderIsolationSampler::BuildTargetPath(const SceneObject& pTarget) {
    std::string path = pTarget.Name;
    // Walks upwards, putting each parent in front, and stops before the object called RootName or
    // at the top of the scene.
    for (const SceneObject* parent = pTarget.Parent(); parent && parent->Name != RootName; parent = parent->Parent()) {
        path = parent->Name + "/" + path;
    }
    return path;
}

Engine::Task<QuarnCameraRenderSample> QuarnCameraLayerSampler::SampleAsync(Camera& pCamera, int pLayer) {
    // One bit for each layer: layer 5 gives the mask 32. The layer must lie between 0 and 31 for
    // the shift to be defined.
    const CameraLayerIsolationScope scope(pCamera, {1u << pLayer});
    struct Suppressed {
        std::vector<Handle<Camera>> Cameras;
        ~Suppressed() { RestoreCameras(Cameras); }
    } suppressed{SuppressOtherCameras(pCamera)};
    QuarnCameraRenderSample sample = {.layer = pLayer};
    // Lets two frames pass and reads the numbers once, after the second, so this is a single frame
    // and not the highest of several.
    for (int i = 0; i < 2; ++i) {
        co_await Engine::NextFrame();
        co_await Engine::EndOfFrame();
    }
    RaiseToLastFrame(sample);
    QuarnCameraLayerSampler::LastSample = sample;
    co_return sample;
}

}  // namespace GamePerformanceProfiling::Extensions::Quarn
