/*
 * Runs an audit as a coroutine that takes one land after another: switch to it, wait until it is
 * loaded and populated, fix the camera, sample whole frames, then measure its parts alone. Each
 * step reports trouble by throwing; RunQuarnSafe turns that into a failed session, so the next
 * land still gets its turn. Results gather in mReport, whose stage also tells the clean-up whether
 * the run came to its end. A cancel is noticed between lands and while sampling, not during the
 * waits. Guards in the coroutine frames undo the camera lock and the land switch even when a run
 * is dropped halfway.
 */
#include "profiling/extensions/quarn/QuarnSamplingCoordinator.h"

#include "engine/core/Clock.h"
#include "engine/core/Log.h"
#include "engine/scene/Scene.h"
#include "framework/core/ZelDriver.h"
#include "framework/events/EventService.h"
#include "framework/util/Format.h"
#include "ids/GlobalEvent.h"

#include <glm/geometric.hpp>

namespace GamePerformanceProfiling::Extensions::Quarn {
namespace {

using Engine::Camera;
using Engine::SceneObject;
using ZelFramework::Format;
using ZelFramework::Core::ZelDriver;

/// How often those that wait look again, in seconds.
constexpr float CheckInterval = 0.25f;

Camera* FindBuildCamera() {
    // Null while the land's root or the camera below it is missing, so callers have to check.
    const SceneObject* root = Engine::Scene::Find(RootName);
    return root ? root->Find<Camera>("3DCameraRoot/3DCamera") : nullptr;
}

/// Ends the isolation as soon as the game's state changes: a level that begins looks for its camera at once.
class UntilTheGameGoesOn {
public:
    explicit UntilTheGameGoesOn(QuarnActivationIsolationScope& pScope) : mScope(pScope) {
        // The service now holds this object's address, hence the unsubscribing in the destructor
        // and the deleted copy.
        ZelDriver::GlobalEventSvc->Subscribe<&UntilTheGameGoesOn::OnChangeGameState>(
            ZelFramework::GlobalEvent::Global_ChangeGameState, *this);
    }
    ~UntilTheGameGoesOn() {
        // At the end of the game the event service may be gone before this object.
        if (ZelDriver::GlobalEventSvc) {
            ZelDriver::GlobalEventSvc->UnsubscribeByTarget(this);
        }
    }
    UntilTheGameGoesOn(const UntilTheGameGoesOn&) = delete;

private:
    void OnChangeGameState(int, const ZelFramework::Value&, const ZelFramework::Value&) { mScope.Restore(); }
    QuarnActivationIsolationScope& mScope;
};

void Require(bool pGood, std::string_view pMessage, int pLandId = 0) {
    if (!pGood) {
        // The message becomes the session's error text. {0} in it stands for the land.
        throw std::runtime_error(Format(pMessage, pLandId));
    }
}

/// Brings back at an end what was changed. If the game ends, too, there is nobody left to do it.
void Restore(const std::function<void()>& pRestore) {
    // Destructors call this, and an exception that left one of them would end the program.
    try {
        pRestore();
    } catch (const std::exception&) {
    }
}

}  // namespace

QuarnSamplingCoordinator::QuarnSamplingCoordinator(std::shared_ptr<const ProfileFrameworkSettings> pSettings,
                                                   std::shared_ptr<const ProfilePlan> pPlan,
                                                   std::shared_ptr<const QuarnSamplingConfig> pConfig,
                                                   std::shared_ptr<IQuarnSwitchProvider> pSwitchProvider,
                                                   std::shared_ptr<IQuarnProfileProvider> pProfileProvider)
    : mSettings(std::move(pSettings)),
      mPlan(std::move(pPlan)),
      mConfig(std::move(pConfig)),
      mSwitchProvider(std::move(pSwitchProvider)),
      mProfileProvider(std::move(pProfileProvider)) {
    mServices.ActivateFromPlan(*mPlan);
    mServices.AddService(mProfileProvider);
    // The parameters were moved from, so only the members may be used here. A provider that
    // doesn't take a filter is left as it is, and the three ignore settings don't reach it.
    if (auto* provider = dynamic_cast<IQuarnFilterProvider*>(mProfileProvider.get())) {
        provider->Filter = {mConfig->ignoreLayers, mConfig->ignoreObjectNames, mConfig->ignoreNonNumericObjects};
    }
}

std::vector<int> QuarnSamplingCoordinator::ResolveTargets() const {
    std::vector<int> targets;
    // The open lands come in the catalog's order, and landIds is not looked at.
    if (mConfig->sampleAllOpenQuarns) {
        for (const QuarnInfo& land : mSwitchProvider->GetQuarnCatalog()) {
            if (land.isOpen) {
                targets.push_back(land.id);
            }
        }
        return targets;
    }
    for (const int id : mConfig->landIds) {
        // Keeps the first of equal ids and the given order: 3, 5, 3 becomes 3, 5. The same land is
        // thus not audited twice.
        if (std::ranges::count(targets, id) == 0) {
            targets.push_back(id);
        }
    }
    return targets;
}

Engine::Task<> QuarnSamplingCoordinator::Run() {
    // A second call during a run returns at once and leaves the running report alone.
    if (mIsRunning) {
        co_return;
    }
    // Forgets an earlier cancel, so only one that is requested from here on counts.
    mCancelRequested = false;
    mReport = {.stage = QuarnSamplingStage::ResolvingQuarns, .originalLandId = mSwitchProvider->GetCurrentLandId()};
    struct Running {
        QuarnSamplingCoordinator& Audit;
        explicit Running(QuarnSamplingCoordinator& pAudit) : Audit(pAudit) { Audit.mIsRunning = true; }
        ~Running() {
            Audit.mIsRunning = false;
            // Any other stage means that the coroutine was dropped or left by an exception.
            // Nothing can be awaited in a destructor, so the switch back is only started.
            if (Audit.mReport.stage != QuarnSamplingStage::Completed) {  // destroyed in the middle
                Restore([this] { Audit.ShowOriginal(); });
            }
        }
    } running(*this);
    for (const int land : ResolveTargets()) {
        // A cancel in the middle of a land makes that session fail first; the loop then ends here,
        // before the next land.
        if (mCancelRequested) {
            mReport.canceled = true;
            break;
        }
        // The reference holds until the next emplace_back, which comes only after this land is
        // finished.
        QuarnSamplingSessionReport& session = mReport.sessions.emplace_back();
        session.landId = land;
        Engine::Log::Info(Format("[QuarnSamplingCoordinator] Starting sampling for land {0}.", land));
        co_await RunQuarnSafe(session);
        co_await Engine::Seconds(1);
        Engine::Log::Info(Format("[QuarnSamplingCoordinator] Completed sampling for land {0}.", land));
    }
    Engine::Log::Info(
        "[QuarnSamplingCoordinator] Sampling completed for all targets, restoring original quarn if needed.");
    // Waits only if a switch was asked for. If the land doesn't arrive in time, the exception
    // leaves Run, since no session is there to take it.
    if (ShowOriginal()) {
        co_await WaitForStable(mReport.originalLandId);
        mReport.restoredOriginalQuarn = true;
    }
    // Has to be last: it tells the guard above that nothing is left to restore.
    mReport.stage = QuarnSamplingStage::Completed;
}

bool QuarnSamplingCoordinator::ShowOriginal() {
    const int original = mReport.originalLandId;
    // A land that was prepared is not as the player has built it, even if it is the right one.
    const bool isPrepared = std::ranges::any_of(mReport.sessions, &QuarnSamplingSessionReport::prepared);
    // An original of 0 or less is no land to go back to. With original 4 and land 4 shown, nothing
    // happens, unless some session was prepared: then 4 is asked for again.
    if (!mConfig->restoreOriginalQuarn || original <= 0 ||
        (!isPrepared && mSwitchProvider->GetCurrentLandId() == original)) {
        return false;
    }
    mReport.stage = QuarnSamplingStage::Restoring;
    mSwitchProvider->SwitchQuarn(original);
    return true;
}

Engine::Task<> QuarnSamplingCoordinator::RunQuarnSafe(QuarnSamplingSessionReport& pSession) {
    try {
        co_await RunQuarn(pSession);
        pSession.stage = QuarnSamplingStage::Completed;
    } catch (const std::exception& error) {
        // Replaces the stage at which it failed; only the error text still tells what went wrong.
        pSession.stage = QuarnSamplingStage::Failed;
        pSession.errors.push_back(error.what());
    }
}

Engine::Task<> QuarnSamplingCoordinator::RunQuarn(QuarnSamplingSessionReport& pSession) {
    const int land = pSession.landId;
    if (mConfig->prepareFullProgress) {
        pSession.stage = QuarnSamplingStage::Preparing;
        pSession.prepared = pSession.unlockApplied = mSwitchProvider->PrepareFullProgress(land);
        Require(pSession.prepared, "PrepareFullProgress failed for land {0}.", land);
    }
    pSession.stage = QuarnSamplingStage::Switching;
    if (mSwitchProvider->GetCurrentLandId() != land) {
        // A refusal is only noted here. If the land doesn't appear, WaitForStable ends the session
        // with its timeout.
        pSession.switched = mSwitchProvider->SwitchQuarn(land);
        co_await Engine::Seconds(1);
    }
    pSession.stage = QuarnSamplingStage::WaitingStable;
    co_await WaitForStable(land);
    if (mConfig->postSwitchDelaySeconds > 0) {
        co_await Engine::Seconds(mConfig->postSwitchDelaySeconds);
    }
    if (mConfig->requireStableObjectCounts) {
        co_await WaitForObjectCountsStable();
    }

    // Gives the camera back however this coroutine ends. It refers to the session's flag instead
    // of copying it, because FocusCamera sets the flag only later; if the lock was never reached,
    // nothing is undone.
    struct CameraLock {
        IQuarnSwitchProvider& Provider;
        const bool& IsLocked;
        ~CameraLock() {
            if (IsLocked) {
                Restore([this] { Provider.SetCameraMoveEnabled(true); });
            }
        }
    } lock{*mSwitchProvider, pSession.cameraLocked};
    if (mConfig->lockCameraDuringSampling) {
        co_await FocusCamera(pSession);
    }
    co_await Engine::Seconds(2);
    // Whole frames come first, while no part of the land is hidden by the isolation.
    co_await SampleHierarchy(pSession);
    if (mConfig->isolateCameraLayers && mConfig->isolationMode != QuarnIsolationMode::None) {
        co_await SampleIsolatedRendering(pSession);
    }
}

Engine::Task<> QuarnSamplingCoordinator::FocusCamera(QuarnSamplingSessionReport& pSession) {
    const int land = pSession.landId;
    pSession.stage = QuarnSamplingStage::FocusingQuarn;
    bool isSettled = false;
    // The first try is not a retry: a count of 2 allows three tries. Each one focuses anew and
    // looks the camera up again.
    for (int retries = 0; !isSettled && retries <= mConfig->cameraFocusRetryCount; ++retries) {
        pSession.cameraFocusRetries = retries;
        pSession.cameraFocused = mSwitchProvider->FocusQuarn(land);
        Require(pSession.cameraFocused, "FocusQuarn failed for land {0}.", land);
        Camera* camera = FindBuildCamera();
        Require(camera != nullptr, "Build camera is not available for focusing land {0}.", land);
        isSettled = co_await WaitForCameraSettled(*camera);
    }
    Require(isSettled, "Camera focus did not settle on land {0}.", land);
    // Locked only after the camera has come to rest. From here on the guard in RunQuarn has
    // something to undo.
    pSession.cameraLocked = mSwitchProvider->SetCameraMoveEnabled(false);
    if (const Camera* camera = FindBuildCamera()) {
        const glm::vec3 place = camera->Owner().Position();
        pSession.cameraPositionX = place.x;
        pSession.cameraPositionY = place.y;
        pSession.cameraPositionZ = place.z;
        pSession.cameraOrthographicSize = camera->OrthographicSize;
    }
}

Engine::Task<> QuarnSamplingCoordinator::SampleHierarchy(QuarnSamplingSessionReport& pSession) {
    const int land = pSession.landId;
    pSession.stage = QuarnSamplingStage::SamplingHierarchy;
    // Comes before the runner is made, so a land without a root fails without starting a profile
    // session.
    pSession.snapshot = mProfileProvider->CaptureSnapshot();
    Require(pSession.snapshot.rootAvailable, "[BuildSceneRoot] is not available on land {0}.", land);
    if (mConfig->samplePerLayer) {
        pSession.layerSamples = pSession.snapshot.layers;
    }
    ProfileRunner runner(mSettings, mPlan, mServices);
    // With the default prefix, land 12 gets the session name "quarn-audit-12".
    runner.StartSession(Format("{0}-{1}", mConfig->SessionPrefix(), land));
    // One call per frame, so 120 frames take about two seconds at 60 frames per second.
    for (int i = 0; i < mConfig->framesPerQuarn; ++i) {
        Require(!mCancelRequested, "Quarn sampling canceled on land {0}.", land);
        runner.Sample();
        co_await Engine::NextFrame();
    }
    runner.StopSession();
    pSession.sampleCount = runner.Session()->SampleCount;
    // Frames alone prove nothing: with a long sample interval they can pass without a single
    // value, and the land must then not count as measured.
    Require(runner.DataStore()->GetTotalNumericSampleCount() > 0,
            "No numeric samples were recorded for land {0}. Check QuarnModuleConfig.sampleInterval.", land);
}

Engine::Task<> QuarnSamplingCoordinator::SampleIsolatedRendering(QuarnSamplingSessionReport& pSession) {
    Camera* camera = FindBuildCamera();
    Require(camera != nullptr, "Build camera is not available for isolated rendering sampling.");
    pSession.stage = QuarnSamplingStage::SamplingCameraLayers;
    const bool isLayer = mConfig->isolationMode == QuarnIsolationMode::Layer;
    // Visitors come and go meanwhile.
    using Objects = std::vector<Engine::Handle<SceneObject>>;
    // Copies the children as handles, because the list can change and objects can vanish whenever
    // the loops below are suspended.
    const auto childrenOf = [](const SceneObject& pParent) {
        return Objects(pParent.Children().begin(), pParent.Children().end());
    };
    const auto isLeftOut = [&](const SceneObject& pObject) {
        return QuarnActivationIsolationScope::IsIgnored(pObject.Name, mConfig->onlySampleNames);
    };
    // Can't be null: the camera was just found below this same root, and nothing has been awaited
    // since.
    const SceneObject& root = *Engine::Scene::Find(RootName);
    QuarnActivationIsolationScope scope(root, isLayer, mConfig->ignoreSampleNames);
    // Declared after the scope, so it is destroyed and unsubscribed before the scope it refers to.
    const UntilTheGameGoesOn restoring(scope);
    for (const Engine::Handle<SceneObject>& layer : childrenOf(root)) {
        // Both lists keep a layer from being measured, but only ignoreSampleNames is handed to the
        // scope. In object mode a skipped layer's objects are skipped with it.
        if (!layer || QuarnActivationIsolationScope::IsIgnored(layer->Name, mConfig->ignoreSampleNames) ||
            isLeftOut(*layer)) {
            continue;
        }
        if (isLayer) {
            co_await SampleTarget(*camera, *layer, pSession, scope);
            continue;
        }
        Objects objects = childrenOf(*layer);
        // The cut comes before names are checked, so left-out objects use up places: with a limit
        // of 5 and two of them among the first five, three are measured. The minimum keeps resize
        // from adding empty handles.
        if (const auto limit = static_cast<size_t>(mConfig->maxObjectSamplesPerLayer); limit > 0) {
            objects.resize(std::min(objects.size(), limit));
        }
        for (const Engine::Handle<SceneObject>& object : objects) {
            if (object && !isLeftOut(*object)) {
                co_await SampleTarget(*camera, *object, pSession, scope);
            }
        }
    }
}

Engine::Task<> QuarnSamplingCoordinator::SampleTarget(Camera& pCamera, const SceneObject& pTarget,
                                                      QuarnSamplingSessionReport& pSession,
                                                      QuarnActivationIsolationScope& pSharedScope) {
    // Copied because the target may be gone by the time the warning below needs its name.
    const std::string name = pTarget.Name;
    auto measuring =
        QuarnRenderIsolationSampler::SampleAsync(pCamera, pTarget, mConfig->isolationWarmupFrames, pSharedScope);
    // Polled instead of awaited, so that a cancel or a lost camera is noticed in each frame. Both
    // throw outside the try below and end the whole land.
    while (!measuring.Done()) {
        Require(!mCancelRequested, "Isolated rendering sampling canceled.");
        Require(FindBuildCamera() != nullptr, "Build camera is not available for isolated rendering sampling.");
        co_await Engine::NextFrame();
    }
    // Result passes on what went wrong in the measurement. That costs only this one target; the
    // next is still measured.
    try {
        pSession.renderSamples.push_back(measuring.Result());
    } catch (const std::exception& error) {
        Engine::Log::Warning(Format("[QuarnSamplingCoordinator] {0} was not measured: {1}", name, error.what()));
    }
}

Engine::Task<> QuarnSamplingCoordinator::WaitForStable(int pLandId) {
    const auto isStable = [&] {
        // The land's id is compared as well, since the land shown before may be fully loaded, too.
        return !mSwitchProvider->IsSwitching() && mSwitchProvider->IsLoadComplete() &&
               mSwitchProvider->IsFmodLoadComplete() && mSwitchProvider->GetCurrentLandId() == pLandId;
    };
    const auto limit = static_cast<float>(mConfig->switchTimeoutSeconds);
    // Adds up the pauses asked for, not the time that really passed. With a limit of 60 it looks
    // at 0, 0.25 and so on up to 59.75, 240 times in all, and then throws.
    for (float elapsed = 0;; elapsed += CheckInterval) {
        Require(elapsed < limit, "Quarn switch timed out waiting for land {0}.", pLandId);
        if (isStable()) {
            co_return;
        }
        co_await Engine::Seconds(CheckInterval);
    }
}

Engine::Task<> QuarnSamplingCoordinator::WaitForObjectCountsStable() {
    constexpr int EnoughBuildings = 6, EnoughVisitors = 61;
    // Doesn't compare counts over time: it ends at the first sample with at least 6 buildings and
    // 61 visitors. A land with fewer uses up the whole time and goes on without an error.
    for (float remaining = mConfig->objectCountStabilitySeconds; remaining > 0;) {
        const QuarnProfileSample sample = mProfileProvider->CaptureSample();
        if (sample.buildingCount >= EnoughBuildings && sample.characters.visitorCount >= EnoughVisitors) {
            co_return;
        }
        co_await Engine::NextFrame();
        remaining -= Engine::Clock::DeltaTime();
    }
}

Engine::Task<bool> QuarnSamplingCoordinator::WaitForCameraSettled(Camera& pCamera) {
    constexpr float Still = 0.01f;
    // A handle, because the camera can be destroyed during the pauses; a plain pointer wouldn't
    // show it.
    const Engine::Handle<Camera> camera = &pCamera;
    const auto look = [](const Camera& pEye) { return std::pair(pEye.Owner().Position(), pEye.OrthographicSize); };
    auto [place, size] = look(pCamera);
    int stable = 0;
    // With 2 seconds there are up to 8 looks, and a camera at rest passes after the third, at 0.75
    // seconds. The time must leave room for the wanted number of checks, or the answer is false.
    for (float elapsed = 0; elapsed < mConfig->cameraSettleSeconds; elapsed += CheckInterval) {
        co_await Engine::Seconds(CheckInterval);
        if (!camera) {
            co_return false;
        }
        const auto [newPlace, newSize] = look(*camera);
        const bool hasMoved = glm::distance(newPlace, place) > Still || std::abs(newSize - size) > Still;
        // Each look is compared with the one before, not with the first, and any movement starts
        // the count again.
        place = newPlace;
        size = newSize;
        stable = hasMoved ? 0 : stable + 1;
        if (stable >= mConfig->cameraSettleStableChecks) {
            co_return true;
        }
    }
    co_return false;
}

}  // namespace GamePerformanceProfiling::Extensions::Quarn
