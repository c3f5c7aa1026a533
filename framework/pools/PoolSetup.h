#pragma once

#include <cstdint>
#include <functional>
#include <mutex>
#include <optional>
#include <string>

namespace ZelFramework::Core {

/// How a pool treats its items. What is left out does nothing.
template <class Item, class Made = Item>
struct PoolSetup {
    int32_t InitialCapacity = 0;  ///< made at once
    std::function<Made()> Creator;
    std::function<void(Item&)> Initializer;    ///< for every item that is lent
    std::function<void(Item&)> Deinitializer;  ///< for every item that comes back or is destroyed
    std::function<void(Item&)> Disposer;       ///< for every item that is destroyed, after that
    std::string Name = {};
    bool ThreadSafe = false;
};

/// The lock that a pool has only when it was asked for. The handlers may use their pool again.
class PoolLock {
public:
    explicit PoolLock(bool pThreadSafe) {
        if (pThreadSafe) {
            mMutex.emplace();
        }
    }
    std::unique_lock<std::recursive_mutex> Hold() {
        return mMutex ? std::unique_lock(*mMutex) : std::unique_lock<std::recursive_mutex>();
    }

private:
    std::optional<std::recursive_mutex> mMutex;
};

}  // namespace ZelFramework::Core
