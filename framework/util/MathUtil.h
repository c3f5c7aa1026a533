#pragma once

#include "engine/core/Random.h"

#include <glm/geometric.hpp>
#include <glm/vec3.hpp>

#include <array>
#include <cmath>
#include <cstdint>
#include <utility>

namespace ZelFramework::Utility::RuntimeUtil {

/// Mixes floats or vectors of them; goes on beyond both ends.
template <class T>
T Lerp(const T& pFrom, const T& pTo, float pShare) {
    return (pTo - pFrom) * pShare + pFrom;
}

/// The share is pShare / pMultiplier; with a multiplier of 0 nothing moves. Products wrap in 32 bits.
template <size_t Size>
std::array<int32_t, Size> Lerp(std::array<int32_t, Size> pFrom, const std::array<int32_t, Size>& pTo, int32_t pShare,
                               int32_t pMultiplier) {
    for (size_t i = 0; i < Size && pMultiplier != 0; ++i) {
        const auto way = static_cast<uint32_t>(pTo[i]) - static_cast<uint32_t>(pFrom[i]);
        const int64_t product = static_cast<int32_t>(way * static_cast<uint32_t>(pShare));
        pFrom[i] = static_cast<int32_t>(pFrom[i] + product / pMultiplier);
    }
    return pFrom;
}

/// Bits count from 1, the lowest.
constexpr int GetBit(uint8_t pData, int pIndex) {
    return pIndex < 1 || pIndex > 8 ? 0 : pData >> (pIndex - 1) & 1;
}
constexpr uint8_t SetBit(uint8_t pData, int pIndex, bool pValue) {
    const int mask = pIndex < 1 || pIndex > 8 ? 0 : 1 << (pIndex - 1);
    return static_cast<uint8_t>(pValue ? pData | mask : pData & ~mask);
}

/// Where the two lines through a point touch a circle in the XY plane, first the one clockwise of the point. pDistance
/// is that of the point from the centre.
inline std::pair<glm::vec3, glm::vec3> CalculateCircleContactPoint(const glm::vec3& pPoint, const glm::vec3& pCenter,
                                                                   float pRadius, float pDistance) {
    const glm::vec3 way = pPoint - pCenter;
    const float cosine = pRadius / pDistance;
    const float sine = std::sqrt(1 - cosine * cosine);
    const auto turned = [&](float pSine) {
        return pCenter + cosine * glm::vec3(way.x * cosine - way.y * pSine, way.y * cosine + way.x * pSine, 0);
    };
    return {turned(-sine), turned(sine)};
}
inline std::pair<glm::vec3, glm::vec3> CalculateCircleContactPoint(const glm::vec3& pPoint, const glm::vec3& pCenter,
                                                                   float pRadius) {
    return CalculateCircleContactPoint(pPoint, pCenter, pRadius, glm::distance(pPoint, pCenter));
}
/// One of the two; the distance may be left out here, too.
template <class... Distance>
glm::vec3 CalculateCircleContactPointRand(const glm::vec3& pPoint, const glm::vec3& pCenter, float pRadius,
                                          Distance... pDistance) {
    const auto [first, second] = CalculateCircleContactPoint(pPoint, pCenter, pRadius, pDistance...);
    return Engine::Random::Range(0, 2) == 0 ? first : second;
}

}  // namespace ZelFramework::Utility::RuntimeUtil
