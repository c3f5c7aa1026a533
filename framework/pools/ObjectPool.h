#pragma once

#include "engine/core/Call.h"
#include "framework/pools/PoolSetup.h"
#include "framework/util/TypeName.h"

#include <memory>
#include <vector>

namespace ZelFramework {

/// What an ObjectPool lends. It knows its place there, so that giving it back needs no search.
struct IPoolable {
    int32_t ObjectPoolIndex = 0;
};

namespace Core {

/// Lends objects that come and go all the time, and takes them back, in constant time. The object given back last is
/// lent first. The pool owns its objects for good: nobody uses one that he has given back.
///
///     ObjectPool<HintData> hints({.InitialCapacity = 100, .Deinitializer = &HintData::Reset});
///     HintData* hint = hints.Spawn();
///     hints.Despawn(hint);
template <class T>
class ObjectPool {
public:
    using Setup = PoolSetup<T, std::unique_ptr<T>>;

    explicit ObjectPool(Setup pSetup = {}) : mSetup(std::move(pSetup)), mLock(mSetup.ThreadSafe) {
        if constexpr (std::is_default_constructible_v<T>) {
            if (!mSetup.Creator) {
                mSetup.Creator = [] { return std::make_unique<T>(); };
            }
        }
        ExpandPool(mSetup.InitialCapacity);
    }
    ObjectPool(const ObjectPool&) = delete;
    ObjectPool& operator=(const ObjectPool&) = delete;
    ~ObjectPool() {
        DespawnAll();
        for (auto& item : mPool) {
            Engine::Call(mSetup.Disposer, *item);
        }
    }

    /// When all are lent: a new one, or null without pIgnoreCapacity.
    T* Spawn(bool pIgnoreCapacity = true) {
        const auto lock = mLock.Hold();
        if (mUsing == mPool.size()) {
            if (!pIgnoreCapacity) {
                return nullptr;
            }
            ExpandPool(1);
        }
        T* item = mPool[mUsing++].get();
        Engine::Call(mSetup.Initializer, *item);
        return item;
    }

    /// Only for objects of this pool. Nothing happens for null and for what is not lent.
    void Despawn(T* pItem, bool pDestroy = false) {
        const auto lock = mLock.Hold();
        if (!pItem || static_cast<size_t>(pItem->ObjectPoolIndex) >= mUsing) {
            return;
        }
        // The object stays lent until the handlers are done: they may give back others.
        Engine::Call(mSetup.Deinitializer, *pItem);
        if (pDestroy) {
            Engine::Call(mSetup.Disposer, *pItem);
        }
        Swap(static_cast<size_t>(pItem->ObjectPoolIndex), --mUsing);
        if (pDestroy) {
            Swap(mUsing, mPool.size() - 1);
            mPool.pop_back();
        }
    }

    void DespawnAll(bool pDestroy = false) {
        const auto lock = mLock.Hold();
        for (size_t i = 0; i < mUsing; ++i) {
            mPool[i]->ObjectPoolIndex = -1;  // taken back already when a handler gives it back, too
            Engine::Call(mSetup.Deinitializer, *mPool[i]);
            if (pDestroy) {
                Engine::Call(mSetup.Disposer, *mPool[i]);
            }
        }
        if (pDestroy) {
            mPool.erase(mPool.begin(), mPool.begin() + static_cast<std::ptrdiff_t>(mUsing));
        }
        mUsing = 0;
        for (int32_t index = 0; const auto& item : mPool) {
            item->ObjectPoolIndex = index++;
        }
    }
    void Reset() { DespawnAll(); }

    /// Makes free objects, or destroys as many when negative. Not while another thread uses the pool.
    void ExpandPool(int32_t pCount) {
        for (; pCount > 0; --pCount) {
            mPool.push_back(mSetup.Creator());
            mPool.back()->ObjectPoolIndex = static_cast<int32_t>(mPool.size() - 1);
        }
        for (; pCount < 0 && mPool.size() > mUsing; ++pCount) {
            Engine::Call(mSetup.Deinitializer, *mPool.back());
            Engine::Call(mSetup.Disposer, *mPool.back());
            mPool.pop_back();
        }
    }

    size_t GetCount() const { return mPool.size(); }  ///< lent or free
    size_t UsingCount() const { return mUsing; }
    const std::string& GetName() const { return mSetup.Name; }
    std::string_view GetObjectType() const { return TypeName<T>(); }

private:
    void Swap(size_t pOne, size_t pOther) {
        std::swap(mPool[pOne], mPool[pOther]);
        mPool[pOne]->ObjectPoolIndex = static_cast<int32_t>(pOne);
        mPool[pOther]->ObjectPoolIndex = static_cast<int32_t>(pOther);
    }

    Setup mSetup;
    PoolLock mLock;
    std::vector<std::unique_ptr<T>> mPool;  // first what is lent, in any order, then what is free
    size_t mUsing = 0;
};

}  // namespace Core
}  // namespace ZelFramework
