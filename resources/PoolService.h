#pragma once

#include "framework/Value.h"
#include "resources/AssetCache.h"
#include "resources/InstancePool.h"

namespace ZeduvuRadur {

/// What the pools ask the game; the defaults suit runs without one.
struct PoolGameFacts {
    std::function<int()> CurrentLevel = [] { return std::numeric_limits<int>::max(); };
    /// The level is being put together again after the program was stopped in it.
    std::function<bool()> IsRestoringLevel = [] { return false; };
    std::function<void()> CollectScriptGarbage = [] {};
};

/// Keeps objects made from templates, and assets, for their next user. Objects are lent: Spawn one, Recycle it, and the
/// next user finds it as new. Assets are shared: they stay for as long as somebody holds the pointer, and a while
/// longer. A definition says how many, and what each key may be used for. Game code comes here by PoolExtends or
/// IResService.
///
/// It trims what is no longer used a little at a time, and thoroughly when the player rests, a land of the home world
/// has come or memory runs low.
class PoolService {
public:
    explicit PoolService(PoolDefinitionCollection pDefinitions, PoolAdapter pAdapter = {}, PoolGameFacts pGame = {});
    ~PoolService();
    static PoolService* Instance();

    /// Follows the game's events from now on: definitions preload for theirs, and what may only happen in the hall
    /// waits for it.
    void Init();

    /// Pools and assets that are there keep what held when they came.
    void SetDefinitions(std::vector<PoolDefinition> pDefinitions);
    /// Defines the pool of one more key; an error in the log when it has a definition.
    void AddPoolDefinition(const std::string& pKey, PoolDefinition pDefinition);
    /// See AssetCache.
    void SetAssetProvider(AssetCache::Provider pProvider) { mCache.SetAssetProvider(std::move(pProvider)); }

    // ---- Objects

    /// Null when there is no such template, or all instances that may exist are in use. A delay below 0 and no mode
    /// mean those of the key's definition.
    Engine::SceneObject* Spawn(const std::string& pKey, const SpawnPlace& pPlace = {},
                               std::optional<RecycleMode> pMode = {}, float pDelay = -1);
    /// Loads the template first, without holding up the frame, and waits for the hall where the definition says so.
    /// pSpawned is told at once. The task ends then, too, but for a new player only after ten seconds in the hall, so
    /// that what waits for the object does not disturb the first look at it. Completing the task by hand spawns now.
    Engine::Task<Engine::SceneObject*> SpawnAsync(std::string pKey, SpawnPlace pPlace = {},
                                                  std::function<void(Engine::SceneObject*)> pSpawned = {});
    /// An object that came from no pool is destroyed. A delay is in real seconds, a negative one means the next frame.
    void Recycle(Engine::SceneObject* pObject, double pDelay = 0);

    // ---- Assets. Null for a key whose definition is for objects, unless it is the template that is asked for.

    std::shared_ptr<Engine::Asset> LoadAsset(std::string_view pKey, const Engine::AssetClass& pClass,
                                             bool pPreload = false);
    Engine::Task<std::shared_ptr<Engine::Asset>> LoadAssetAsync(std::string pKey, const Engine::AssetClass& pClass,
                                                                bool pPreload = false);

    // ---- Filling ahead of use

    // Counts below 1 mean those of the definition. A frame ends after so many objects of a key, or when its budget of
    // seconds is used up, 2 unless it is given.

    /// The definitions that name this event; 0 is the start of the game.
    Engine::Task<> PreloadAll(int pEvent = 0, int pPerFrame = 0, double pBudget = 0);
    Engine::Task<> Preload(std::string pKey, int pPerFrame = 0, int pCount = 0, double pBudget = 0);
    /// Side by side, each key up to its count.
    Engine::Task<> PreloadEach(const std::map<std::string, int>& pCounts, int pPerFrame = 0);
    /// Has all preloads that are under way make the rest in the next frame.
    void ForcePreloadAll();

    // ---- Trimming

    bool PauseTrim = false;  ///< only what happens regularly
    void TrimAllPools(int pMostPerPool, bool pAggressive);
    /// Destroys everything that waits in them.
    void ClearAllPools();
    /// Pools and assets.
    void TrimAllCache(bool pAggressive, int pMostPerPool);
    /// Everything that nobody uses.
    void ForceReleaseUnusedAssets();

    /// Asynchronous spawns in one frame.
    static void LimitAsyncLoadQueue(int pMost);

    const std::map<std::string, std::shared_ptr<InstancePool>, std::less<>>& Pools() const { return mPools; }
    const AssetCache& Cache() const { return mCache; }
    /// Hidden, in no scene, for what else waits for its next user.
    Engine::SceneObject& ParkingRoot();
    /// The pool of a key; null before its first use.
    InstancePool* FindPool(std::string_view pKey) const;
    std::string GetDebugLines(bool pIncludeUnloadedAssets = false) const;

private:
    using Definition = std::shared_ptr<const PoolDefinition>;
    void Define(const std::string& pKey, const Definition& pDefinition);
    /// The key's own definition, that of its kind, or the usual one.
    const PoolDefinition& GetDefinition(std::string_view pKey, AssetKind pKind) const;
    bool MayLoad(std::string_view pKey, const Engine::AssetClass& pClass) const;
    InstancePool& GetPool(const std::string& pKey, const PoolDefinition& pDefinition);
    Engine::SceneObject& GetRoot(const std::string& pKey, const PoolDefinition& pDefinition);
    bool TakeSpawnSlot();
    void OnEvent(int pEvent, const ZelFramework::Value& pValue, const ZelFramework::Value&);
    void PreloadForEvent(int pEvent);
    void SetInHall(bool pInHall);
    void OnLowMemory();
    Engine::Task<> RecycleLater(Engine::Handle<Engine::SceneObject> pObject, double pDelay);
    Engine::Task<> TrimRegularly();
    Engine::Task<> WatchForIdlePlayer();

    PoolDefinitionCollection mSettings;  // its definitions are in the next two
    std::vector<Definition> mListed;
    std::map<std::string, Definition, std::less<>> mDefinitionOfKey;
    const PoolAdapter mAdapter;
    const PoolGameFacts mGame;

    Engine::Handle<Engine::SceneObject> mRoot;
    AssetCache mCache;
    std::map<std::string, std::shared_ptr<InstancePool>, std::less<>> mPools;

    bool mInHall = true;
    std::optional<double> mInHallSince;
    std::optional<int> mHeldBackEvent;
    double mLastForcedTrim = 0;
    double mLastLowMemory = 0;
    int mLowMemoryListener = 0;
    int64_t mSpawnFrame = 0;
    int mSpawnsInFrame = 0;
    Engine::Routines mRoutines;
};

}  // namespace ZeduvuRadur
