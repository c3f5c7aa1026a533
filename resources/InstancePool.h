#pragma once

#include "engine/scene/Poolable.h"
#include "engine/scene/Templates.h"
#include "resources/IResService.h"
#include "resources/PoolDefinition.h"

namespace ZeduvuRadur {

class InstancePool;

/// How much of what the definitions ask for this device can bear.
struct PoolAdapter {
    float preloadScale = 1;
    float freeScale = 1;
    float idleScale = 1;

    /// Rounded up; counts and scales of 0 or less change nothing.
    static int Scaled(int pCount, float pScale);
};

using ZelFramework::Core::SpawnPlace;

/// Marks every object that came from a pool: what it looked like when it was new, and the way back.
class PooledInstance final : public Engine::Component {
public:
    ~PooledInstance() override;

    const std::string& Key() const;
    bool IsInPool() const { return mInPool; }
    /// Grows with every user: a recycle that was asked for later does nothing once the object has another one.
    int Uses() const { return mUses; }
    void GoBack();
    /// How it goes back this time, in place of what was said when it was lent.
    PooledInstance& ApplyLifecycle(RecycleMode pMode, float pDelay);
    /// Being switched off no longer sends it back.
    PooledInstance& SuppressDisableCallback(bool pSuppress);

    void OnChildrenChanged() override { mPartsKnown = false; }
    void OnDisable() override;
    void OnDestroy() override;

private:
    friend class InstancePool;

    void Setup(std::shared_ptr<InstancePool> pPool, std::shared_ptr<Engine::Template> pTemplate);
    void Spawned(RecycleMode pMode, float pDelay);
    void Recycled();
    void Tell(void (Engine::Poolable::*pWhat)());
    void ResetState();
    void GoBackSoon();
    Engine::Task<> RecycleAfter(float pDelay);
    Engine::Task<> RecycleAfterParticles();

    struct ObjectState {
        Engine::Handle<Engine::SceneObject> Object;
        glm::vec3 Scale;
        int Layer;
        bool Active;
    };
    struct PartState {
        Engine::Handle<Engine::Component> Component;
        Engine::Poolable* Part;  ///< null for one that only has its switch put back
        bool Enabled;
    };

    std::shared_ptr<InstancePool> mPool;
    std::shared_ptr<Engine::Template> mTemplate;
    std::vector<ObjectState> mObjects;
    std::vector<PartState> mStates;
    std::vector<std::pair<Engine::Handle<Engine::Component>, Engine::Poolable*>> mParts;
    bool mPartsKnown = false;
    bool mInPool = false;
    int mUses = 0;
    RecycleMode mMode = RecycleMode::Manual;
    bool mStaysWhenDisabled = false;
};

struct PoolStats {
    int ActiveCount = 0, InactiveCount = 0, TotalCount = 0;
    int SpawnCount = 0, RecycleCount = 0, CreateCount = 0, DestroyCount = 0, TrimDestroyCount = 0;
    int HitCount = 0, MissCount = 0;
    int PeakActiveCount = 0, PeakTotalCount = 0;
    double LastSpawnTime = 0, LastRecycleTime = 0;

    float HitRate() const;
};

/// The copies of one template: those in use, and those that wait for their next user below an inactive object. The one
/// that came back last goes out first; the one that has waited longest is the first to be destroyed.
class InstancePool : public std::enable_shared_from_this<InstancePool> {
public:
    using Loader = std::function<std::shared_ptr<Engine::Template>(const std::string& pKey)>;

    InstancePool(std::string pKey, const PoolDefinition& pDefinition, Engine::SceneObject& pRoot, Loader pLoad,
                 const PoolAdapter& pAdapter);

    const std::string& Key() const { return mKey; }
    const PoolSettings& Settings() const { return mSettings; }
    const PoolStats& Stats() const { return mStats; }
    Engine::SceneObject* Root() const { return mRoot; }

    /// Null when the template cannot be had or all instances that may exist are in use.
    Engine::SceneObject* Spawn(const SpawnPlace& pPlace, std::optional<RecycleMode> pMode, float pDelay);
    void Recycle(PooledInstance& pInstance);

    /// Makes instances until so many wait, a few in each frame. Counts below 1 mean those of the definition.
    Engine::Task<> Preload(int pCount, int pPerFrame, double pBudget);
    /// Has the preloads that are under way make all the rest at once.
    void FinishPreloads() { mHurry = mPreloads > 0; }

    /// Destroys waiting instances that are due, at most so many.
    int Trim(int pMost, bool pAggressive);
    bool CanTrim(bool pAggressive) const;
    void Clear();

private:
    friend class PooledInstance;

    struct Waiting {
        Engine::Handle<Engine::SceneObject> Object;
        double Since;
        bool IsPreload;
    };

    PooledInstance* Create();
    PooledInstance* TakeWaiting();
    void PutAway(PooledInstance& pInstance, bool pPreload);
    void Destroy(PooledInstance& pInstance);
    void DestroyOldest();
    /// An instance is gone, whoever destroyed it.
    void Lost(const PooledInstance& pInstance);
    bool IsDue(const Waiting& pWaiting, bool pAggressive) const;
    void CountPeaks();

    const std::string mKey;
    const std::string mName;
    const PoolSettings mSettings;
    const PoolInstanceSettings mLimits;  // of this key
    const PoolAdapter& mAdapter;
    const int mMaxInactive;
    const int mMinInactive;
    const Loader mLoad;
    Engine::Handle<Engine::SceneObject> mRoot;
    std::vector<Waiting> mWaiting;
    PoolStats mStats;
    int mPreloads = 0;
    bool mHurry = false;
};

}  // namespace ZeduvuRadur
