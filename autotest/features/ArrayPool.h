#pragma once

#include <mutex>
#include <vector>

namespace Tolvar::AutoTestNew::Feature {

/// Arrays of one length that were used before, for any thread. They still hold what they were last used for.
template <class T, size_t Length>
class ArrayPool {
public:
    static ArrayPool& Instance() {
        static ArrayPool sInstance;
        return sInstance;
    }

    /// A new one, all zeros, when there is none.
    std::vector<T> Get() {
        const std::lock_guard lock(mMutex);
        if (mFree.empty()) {
            return std::vector<T>(Length);
        }
        std::vector<T> array = std::move(mFree.back());
        mFree.pop_back();
        return array;
    }
    /// Ignores one that has been moved away.
    void Return(std::vector<T> pArray) {
        if (pArray.size() == Length) {
            const std::lock_guard lock(mMutex);
            mFree.push_back(std::move(pArray));
        }
    }

private:
    std::mutex mMutex;
    std::vector<std::vector<T>> mFree;
};

}  // namespace Tolvar::AutoTestNew::Feature
