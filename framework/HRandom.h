#pragma once

#include "framework/HInt.h"

#include <array>
#include <cstdint>
#include <limits>
#include <stdexcept>
#include <utility>

namespace ZelFramework::Utility {

/// The random source of all deterministic game logic: the same seed gives the same draws in the same order, for good,
/// since a recorded level keeps only its seed and the player's moves. So how many draws an operation takes is part of
/// its contract. Copying it copies the state of play.
class HRandom {
public:
    static constexpr int SCALE = 100'000;  ///< the resolution of IsTrue

    explicit HRandom(int32_t pSeed = 0) : Seed(pSeed) { Reset(); }

    int32_t Seed;           ///< counts from the next Reset on
    int32_t LastIndex = 0;  ///< draws since the last Reset

    /// Draws from pMin up to, but not including, pMax; pMin when they are equal, which takes a draw all the same.
    int32_t GetInt(int32_t pMin, int32_t pMax) {
        ++LastIndex;
        return Draw(pMin, pMax);
    }
    /// A whole number between the whole parts of the bounds.
    HMath::HInt GetHInt(HMath::HInt pMin, HMath::HInt pMax) { return GetInt(pMin.RawInt(), pMax.RawInt()); }
    /// Whether something of this probability happens. Even 0 does once in 100,000 times.
    bool IsTrue(float pProbability) {
        ++LastIndex;
        const int32_t drawn = Draw(0, SCALE);
        return drawn <= static_cast<int32_t>(pProbability * static_cast<float>(SCALE));
    }

    /// Takes n - 2 draws for n elements, none for two or fewer, which stay as they are.
    template <class List>
    void Shuffle(List& pList) {
        for (int32_t i = static_cast<int32_t>(pList.size()) - 1; i > 1; --i) {
            const int32_t j = GetInt(0, i + 1);
            using std::swap;
            swap(pList[static_cast<size_t>(i)], pList[static_cast<size_t>(j)]);
        }
    }

    void Skip(int32_t pCount) {
        for (int32_t i = 0; i < pCount; ++i) {
            GetInt(0, 1);
        }
    }

    void Reset() {
        const int32_t size = Seed == std::numeric_limits<int32_t>::min() ? Modulus : (Seed < 0 ? -Seed : Seed);
        int32_t last = 161'803'398 - size;
        int32_t next = 1;
        mState[55] = last;
        for (size_t i = 1; i < 55; ++i) {
            const size_t slot = 21 * i % 55;
            mState[slot] = next;
            next = Difference(last, next);
            last = mState[slot];
        }
        for (int round = 0; round < 4; ++round) {
            for (size_t i = 1; i < 56; ++i) {
                mState[i] = Difference(mState[i], mState[1 + (i + 30) % 55]);
            }
        }
        mRead = 0;
        mLag = 21;
        LastIndex = 0;
    }

private:
    static constexpr int32_t Modulus = std::numeric_limits<int32_t>::max();

    static int32_t Difference(int32_t pLeft, int32_t pRight) {
        const auto wrapped = static_cast<int32_t>(static_cast<uint32_t>(pLeft) - static_cast<uint32_t>(pRight));
        return wrapped < 0 ? wrapped + Modulus : wrapped;
    }

    int32_t Sample() {
        mRead = mRead == 55 ? 1 : mRead + 1;
        mLag = mLag == 55 ? 1 : mLag + 1;
        int32_t sample = Difference(mState[mRead], mState[mLag]);
        if (sample == Modulus) {
            --sample;
        }
        return mState[mRead] = sample;
    }

    int32_t Draw(int32_t pMin, int32_t pMax) {
        if (pMin > pMax) {
            throw std::invalid_argument("a random range ends before it begins");
        }
        const int64_t range = int64_t{pMax} - pMin;
        int64_t offset;
        if (range <= Modulus) {
            offset = static_cast<int64_t>(Sample() * (1.0 / Modulus) * static_cast<double>(range));
        } else {
            const int32_t size = Sample();
            const bool negative = Sample() % 2 == 0;
            const double share = ((negative ? -size : size) + 2'147'483'646.0) / 4'294'967'293.0;
            offset = static_cast<int64_t>(share * static_cast<double>(range));
        }
        return static_cast<int32_t>(static_cast<uint32_t>(offset) + static_cast<uint32_t>(pMin));
    }

    std::array<int32_t, 56> mState{};  // the first one is never read
    uint32_t mRead = 0;
    uint32_t mLag = 0;
};

}  // namespace ZelFramework::Utility
