#pragma once

#include "framework/HashIndex.h"

#include <functional>
#include <iterator>
#include <optional>
#include <vector>

namespace ZelFramework {

/// A set that is always walked in the same order: that of its slots. What is added takes the slot that was freed last,
/// or a new one at the end; once the set is empty, slots count from the start again. Copies keep their slots.
///
/// Adding and removing while walking is safe: the walk goes on by slot number.
template <class T, class Hash = std::hash<T>>
class SlotSet {
public:
    class Iterator {
    public:
        using iterator_category = std::forward_iterator_tag;
        using value_type = T;
        using difference_type = std::ptrdiff_t;
        using pointer = const T*;
        using reference = const T&;

        Iterator() = default;
        Iterator(const SlotSet* pSet, size_t pSlot) : mSet(pSet), mSlot(pSlot) { Skip(); }

        reference operator*() const { return *mSet->mSlots[mSlot]; }
        pointer operator->() const { return &**this; }
        Iterator& operator++() {
            ++mSlot;
            Skip();
            return *this;
        }
        Iterator operator++(int) {
            Iterator before = *this;
            ++*this;
            return before;
        }
        bool operator==(const Iterator& pOther) const {
            return AtEnd() ? pOther.AtEnd() : !pOther.AtEnd() && mSlot == pOther.mSlot;
        }

    private:
        bool AtEnd() const { return !mSet || mSlot >= mSet->mSlots.size(); }
        void Skip() {
            while (!AtEnd() && !mSet->mSlots[mSlot]) {
                ++mSlot;
            }
        }

        const SlotSet* mSet = nullptr;
        size_t mSlot = 0;
    };
    using value_type = T;
    using iterator = Iterator;
    using const_iterator = Iterator;

    /// False when it was there already.
    bool Add(const T& pItem) {
        if (Contains(pItem)) {
            return false;
        }
        size_t slot = mSlots.size();
        if (mFreed.empty()) {
            mSlots.emplace_back(pItem);
        } else {
            slot = mFreed.back();
            mFreed.pop_back();
            mSlots[slot] = pItem;
        }
        mIndex.Add(Hash()(pItem), static_cast<int32_t>(slot));
        return true;
    }

    /// False when it was not there.
    bool Remove(const T& pItem) {
        const int32_t slot = Find(pItem);
        if (slot == HashIndex::None) {
            return false;
        }
        mIndex.Remove(Hash()(pItem), slot);
        mSlots[static_cast<size_t>(slot)].reset();
        mFreed.push_back(static_cast<uint32_t>(slot));
        if (mFreed.size() == mSlots.size()) {
            mSlots.clear();
            mFreed.clear();
        }
        return true;
    }

    void Clear() {
        mSlots.clear();
        mFreed.clear();
        mIndex.Clear();
    }

    bool Contains(const T& pItem) const { return Find(pItem) != HashIndex::None; }
    size_t Size() const { return mSlots.size() - mFreed.size(); }
    bool Empty() const { return Size() == 0; }

    Iterator begin() const { return Iterator(this, 0); }
    Iterator end() const { return Iterator(); }

private:
    int32_t Find(const T& pItem) const {
        return mIndex.Find(Hash()(pItem), [&](int32_t pSlot) { return *mSlots[static_cast<size_t>(pSlot)] == pItem; });
    }

    std::vector<std::optional<T>> mSlots;
    std::vector<uint32_t> mFreed;
    HashIndex mIndex;
};

}  // namespace ZelFramework
