#pragma once

#include <cstddef>
#include <stdexcept>
#include <utility>
#include <vector>

namespace ZelFramework {

/// A binary heap: First() is the item that comes before all others. In which order equal items come follows from the
/// steps below and the order of adding, and callers rely on it; std::priority_queue would give another.
template <class T, class Before>
class PriorityList {
public:
    explicit PriorityList(Before pBefore = {}) : mBefore(std::move(pBefore)) {}

    size_t Count() const { return mItems.size(); }
    bool Empty() const { return mItems.empty(); }
    const T& operator[](size_t pPlace) const { return mItems[pPlace]; }
    const T& First() const { return mItems.front(); }

    void Add(T pItem) {
        mItems.push_back(std::move(pItem));
        for (size_t i = mItems.size() - 1; i > 0;) {
            size_t parent = (i - 1) / 2;
            if (!mBefore(mItems[i], mItems[parent])) {
                break;
            }
            std::swap(mItems[i], mItems[parent]);
            i = parent;
        }
    }

    /// Throws when the list is empty.
    T RemoveFirst() {
        if (mItems.empty()) {
            throw std::out_of_range("the list is empty");
        }
        std::swap(mItems.front(), mItems.back());
        T first = std::move(mItems.back());
        mItems.pop_back();
        Update();
        return first;
    }

    /// Leaves the others in their order, which may no longer be that of a heap. False for a place that there is not.
    bool RemoveAt(size_t pPlace) {
        if (pPlace >= mItems.size()) {
            return false;
        }
        mItems.erase(mItems.begin() + static_cast<std::ptrdiff_t>(pPlace));
        return true;
    }

    /// Puts the first item in its place after it has changed.
    void Update() {
        for (size_t i = 0, child = 1; child < mItems.size(); i = child, child = 2 * i + 1) {
            if (child + 1 < mItems.size() && mBefore(mItems[child + 1], mItems[child])) {
                ++child;
            }
            if (!mBefore(mItems[child], mItems[i])) {
                break;
            }
            std::swap(mItems[i], mItems[child]);
        }
    }

    void Clear() { mItems.clear(); }

private:
    Before mBefore;
    std::vector<T> mItems;
};

}  // namespace ZelFramework
