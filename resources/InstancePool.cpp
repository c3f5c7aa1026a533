#include "resources/InstancePool.h"

#include <algorithm>
#include <cmath>

#include "engine/core/Clock.h"
#include "engine/core/Log.h"
#include "engine/render/Particles.h"

using Engine::Clock;
using Engine::SceneObject;

namespace ZeduvuRadur {

int PoolAdapter::Scaled(int pCount, float pScale) {
    return pCount > 0 && pScale > 0 ? static_cast<int>(std::ceil(static_cast<float>(pCount) * pScale)) : pCount;
}

float PoolStats::HitRate() const {
    const int spawns = HitCount + MissCount;
    return spawns < 1 ? 1 : static_cast<float>(HitCount) / static_cast<float>(spawns);
}

// ---- PooledInstance

PooledInstance::~PooledInstance() {
    if (mPool)
        mPool->Lost(*this);
}

const std::string& PooledInstance::Key() const {
    return mPool->Key();
}

void PooledInstance::Setup(std::shared_ptr<InstancePool> pPool, std::shared_ptr<Engine::Template> pTemplate) {
    mPool = std::move(pPool);
    mTemplate = std::move(pTemplate);
    const auto capture = [this](const auto& pSelf, SceneObject& pObject) -> void {
        // A dot in the name keeps an object out of this: its user looks after it.
        if (pObject.Name.find('.') == std::string::npos) {
            mObjects.push_back({&pObject, pObject.LocalScale(), pObject.ActiveSelf()});
            for (const auto& component : pObject.Components()) {
                if (auto* part = dynamic_cast<Engine::Poolable*>(component.get())) {
                    part->CaptureState();
                    mStates.push_back({component.get(), part, component->Enabled()});
                }
            }
        }
        for (SceneObject* child : pObject.Children())
            pSelf(pSelf, *child);
    };
    capture(capture, Owner());
}

std::vector<Engine::Poolable*>& PooledInstance::Parts() {
    if (!mPartsKnown) {
        mPartsKnown = true;
        mParts = Owner().GetAllInChildren<Engine::Poolable>(true);
    }
    return mParts;
}

void PooledInstance::Spawned(RecycleMode pMode, float pDelay) {
    mInPool = false;
    mMode = pMode;
    for (Engine::Poolable* part : Parts())
        part->OnSpawned();
    if (!Owner().Active())
        return;
    if (pMode == RecycleMode::Delay)
        StartRoutine(RecycleAfter(pDelay));
    else if (pMode == RecycleMode::ParticleStopped)
        StartRoutine(RecycleAfterParticles());
}

void PooledInstance::Recycled() {
    ++mUses;
    mInPool = true;
    StopRoutines();
    for (Engine::Poolable* part : Parts()) {
        try {
            part->OnRecycled();
        } catch (const std::exception& error) {
            Engine::Log::Warning(std::string("PooledInstance NotifyRecycled error: ") + error.what(), InstanceId());
        }
    }
}

void PooledInstance::ResetState() {
    std::erase_if(mStates, [](const PartState& pState) { return !pState.Component; });
    std::erase_if(mObjects, [](const ObjectState& pState) { return !pState.Object; });
    // Parents first: what plays clips puts the nodes below it back as it found them, not as they were when new.
    for (const PartState& state : mStates) {
        if (state.Component->Enabled() != state.Enabled)
            state.Component->SetEnabled(state.Enabled);
        state.Component->StopRoutines();
        state.Part->ResetState();
    }
    // Children before their parents.
    for (auto state = mObjects.rbegin(); state != mObjects.rend(); ++state) {
        if (state->Object->LocalScale() != state->Scale)
            state->Object->SetLocalScale(state->Scale);
        if (state->Object->ActiveSelf() != state->Active)
            state->Object->SetActive(state->Active);
    }
}

void PooledInstance::GoBack() {
    if (mPool)
        mPool->Recycle(*this);
}

Engine::Task<> PooledInstance::RecycleAfter(float pDelay) {
    co_await Engine::Seconds(pDelay);
    GoBack();
}

Engine::Task<> PooledInstance::RecycleAfterParticles() {
    const auto play = [this] {
        return std::ranges::any_of(Owner().GetAllInChildren<Engine::ParticleSystem>(),
                                   &Engine::ParticleSystem::IsAlive);
    };
    const auto rest = [play] { return !play(); };
    co_await Engine::Until(play);
    co_await Engine::Until(rest);
    GoBack();
}

void PooledInstance::OnDisable() {
    if (mInPool || mMode != RecycleMode::OnDisable)
        return;
    // In the next frame: the object is being switched off just now.
    Engine::Forget([](Engine::Handle<PooledInstance> pSelf, int pUse) -> Engine::Task<> {
        co_await Engine::NextFrame();
        if (pSelf && pSelf->mUses == pUse)
            pSelf->GoBack();
    }(this, mUses));
}

// ---- InstancePool

InstancePool::InstancePool(std::string pKey, const PoolDefinition& pDefinition, SceneObject& pRoot, Loader pLoad,
                           const PoolAdapter& pAdapter)
    : mKey(std::move(pKey)),
      mName(mKey + (pDefinition.instNameEndWithClone ? "(Clone)" : "")),
      mDefinition(pDefinition),
      mSettings(pDefinition.GetInstanceSettings(mKey)),
      mAdapter(pAdapter),
      mMaxInactive(PoolAdapter::Scaled(mSettings.MaxInactive, pAdapter.freeScale)),
      mMinInactive(std::max(PoolAdapter::Scaled(mSettings.MinInactive, pAdapter.freeScale), 0)),
      mLoad(std::move(pLoad)),
      mRoot(&pRoot) {}

void InstancePool::CountPeaks() {
    mStats.InactiveCount = static_cast<int>(mWaiting.size());
    mStats.PeakActiveCount = std::max(mStats.PeakActiveCount, mStats.ActiveCount);
    mStats.PeakTotalCount = std::max(mStats.PeakTotalCount, mStats.TotalCount);
}

PooledInstance* InstancePool::Create() {
    std::shared_ptr<Engine::Template> original = mLoad(mKey);
    if (!original) {
        Engine::Log::Error("[Pool] 预制体引用无效 " + mKey);
        return nullptr;
    }
    SceneObject* object = Engine::Templates::Copy(original->Object(), mRoot);
    object->Name = mName;
    auto& instance = object->Add<PooledInstance>();
    instance.Setup(shared_from_this(), std::move(original));
    ++mStats.TotalCount;
    ++mStats.CreateCount;
    return &instance;
}

PooledInstance* InstancePool::TakeWaiting() {
    while (!mWaiting.empty()) {
        SceneObject* object = mWaiting.back().Object;
        mWaiting.pop_back();
        if (object)
            return object->Get<PooledInstance>();
    }
    return nullptr;
}

SceneObject* InstancePool::Spawn(const SpawnPlace& pPlace, std::optional<RecycleMode> pMode, float pDelay) {
    PooledInstance* instance = TakeWaiting();
    ++(instance ? mStats.HitCount : mStats.MissCount);
    if (!instance && (mSettings.Expandable == PoolExpandType::Auto || mStats.TotalCount < mSettings.MaxInstances))
        instance = Create();
    if (!instance)
        return nullptr;

    SceneObject& object = instance->Owner();
    object.SetParent(pPlace.Parent, pPlace.KeepWorldPose);
    if (pPlace.Position)
        object.SetPosition(*pPlace.Position);
    if (pPlace.Rotation)
        object.SetRotation(*pPlace.Rotation);
    ++mStats.ActiveCount;
    ++mStats.SpawnCount;
    CountPeaks();
    object.SetActive(true);
    instance->Spawned(pMode.value_or(mDefinition.DefaultSetting.DefaultRecycleMode),
                      pDelay >= 0 ? pDelay : mDefinition.DefaultSetting.DefaultRecycleDelay);
    return &object;
}

void InstancePool::PutAway(PooledInstance& pInstance, bool pPreload) {
    pInstance.Recycled();
    SceneObject& object = pInstance.Owner();
    object.SetParent(mRoot, false);
    object.Name = mName;
    pInstance.ResetState();
    mWaiting.push_back({&object, Clock::RealTime(), pPreload});
}

void InstancePool::Recycle(PooledInstance& pInstance) {
    if (pInstance.IsInPool())
        return;
    const auto alive = shared_from_this();
    // Whoever has changed an object beyond repair says so with this mark.
    constexpr std::string_view kSpoilt = "__release";
    SceneObject& object = pInstance.Owner();
    const bool spoilt = object.Name == kSpoilt ||
                        std::ranges::any_of(object.Children(), [](SceneObject* c) { return c->Name == kSpoilt; });
    --mStats.ActiveCount;
    if (!mRoot || spoilt || (mMaxInactive >= 0 && static_cast<int>(mWaiting.size()) >= mMaxInactive)) {
        pInstance.Recycled();
        Destroy(pInstance);
    } else {
        ++mStats.RecycleCount;
        PutAway(pInstance, false);
    }
    CountPeaks();
}

void InstancePool::Destroy(PooledInstance& pInstance) {
    ++mStats.TrimDestroyCount;
    Lost(pInstance);
    pInstance.mPool.reset();
    pInstance.Owner().DestroyNow();
}

void InstancePool::DestroyOldest() {
    SceneObject* object = mWaiting.front().Object;
    mWaiting.erase(mWaiting.begin());
    if (object)
        Destroy(*object->Get<PooledInstance>());
}

void InstancePool::Lost(const PooledInstance& pInstance) {
    if (!pInstance.IsInPool())
        --mStats.ActiveCount;
    --mStats.TotalCount;
    ++mStats.DestroyCount;
}

bool InstancePool::IsDue(const Waiting& pWaiting, bool pAggressive) const {
    const InstanceTrimMode mode = mDefinition.DefaultSetting.InstanceTrimMode;
    if (pAggressive && !pWaiting.IsPreload && mode != InstanceTrimMode::TimeoutDisableAggressive)
        return true;
    const float scale = mAdapter.idleScale > 0 ? mAdapter.idleScale : 1;
    const bool idle = Clock::RealTime() - pWaiting.Since >= mDefinition.DefaultSetting.InstanceIdleSeconds / scale;
    const bool tooMany = mMaxInactive > 0 && static_cast<int>(mWaiting.size()) > mMaxInactive;
    switch (mode) {
        case InstanceTrimMode::MaxInactiveOnly:
            return tooMany;
        case InstanceTrimMode::IdleTimeout:
        case InstanceTrimMode::TimeoutDisableAggressive:
            return idle;
        case InstanceTrimMode::Hybrid:
            return idle || tooMany;
        default:
            return false;
    }
}

bool InstancePool::CanTrim(bool pAggressive) const {
    const std::size_t floor = pAggressive ? 0 : static_cast<std::size_t>(mMinInactive);
    return mWaiting.size() > floor && IsDue(mWaiting.front(), pAggressive);
}

int InstancePool::Trim(int pMost, bool pAggressive) {
    int destroyed = 0;
    for (; destroyed < std::max(pMost, 1) && CanTrim(pAggressive); ++destroyed)
        DestroyOldest();
    CountPeaks();
    return destroyed;
}

void InstancePool::Clear() {
    while (!mWaiting.empty())
        DestroyOldest();
    CountPeaks();
}

Engine::Task<> InstancePool::Preload(int pCount, int pPerFrame, double pBudget) {
    const auto alive = shared_from_this();
    co_await Engine::NextFrame();
    constexpr int kMost = 999;
    const int target =
        PoolAdapter::Scaled(std::min(pCount > 0 ? pCount : mSettings.PreloadCount, kMost), mAdapter.preloadScale);
    const int perFrame = std::max(pPerFrame > 0 ? pPerFrame : mSettings.PreloadPerFrame, 1);
    const double budget = std::max(pBudget > 0 ? pBudget : 2.0, 0.01);

    int made = 0;
    double begun = Clock::RealTime();
    while (mRoot && static_cast<int>(mWaiting.size()) < target &&
           (mSettings.Expandable == PoolExpandType::Auto || mStats.TotalCount < mSettings.MaxInstances)) {
        PooledInstance* instance = Create();
        if (!instance)
            break;
        PutAway(*instance, true);
        CountPeaks();
        if (++made >= perFrame || Clock::RealTime() - begun >= budget) {
            co_await Engine::Frames(std::max(mDefinition.DefaultSetting.PreloadWaitFrames, 1));
            made = 0;
            begun = Clock::RealTime();
        }
    }
}

}  // namespace ZeduvuRadur
