#pragma once

#include "framework/HashIndex.h"

#include <functional>
#include <stdexcept>
#include <utility>
#include <vector>

namespace ZelFramework {

/// A map that is walked in the order in which its keys first came. Overwriting keeps a key's place, removing keeps the
/// order of the others. Entries lie in one array: walk by position where entries may come or go meanwhile.
template <class Key, class T, class Hash = std::hash<Key>>
class OrderedMap {
public:
    using Entry = std::pair<Key, T>;

    OrderedMap() = default;
    /// Repeated keys keep the first place and the last value.
    OrderedMap(std::initializer_list<Entry> pEntries) {
        for (const Entry& entry : pEntries) {
            Set(entry.first, entry.second);
        }
    }

    T* Find(const Key& pKey) {
        const int32_t place = Place(pKey);
        return place == HashIndex::None ? nullptr : &mEntries[static_cast<size_t>(place)].second;
    }
    const T* Find(const Key& pKey) const { return const_cast<OrderedMap*>(this)->Find(pKey); }
    bool Contains(const Key& pKey) const { return Find(pKey) != nullptr; }

    /// Throws for a missing key.
    T& At(const Key& pKey) {
        T* found = Find(pKey);
        return found ? *found : throw std::out_of_range("the map has no such key");
    }
    const T& At(const Key& pKey) const { return const_cast<OrderedMap*>(this)->At(pKey); }

    /// Adds a default value for a missing key.
    T& operator[](const Key& pKey) {
        T* found = Find(pKey);
        return found ? *found : Append(pKey, T());
    }

    T& Set(const Key& pKey, T pValue) {
        if (T* found = Find(pKey)) {
            return *found = std::move(pValue);
        }
        return Append(pKey, std::move(pValue));
    }

    /// False, and nothing changed, when the key was there already.
    bool TryAdd(const Key& pKey, T pValue) {
        if (Contains(pKey)) {
            return false;
        }
        Append(pKey, std::move(pValue));
        return true;
    }

    /// False when the key was missing.
    bool Remove(const Key& pKey) {
        const int32_t place = Place(pKey);
        if (place == HashIndex::None) {
            return false;
        }
        RemoveAt(static_cast<size_t>(place));
        return true;
    }
    void RemoveAt(size_t pPosition) {
        mEntries.erase(mEntries.begin() + static_cast<std::ptrdiff_t>(pPosition));
        Reindex();
    }
    void Clear() {
        mEntries.clear();
        mIndex.Clear();
    }

    size_t Size() const { return mEntries.size(); }
    bool Empty() const { return mEntries.empty(); }
    Entry& EntryAt(size_t pPosition) { return mEntries[pPosition]; }
    const Entry& EntryAt(size_t pPosition) const { return mEntries[pPosition]; }

    auto begin() { return mEntries.begin(); }
    auto end() { return mEntries.end(); }
    auto begin() const { return mEntries.begin(); }
    auto end() const { return mEntries.end(); }

private:
    static constexpr size_t ScanLimit = 8;  // up to this size looking at all keys is faster than hashing

    int32_t Place(const Key& pKey) const {
        if (mEntries.size() > ScanLimit) {
            return mIndex.Find(Hash()(pKey),
                               [&](int32_t pPlace) { return mEntries[static_cast<size_t>(pPlace)].first == pKey; });
        }
        for (size_t i = 0; i < mEntries.size(); ++i) {
            if (mEntries[i].first == pKey) {
                return static_cast<int32_t>(i);
            }
        }
        return HashIndex::None;
    }

    T& Append(const Key& pKey, T pValue) {
        mEntries.emplace_back(pKey, std::move(pValue));
        if (mEntries.size() == ScanLimit + 1) {
            Reindex();
        } else if (mEntries.size() > ScanLimit) {
            mIndex.Add(Hash()(pKey), static_cast<int32_t>(mEntries.size() - 1));
        }
        return mEntries.back().second;
    }

    void Reindex() {
        mIndex.Clear();
        if (mEntries.size() > ScanLimit) {
            for (size_t i = 0; i < mEntries.size(); ++i) {
                mIndex.Add(Hash()(mEntries[i].first), static_cast<int32_t>(i));
            }
        }
    }

    std::vector<Entry> mEntries;
    HashIndex mIndex;
};

}  // namespace ZelFramework
