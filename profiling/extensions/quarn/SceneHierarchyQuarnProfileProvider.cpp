/*
 * Turns the scene below the land's root into counts and records for the audit. Look() does the
 * shared work: it asks the scripts for the state, finds the root again if needed, counts the
 * objects afresh and adds renderer counts from a cache. Snapshots ask for that cache to be renewed
 * and add a list of objects, while samples are content with counts less than two seconds old.
 * CaptureRendererCounts() passes the cache by, so that it can count while isolation is active.
 */
#include "profiling/extensions/quarn/SceneHierarchyQuarnProfileProvider.h"

#include "engine/core/Clock.h"
#include "engine/core/Device.h"
#include "engine/render/Particles.h"
#include "engine/render/Sprite.h"
#include "engine/scene/Scene.h"
#include "framework/util/Format.h"
#include "profiling/extensions/quarn/QuarnIsolation.h"
#include "world/gpu_animation/GPUAnimationComponent.h"

#include <glm/geometric.hpp>

#include <charconv>

namespace GamePerformanceProfiling::Extensions::Quarn::ProjectAdapter {
namespace {

using Engine::Renderer;
using Engine::SceneObject;
using State = LuaQuarnSwitchProvider::State;

constexpr double RenderProbeIntervalSeconds = 2;
// Children of these layers alone get a record of their own in a snapshot. The layer counts don't
// use this list.
constexpr std::string_view ObjectLayers[] = {"BuildingRoot", "PlayerRoot", "ObstaclesRoot",
                                             "TerrainRoot",  "EffectRoot", "BoatRouteRoot"};

std::string ResolveLandName(int pLandId) {
    try {
        const std::vector<QuarnInfo> catalog = LuaQuarnSwitchProvider().GetQuarnCatalog();
        // An id that the catalog doesn't have ends like a failed call: land 7 is then named "7".
        if (const auto land = std::ranges::find(catalog, pLandId, &QuarnInfo::id); land != catalog.end()) {
            return land->name;
        }
    } catch (const std::exception&) {
        // The scripts are not there yet.
    }
    return std::to_string(pLandId);
}

bool IsShown(const Renderer& pRenderer) {
    return pRenderer.Enabled() && pRenderer.Owner().Active();
}

/// Layers and objects count alike.
template <class Sample>
void CountKind(Sample& pSample, const Renderer& pRenderer) {
    // The first type that fits wins, so a renderer counts for one kind at most. One that fits none
    // still adds a material slot below.
    if (dynamic_cast<const GPUAnimationLib::GPUAnimationComponent*>(&pRenderer)) {
        ++pSample.skinnedRendererCount;
    } else if (dynamic_cast<const Engine::ParticleSystem*>(&pRenderer)) {
        ++pSample.particleRendererCount;
    } else if (dynamic_cast<const Engine::SpriteRenderer*>(&pRenderer)) {
        ++pSample.spriteRendererCount;
    } else if (const auto* mesh = dynamic_cast<const Engine::MeshRenderer*>(&pRenderer)) {
        ++pSample.meshRendererCount;
        // Only the materials beyond the first are added here, as the first is counted for every
        // kind at the end. A mesh with two further materials comes to three slots.
        pSample.materialSlotCount += static_cast<int>(mesh->FurtherMaterials.size());
    }
    ++pSample.materialSlotCount;
}

void CountInLayer(QuarnLayerSample& pSample, const Renderer& pRenderer) {
    // A hidden renderer adds to nothing but the hidden count, so kinds and material slots tell
    // only what is shown.
    if (IsShown(pRenderer)) {
        ++pSample.activeRendererCount;
        CountKind(pSample, pRenderer);
    } else {
        ++pSample.hiddenRendererCount;
    }
}

QuarnObjectSample CreateObjectSample(const std::string& pLayerName, const SceneObject& pObject) {
    QuarnObjectSample sample = {.layerName = pLayerName,
                                .objectId = ParseLeadingNumber(pObject.Name),
                                .objectName = pObject.Name,
                                .active = pObject.Active()};
    for (const Renderer* renderer : pObject.GetAllInChildren<Renderer>(true)) {
        if (IsShown(*renderer)) {
            ++sample.rendererCount;
            // This is the largest extent of a single renderer, not that of all together: lengths
            // of 3 and 5 give 5. Hidden renderers don't widen it, and an object without shown ones
            // keeps its initial value.
            sample.boundsExtent = std::max(sample.boundsExtent, glm::length(renderer->WorldBounds().Extent()));
            CountKind(sample, *renderer);
        } else {
            ++sample.hiddenRendererCount;
        }
    }
    return sample;
}

// Material slots and hidden renderers are not summed here; the hidden ones have their own sum in
// HiddenIn().
QuarnRendererCounts SumOf(const std::vector<QuarnLayerSample>& pLayers) {
    QuarnRendererCounts counts;
    for (const QuarnLayerSample& layer : pLayers) {
        counts.activeRendererCount += layer.activeRendererCount;
        counts.skinnedRendererCount += layer.skinnedRendererCount;
        counts.meshRendererCount += layer.meshRendererCount;
        counts.particleRendererCount += layer.particleRendererCount;
        counts.spriteRendererCount += layer.spriteRendererCount;
    }
    return counts;
}

QuarnHiddenRendererCounts HiddenIn(const std::vector<QuarnLayerSample>& pLayers) {
    QuarnHiddenRendererCounts counts;
    // The pairs hold references into counts, so adding to a pair's number below changes the result
    // itself.
    const std::pair<const char*, int&> known[] = {{"BuildingRoot", counts.building},
                                                  {"PlayerRoot", counts.visitor},
                                                  {"ObstaclesRoot", counts.obstacle},
                                                  {"TerrainRoot", counts.terrain}};
    for (const QuarnLayerSample& layer : pLayers) {
        // The total takes in layers that have no number of their own. With 2 hidden in
        // BuildingRoot and 3 in EffectRoot, total is 5 and building is 2.
        counts.total += layer.hiddenRendererCount;
        for (const auto& [name, count] : known) {
            count += layer.layerName == name ? layer.hiddenRendererCount : 0;
        }
    }
    counts.warning = counts.total > 0;
    if (counts.warning) {
        counts.warningText =
            ZelFramework::Format("Found {0} hidden renderers (building={1}, visitor={2}, obstacle={3}, terrain={4}).",
                                 counts.total, counts.building, counts.visitor, counts.obstacle, counts.terrain);
    }
    return counts;
}

}  // namespace

int64_t ParseLeadingNumber(std::string_view pName) {
    int64_t number = 0;
    // The first character is checked because from_chars would also take a minus sign. "12_house"
    // gives 12, while "house12", "-5" and a number too large for 64 bits give 0.
    const bool isDigit = !pName.empty() && pName.front() >= '0' && pName.front() <= '9';
    return isDigit && std::from_chars(pName.begin(), pName.end(), number).ec == std::errc() ? number : 0;
}

bool SceneHierarchyQuarnProfileProvider::Includes(const SceneObject& pLayer, const SceneObject& pObject) const {
    return Filter.ShouldIncludeObject(pLayer.Name, pObject.Name, ParseLeadingNumber(pObject.Name));
}

int SceneHierarchyQuarnProfileProvider::ObjectsOf(const SceneObject* pLayer) const {
    // The lambda may be made for a null layer, since it follows the pointer only when called, and
    // the test below prevents that call.
    const auto includes = [&](const SceneObject* pObject) { return Includes(*pLayer, *pObject); };
    return pLayer ? static_cast<int>(std::ranges::count_if(pLayer->Children(), includes)) : 0;
}

std::vector<QuarnLayerSample> SceneHierarchyQuarnProfileProvider::CollectLayerSamples(const SceneObject& pRoot) const {
    std::vector<QuarnLayerSample> layers;
    for (const SceneObject* layer : pRoot.Children()) {
        if (!Filter.ShouldIncludeLayer(layer->Name)) {
            continue;
        }
        // The reference stays good because nothing more is appended to the vector until this layer
        // is finished.
        QuarnLayerSample& sample = layers.emplace_back(layer->Name, ObjectsOf(layer));
        // Renderers on the layer itself belong to no object, so the object filter isn't asked
        // about them.
        for (const auto& component : layer->Components()) {
            if (const auto* renderer = dynamic_cast<const Renderer*>(component.get())) {
                CountInLayer(sample, *renderer);
            }
        }
        for (const SceneObject* object : layer->Children()) {
            if (Includes(*layer, *object)) {
                // Only direct children are filtered. Whatever lies deeper counts with the object
                // it belongs to, which keeps the numbers in line with ObjectsOf().
                for (const Renderer* renderer : object->GetAllInChildren<Renderer>(true)) {
                    CountInLayer(sample, *renderer);
                }
            }
        }
    }
    return layers;
}

std::vector<QuarnObjectSample> SceneHierarchyQuarnProfileProvider::CollectObjectSamples(
    const SceneObject& pRoot) const {
    std::vector<QuarnObjectSample> samples;
    for (const SceneObject* layer : pRoot.Children()) {
        for (const SceneObject* object : layer->Children()) {
            // The layer is tested first, so the filter is asked only about objects of the listed
            // layers.
            if (std::ranges::count(ObjectLayers, layer->Name) > 0 && Includes(*layer, *object)) {
                samples.push_back(CreateObjectSample(layer->Name, *object));
            }
        }
    }
    return samples;
}

void SceneHierarchyQuarnProfileProvider::CountRenderers(const SceneObject& pRoot) {
    // Both sums are made from this one pass, so shown and hidden counts in a record always
    // describe the same moment.
    mCachedLayers = CollectLayerSamples(pRoot);
    mRenderCounts = SumOf(mCachedLayers);
    mHiddenCounts = HiddenIn(mCachedLayers);
    mLastRenderProbeTime = Engine::Clock::RealTime();
}

SceneObject* SceneHierarchyQuarnProfileProvider::EnsureRoot(const std::optional<State>& pState) {
    // Without a state, a root that is already known is kept. A new land id forces a new search
    // even if the old root still exists, and a search that found nothing is repeated at the next
    // call.
    if (!mRoot || (pState && pState->CurrentLandId != mCachedLandId)) {
        mRoot = Engine::Scene::Find(RootName);
        mCachedLandId = pState.value_or(State()).CurrentLandId;
    }
    return mRoot;
}

template <class Record>
Record SceneHierarchyQuarnProfileProvider::Look(bool pCountAnew) {
    const std::optional<State> state = LuaQuarnSwitchProvider::TryGetQuarnState();
    // The names are bound by position, so they must follow the order in which State declares its
    // fields.
    const auto [land, isSwitching, loadComplete, fmodLoadComplete] = state.value_or(State());
    Record record;
    record.landId = land;
    record.isSwitching = isSwitching;
    record.loadComplete = loadComplete;
    // Decided at compile time: a record type without this field compiles too and simply goes
    // without it.
    if constexpr (requires { record.fmodLoadComplete; }) {
        record.fmodLoadComplete = fmodLoadComplete;
    }
    const SceneObject* root = EnsureRoot(state);
    // The state from the scripts is still reported when there is no root; rootAvailable and the
    // counts keep their defaults.
    if (!root) {
        return record;
    }
    // A negative time means that nothing has been counted yet. After a count at 10.0 s, a call at
    // 11.5 s uses the cache and one at 12.0 s counts again.
    const bool isOld =
        mLastRenderProbeTime < 0 || Engine::Clock::RealTime() - mLastRenderProbeTime >= RenderProbeIntervalSeconds;
    // Isolation outweighs even a request to count anew. Otherwise, objects switched off for a
    // measurement would enter the cache as hidden and raise the warning.
    if ((pCountAnew || isOld) && !QuarnActivationIsolationScope::IsIsolationActive) {
        CountRenderers(*root);
    }
    record.rootAvailable = true;
    // Object counts are taken at every call, so they can be newer than the renderer counts in the
    // same record.
    record.buildingCount = ObjectsOf(root->Find("BuildingRoot"));
    record.characters.visitorCount = ObjectsOf(root->Find("PlayerRoot"));
    record.obstacleCount = ObjectsOf(root->Find("ObstaclesRoot"));
    record.terrainCount = ObjectsOf(root->Find("TerrainRoot"));
    for (const SceneObject* layer : root->Children()) {
        // Only the object filter is applied here; the layer filter isn't asked.
        record.objectCount += ObjectsOf(layer);
    }
    record.renderers = mRenderCounts;
    record.hiddenRenderers = mHiddenCounts;
    record.layers = mCachedLayers;
    record.layerCount = static_cast<int>(mCachedLayers.size());
    return record;
}

QuarnProfileSnapshot SceneHierarchyQuarnProfileProvider::CaptureSnapshot() {
    // This has to come first, as it is what brings mRoot up to date for the object list below.
    auto snapshot = Look<QuarnProfileSnapshot>(true);
    snapshot.platform = Engine::Device::Get().Platform;
    if (mRoot) {
        snapshot.landName = ResolveLandName(snapshot.landId);
        snapshot.objects = CollectObjectSamples(*mRoot);
        for (const QuarnObjectSample& object : snapshot.objects) {
            // The buildings are picked from the objects already collected, so they have passed the
            // same filter. A name without a leading number gives the id 0.
            if (object.layerName == "BuildingRoot") {
                snapshot.buildings.push_back({.buildingId = static_cast<int>(object.objectId)});
            }
        }
    }
    return snapshot;
}

QuarnProfileSample SceneHierarchyQuarnProfileProvider::CaptureSample() {
    return Look<QuarnProfileSample>(false);
}

QuarnRendererCounts SceneHierarchyQuarnProfileProvider::CaptureRendererCounts() {
    const SceneObject* root = EnsureRoot(LuaQuarnSwitchProvider::TryGetQuarnState());
    // Nothing is stored, so counts taken during isolation don't end up in later samples.
    return root ? SumOf(CollectLayerSamples(*root)) : QuarnRendererCounts();
}

}  // namespace GamePerformanceProfiling::Extensions::Quarn::ProjectAdapter
