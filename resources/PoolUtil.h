#pragma once

#include "engine/core/Signal.h"

#include <algorithm>
#include <limits>
#include <memory>
#include <vector>

namespace ZeduvuRadur {

/// For all pools of plain objects at once.
struct PoolUtil {
    static inline Engine::Signal<int> DoTrimPool;
    /// No pool keeps more than so many.
    static void TriggerTrimPool(int pKeepCount) { DoTrimPool(pKeepCount); }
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
            state.Spare.push_back(std::make_unique<T>());
        }
    }

    static PoolHandle Get() {
        auto& spare = Instance().Spare;
        std::unique_ptr<T> item = spare.empty() ? std::make_unique<T>() : std::move(spare.back());
        if (!spare.empty()) {
            spare.pop_back();
        }
        if constexpr (requires { item->OnSpawned(); }) {
            item->OnSpawned();
        }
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
        }
        std::vector<std::unique_ptr<T>> Spare;
        int MaxSize = std::numeric_limits<int>::max();
    };
    static State& Instance() {
        static State sState;
        return sState;
    }

    static void Release(std::unique_ptr<T> pItem) {
        if constexpr (requires { pItem->OnRecycled(); }) {
            pItem->OnRecycled();
        }
        State& state = Instance();
        if (static_cast<int>(state.Spare.size()) < state.MaxSize) {
            state.Spare.push_back(std::move(pItem));
        } else {
            End(*pItem);
        }
    }
    static void End([[maybe_unused]] T& pItem) {
        if constexpr (requires { pItem.OnReleased(); }) {
            pItem.OnReleased();
        }
    }
};

}  // namespace ZeduvuRadur
