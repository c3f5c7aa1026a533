#include "resources/PoolService.h"

#include "resources/AssetGroup.h"
#include "resources/PoolUtil.h"

#include <algorithm>
#include <cctype>

#include "engine/animation/Clip.h"
#include "engine/core/Application.h"
#include "engine/core/Clock.h"
#include "engine/core/Device.h"
#include "engine/core/Log.h"
#include "engine/input/Input.h"
#include "engine/render/Material.h"
#include "engine/render/Sprite.h"
#include "engine/scene/RectTransform.h"
#include "engine/scene/Scene.h"
#include "framework/core/EventIds.h"
#include "framework/core/ZelDriver.h"
#include "framework/events/EventService.h"
#include "framework/util/Format.h"

using Engine::Clock;
using Engine::Log;
using Engine::SceneObject;
using Engine::Task;
using ZelFramework::GlobalEvent;
using ZelFramework::Core::ZelDriver;

namespace ZeduvuRadur {

namespace {

PoolService* sInstance = nullptr;

constexpr double kTrimInterval = 5;
constexpr int kTrimPerPool = 4;
/// How long an unused asset still waits after it was marked.
constexpr double kReleaseDelay = 30;

const char* NameOf(AssetKind pKind) {
    static constexpr const char* names[] = {"Base",      "Object",        "SceneObject",   "Component",
                                            "AudioClip", "Texture",       "TextAsset",     "Sprite",
                                            "Material",  "AnimationClip", "SettingsAsset", "SpriteAtlas"};
    return names[static_cast<int>(pKind)];
}

const char* NameOf(AssetCacheState pState) {
    static constexpr const char* names[] = {"Unloaded", "Loading", "Loaded", "PendingRelease", "Failed"};
    return names[static_cast<int>(pState)];
}

bool IsInterfaceName(std::string pKey) {
    std::ranges::transform(pKey, pKey.begin(), [](unsigned char c) { return static_cast<char>(std::tolower(c)); });
    return pKey.starts_with("ui_") || pKey.starts_with("template_ui_") ||
           std::ranges::any_of(std::initializer_list<std::string_view>{"_ui", "view", "panel", "window", "dialog",
                                                                       "popup", "component", "comps"},
                               [&](std::string_view pEnd) { return pKey.ends_with(pEnd); });
}

bool MustStay(const SceneObject& pObject) {
    constexpr std::string_view kKeep = "[keep]";
    return pObject.Name.ends_with(kKeep) ||
           std::ranges::any_of(pObject.Children(), [&](const SceneObject* c) { return c->Name == kKeep; });
}

}  // namespace

PoolService::PoolService(PoolDefinitionCollection pDefinitions, PoolAdapter pAdapter, PoolGameFacts pGame)
    : mDefinitions(std::move(pDefinitions)),
      mAdapter(pAdapter),
      mGame(std::move(pGame)),
      mRoot(SceneObject::Create("[PoolRoot]")),
      mCache([this](std::string_view pKey, AssetKind pKind) -> const PoolSettings& {
          const PoolDefinition* definition = FindDefinition(pKey, pKind);
          return definition->DefaultSetting;
      }) {
    sInstance = this;
    mRoot->KeepAcrossScenes();
    for (const PoolDefinition& definition : mDefinitions.Definitions) {
        const auto add = [&](const std::string& pKey) {
            if (!pKey.empty() && !mDefinitionOfKey.emplace(pKey, &definition).second)
                Log::Error("Duplicate pool definition key detected: '" + pKey + "', both in " + definition.Key +
                           " and " + mDefinitionOfKey[pKey]->Key +
                           ". Each key must be unique. Skipping this definition.");
        };
        if (definition.IsTypePool)
            add(NameOf(definition.AssetKind));
        else
            for (const PoolAssetEntry& entry : definition.BindAssets)
                add(entry.Name);
    }
    mLowMemoryListener = Engine::Application::Get().LowMemory.Add([this] { OnLowMemory(); });
    mRoutines.Start(TrimRegularly());
    mRoutines.Start(WatchForIdlePlayer());
}

PoolService::~PoolService() {
    if (sInstance == this)
        sInstance = nullptr;
    Engine::Application::Get().LowMemory.Remove(mLowMemoryListener);
    if (ZelDriver::GlobalEventSvc)
        ZelDriver::GlobalEventSvc->UnsubscribeByTarget(this);
    mRoutines.StopAll();
    if (mRoot)
        mRoot->DestroyNow();
}

PoolService* PoolService::Instance() {
    return sInstance;
}

void PoolService::Init() {
    for (const int event :
         {GlobalEvent::Global_GameInitDone, GlobalEvent::Global_StartLevel, GlobalEvent::Global_BackHall,
          GlobalEvent::Global_OpenUIView, GlobalEvent::Global_HideUIView, GlobalEvent::Global_Quarn_LoadFinish})
        ZelDriver::GlobalEventSvc->Subscribe<&PoolService::OnEvent>(event, *this);
}

const PoolDefinition* PoolService::FindDefinition(std::string_view pKey, AssetKind pKind) const {
    static const PoolDefinition usual;
    for (const std::string_view name : {pKey, std::string_view(NameOf(pKind)), std::string_view("Object")})
        if (const auto at = mDefinitionOfKey.find(name); at != mDefinitionOfKey.end())
            return at->second;
    return &usual;
}

SceneObject& PoolService::GetRoot(const std::string& pKey, const PoolDefinition& pDefinition) {
    const bool interface = pDefinition.IsRectTransform || IsInterfaceName(pKey);
    const std::string name = pDefinition.selfRoot ? "[pool]" + pKey : interface ? "[PoolRoot_UI]" : "[PoolRoot_GO]";
    if (SceneObject* root = mRoot->Find(name))
        return *root;
    SceneObject* root = SceneObject::Create(name, mRoot);
    if (interface) {
        Engine::RectTransform& rect = root->AddRect();
        rect.SetAnchors(glm::vec2(0), glm::vec2(1));
        rect.SetSizeDelta(glm::vec2(0));
    }
    root->SetActive(pDefinition.selfRoot && !pDefinition.DisableRoot);
    return *root;
}

InstancePool& PoolService::GetPool(const std::string& pKey) {
    std::shared_ptr<InstancePool>& pool = mPools[pKey];
    if (!pool) {
        const PoolDefinition& definition = *FindDefinition(pKey, AssetKind::SceneObject);
        pool = std::make_shared<InstancePool>(
            pKey, definition, GetRoot(pKey, definition),
            [this](const std::string& pName) { return mCache.Load<Engine::Template>(pName); }, mAdapter);
    }
    return *pool;
}

SceneObject* PoolService::Spawn(const std::string& pKey, const SpawnPlace& pPlace, std::optional<RecycleMode> pMode,
                                float pDelay) {
    if (pKey.empty()) {
        Log::Error("[Pool] Spawn failed: key is null or empty.");
        return nullptr;
    }
    return GetPool(pKey).Spawn(pPlace, pMode, pDelay);
}

Task<SceneObject*> PoolService::SpawnAsync(std::string pKey, SpawnPlace pPlace) {
    const Engine::Handle<SceneObject> parent = pPlace.Parent;
    const bool hasParent = pPlace.Parent;
    if (mCache.IsLoaded(pKey))
        co_await Engine::NextFrame();
    else
        co_await mCache.LoadAsync<Engine::Template>(pKey, true);
    const bool onlyInHall = FindDefinition(pKey, AssetKind::SceneObject)->PauseInstanceLeaveHall;
    const auto mayGo = [this, onlyInHall] { return (mInHall || !onlyInHall) && TakeSpawnSlot(); };
    co_await Engine::Until(mayGo);
    if (hasParent && !parent)
        co_return nullptr;  // whoever wanted it there is gone
    co_return Spawn(pKey, pPlace);
}

bool PoolService::TakeSpawnSlot() {
    if (std::exchange(mSpawnFrame, Clock::Frame()) != Clock::Frame())
        mSpawnsInFrame = 0;
    return mSpawnsInFrame++ < mMostSpawnsPerFrame;
}

void PoolService::Recycle(SceneObject* pObject, double pDelay) {
    if (!pObject || MustStay(*pObject))
        return;
    if (pDelay != 0)
        mRoutines.Start(RecycleLater(pObject, pDelay));
    else if (auto* instance = pObject->Get<PooledInstance>())
        instance->GoBack();
    else
        pObject->Destroy();
}

Task<> PoolService::RecycleLater(Engine::Handle<SceneObject> pObject, double pDelay) {
    const auto uses = [&] {
        const auto* instance = pObject->Get<PooledInstance>();
        return instance ? instance->Uses() : 0;
    };
    const int use = uses();
    co_await Engine::UnscaledSeconds(std::max(pDelay, 0.0));
    // It may have come back meanwhile and have another user.
    if (pObject && uses() == use)
        Recycle(pObject);
}

std::string_view PoolService::NameInAtlas(std::string_view pKey) {
    const std::size_t open = pKey.find('['), close = pKey.find(']');
    return close == std::string_view::npos || open > close ? pKey : pKey.substr(open + 1, close - open - 1);
}

void PoolService::ReportMissing(std::string_view pKey) {
    Log::Error("资源加载失败 " + std::string(pKey) + " 可能原因：1.资源不存在 2.资源类型错误");
}

Task<> PoolService::Preload(std::string pKey, int pCount, int pPerFrame) {
    const PoolDefinition& definition = *FindDefinition(pKey, AssetKind::SceneObject);
    if (definition.Kind == PoolEntryKind::Entity) {
        co_await GetPool(pKey).Preload(pCount, pPerFrame, 0);
        co_return;
    }
    switch (definition.AssetKind) {
        case AssetKind::Sprite:
            co_await mCache.LoadAsync<Engine::Sprite>(pKey, true);
            break;
        case AssetKind::Texture:
            co_await mCache.LoadAsync<Engine::Texture>(pKey, true);
            break;
        case AssetKind::Material:
            co_await mCache.LoadAsync<Engine::Material>(pKey, true);
            break;
        case AssetKind::AnimationClip:
            co_await mCache.LoadAsync<Engine::ClipSet>(pKey, true);
            break;
        case AssetKind::TextAsset:
            co_await mCache.LoadAsync<Engine::RawAsset>(pKey, true);
            break;
        default:  // whoever uses it must say what it is
            break;
    }
}

Task<> PoolService::PreloadAll(int pEvent) {
    for (const PoolDefinition& definition : mDefinitions.Definitions) {
        if (definition.AutoPreloadEvent != pEvent)
            continue;
        std::vector<Task<>> tasks;
        for (const PoolAssetEntry& entry : definition.BindAssets)
            if (definition.GetInstanceSettings(entry.Name).PreloadCount > 0)
                tasks.push_back(Preload(entry.Name));
        co_await Engine::WhenAll(std::move(tasks));
    }
}

void PoolService::TrimAllPools(int pMostPerPool, bool pAggressive) {
    std::vector<InstancePool*> pools;
    for (const auto& [key, pool] : mPools)
        pools.push_back(pool.get());
    std::ranges::stable_sort(pools, {},
                             [](const InstancePool* pPool) { return pPool->Definition().DefaultSetting.Priority; });
    for (InstancePool* pool : pools)
        pool->Trim(pMostPerPool, pAggressive);
    if (pAggressive) {
        PoolUtil::TriggerTrimPool(4);
        AssetGroup::UnloadGroups(false);
    }
    mCache.Trim(pAggressive, kReleaseDelay / std::max(mAdapter.idleScale, 0.01f), mAdapter.idleScale);
}

Task<> PoolService::TrimRegularly() {
    for (;;) {
        co_await Engine::UnscaledSeconds(kTrimInterval);
        if (!mPauseTrim)
            TrimAllPools(kTrimPerPool, false);
    }
}

Task<> PoolService::WatchForIdlePlayer() {
    double since = Clock::RealTime();
    while (mDefinitions.IdleCheckInterval > 0) {
        co_await Engine::NextFrame();
        const double now = Clock::RealTime();
        if (Engine::Input::AnyHeld() || !Engine::Input::Touches().empty() || mPauseTrim) {
            since = now;
        } else if (now - since >= mDefinitions.IdleCheckInterval) {
            since = now;
            if (now - mLastForcedTrim > 10) {
                Log::Info("[Pool]Game is idling. Performing aggressive trim.");
                ForceReleaseUnusedAssets();
                mGame.CollectScriptGarbage();
            }
        }
    }
}

void PoolService::ForceReleaseUnusedAssets() {
    mLastForcedTrim = Clock::RealTime();
    TrimAllPools(10 * kTrimPerPool, true);
}

void PoolService::OnLowMemory() {
    const double now = Clock::RealTime();
    if (now - mLastLowMemory < 50) {
        Log::Warning(
            "Low memory event triggered again within 50 seconds. Skipping aggressive trim to avoid potential "
            "performance issues.");
        return;
    }
    mLastLowMemory = now;
    const Engine::Device& device = Engine::Device::Get();
    Log::Info("[Pool] Low memory detected. Performing aggressive trim. Used: " +
              std::to_string(device.ResidentMemoryMb()) + "MB, Total: " + std::to_string(device.SystemMemoryMb) + "MB");
    ForceReleaseUnusedAssets();
}

void PoolService::OnEvent(int pEvent, const ZelFramework::Value& pValue, const ZelFramework::Value&) {
    switch (pEvent) {
        case GlobalEvent::Global_GameInitDone:
            if (mGame.IsRestoringLevel())
                mHeldBackEvent = pEvent;
            else
                PreloadForEvent(pEvent);
            break;
        case GlobalEvent::Global_StartLevel:
            PreloadForEvent(pEvent);
            mInHall = false;
            mPauseTrim = true;
            break;
        case GlobalEvent::Global_BackHall:
            SetInHall(true);
            if (const auto event = std::exchange(mHeldBackEvent, std::nullopt))
                PreloadForEvent(*event);
            break;
        case GlobalEvent::Global_OpenUIView:
        case GlobalEvent::Global_HideUIView:
            if (pValue.Or<std::string>("") == "GameHall")
                SetInHall(pEvent == GlobalEvent::Global_OpenUIView);
            break;
        case GlobalEvent::Global_Quarn_LoadFinish:
            TrimAllPools(std::numeric_limits<int>::max(), true);
            break;
    }
}

void PoolService::PreloadForEvent(int pEvent) {
    if (mGame.CurrentLevel() >= mDefinitions.PreloadLimitLevel)
        mRoutines.Start(PreloadAll(pEvent));
}

void PoolService::SetInHall(bool pInHall) {
    mInHall = pInHall;
    if (pInHall)
        mPauseTrim = false;
}

std::string PoolService::GetDebugLines() const {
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
    std::ranges::stable_sort(pools, std::greater(),
                             [](const InstancePool* pPool) { return pPool->Stats().ActiveCount; });

    std::string lines =
        Format("[Summary] Pools={0} Active={1} Inactive={2} Total={3} HitRate={4} Assets={5}\n", pools.size(),
               all.ActiveCount, all.InactiveCount, all.TotalCount, percent(all.HitRate()), mCache.Entries().size());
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
    lines += "\n[Asset Cache]\n";
    for (const auto& [key, entry] : mCache.Entries())
        if (entry->State != AssetCacheState::Unloaded)
            lines += Format("{0} | State:{1} Ref:{2} | Load:{3} Hit:{4} Use:{5} Freq:{6:F2} | Release:{7} Unload:{8}\n",
                            key, NameOf(entry->State), entry->RefCount, entry->LoadCount, entry->CacheHitCount,
                            entry->UseCount, entry->FrequencyScore, entry->ReleaseCount, entry->UnloadCount);
    return lines;
}

}  // namespace ZeduvuRadur
