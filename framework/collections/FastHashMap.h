/*
 * Maps keys to values by hashing each key to a bucket, which holds the slot of its newest entry;
 * from there the entries are chained through Next. Removed slots form a second chain through the
 * same field, which starts at mFree. Add and Remove keep both chains apart, and growing builds a
 * new map and moves it over this one. Slots, and pointers that Find gave, therefore hold only
 * until the map is next changed.
 */
#pragma once

#include "framework/collections/ArrayUtil.h"
#include "framework/util/Format.h"

#include <algorithm>
#include <cstdlib>
#include <functional>
#include <vector>

namespace ZelCollections::Custom {

/// A map in two flat arrays, walked from bucket to bucket and there from the newest entry to the oldest. It is rebuilt
/// when its entries reach 0.7 of its buckets, and the slot freed last is used first.
template <class TKey, class TValue, int32_t (*Grow)(int32_t) = ArrayUtil::GetCapacity>
class FastHashMap {
public:
    struct Entry {
        TKey Key;
        TValue Value;
        int32_t Next;  ///< in its bucket, or among the free ones
    };

    explicit FastHashMap(int32_t pBucketSize = 4) : mBuckets(static_cast<size_t>(std::max(pBucketSize, 1)), None) {}

    /// False, and nothing changed, when the key is there.
    bool Add(const TKey& pKey, TValue pValue) {
        if (Find(pKey)) {
            return false;
        }
        // A freed slot is used before the array grows; its Next, read before the entry is
        // overwritten, is the rest of the free chain.
        int32_t slot = mFree;
        if (slot == None) {
            slot = static_cast<int32_t>(mEntries.size());
            mEntries.push_back({});
        } else {
            mFree = At(slot).Next;
        }
        int32_t& bucket = Bucket(pKey);
        // The new entry points to the former head of the bucket and then becomes the head itself,
        // so nothing else in the chain has to change.
        At(slot) = {pKey, std::move(pValue), bucket};
        bucket = slot;
        ++mLength;
        // Checked after adding: with 4 buckets the third entry gives 0.75 and, with the default
        // Grow, leads to 16 buckets; there the twelfth is the next to do so.
        if (IsFull(mLength)) {
            Expend();
        }
        return true;
    }
    /// What is here already keeps its value.
    void AddRange(const FastHashMap& pOther) {
        // At most one step ahead of time; if that is not enough, Add grows the map further on the
        // way.
        if (pOther.mLength > 0 && IsFull(mLength + pOther.mLength)) {
            Expend();
        }
        for (const Entry& entry : pOther) {
            Add(entry.Key, entry.Value);
        }
    }

    bool Remove(const TKey& pKey, TValue* pRemoved = nullptr) {
        // Walks along the links themselves rather than the entries, so that unlinking is the same
        // for the head of a bucket and for an entry further down.
        for (int32_t* link = &Bucket(pKey); *link != None; link = &At(*link).Next) {
            const int32_t slot = *link;
            Entry& entry = At(slot);
            if (entry.Key == pKey) {
                *link = entry.Next;
                if (pRemoved) {
                    *pRemoved = std::move(entry.Value);
                }
                // Releases what key and value held, and puts the slot at the head of the free
                // chain.
                entry = {TKey(), TValue(), mFree};
                mFree = slot;
                // An empty map starts over with slot 0 instead of working through its free chain;
                // the number of buckets stays.
                if (--mLength == 0) {
                    Clear();
                }
                return true;
            }
        }
        return false;
    }
    void Clear() {
        std::fill(mBuckets.begin(), mBuckets.end(), None);
        mEntries.clear();
        mFree = None;
        mLength = 0;
    }

    TValue* Find(const TKey& pKey) {
        int32_t slot = Bucket(pKey);
        while (slot != None && !(At(slot).Key == pKey)) {
            slot = At(slot).Next;
        }
        return slot == None ? nullptr : &At(slot).Value;
    }
    const TValue* Find(const TKey& pKey) const { return const_cast<FastHashMap*>(this)->Find(pKey); }
    bool ContainsKey(const TKey& pKey) const { return Find(pKey) != nullptr; }
    /// Throws for a missing key, as does operator[].
    void Set(const TKey& pKey, TValue pValue) {
        TValue* found = Find(pKey);
        if (!found) {
            throw std::out_of_range(ZelFramework::Format("set value error! {0} not found in hash map", pKey));
        }
        *found = std::move(pValue);
    }
    TValue& operator[](const TKey& pKey) {
        if (TValue* found = Find(pKey)) {
            return *found;
        }
        throw std::out_of_range(ZelFramework::Format("get value error! {0} not found in hash map", pKey));
    }

    int32_t Length() const { return mLength; }
    int32_t BucketSize() const { return static_cast<int32_t>(mBuckets.size()); }
    /// Makes room by one step of what Grow says.
    void Expend() { Resize(Grow(BucketSize())); }
    void Resize(int32_t pBucketSize) {
        // Entries must be added anew, since their bucket depends on the number of buckets. Free
        // slots are left behind, and the order of a walk may change. If the number asked for is
        // too small, Add grows the new map by itself.
        FastHashMap larger(pBucketSize);
        for (Entry& entry : *this) {
            larger.Add(entry.Key, std::move(entry.Value));
        }
        *this = std::move(larger);
    }

    template <class Map>
    class Iterator {
    public:
        Iterator(Map& pMap, size_t pBucket) : mMap(pMap), mBucket(pBucket) { SkipEmpty(); }
        auto& operator*() const { return mMap.mEntries[static_cast<size_t>(mSlot)]; }
        Iterator& operator++() {
            // Reads the entry it stands on, so that entry must not be removed before the step: its
            // Next would then lead into the free chain.
            mSlot = (**this).Next;
            if (mSlot == None) {
                ++mBucket;
                SkipEmpty();
            }
            return *this;
        }
        bool operator==(const Iterator& pOther) const { return mBucket == pOther.mBucket && mSlot == pOther.mSlot; }

    private:
        void SkipEmpty() {
            // Stops at the first bucket with an entry, or behind the last bucket with mSlot at
            // None, which is just what end() compares equal to.
            while (mBucket < mMap.mBuckets.size() && (mSlot = mMap.mBuckets[mBucket]) == None) {
                ++mBucket;
            }
        }

        Map& mMap;
        size_t mBucket;
        int32_t mSlot = None;
    };
    auto begin() { return Iterator<FastHashMap>(*this, 0); }
    auto end() { return Iterator<FastHashMap>(*this, mBuckets.size()); }
    auto begin() const { return Iterator<const FastHashMap>(*this, 0); }
    auto end() const { return Iterator<const FastHashMap>(*this, mBuckets.size()); }

private:
    static constexpr int32_t None = -1;

    bool IsFull(int32_t pLength) const {
        return static_cast<float>(pLength) / static_cast<float>(mBuckets.size()) >= 0.7f;
    }
    int32_t& Bucket(const TKey& pKey) {
        const auto hash = static_cast<int32_t>(std::hash<TKey>()(pKey));
        // Widened before abs, because the least 32-bit number has no positive counterpart in 32
        // bits. A hash of -5 with 4 buckets gives 5 % 4, bucket 1.
        return mBuckets[static_cast<size_t>(std::abs(int64_t{hash})) % mBuckets.size()];
    }
    Entry& At(int32_t pSlot) { return mEntries[static_cast<size_t>(pSlot)]; }

    std::vector<int32_t> mBuckets;  // the newest entry of each
    std::vector<Entry> mEntries;
    int32_t mFree = None;
    int32_t mLength = 0;
};

}  // namespace ZelCollections::Custom
