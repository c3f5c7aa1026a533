#pragma once

#include "framework/Value.h"
#include "resources/InstancePool.h"

namespace ZeduvuRadur {

/// What the pools ask the game; the defaults suit runs without one.
struct PoolGameFacts {
    std::function<int()> CurrentLevel = [] { return 0; };
    /// The level is being put together again after the program was stopped in it.
    std::function<bool()> IsRestoringLevel = [] { return false; };
    std::function<void()> CollectScriptGarbage = [] {};
};

/// The one place from which the game gets objects and assets, by their bare file names or their paths. Objects are
/// lent: Spawn one, Recycle it, and the next user finds it as new. Assets are shared: they stay for as long as somebody
/// holds the pointer, and a while longer.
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

    // ---- Objects

    /// Null when there is no such template, or all instances that may exist are in use. A delay below 0 and no mode
    /// mean those of the key's definition.
    Engine::SceneObject* Spawn(const std::string& pKey, const SpawnPlace& pPlace = {},
                               std::optional<RecycleMode> pMode = {}, float pDelay = -1);
    /// Loads the template first, without holding up the frame, and waits for the hall where the definition says so.
    /// Completing the task by hand spawns at once.
    Engine::Task<Engine::SceneObject*> SpawnAsync(std::string pKey, SpawnPlace pPlace = {});
    /// An object that came from no pool is destroyed; one named "…[keep]" or with a child "[keep]" stays. A delay is in
    /// real seconds, a negative one means the next frame.
    void Recycle(Engine::SceneObject* pObject, double pDelay = 0);

    // ---- Assets

    template <class T>
    std::shared_ptr<T> LoadAsset(std::string_view pKey, bool pPreload = false) {
        std::shared_ptr<T> asset = mCache.Load<T>(NameInAtlas(pKey), pPreload);
        if (!asset && !pPreload)
            ReportMissing(pKey);
        return asset;
    }
    template <class T>
    Engine::Task<std::shared_ptr<T>> LoadAssetAsync(std::string pKey, bool pPreload = false) {
        return mCache.LoadAsync<T>(std::string(NameInAtlas(pKey)), pPreload);
    }

    // ---- Filling ahead of use

    /// The definitions that name this event; 0 is the start of the game.
    Engine::Task<> PreloadAll(int pEvent = 0);
    Engine::Task<> Preload(std::string pKey, int pCount = 0, int pPerFrame = 0);

    // ---- Trimming

    void TrimAllPools(int pMostPerPool, bool pAggressive);
    /// Everything that nobody uses.
    void ForceReleaseUnusedAssets();

    /// Asynchronous spawns in one frame.
    void LimitAsyncLoadQueue(int pMost) { mMostSpawnsPerFrame = pMost; }

    const std::map<std::string, std::shared_ptr<InstancePool>, std::less<>>& Pools() const { return mPools; }
    const AssetCache& Cache() const { return mCache; }
    std::string GetDebugLines() const;

private:
    /// The key's own definition, that of its kind, or the usual one.
    const PoolDefinition* FindDefinition(std::string_view pKey, AssetKind pKind) const;
    InstancePool& GetPool(const std::string& pKey);
    Engine::SceneObject& GetRoot(const std::string& pKey, const PoolDefinition& pDefinition);
    bool TakeSpawnSlot();
    void OnEvent(int pEvent, const ZelFramework::Value& pValue, const ZelFramework::Value&);
    void PreloadForEvent(int pEvent);
    void SetInHall(bool pInHall);
    void OnLowMemory();
    Engine::Task<> RecycleLater(Engine::Handle<Engine::SceneObject> pObject, double pDelay);
    Engine::Task<> TrimRegularly();
    Engine::Task<> WatchForIdlePlayer();
    static std::string_view NameInAtlas(std::string_view pKey);
    static void ReportMissing(std::string_view pKey);

    const PoolDefinitionCollection mDefinitions;
    const PoolAdapter mAdapter;
    const PoolGameFacts mGame;
    std::map<std::string, const PoolDefinition*, std::less<>> mDefinitionOfKey;

    Engine::Handle<Engine::SceneObject> mRoot;
    AssetCache mCache;
    std::map<std::string, std::shared_ptr<InstancePool>, std::less<>> mPools;

    bool mInHall = true;
    bool mPauseTrim = false;
    std::optional<int> mHeldBackEvent;
    double mLastForcedTrim = 0;
    double mLastLowMemory = 0;
    int mLowMemoryListener = 0;
    int mMostSpawnsPerFrame = 999;
    int64_t mSpawnFrame = 0;
    int mSpawnsInFrame = 0;
    Engine::Routines mRoutines;
};

}  // namespace ZeduvuRadur
