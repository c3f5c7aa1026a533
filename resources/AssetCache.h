#pragma once

#include "engine/assets/Assets.h"
#include "engine/async/Task.h"
#include "resources/PoolDefinition.h"

#include <functional>
#include <map>

namespace ZeduvuRadur {

/// The type pool that serves a class of assets, and the class that a type pool serves; null where it may be any.
AssetKind KindOf(const Engine::AssetClass& pClass);
const Engine::AssetClass* ClassOf(AssetKind pKind);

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

    /// Where assets come from: the packages, unless somebody sets another one. What is there already stays.
    using Provider = std::function<std::shared_ptr<Engine::AssetRequest>(
        std::string_view pKey, const Engine::AssetClass& pClass, int pPriority)>;
    void SetAssetProvider(Provider pProvider);

    /// Null when there is none, or none of this class; always for a preload, which only has the cache hold it.
    std::shared_ptr<Engine::Asset> Load(std::string_view pKey, const Engine::AssetClass& pClass, bool pPreload = false);
    /// All who ask while an asset is loading share the one load.
    Engine::Task<std::shared_ptr<Engine::Asset>> LoadAsync(std::string pKey, const Engine::AssetClass& pClass,
                                                           bool pPreload = false,
                                                           int pPriority = Engine::Assets::HighestPriority);
    bool IsLoaded(std::string_view pKey) const;

    /// Lets go of what its policy no longer keeps; pAggressive of everything that nobody uses, preloads aside. In a
    /// normal trim an asset is marked first, and goes when pDelay seconds have passed without a use. pIdleScale above 1
    /// shortens the idle times.
    void Trim(bool pAggressive, double pDelay, float pIdleScale);

    const std::map<std::string, std::shared_ptr<CachedAsset>, std::less<>>& Entries() const { return mEntries; }

private:
    static std::shared_ptr<Engine::AssetRequest> LoadFromPackages(std::string_view pKey,
                                                                  const Engine::AssetClass& pClass, int pPriority);
    std::shared_ptr<CachedAsset> Find(std::string_view pKey, AssetKind pKind);
    static std::shared_ptr<Engine::Asset> Use(const std::shared_ptr<CachedAsset>& pEntry,
                                              const Engine::AssetClass& pClass, bool pPreload, bool pMiss);

    Settings mSettings;
    Provider mProvider = &LoadFromPackages;
    std::map<std::string, std::shared_ptr<CachedAsset>, std::less<>> mEntries;
};

}  // namespace ZeduvuRadur
