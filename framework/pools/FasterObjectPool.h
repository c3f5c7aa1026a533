#pragma once

#include "engine/core/Call.h"
#include "framework/pools/PoolSetup.h"
#include "framework/util/TypeName.h"

#include <vector>

namespace ZelFramework::Core {

/// Keeps values that would be costly to make anew, such as lists that have grown, and gives them away until they are
/// brought back. It knows nothing of what is away.
///
///     FasterObjectPool<std::vector<GridPosition>> lists({.Deinitializer = [](auto& pList) { pList.clear(); }});
template <class T>
class FasterObjectPool {
public:
    using Setup = PoolSetup<T>;

    explicit FasterObjectPool(Setup pSetup = {}) : mSetup(std::move(pSetup)), mLock(mSetup.ThreadSafe) {
        mFree.reserve(static_cast<size_t>(mSetup.InitialCapacity));
        for (int32_t i = 0; i < mSetup.InitialCapacity; ++i) {
            mFree.push_back(Create());
        }
    }
    FasterObjectPool(const FasterObjectPool&) = delete;
    FasterObjectPool& operator=(const FasterObjectPool&) = delete;
    ~FasterObjectPool() {
        for (auto item = mFree.rbegin(); item != mFree.rend(); ++item) {
            Engine::Call(mSetup.Deinitializer, *item);
            Engine::Call(mSetup.Disposer, *item);
        }
    }

    /// When none is there: a new one, or T() without pIgnoreCapacity.
    T Spawn(bool pIgnoreCapacity = true) {
        const auto lock = mLock.Hold();
        if (mFree.empty()) {
            if (!pIgnoreCapacity) {
                return T();
            }
            mFree.push_back(Create());
        }
        T item = std::move(mFree.back());
        mFree.pop_back();
        Engine::Call(mSetup.Initializer, item);
        return item;
    }

    void Despawn(T pItem, bool pDestroy = false) {
        const auto lock = mLock.Hold();
        Engine::Call(mSetup.Deinitializer, pItem);
        if (pDestroy) {
            Engine::Call(mSetup.Disposer, pItem);
        } else {
            mFree.push_back(std::move(pItem));
        }
    }

    size_t GetCount() const { return mFree.size(); }  ///< those that are there
    std::string_view GetObjectType() const { return TypeName<T>(); }

private:
    T Create() { return mSetup.Creator ? mSetup.Creator() : T(); }

    Setup mSetup;
    PoolLock mLock;
    std::vector<T> mFree;
};

}  // namespace ZelFramework::Core
