/*
 * Wraps a vector and decides itself when and how far the storage grows, by asking for room before
 * it adds. Access by index is checked, while the iterators are those of the vector and are not.
 * Searching and removing by value go through Comparer, so T needs no operator== when another one
 * is given.
 */
#pragma once

#include "framework/collections/ArrayUtil.h"

#include <algorithm>
#include <functional>
#include <vector>

namespace ZelCollections::Custom {

/// A list that grows along the shared table of capacities. What is removed leaves the others in their order.
template <class T, class Comparer = std::equal_to<T>>
class FastList {
public:
    explicit FastList(int32_t pCapacity = 4) { mData.reserve(static_cast<size_t>(pCapacity)); }
    // Copying a vector need not carry over its spare room, so the capacity is reserved first and
    // the elements are assigned into it.
    FastList(const FastList& pOther) : FastList(pOther.Capacity()) { mData = pOther.mData; }
    FastList& operator=(const FastList&) = default;
    FastList(FastList&&) = default;
    FastList& operator=(FastList&&) = default;

    /// Returns its place.
    int32_t Add(T pValue) {
        // Grows before push_back would do so by its own rule: a capacity of 4 becomes 16, then 64.
        // References and iterators into the list end with that.
        if (Length() == Capacity()) {
            Expend();
        }
        mData.push_back(std::move(pValue));
        return Length() - 1;
    }
    void AddRange(const FastList& pOther) {
        // One growth for all: 3 elements and 2 more do not fit into 4, and the table gives 16 for
        // 5.
        if (Capacity() < Length() + pOther.Length()) {
            Resize(ArrayUtil::GetCapacity(Length() + pOther.Length()));
        }
        mData.insert(mData.end(), pOther.begin(), pOther.end());
    }

    /// False for a place outside the list.
    bool RemoveAt(int32_t pPlace) {
        if (pPlace < 0 || pPlace >= Length()) {
            return false;
        }
        mData.erase(mData.begin() + pPlace);
        return true;
    }
    // A value that is not found has the place -1, which RemoveAt turns down with false.
    bool Remove(const T& pValue) { return RemoveAt(IndexOf(pValue)); }
    void Clear() { mData.clear(); }

    /// The place of the first that is equal, or -1.
    int32_t IndexOf(const T& pValue) const {
        const auto found =
            std::find_if(begin(), end(), [&](const T& pElement) { return Comparer()(pElement, pValue); });
        return found == end() ? -1 : static_cast<int32_t>(found - begin());
    }
    bool Contains(const T& pValue) const { return IndexOf(pValue) >= 0; }

    int32_t Length() const { return static_cast<int32_t>(mData.size()); }
    int32_t Capacity() const { return static_cast<int32_t>(mData.capacity()); }
    void Expend() { Resize(ArrayUtil::GetCapacity(Capacity())); }
    // Only ever makes room: a capacity below the present one changes nothing, and no element is
    // dropped.
    void Resize(int32_t pCapacity) { mData.reserve(static_cast<size_t>(pCapacity)); }

    /// Throws for a place outside the list.
    T& operator[](int32_t pPlace) { return mData[CollectionsUtil::CheckIndexInRange(pPlace, Length())]; }
    const T& operator[](int32_t pPlace) const { return mData[CollectionsUtil::CheckIndexInRange(pPlace, Length())]; }
    std::vector<T> ToArray() const { return mData; }
    auto begin() { return mData.begin(); }
    auto end() { return mData.end(); }
    auto begin() const { return mData.begin(); }
    auto end() const { return mData.end(); }

private:
    std::vector<T> mData;
};

}  // namespace ZelCollections::Custom
