/*
 * Lends copies of one template and takes them back for the next user. Spawn takes a waiting copy
 * or makes one, places it, switches it on and starts its way of returning; Recycle puts it back
 * into its captured state and queues it, or destroys it. mWaiting runs from the oldest return to
 * the newest: spawning takes from its end, trimming from its front. Each instance holds its pool
 * by a shared pointer, and Destroy drops that pointer so that the end of the object is counted
 * once.
 */
#include "resources/InstancePool.h"

#include "engine/core/AtEnd.h"
#include "engine/core/Clock.h"
#include "engine/core/Log.h"
#include "engine/render/Particles.h"
#include "framework/logging/QsDebug.h"

#include <algorithm>
#include <cmath>

using Engine::Clock;
using Engine::SceneObject;

namespace ZeduvuRadur {
namespace {

void LogPool(const char* pWhat, const std::string& pKey, const std::string& pName = {}) {
    ZelFramework::QsDebug::Log("======> [Pool] " + std::string(pWhat) + pKey + "  " + pName, "Pool");
}

}  // namespace

// Rounds up, so 3 at a scale of 1.5 gives 5. Zero and negative counts stay as they are, which
// keeps a negative limit meaning "no limit".
int PoolAdapter::Scaled(int pCount, float pScale) {
    return pCount > 0 && pScale > 0 ? static_cast<int>(std::ceil(static_cast<float>(pCount) * pScale)) : pCount;
}

// Three hits and one miss give 0.75; a pool that nobody has used yet counts as perfect instead of
// dividing by zero.
float PoolStats::HitRate() const {
    const int spawns = HitCount + MissCount;
    return spawns < 1 ? 1 : static_cast<float>(HitCount) / static_cast<float>(spawns);
}

// ---- PooledInstance

PooledInstance::~PooledInstance() {
    // Null after InstancePool::Destroy, which has done the counting itself. What is left are
    // objects that ended in some other way.
    if (mPool) {
        mPool->Lost(*this);
    }
}

const std::string& PooledInstance::Key() const {
    return mPool->Key();
}

// Records the tree as it is now, parents before children; ResetState relies on this order. It has
// to run before a user changes the copy. The template is held as long as the instance lives.
void PooledInstance::Setup(std::shared_ptr<InstancePool> pPool, std::shared_ptr<Engine::Template> pTemplate) {
    mPool = std::move(pPool);
    mTemplate = std::move(pTemplate);
    const auto capture = [this](const auto& pSelf, SceneObject& pObject) -> void {
        // A dot in the name keeps an object out of this: its user looks after it.
        if (pObject.Name.find('.') == std::string::npos) {
            mObjects.push_back({&pObject, pObject.LocalScale(), pObject.Layer, pObject.ActiveSelf()});
            for (const auto& component : pObject.Components()) {
                auto* part = dynamic_cast<Engine::Poolable*>(component.get());
                // Renderers are recorded for their enabled flag alone, even when they are not
                // Poolable.
                const bool isSeen = dynamic_cast<Engine::Renderer*>(component.get()) &&
                                    !dynamic_cast<Engine::ParticleSystem*>(component.get());
                if (part) {
                    part->CaptureState();
                }
                if (part || isSeen) {
                    mStates.push_back({component.get(), part, component->Enabled()});
                }
            }
        }
        // Outside the test for the dot: the children of an object that is left out are still
        // recorded if their own names have none.
        for (SceneObject* child : pObject.Children()) {
            pSelf(pSelf, *child);
        }
    };
    capture(capture, Owner());
}

// The parts, those of inactive children included, are gathered once and used again while
// mPartsKnown stays set. An exception from one part is logged, and the others still get their
// call.
void PooledInstance::Tell(void (Engine::Poolable::*pWhat)()) {
    if (!std::exchange(mPartsKnown, true)) {
        mParts.clear();
        for (auto* part : Owner().GetAllInChildren<Engine::Poolable>(true)) {
            mParts.emplace_back(dynamic_cast<Engine::Component*>(part), part);
        }
    }
    for (const auto& [component, part] : mParts) {
        try {
            if (component) {
                (part->*pWhat)();
            }
        } catch (const std::exception& error) {
            Engine::Log::Warning(std::string("PooledInstance NotifyRecycled error: ") + error.what(), InstanceId());
        }
    }
}

void PooledInstance::Spawned(RecycleMode pMode, float pDelay) {
    mInPool = false;
    mStaysWhenDisabled = false;
    mMode = pMode;
    Tell(&Engine::Poolable::OnSpawned);
    // Takes mMode and not pMode, because a part may have chosen another mode in OnSpawned. The
    // delay is still the one of the spawn.
    ApplyLifecycle(mMode, pDelay);
}

// Stopping the routines first ends an earlier countdown, so a second call starts the time afresh.
// An inactive object gets no countdown.
PooledInstance& PooledInstance::ApplyLifecycle(RecycleMode pMode, float pDelay) {
    mMode = pMode;
    StopRoutines();
    if (Owner().Active() && pMode == RecycleMode::Delay) {
        StartRoutine(RecycleAfter(pDelay));
    } else if (Owner().Active() && pMode == RecycleMode::ParticleStopped) {
        StartRoutine(RecycleAfterParticles());
    }
    return *this;
}

// Holds for the current use; the next spawn clears it. The timed modes go on regardless.
PooledInstance& PooledInstance::SuppressDisableCallback(bool pSuppress) {
    mStaysWhenDisabled = pSuppress;
    return *this;
}

// Raising mUses makes a pending GoBackSoon void. mInPool is set before the object is moved or
// switched, so that an OnDisable caused by this asks for no second return.
void PooledInstance::Recycled() {
    ++mUses;
    mInPool = true;
    StopRoutines();
    Tell(&Engine::Poolable::OnRecycled);
}

void PooledInstance::ResetState() {
    std::erase_if(mStates, [](const PartState& pState) { return !pState.Component; });
    std::erase_if(mObjects, [](const ObjectState& pState) { return !pState.Object; });
    // Parents first: what plays clips puts the nodes below it back as it found them, not as they were when new.
    for (const PartState& state : mStates) {
        if (state.Component->Enabled() != state.Enabled) {
            state.Component->SetEnabled(state.Enabled);
        }
        state.Component->StopRoutines();
        if (state.Part) {
            state.Part->ResetState();
        }
    }
    // Children before their parents.
    for (auto state = mObjects.rbegin(); state != mObjects.rend(); ++state) {
        state->Object->Layer = state->Layer;
        if (state->Object->LocalScale() != state->Scale) {
            state->Object->SetLocalScale(state->Scale);
        }
        if (state->Object->ActiveSelf() != state->Active) {
            state->Object->SetActive(state->Active);
        }
    }
}

void PooledInstance::GoBack() {
    if (mPool) {
        mPool->Recycle(*this);
    }
}

// The use number guards against a late return: asked in use 4, it does nothing if the object has
// meanwhile gone back and mUses is 5, even when it is lent again. The lambda takes parameters
// instead of captures, because the lambda object is gone before the coroutine resumes.
void PooledInstance::GoBackSoon() {
    // The next frame is early enough: somebody is just switching it, or running a part of it.
    Engine::Forget([](Engine::Handle<PooledInstance> pSelf, int pUse) -> Engine::Task<> {
        co_await Engine::NextFrame();
        if (pSelf && pSelf->mUses == pUse) {
            pSelf->GoBack();
        }
    }(this, mUses));
}

Engine::Task<> PooledInstance::RecycleAfter(float pDelay) {
    co_await Engine::Seconds(pDelay);
    GoBackSoon();
}

Engine::Task<> PooledInstance::RecycleAfterParticles() {
    std::vector<Engine::Handle<Engine::ParticleSystem>> systems;
    for (auto* system : Owner().GetAllInChildren<Engine::ParticleSystem>()) {
        systems.emplace_back(system);
    }
    const auto play = [&] {
        return std::ranges::any_of(systems, [](const auto& pSystem) { return pSystem && pSystem->IsAlive(); });
    };
    const auto rest = [&] { return !play(); };
    // Waits for a start first; otherwise systems that have not begun to play would count as
    // finished.
    co_await Engine::Until(play);
    co_await Engine::Until(rest);
    GoBackSoon();
}

void PooledInstance::OnDisable() {
    if (!mInPool && !mStaysWhenDisabled && mMode == RecycleMode::OnDisable) {
        GoBackSoon();
    }
}

void PooledInstance::OnDestroy() {
    if (mPool && mPool->Root()) {  // else the game ends
        Tell(mInPool ? &Engine::Poolable::OnReleased : &Engine::Poolable::OnRecycled);
    }
}

// ---- InstancePool

InstancePool::InstancePool(std::string pKey, const PoolDefinition& pDefinition, SceneObject& pRoot, Loader pLoad,
                           const PoolAdapter& pAdapter)
    : mKey(std::move(pKey)),
      mName(mKey + (pDefinition.instNameEndWithClone ? "(Clone)" : "")),
      mSettings(pDefinition.DefaultSetting),
      mLimits(pDefinition.GetInstanceSettings(mKey)),
      mAdapter(pAdapter),
      mMaxInactive(PoolAdapter::Scaled(mLimits.MaxInactive, pAdapter.freeScale)),
      mMinInactive(std::max(PoolAdapter::Scaled(mLimits.MinInactive, pAdapter.freeScale), 0)),
      mLoad(std::move(pLoad)),
      mRoot(&pRoot) {}

// InactiveCount is a copy of the queue's length, so this has to follow each change of mWaiting or
// of the counts.
void InstancePool::CountPeaks() {
    mStats.InactiveCount = static_cast<int>(mWaiting.size());
    mStats.PeakActiveCount = std::max(mStats.PeakActiveCount, mStats.ActiveCount);
    mStats.PeakTotalCount = std::max(mStats.PeakTotalCount, mStats.TotalCount);
}

// Counts the copy in the total but not as active; the caller either lends it or puts it away.
PooledInstance* InstancePool::Create() {
    std::shared_ptr<Engine::Template> original = mLoad(mKey);
    if (!original) {
        Engine::Log::Error("[Pool] 预制体引用无效 " + mKey);
        return nullptr;
    }
    LogPool("创建实例 ", mKey);
    SceneObject* object = Engine::Templates::Copy(original->Object(), mRoot);
    object->Name = mName;
    auto& instance = object->Add<PooledInstance>();
    instance.Setup(shared_from_this(), std::move(original));
    ++mStats.TotalCount;
    ++mStats.CreateCount;
    return &instance;
}

// The newest comes first, which leaves the oldest to time out at the front. Entries whose object
// has ended elsewhere are dropped on the way.
PooledInstance* InstancePool::TakeWaiting() {
    while (!mWaiting.empty()) {
        SceneObject* object = mWaiting.back().Object;
        mWaiting.pop_back();
        if (object) {
            return object->Get<PooledInstance>();
        }
    }
    return nullptr;
}

SceneObject* InstancePool::Spawn(const SpawnPlace& pPlace, std::optional<RecycleMode> pMode, float pDelay) {
    PooledInstance* instance = TakeWaiting();
    ++(instance ? mStats.HitCount : mStats.MissCount);
    // Auto ignores MaxInstances. In the other modes a full pool returns null, and the miss is
    // counted all the same.
    if (!instance && (mLimits.Expandable == PoolExpandType::Auto || mStats.TotalCount < mLimits.MaxInstances)) {
        instance = Create();
    }
    if (!instance) {
        return nullptr;
    }

    SceneObject& object = instance->Owner();
    pPlace.Put(object);
    ++mStats.ActiveCount;
    ++mStats.SpawnCount;
    mStats.LastSpawnTime = Clock::RealTime();
    CountPeaks();
    // Switched on after placing, so that it does not wake up in its old place, and before Spawned,
    // which starts countdowns for active objects only.
    object.SetActive(true);
    instance->Spawned(pMode.value_or(mSettings.DefaultRecycleMode),
                      pDelay >= 0 ? pDelay : mSettings.DefaultRecycleDelay);
    return &object;
}

// The new entry goes to the end with the current time, which keeps mWaiting sorted by age. A part
// that fails to reset is logged, and the object waits for reuse anyway.
void InstancePool::PutAway(PooledInstance& pInstance, bool pPreload) {
    pInstance.Recycled();
    SceneObject& object = pInstance.Owner();
    object.SetParent(mRoot, false);
    object.Name = mName;
    try {
        pInstance.ResetState();
    } catch (const std::exception& error) {
        Engine::Log::Warning(std::string("GoStateHandler OnRecycled : ") + error.what(), pInstance.InstanceId());
    }
    mWaiting.push_back({&object, Clock::RealTime(), pPreload});
}

void InstancePool::Recycle(PooledInstance& pInstance) {
    if (pInstance.IsInPool()) {
        return;
    }
    // Destroy drops the instance's pointer to the pool, which may be the last one; this keeps the
    // pool alive until the counts are done.
    const auto alive = shared_from_this();
    // Whoever has changed an object beyond repair says so with this mark.
    constexpr std::string_view Spoilt = "__release";
    SceneObject& object = pInstance.Owner();
    const bool spoilt = object.Name == Spoilt ||
                        std::ranges::any_of(object.Children(), [](SceneObject* c) { return c->Name == Spoilt; });
    --mStats.ActiveCount;
    // With a limit of 5 and 5 waiting, this one is destroyed; a limit of 0 keeps none, a negative
    // one keeps all.
    if (!mRoot || spoilt || (mMaxInactive >= 0 && static_cast<int>(mWaiting.size()) >= mMaxInactive)) {
        // Marks it as in the pool, so that Lost does not lower ActiveCount a second time.
        pInstance.Recycled();
        Destroy(pInstance);
    } else {
        ++mStats.RecycleCount;
        mStats.LastRecycleTime = Clock::RealTime();
        PutAway(pInstance, false);
    }
    CountPeaks();
}

// Expects an instance that is already marked as in the pool. Counting and telling the parts come
// before the pointer is reset; after that neither OnDestroy nor the destructor repeats them.
void InstancePool::Destroy(PooledInstance& pInstance) {
    LogPool("资源销毁 ", mKey, pInstance.Owner().Name);
    ++mStats.TrimDestroyCount;
    Lost(pInstance);
    pInstance.Tell(&Engine::Poolable::OnReleased);
    pInstance.mPool.reset();
    pInstance.Owner().DestroyNow();
}

// Needs a queue that is not empty. The entry goes first, and an object that has already ended
// leaves nothing more to do.
void InstancePool::DestroyOldest() {
    SceneObject* object = mWaiting.front().Object;
    mWaiting.erase(mWaiting.begin());
    if (object) {
        LogPool("超出空闲时间 触发 资源销毁 ", mKey, object->Name);
        Destroy(*object->Get<PooledInstance>());
    }
}

void InstancePool::Lost(const PooledInstance& pInstance) {
    if (!pInstance.IsInPool()) {
        --mStats.ActiveCount;
    }
    --mStats.TotalCount;
    ++mStats.DestroyCount;
}

// An aggressive trim takes whatever is no preload, unless the mode forbids it; the rest falls
// under the normal rules. An idle time of 60 seconds at an idleScale of 2 ends after 30.
bool InstancePool::IsDue(const Waiting& pWaiting, bool pAggressive) const {
    const InstanceTrimMode mode = mSettings.InstanceTrimMode;
    if (pAggressive && !pWaiting.IsPreload && mode != InstanceTrimMode::TimeoutDisableAggressive) {
        return true;
    }
    const float scale = mAdapter.idleScale > 0 ? mAdapter.idleScale : 1;
    const bool idle = Clock::RealTime() - pWaiting.Since >= mSettings.InstanceIdleSeconds / scale;
    const bool tooMany = mMaxInactive > 0 && static_cast<int>(mWaiting.size()) > mMaxInactive;
    switch (mode) {
        case InstanceTrimMode::MaxInactiveOnly: return tooMany;
        case InstanceTrimMode::IdleTimeout:
        case InstanceTrimMode::TimeoutDisableAggressive: return idle;
        case InstanceTrimMode::Hybrid: return idle || tooMany;
        default: return false;
    }
}

// Looks at the oldest entry alone. With a minimum of 2 and 3 waiting, one may go; an aggressive
// trim ignores the minimum.
bool InstancePool::CanTrim(bool pAggressive) const {
    const std::size_t floor = pAggressive ? 0 : static_cast<std::size_t>(mMinInactive);
    return mWaiting.size() > floor && IsDue(mWaiting.front(), pAggressive);
}

// A pMost below 1 still allows one.
int InstancePool::Trim(int pMost, bool pAggressive) {
    int destroyed = 0;
    for (; destroyed < std::max(pMost, 1) && CanTrim(pAggressive); ++destroyed) {
        DestroyOldest();
    }
    CountPeaks();
    return destroyed;
}

// Asks neither the policy nor the minimum, and takes preloads too. Objects in use are not touched.
void InstancePool::Clear() {
    while (!mWaiting.empty()) {
        DestroyOldest();
    }
    CountPeaks();
}

Engine::Task<> InstancePool::Preload(int pCount, int pPerFrame, double pBudget) {
    const auto alive = shared_from_this();
    co_await Engine::NextFrame();
    if (!mRoot) {
        co_return;  // the pools have ended
    }
    constexpr int MostPreloaded = 999;
    // The number that should be waiting, not the number to add: with 10 wanted and 4 waiting, 6
    // are made. The cap applies before the scale.
    const int target =
        PoolAdapter::Scaled(std::min(pCount > 0 ? pCount : mLimits.PreloadCount, MostPreloaded), mAdapter.preloadScale);
    const int perFrame = std::max(pPerFrame > 0 ? pPerFrame : mLimits.PreloadPerFrame, 1);
    const double budget = std::max(pBudget > 0 ? pBudget : 2.0, 0.01);

    ++mPreloads;
    // Preloads may overlap, and mHurry is theirs together: when the first of two ends, mPreloads
    // falls to 1 and the flag stays; the last one clears it.
    const Engine::AtEnd done([this] { mHurry = --mPreloads > 0 && mHurry; });
    int made = 0;
    double begun = Clock::RealTime();
    // Tested anew after each wait, since the pool may have been used or ended meanwhile.
    while (mRoot && static_cast<int>(mWaiting.size()) < target &&
           (mLimits.Expandable == PoolExpandType::Auto || mStats.TotalCount < mLimits.MaxInstances)) {
        PooledInstance* instance = Create();
        if (!instance) {
            break;
        }
        // The parts hear OnRecycled here without having been spawned before.
        PutAway(*instance, true);
        CountPeaks();
        // At 2 per frame it pauses after every second copy, or sooner when the budget is spent.
        // mHurry skips the pauses and makes the rest in one go.
        if (!mHurry && (++made >= perFrame || Clock::RealTime() - begun >= budget)) {
            co_await Engine::Frames(std::max(mSettings.PreloadWaitFrames, 1));
            made = 0;
            begun = Clock::RealTime();
        }
    }
}

}  // namespace ZeduvuRadur
