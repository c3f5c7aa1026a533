#pragma once

#include "framework/HRandom.h"

#include <map>

/// Random sources that anybody finds by a number, for tools. A board's own is in its environment.
namespace ZelFramework::Utility::RandomUtil {

inline std::map<int32_t, HRandom> mRandomCache;

/// Throws for a number that is taken.
inline HRandom& CreateRandom(int32_t pKey, int32_t pSeed) {
    const auto [place, isNew] = mRandomCache.try_emplace(pKey, pSeed);
    return isNew ? place->second : throw std::invalid_argument("there is a random source with this number");
}
/// Throws for an unknown one.
inline HRandom& GetRandom(int32_t pKey) {
    return mRandomCache.at(pKey);
}

}  // namespace ZelFramework::Utility::RandomUtil
