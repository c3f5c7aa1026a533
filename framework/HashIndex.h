#pragma once

#include <cstddef>
#include <cstdint>
#include <vector>

namespace ZelFramework {

/// Finds places in somebody else's array by the hash of what stands there: the look-up half of SlotSet and OrderedMap.
/// It never decides an order.
class HashIndex {
public:
    static constexpr int32_t None = -1;

    /// The place for which pMatches holds, among those added with this hash.
    template <class Matches>
    int32_t Find(size_t pHash, Matches&& pMatches) const {
        if (mCells.empty()) {
            return None;
        }
        for (size_t at = Home(pHash); mCells[at].Place != None; at = Next(at)) {
            if (mCells[at].Hash == pHash && pMatches(mCells[at].Place)) {
                return mCells[at].Place;
            }
        }
        return None;
    }

    void Add(size_t pHash, int32_t pPlace) {
        if ((mCount + 1) * 4 > mCells.size() * 3) {
            Grow();
        }
        size_t at = Home(pHash);
        while (mCells[at].Place != None) {
            at = Next(at);
        }
        mCells[at] = {pHash, pPlace};
        ++mCount;
    }

    void Remove(size_t pHash, int32_t pPlace) {
        size_t hole = Home(pHash);
        while (mCells[hole].Place != pPlace) {
            hole = Next(hole);
        }
        // Move back whatever the hole would hide from its search.
        for (size_t at = Next(hole); mCells[at].Place != None; at = Next(at)) {
            const size_t home = Home(mCells[at].Hash);
            if (((at - home) & Mask()) >= ((at - hole) & Mask())) {
                mCells[hole] = mCells[at];
                hole = at;
            }
        }
        mCells[hole].Place = None;
        --mCount;
    }

    void Clear() {
        for (Cell& cell : mCells) {
            cell.Place = None;
        }
        mCount = 0;
    }

private:
    struct Cell {
        size_t Hash = 0;
        int32_t Place = None;
    };

    size_t Mask() const { return mCells.size() - 1; }
    size_t Next(size_t pAt) const { return (pAt + 1) & Mask(); }
    // Hashes of numbers are the numbers; the product spreads them.
    size_t Home(size_t pHash) const { return (pHash * 0x9E3779B97F4A7C15u >> 32) & Mask(); }

    void Grow() {
        std::vector<Cell> old(mCells.empty() ? 8 : mCells.size() * 2);
        old.swap(mCells);
        mCount = 0;
        for (const Cell& cell : old) {
            if (cell.Place != None) {
                Add(cell.Hash, cell.Place);
            }
        }
    }

    std::vector<Cell> mCells;
    size_t mCount = 0;
};

}  // namespace ZelFramework
