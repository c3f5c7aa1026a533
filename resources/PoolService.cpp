/*
 * Decides which pool or cached asset serves a key, and when those are filled and trimmed. A key
 * leads to a definition; objects are then lent by the key's InstancePool, whose templates come
 * from the same AssetCache that serves plain assets. Game events move the service in and out of
 * the hall, which starts preloads, holds back some asynchronous spawns and pauses trimming. Two
 * endless routines and the low-memory signal drive the trimming. The definitions are set in the
 * constructor, while Init needs the global event service to exist already.
 */
#include "resources/PoolService.h"

#include "engine/core/Application.h"
#include "engine/core/Call.h"
#include "engine/core/Clock.h"
#include "engine/core/Device.h"
#include "engine/core/Log.h"
#include "engine/core/NamedEnum.h"
#include "engine/core/Strings.h"
#include "engine/input/Input.h"
#include "engine/scene/RectTransform.h"
#include "engine/scene/Scene.h"
#include "framework/async/Routine.h"
#include "framework/core/ZelDriver.h"
#include "framework/events/EventService.h"
#include "framework/util/Format.h"
#include "ids/GlobalEvent.h"
#include "resources/AssetGroup.h"
#include "resources/PoolUtil.h"
#include "telemetry/launch/LaunchTrackerMgr.h"

#include <algorithm>

using Engine::AssetClass;
using Engine::Clock;
using Engine::Log;
using Engine::NameOf;
using Engine::SceneObject;
using Engine::Task;
using ZelFramework::GlobalEvent;
using ZelFramework::Core::ZelDriver;

