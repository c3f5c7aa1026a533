#pragma once

#include <algorithm>
#include <stdexcept>
#include <vector>

namespace GamePerformanceProfiling {

/// The newest items of a history, item 0 being the oldest of them. When it is full, the next item replaces the oldest.
template <class T>
class ProfileRingBuffer {
public:
    /// The capacity is at least 1.
    explicit ProfileRingBuffer(int pCapacity = 1) : mCapacity(static_cast<size_t>(std::max(1, pCapacity))) {}

    int Capacity() const { return static_cast<int>(mCapacity); }
    int Count() const { return static_cast<int>(mItems.size()); }

    void Add(const T& pItem) {
        if (mItems.size() < mCapacity) {
            mItems.push_back(pItem);
        } else {
            mItems[mHead] = pItem;
            mHead = (mHead + 1) % mCapacity;
        }
    }

    const T& operator[](int pIndex) const {
        if (pIndex < 0 || pIndex >= Count()) {
            throw std::out_of_range("index");
        }
        return mItems[(mHead + static_cast<size_t>(pIndex)) % mItems.size()];
    }

    std::vector<T> ToArray() const {
        std::vector<T> items(mItems);
        std::ranges::rotate(items, items.begin() + static_cast<std::ptrdiff_t>(mHead));
        return items;
    }
    /// Returns all items, the oldest first, and forgets them.
    std::vector<T> Take() {
        std::vector<T> items = ToArray();
        mItems.clear();
        mHead = 0;
        return items;
    }

private:
    size_t mCapacity;
    std::vector<T> mItems;  // grows up to the capacity
    size_t mHead = 0;       // the oldest item, once it is full
};

}  // namespace GamePerformanceProfiling
