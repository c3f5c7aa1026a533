#pragma once

#include "engine/scene/SceneObject.h"
#include "profiling/extensions/quarn/LuaQuarnSwitchProvider.h"

namespace GamePerformanceProfiling::Extensions::Quarn::ProjectAdapter {

/// Reads the land that is shown from its scene, and its state from the scripts. Never throws for want of either. The
/// renderers are counted every two seconds, and not while parts of the land are switched off to measure others.
class SceneHierarchyQuarnProfileProvider : public IQuarnProfileProvider, public IQuarnFilterProvider {
public:
    QuarnProfileSnapshot CaptureSnapshot() override;
    QuarnProfileSample CaptureSample() override;
    QuarnRendererCounts CaptureRendererCounts() override;

private:
    using State = LuaQuarnSwitchProvider::State;
    /// What snapshots and samples tell alike.
    template <class Record>
    Record Look(bool pCountAnew);
    Engine::SceneObject* EnsureRoot(const std::optional<State>& pState);
    void CountRenderers(const Engine::SceneObject& pRoot);
    bool Includes(const Engine::SceneObject& pLayer, const Engine::SceneObject& pObject) const;
    int ObjectsOf(const Engine::SceneObject* pLayer) const;
    std::vector<QuarnLayerSample> CollectLayerSamples(const Engine::SceneObject& pRoot) const;
    std::vector<QuarnObjectSample> CollectObjectSamples(const Engine::SceneObject& pRoot) const;

    Engine::Handle<Engine::SceneObject> mRoot;
    int mCachedLandId = -1;
    double mLastRenderProbeTime = -1;
    QuarnRendererCounts mRenderCounts;
    QuarnHiddenRendererCounts mHiddenCounts;
    std::vector<QuarnLayerSample> mCachedLayers;
};

/// The number that a name begins with; 0 for none.
int64_t ParseLeadingNumber(std::string_view pName);

}  // namespace GamePerformanceProfiling::Extensions::Quarn::ProjectAdapter
