#pragma once

#include "framework/collections/PriorityList.h"

#include <concepts>
#include <cstdint>

namespace ZelCollections::Custom {

/// Serves the value with the largest priority first, or with the smallest. Equal ones do not come in the order in which
/// they were added, but always in the same one, on which rules of the game rely.
template <class T>
class PriorityQueue {
public:
    struct PriorityItem {
        T Value{};
        int32_t Priority = 0;
    };

    explicit PriorityQueue(bool pIsDescending) : mHeap(Before{pIsDescending}) {}

    void Enqueue(T pValue, int32_t pPriority) { mHeap.Add({std::move(pValue), pPriority}); }
    /// A number may be its own priority.
    void Enqueue(T pValue) requires std::same_as<T, int32_t> { Enqueue(pValue, pValue); }

    /// Throws when the queue is empty.
    T Dequeue() { return mHeap.RemoveFirst().Value; }
    /// See PriorityList.
    bool RemoveAt(size_t pPlace) { return mHeap.RemoveAt(pPlace); }
    /// T() when the queue is empty.
    T Peek() const { return mHeap.Empty() ? T() : mHeap.First().Value; }
    void Clear() { mHeap.Clear(); }

    size_t Length() const { return mHeap.Count(); }
    const PriorityItem& operator[](size_t pPlace) const { return mHeap[pPlace]; }

private:
    struct Before {
        bool operator()(const PriorityItem& pLeft, const PriorityItem& pRight) const {
            return mIsDescending ? pLeft.Priority >= pRight.Priority : pLeft.Priority < pRight.Priority;
        }
        bool mIsDescending;
    };

    ZelFramework::PriorityList<PriorityItem, Before> mHeap;
};

using IntPriorityQueue = PriorityQueue<int32_t>;

}  // namespace ZelCollections::Custom