namespace ZeduvuRadur {

namespace {

PoolService* sInstance = nullptr;

// Compares in lower case, so "UI_Shop" matches by its prefix and "ShopPanel" by its ending, while
// "PanelShop" matches neither. GetRoot uses this for keys whose definition does not say that they
// are interface objects.
bool IsInterfaceName(std::string_view pKey) {
    const std::string key = Engine::Lower(pKey);
    return key.starts_with("ui_") || key.starts_with("template_ui_") ||
           std::ranges::any_of(std::initializer_list<std::string_view>{"_ui", "view", "panel", "window", "dialog",
                                                                       "popup", "component", "comps"},
                               [&](std::string_view pEnd) { return key.ends_with(pEnd); });
}

}  // namespace

// mRoot is made before the cache because members start in the order of the header. The cache's
// callback looks definitions up when it is called, so it also finds those that are set or added
// later.
PoolService::PoolService(PoolDefinitionCollection pDefinitions, PoolAdapter pAdapter, PoolGameFacts pGame)
    : mSettings(std::move(pDefinitions)),
      mAdapter(pAdapter),
      mGame(std::move(pGame)),
      mRoot(SceneObject::Create("[PoolRoot]")),
      mCache([this](std::string_view pKey, AssetKind pKind) -> const PoolSettings& {
          return GetDefinition(pKey, pKind).DefaultSetting;
      }) {
    sInstance = this;
    mRoot->KeepAcrossScenes();
    // Moves the definitions out of the settings, so that mListed and mDefinitionOfKey are the one
    // place that holds them.
    SetDefinitions(std::exchange(mSettings.Definitions, {}));
    mLowMemoryListener = Engine::Application::Get().LowMemory.Add([this] { OnLowMemory(); });
    mRoutines.Start(TrimRegularly());
    mRoutines.Start(WatchForIdlePlayer());
}

PoolService::~PoolService() {
    // Only the current instance clears the pointer, so a service that has already taken over stays
    // registered. Spawns that are still waiting compare this pointer to learn that their service
    // has ended.
    if (sInstance == this) {
        sInstance = nullptr;
    }
    Engine::Application::Get().LowMemory.Remove(mLowMemoryListener);
    if (ZelDriver::GlobalEventSvc) {
        ZelDriver::GlobalEventSvc->UnsubscribeByTarget(this);
    }
    mRoutines.StopAll();
    if (mRoot) {
        mRoot->DestroyNow();
    }
}

PoolService* PoolService::Instance() {
    return sInstance;
}

void PoolService::Init() {
    for (const int event :
         {GlobalEvent::Global_GameInitDone, GlobalEvent::Global_StartLevel, GlobalEvent::Global_BackHall,
          GlobalEvent::Global_OpenUIView, GlobalEvent::Global_HideUIView, GlobalEvent::Global_Quarn_LoadFinish}) {
        ZelDriver::GlobalEventSvc->Subscribe<&PoolService::OnEvent>(event, *this);
    }
}

// A type pool is found by the name of its asset kind, any other definition by the name of each
// asset bound to it. Both tables share one object per definition. Existing pools are not touched.
void PoolService::SetDefinitions(std::vector<PoolDefinition> pDefinitions) {
    mListed.clear();
    mDefinitionOfKey.clear();
    for (PoolDefinition& given : pDefinitions) {
        const Definition& definition = mListed.emplace_back(std::make_shared<PoolDefinition>(std::move(given)));
        if (definition->IsTypePool) {
            Define(NameOf(definition->AssetKind), definition);
        } else {
            for (const PoolAssetEntry& entry : definition->BindAssets) {
                Define(entry.Name, definition);
            }
        }
    }
}

// The definition is found by its key only. It does not enter mListed, so PreloadAll passes it
// over.
void PoolService::AddPoolDefinition(const std::string& pKey, PoolDefinition pDefinition) {
    Define(pKey, std::make_shared<PoolDefinition>(std::move(pDefinition)));
}

// The first definition of a key wins: emplace leaves the entry as it is, and the second one is
// only logged. An empty key is skipped without a message.
void PoolService::Define(const std::string& pKey, const Definition& pDefinition) {
    if (!pKey.empty() && !mDefinitionOfKey.emplace(pKey, pDefinition).second) {
        Log::Error("Duplicate pool definition key detected: '" + pKey + "', both in " + pDefinition->Key + " and " +
                   mDefinitionOfKey[pKey]->Key + ". Each key must be unique. Skipping this definition.");
    }
}

// Tries the key itself, then the name of its kind, then that of the general Object kind; once
// something is found, the later steps keep it. Without any match, templates get the default
// definition and everything else counts as a plain asset.
const PoolDefinition& PoolService::GetDefinition(std::string_view pKey, AssetKind pKind) const {
    auto at = mDefinitionOfKey.find(pKey);
    for (const AssetKind kind : {pKind, AssetKind::Object}) {
        at = at == mDefinitionOfKey.end() ? mDefinitionOfKey.find(NameOf(kind)) : at;
    }
    if (at != mDefinitionOfKey.end()) {
        return *at->second;
    }
    static const PoolDefinition sAssets = {.Kind = PoolEntryKind::Asset};
    return pKind == AssetKind::SceneObject ? mSettings.defaultDefinition : sAssets;
}

// Finds the parent for a pool's objects by name and makes it on first use. A key "hero" with
// selfRoot gets "[pool]hero"; otherwise pools share one root for interface objects and one for the
// rest.
SceneObject& PoolService::GetRoot(const std::string& pKey, const PoolDefinition& pDefinition) {
    const bool interface = pDefinition.IsRectTransform || IsInterfaceName(pKey);
    const std::string name = pDefinition.selfRoot ? "[pool]" + pKey : interface ? "[PoolRoot_UI]" : "[PoolRoot_GO]";
    if (SceneObject* root = mRoot->Find(name)) {
        return *root;
    }
    SceneObject* root = SceneObject::Create(name, mRoot);
    if (interface) {
        Engine::RectTransform& rect = root->AddRect();
        rect.SetAnchors(glm::vec2(0), glm::vec2(1));
        rect.SetSizeDelta(glm::vec2(0));
    }
    // The shared roots stay inactive, which hides whatever is parked below them. Only a pool's own
    // root can be active, and only if its definition does not disable it.
    root->SetActive(pDefinition.selfRoot && !pDefinition.DisableRoot);
    return *root;
}

// The empty key matches no interface name, so it is the flag in the definition that selects a root
// with a rect.
SceneObject& PoolService::ParkingRoot() {
    static const PoolDefinition sInterface = {.IsRectTransform = true};
    return GetRoot("", sInterface);
}

// Pools are made on first use and never leave mPools, so the reference stays good for the life of
// the service, even after ClearAllPools.
InstancePool& PoolService::GetPool(const std::string& pKey, const PoolDefinition& pDefinition) {
    std::shared_ptr<InstancePool>& pool = mPools[pKey];
    if (!pool) {
        const auto load = [this](const std::string& pName) {
            return std::static_pointer_cast<Engine::Template>(mCache.Load(pName, AssetClass::Of<Engine::Template>()));
        };
        pool = std::make_shared<InstancePool>(pKey, pDefinition, GetRoot(pKey, pDefinition), load, mAdapter);
    }
    return *pool;
}

InstancePool* PoolService::FindPool(std::string_view pKey) const {
    const auto pool = mPools.find(pKey);
    return pool == mPools.end() ? nullptr : pool->second.get();
}

// A key whose definition is not for entities gives null without a log entry; only an empty key is
// reported here.
SceneObject* PoolService::Spawn(const std::string& pKey, const SpawnPlace& pPlace, std::optional<RecycleMode> pMode,
                                float pDelay) {
    if (pKey.empty()) {
        Log::Error("[Pool] Spawn failed: key is null or empty.");
        return nullptr;
    }
    const PoolDefinition& definition = GetDefinition(pKey, AssetKind::SceneObject);
    return definition.Kind == PoolEntryKind::Entity ? GetPool(pKey, definition).Spawn(pPlace, pMode, pDelay) : nullptr;
}

Task<SceneObject*> PoolService::SpawnAsync(std::string pKey, SpawnPlace pPlace,
                                           std::function<void(SceneObject*)> pSpawned) {
    // The game may end while this waits.
    const auto isOver = [this] { return sInstance != this; };
    // Read before the first wait, because the definition and the service itself may be gone
    // afterwards. For the same reason every condition below asks isOver first and touches members
    // only if it is false.
    const bool isForHall = GetDefinition(pKey, AssetKind::SceneObject).PauseInstanceLeaveHall;
    const auto isWelcome = [&] { return isOver() || mInHall || !isForHall; };
    if (!isWelcome()) {
        co_await Engine::Until(isWelcome);
    }
    if (isOver()) {
        co_return nullptr;
    }
    if (mCache.IsLoaded(pKey)) {
        co_await Engine::NextFrame();
    } else if (!pKey.empty()) {
        co_await mCache.LoadAsync(pKey, AssetClass::Of<Engine::Template>(), true, pPlace.Priority);
    }
    // TakeSpawnSlot comes last because asking it uses up a slot. A spawn that still waits for the
    // hall must not take one from those that could go.
    const auto mayGo = [&] { return isOver() || (isWelcome() && TakeSpawnSlot()); };
    co_await Engine::Until(mayGo);
    if (isOver()) {
        co_return nullptr;
    }
    // The parent may have been destroyed during the waits, and then nothing is spawned. The object
    // is kept as a handle because it can go away too while the task waits below.
    const Engine::Handle<SceneObject> object = pPlace.Parent.Gone() ? nullptr : Spawn(pKey, pPlace);
    Engine::Call(pSpawned, object);
    // From level 2 on the task ends without this wait. Below that, a player who entered the hall
    // at second 100 lets it end once the clock is past 110; leaving the hall starts the count
    // anew.
    const auto isCalm = [&] {
        return isOver() || mGame.CurrentLevel() >= 2 ||
               (mInHall && mInHallSince && Clock::RealTime() - *mInHallSince > 10);
    };
    if (!isCalm()) {
        co_await Engine::Until(isCalm);
    }
    co_return object;
}

// Counts the spawns of the current frame and starts again at 0 when the frame number changes. With
// a limit of 3, the calls that see 0, 1 and 2 pass and the next is refused until a later frame.
bool PoolService::TakeSpawnSlot() {
    if (std::exchange(mSpawnFrame, Clock::Frame()) != Clock::Frame()) {
        mSpawnsInFrame = 0;
    }
    return mSpawnsInFrame++ < ZelFramework::Routine::MaxWaitCount;
}

void PoolService::LimitAsyncLoadQueue(int pMost) {
    ZelFramework::Routine::MaxWaitCount = pMost;
}

// Any delay other than 0 takes the waiting path, where a negative one is raised to 0 seconds.
void PoolService::Recycle(SceneObject* pObject, double pDelay) {
    if (!pObject) {
        return;
    }
    if (pDelay != 0) {
        mRoutines.Start(RecycleLater(pObject, pDelay));
    } else if (auto* instance = pObject->Get<PooledInstance>()) {
        instance->GoBack();
    } else {
        pObject->Destroy();
    }
}

Task<> PoolService::RecycleLater(Engine::Handle<SceneObject> pObject, double pDelay) {
    const auto uses = [&] {
        const auto* instance = pObject->Get<PooledInstance>();
        return instance ? instance->Uses() : 0;
    };
    // Remembers which use the delayed recycle was meant for. If the count is 3 now and 4 after the
    // wait, the object is left to its new user. Objects from no pool count as 0 both times and are
    // destroyed.
    const int use = uses();
    co_await Engine::UnscaledSeconds(std::max(pDelay, 0.0));
    // It may have come back meanwhile and have another user.
    if (pObject && uses() == use) {
        Recycle(pObject);
    }
}

// ---- Assets

bool PoolService::MayLoad(std::string_view pKey, const AssetClass& pClass) const {
    const AssetKind kind = KindOf(pClass);
    return kind == AssetKind::SceneObject || GetDefinition(pKey, kind).Kind == PoolEntryKind::Asset;
}

std::shared_ptr<Engine::Asset> PoolService::LoadAsset(std::string_view pKey, const AssetClass& pClass, bool pPreload) {
    return MayLoad(pKey, pClass) ? mCache.Load(pKey, pClass, pPreload) : nullptr;
}

Task<std::shared_ptr<Engine::Asset>> PoolService::LoadAssetAsync(std::string pKey, const AssetClass& pClass,
                                                                 bool pPreload) {
    if (!MayLoad(pKey, pClass)) {
        co_return nullptr;
    }
    co_return co_await mCache.LoadAsync(std::move(pKey), pClass, pPreload);
}

// ---- Filling ahead of use

Task<> PoolService::Preload(std::string pKey, int pPerFrame, int pCount, double pBudget) {
    const PoolDefinition& definition = GetDefinition(pKey, AssetKind::SceneObject);
    if (definition.Kind == PoolEntryKind::Entity) {
        co_await GetPool(pKey, definition).Preload(pCount, pPerFrame, pBudget);
    } else if (const AssetClass* type = ClassOf(definition.AssetKind); !type) {
        Log::Warning("[Pool] Preload " + pKey + ": nothing loads a " + NameOf(definition.AssetKind));
    } else if (!mCache.IsLoaded(pKey)) {
        co_await mCache.LoadAsync(std::move(pKey), *type, true);
    }
}

// Each task gets its own copy of the key and count, so the map need not outlive this call.
Task<> PoolService::PreloadEach(const std::map<std::string, int>& pCounts, int pPerFrame) {
    std::vector<Task<>> tasks;
    for (const auto& [key, count] : pCounts) {
        tasks.push_back(Preload(key, pPerFrame, count));
    }
    return Engine::WhenAll(std::move(tasks));
}

Task<> PoolService::PreloadAll(int pEvent, int pPerFrame, double pBudget) {
    // Works on a copy of the list, because SetDefinitions may replace it during a wait.
    // Definitions follow one another, while the entries within one load side by side.
    for (const Definition& definition : std::vector(mListed)) {
        if (definition->AutoPreloadEvent != pEvent || definition->Kind == PoolEntryKind::Class) {
            continue;
        }
        std::vector<Task<>> tasks;
        for (const PoolAssetEntry& entry : definition->BindAssets) {
            if (definition->GetInstanceSettings(entry.Name).PreloadCount > 0) {
                tasks.push_back(Preload(entry.Name, pPerFrame, 0, pBudget));
            }
        }
        if (!tasks.empty()) {
            const std::string stage = "Pool-" + definition->Key + "-" + std::to_string(Clock::Frame());
            Tolvar::LaunchTrackerMgr::MarkStart(stage);
            co_await Engine::WhenAll(std::move(tasks));
            Tolvar::LaunchTrackerMgr::MarkEnd(stage);
        }
    }
}

void PoolService::ForcePreloadAll() {
    for (const auto& [key, pool] : mPools) {
        pool->FinishPreloads();
    }
}

// ---- Trimming

void PoolService::TrimAllPools(int pMostPerPool, bool pAggressive) {
    std::vector<InstancePool*> pools;
    for (const auto& [key, pool] : mPools) {
        pools.push_back(pool.get());
    }
    // Pools with the lowest priority value are trimmed first; equal ones keep the order of their
    // keys.
    std::ranges::stable_sort(pools, {}, [](const InstancePool* pPool) { return pPool->Settings().Priority; });
    for (InstancePool* pool : pools) {
        pool->Trim(pMostPerPool, pAggressive);
    }
}

void PoolService::ClearAllPools() {
    for (const auto& [key, pool] : mPools) {
        pool->Clear();
    }
}

// An idleScale above 1 shortens the time an asset is kept: a threshold of 30 with a scale of 2
// becomes 15. A scale of 0 or less leaves the threshold unchanged, which also avoids dividing by
// zero.
void PoolService::TrimAllCache(bool pAggressive, int pMostPerPool) {
    TrimAllPools(pMostPerPool, pAggressive);
    const float scale = mAdapter.idleScale > 0 ? mAdapter.idleScale : 1;
    mCache.Trim(pAggressive, mSettings.cacheDelayReleaseThreshold / scale, mAdapter.idleScale);
}

// Pools of plain objects keep at most 4 spares each, and every instance pool may drop ten times
// its regular amount. The time is noted so that the idle watch does not repeat this at once.
void PoolService::ForceReleaseUnusedAssets() {
    mLastForcedTrim = Clock::RealTime();
    PoolUtil::TriggerTrimPool(4);
    AssetGroup::UnloadGroups(false);
    TrimAllCache(true, 10 * mSettings.trimPerPoolPerTick);
}

Task<> PoolService::TrimRegularly() {
    for (;;) {
        co_await Engine::UnscaledSeconds(mSettings.trimInterval);
        if (!PauseTrim) {
            TrimAllCache(false, mSettings.trimPerPoolPerTick);
        }
    }
}

// Input or PauseTrim restarts the idle time. An interval of 0 or less ends the routine.
Task<> PoolService::WatchForIdlePlayer() {
    double since = Clock::RealTime();
    while (mSettings.IdleCheckInterval > 0) {
        co_await Engine::NextFrame();
        const double now = Clock::RealTime();
        if (Engine::Input::AnyHeld() || !Engine::Input::Touches().empty() || PauseTrim) {
            since = now;
        } else if (now - since >= mSettings.IdleCheckInterval) {
            since = now;
            // A forced trim within the last 10 seconds, perhaps for low memory, makes this round
            // unnecessary. The idle time has restarted either way, so the next try comes a full
            // interval later.
            if (now - mLastForcedTrim > 10) {
                Log::Info("[Pool]Game is idling. Performing aggressive trim.");
                ForceReleaseUnusedAssets();
                mGame.CollectScriptGarbage();
            }
        }
    }
}

void PoolService::OnLowMemory() {
    if (!mSettings.aggressiveTrimOnLowMemory) {
        return;
    }
    const double now = Clock::RealTime();
    if (now - mLastLowMemory < 50) {
        Log::Warning(
            "Low memory event triggered again within 50 seconds. Skipping aggressive trim to avoid potential "
            "performance issues.");
        return;
    }
    // Skipped events do not move this time. After a trim at second 100, an event at 140 is ignored
    // and one at 155 trims again.
    mLastLowMemory = now;
    const Engine::Device& device = Engine::Device::Get();
    Log::Info("[Pool] Low memory detected. Performing aggressive trim. Used: " +
              std::to_string(device.ResidentMemoryMb()) + "MB, Total: " + std::to_string(device.SystemMemoryMb) + "MB");
    ForceReleaseUnusedAssets();
}

void PoolService::OnEvent(int pEvent, const ZelFramework::Value& pValue, const ZelFramework::Value&) {
    switch (pEvent) {
        case GlobalEvent::Global_GameInitDone:
            if (mGame.IsRestoringLevel()) {
                // While a level is being restored, the preload is put off until the player comes
                // back to the hall. It is taken out of mHeldBackEvent there, so it runs once.
                mHeldBackEvent = pEvent;
            } else {
                PreloadForEvent(pEvent);
            }
            break;
        case GlobalEvent::Global_StartLevel:
            PreloadForEvent(pEvent);
            SetInHall(false);
            PauseTrim = true;
            break;
        case GlobalEvent::Global_BackHall:
            SetInHall(true);
            if (const auto event = std::exchange(mHeldBackEvent, std::nullopt)) {
                PreloadForEvent(*event);
            }
            break;
        case GlobalEvent::Global_OpenUIView:
        case GlobalEvent::Global_HideUIView:
            if (pValue.Or<std::string>("") == "GameHall") {
                SetInHall(pEvent == GlobalEvent::Global_OpenUIView);
            }
            break;
        case GlobalEvent::Global_Quarn_LoadFinish: TrimAllCache(true, std::numeric_limits<int>::max()); break;
    }
}

void PoolService::PreloadForEvent(int pEvent) {
    if (mGame.CurrentLevel() >= mSettings.PreloadLimitLevel) {
        mRoutines.Start(PreloadAll(pEvent));
    }
}

// Entering again while already in the hall keeps the first time, so the ten seconds in SpawnAsync
// are not stretched. Leaving does not pause trimming; only the start of a level does.
void PoolService::SetInHall(bool pInHall) {
    mInHall = pInHall;
    if (!pInHall) {
        mInHallSince.reset();
        return;
    }
    PauseTrim = false;
    if (!mInHallSince) {
        mInHallSince = Clock::RealTime();
    }
}

std::string PoolService::GetDebugLines(bool pIncludeUnloadedAssets) const {
    using ZelFramework::Format;
    const auto percent = [](float pRate) { return Format("{0:F1}%", pRate * 100); };

    std::vector<const InstancePool*> pools;
    PoolStats all;
    for (const auto& [key, pool] : mPools) {
        const PoolStats& stats = pool->Stats();
        pools.push_back(pool.get());
        all.ActiveCount += stats.ActiveCount;
        all.InactiveCount += stats.InactiveCount;
        all.TotalCount += stats.TotalCount;
        all.HitCount += stats.HitCount;
        all.MissCount += stats.MissCount;
    }
    // The busiest pools come first.
    std::ranges::stable_sort(pools, std::greater(),
                             [](const InstancePool* pPool) { return pPool->Stats().ActiveCount; });

    std::string lines =
        Format("[Summary] Provider=AssetPack Pools={0} Active={1} Inactive={2} Total={3} HitRate={4} Assets={5}\n",
               pools.size(), all.ActiveCount, all.InactiveCount, all.TotalCount, percent(all.HitRate()),
               mCache.Entries().size());
    lines += "\n[Instance Pools]\n";
    for (const InstancePool* pool : pools) {
        const PoolStats& stats = pool->Stats();
        lines += Format(
            "{0} | A:{1} I:{2} T:{3} | Hit:{4} | Spawn:{5} Recycle:{6} | Create:{7} Destroy:{8} Trim:{9} | "
            "PeakA:{10} PeakT:{11}\n",
            pool->Key(), stats.ActiveCount, stats.InactiveCount, stats.TotalCount, percent(stats.HitRate()),
            stats.SpawnCount, stats.RecycleCount, stats.CreateCount, stats.DestroyCount, stats.TrimDestroyCount,
            stats.PeakActiveCount, stats.PeakTotalCount);
    }
    // The asset lines are built before their heading, which needs the number of entries listed.
    // The summary counts all cache entries, so it can show more.
    std::string assets;
    int count = 0;
    for (const auto& [key, entry] : mCache.Entries()) {
        if (pIncludeUnloadedAssets || entry->State != AssetCacheState::Unloaded) {
            ++count;
            assets += Format(
                "{0} | State:{1} Ref:{2} Loaded:{3} | Load:{4} Hit:{5} Use:{6} Freq:{7:F2} | Release:{8} Unload:{9}\n",
                key, NameOf(entry->State), entry->RefCount, entry->Asset != nullptr, entry->LoadCount,
                entry->CacheHitCount, entry->UseCount, entry->FrequencyScore, entry->ReleaseCount, entry->UnloadCount);
        }
    }
    return lines + Format("\n[Asset Cache]: {0} items\n", count) + assets;
}

}  // namespace ZeduvuRadur
