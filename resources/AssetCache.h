#pragma once

#include "engine/assets/Assets.h"
#include "engine/async/Task.h"
#include "resources/PoolDefinition.h"

#include <functional>
#include <map>

namespace Engine {
class ClipSet;
class Material;
class Sprite;
class Texture;
}  // namespace Engine

namespace ZeduvuRadur {

/// The type pool that serves a class of assets.
template <class T>
inline constexpr AssetKind KindOf = AssetKind::Object;
template <>
inline constexpr AssetKind KindOf<Engine::RawAsset> = AssetKind::TextAsset;
template <>
inline constexpr AssetKind KindOf<Engine::Sprite> = AssetKind::Sprite;
template <>
inline constexpr AssetKind KindOf<Engine::Texture> = AssetKind::Texture;
template <>
inline constexpr AssetKind KindOf<Engine::Material> = AssetKind::Material;
template <>
inline constexpr AssetKind KindOf<Engine::ClipSet> = AssetKind::AnimationClip;

enum class AssetCacheState { Unloaded, Loading, Loaded, PendingRelease, Failed };

/// What the cache knows of one key, from its first request on.
struct CachedAsset {
    std::string Key;
    AssetCacheState State = AssetCacheState::Unloaded;
    int RefCount = 0;
    int LoadCount = 0;      ///< requests that caused a load
    int CacheHitCount = 0;  ///< requests served without one
    int UseCount = 0;       ///< requests that were not preloads
    int ReleaseCount = 0;
    int UnloadCount = 0;
    int FailedCount = 0;  ///< loads in a row that gave nothing
    float FrequencyScore = 0;
    double LastFrequencyUpdateTime = 0;
    double LastUseTime = 0;
    bool IsPreload = false;  ///< the last use was one
    PoolSettings Settings;

    std::shared_ptr<Engine::AssetRequest> Request;
    std::shared_ptr<Engine::Asset> Asset;
};

/// Keeps loaded assets for their next user. Whoever loads one gets a pointer of his own: while he holds it, the asset
/// is in use; once nobody does, the key's release policy says when it goes.
class AssetCache {
public:
    /// Gives the settings of a key, which is first asked for as an asset of this kind.
    using Settings = std::function<const PoolSettings&(std::string_view pKey, AssetKind pKind)>;
    explicit AssetCache(Settings pSettings) : mSettings(std::move(pSettings)) {}

    /// Null when there is none, or none of this class; always for a preload, which only has the cache hold it.
    template <class T>
    std::shared_ptr<T> Load(std::string_view pKey, bool pPreload = false) {
        const std::shared_ptr<CachedAsset> entry = Find(pKey, KindOf<T>);
        const bool miss = !entry->Asset && entry->FailedCount < kMostFailures;
        if (miss)
            Finish(*entry, Engine::Assets::Load<T>(PathOf(pKey)));
        return Use<T>(entry, pPreload, miss);
    }

    /// All who ask while an asset is loading share the one load.
    template <class T>
    Engine::Task<std::shared_ptr<T>> LoadAsync(std::string pKey, bool pPreload = false) {
        const std::shared_ptr<CachedAsset> entry = Find(pKey, KindOf<T>);
        const bool miss = !entry->Asset && !entry->Request;
        if (miss) {
            entry->State = AssetCacheState::Loading;
            entry->Request = Engine::Assets::Request<T>(PathOf(pKey), std::numeric_limits<int>::max());
        }
        if (const std::shared_ptr<Engine::AssetRequest> request = entry->Request) {
            const std::function<bool()> done = [request] { return request->Done(); };
            const std::function<void()> load = [request] { request->Complete(); };
            co_await Engine::Wait(done, std::stop_token(), load);
            if (entry->Request == request)
                Finish(*entry, request->template Get<T>());
        }
        co_return Use<T>(entry, pPreload, miss);
    }

    bool IsLoaded(std::string_view pKey) const;

    /// Lets go of what its policy no longer keeps; pAggressive of everything that nobody uses, preloads aside. In a
    /// normal trim an asset is marked first, and goes when pDelay seconds have passed without a use. pIdleScale above 1
    /// shortens the idle times.
    void Trim(bool pAggressive, double pDelay, float pIdleScale);

    const std::map<std::string, std::shared_ptr<CachedAsset>, std::less<>>& Entries() const { return mEntries; }

private:
    static constexpr int kMostFailures = 5;

    static std::string PathOf(std::string_view pKey);
    std::shared_ptr<CachedAsset> Find(std::string_view pKey, AssetKind pKind);
    static void Finish(CachedAsset& pEntry, std::shared_ptr<Engine::Asset> pAsset);
    static void CountUse(CachedAsset& pEntry, bool pPreload, bool pMiss);
    static void GiveBack(CachedAsset& pEntry);

    template <class T>
    static std::shared_ptr<T> Use(const std::shared_ptr<CachedAsset>& pEntry, bool pPreload, bool pMiss) {
        CountUse(*pEntry, pPreload, pMiss);
        std::shared_ptr<T> asset = std::dynamic_pointer_cast<T>(pEntry->Asset);
        if (!asset || pPreload)
            return nullptr;
        ++pEntry->RefCount;
        T* bare = asset.get();
        return std::shared_ptr<T>(bare, [pEntry, asset = std::move(asset)](T*) mutable {
            asset.reset();
            GiveBack(*pEntry);
        });
    }

    Settings mSettings;
    std::map<std::string, std::shared_ptr<CachedAsset>, std::less<>> mEntries;
};

}  // namespace ZeduvuRadur
