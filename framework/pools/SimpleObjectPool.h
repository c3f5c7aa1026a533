#pragma once

#include "engine/core/Call.h"
#include "framework/logging/HLog.h"
#include "framework/pools/PoolSetup.h"
#include "framework/util/TypeName.h"

#include <algorithm>
#include <vector>

namespace ZelFramework::Core {

/// Lends handles of things of which a fixed number may be in use: when none is left, the one lent longest changes
/// hands. One thread only.
template <std::equality_comparable T>
class SimpleObjectPool {
public:
    explicit SimpleObjectPool(PoolSetup<T> pSetup) : mSetup(std::move(pSetup)) {
        for (int32_t i = 0; i < mSetup.InitialCapacity; ++i) {
            mFree.push_back(mSetup.Creator());
        }
    }
    SimpleObjectPool(const SimpleObjectPool&) = delete;
    SimpleObjectPool& operator=(const SimpleObjectPool&) = delete;
    ~SimpleObjectPool() {
        DespawnAll(true);
        for (T& item : mFree) {
            Engine::Call(mSetup.Disposer, item);
        }
    }

    /// T() and a line in the log when the pool has none at all and may not make one.
    T Spawn(bool pIgnoreCapacity) {
        T item{};
        if (!mFree.empty()) {
            item = std::move(mFree.back());
            mFree.pop_back();
        } else if (pIgnoreCapacity) {
            item = mSetup.Creator();
        } else if (!mUsing.empty()) {
            item = std::move(mUsing.front());
            mUsing.erase(mUsing.begin());
            Engine::Call(mSetup.Deinitializer, item);
        } else {
            HLog::Error("Spawn {0} error! 池子中无对象", TypeName<T>());
            return item;
        }
        mUsing.push_back(item);
        Engine::Call(mSetup.Initializer, item);
        return item;
    }

    /// False for what is not lent.
    bool Despawn(T pItem, bool pDestroy = false) {
        const auto found = std::find(mUsing.begin(), mUsing.end(), pItem);
        if (found == mUsing.end()) {
            return false;
        }
        mUsing.erase(found);
        TakeBack(std::move(pItem), pDestroy);
        return true;
    }
    void DespawnAll(bool pDestroy = false) {
        for (T& item : std::exchange(mUsing, {})) {
            TakeBack(std::move(item), pDestroy);
        }
    }

private:
    void TakeBack(T pItem, bool pDestroy) {
        Engine::Call(mSetup.Deinitializer, pItem);
        if (pDestroy) {
            Engine::Call(mSetup.Disposer, pItem);
        } else {
            mFree.push_back(std::move(pItem));
        }
    }

    PoolSetup<T> mSetup;
    std::vector<T> mFree;
    std::vector<T> mUsing;  // lent longest first
};

}  // namespace ZelFramework::Core
