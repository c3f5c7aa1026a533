#pragma once

#include "engine/core/Call.h"
#include "engine/core/Signal.h"

#include <algorithm>
#include <functional>
#include <limits>
#include <map>
#include <memory>
#include <stdexcept>
#include <typeindex>
#include <vector>

namespace ZeduvuRadur {

/// What concerns all pools of plain objects at once.
struct PoolUtil {
    static inline Engine::Signal<int> DoTrimPool;
    /// No pool keeps more than so many.
    static void TriggerTrimPool(int pKeepCount) { DoTrimPool(pKeepCount); }

    /// An object of a type that only the caller knows; null when nobody has used its pool yet.
    static std::shared_ptr<void> Get(std::type_index pType) {
        const auto pool = sPools.find(pType);
        return pool == sPools.end() ? nullptr : pool->second();
    }

private:
    template <class T>
    friend class Pool;
    static inline std::map<std::type_index, std::shared_ptr<void> (*)()> sPools;
};

/// How the objects of a pool come and go, where their constructors and hooks are not enough. What is left out is as
/// usual.
template <class T>
struct PoolBuilder {
    std::function<std::unique_ptr<T>()> Create = {};
    std::function<void(T&)> OnSpawned = {}, OnRecycled = {}, Destroy = {};
};

/// Spare objects of one type, the last one used first. They are lent: what a handle holds goes back when the handle
/// ends. An object with OnSpawned, OnRecycled or OnReleased is told. Main thread only.
///
///     const auto names = Pool<NameList>::Get();
template <class T>
class Pool {
public:
    struct GoBack {
        void operator()(T* pItem) const { Release(std::unique_ptr<T>(pItem)); }
    };
    using PoolHandle = std::unique_ptr<T, GoBack>;

    /// Makes some ahead of time, and limits how many are kept; 0 is no limit.
    static void Initialize(int pCapacity, int pMaxSize = 0) {
        if (pMaxSize < 0) {
            throw std::invalid_argument("a pool keeps no fewer than 0 objects");
        }
        State& state = Instance();
        state.MaxSize = pMaxSize == 0 ? std::numeric_limits<int>::max() : pMaxSize;
        for (int i = std::clamp(pCapacity, 0, state.MaxSize); i > 0; --i) {
            state.Spare.push_back(Create());
        }
    }
    static void SetBuilder(PoolBuilder<T> pBuilder) { Instance().Builder = std::move(pBuilder); }

    static PoolHandle Get() {
        State& state = Instance();
        std::unique_ptr<T> item;
        if (state.Spare.empty()) {
            item = Create();
        } else {
            item = std::move(state.Spare.back());
            state.Spare.pop_back();
        }
        if constexpr (requires { item->OnSpawned(); }) {
            item->OnSpawned();
        }
        Engine::Call(state.Builder.OnSpawned, *item);
        return PoolHandle(item.release());
    }

    static void Trim(int pKeepCount) {
        auto& spare = Instance().Spare;
        while (static_cast<int>(spare.size()) > std::max(pKeepCount, 0)) {
            End(*spare.back());
            spare.pop_back();
        }
    }
    static void Clear() { Trim(0); }
    static int Count() { return static_cast<int>(Instance().Spare.size()); }

private:
    struct State {
        State() {
            PoolUtil::DoTrimPool.Add([](int pKeepCount) { Trim(pKeepCount); });
            PoolUtil::sPools[typeid(T)] = []() -> std::shared_ptr<void> { return Get(); };
        }
        std::vector<std::unique_ptr<T>> Spare;
        PoolBuilder<T> Builder;
        int MaxSize = std::numeric_limits<int>::max();
    };
    static State& Instance() {
        static State sState;
        return sState;
    }

    static std::unique_ptr<T> Create() {
        const auto& create = Instance().Builder.Create;
        return create ? create() : std::make_unique<T>();
    }
    static void Release(std::unique_ptr<T> pItem) {
        if constexpr (requires { pItem->OnRecycled(); }) {
            pItem->OnRecycled();
        }
        State& state = Instance();
        Engine::Call(state.Builder.OnRecycled, *pItem);
        if (static_cast<int>(state.Spare.size()) < state.MaxSize) {
            state.Spare.push_back(std::move(pItem));
        } else {
            End(*pItem);
        }
    }
    static void End(T& pItem) {
        Engine::Call(Instance().Builder.Destroy, pItem);
        if constexpr (requires { pItem.OnReleased(); }) {
            pItem.OnReleased();
        }
    }
};

}  // namespace ZeduvuRadur
