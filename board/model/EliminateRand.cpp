/*
 * Picks colours by chance and makes the seeds for it. The pickers draw a start from Rand and walk
 * round the candidates from there, so rejected colours cost no further draws. The seed makers use
 * the engine's clock and random numbers instead and leave Rand and Aside untouched.
 */
#include "board/model/EliminateRand.h"

#include "engine/core/Clock.h"
#include "engine/core/Random.h"
#include "framework/logging/HLog.h"
#include "framework/util/Format.h"

#include <algorithm>
#include <cmath>

using ZelFramework::Format;
using ZelFramework::HLog;
using ZelFramework::Extension::Contains;

namespace Tolvar::Eliminate {

namespace {

int SeedNow(int pLevel, int pFactor) {
    // The remainder keeps a non-negative sum within 0 to 72020: time 100, factor 10 and level 20
    // give 1400, while a sum of 80000 gives 7979.
    const float value = static_cast<float>(Engine::Clock::RealTime()) * static_cast<float>(pFactor) +
                        static_cast<float>(pLevel * pLevel);
    return static_cast<int>(std::fmod(std::nearbyint(static_cast<double>(value)), 72021.0));
}

}  // namespace

int EliminateRand::GetRandomColor(const std::vector<int>& pColors) {
    return pColors.at(static_cast<size_t>(Rand.GetInt(0, static_cast<int>(pColors.size()))));
}

int EliminateRand::GetRandomColor_Strips(const std::vector<int>& pColors, const std::vector<int>& pForbidden,
                                         const std::vector<int>& pUnwanted) {
    if (pForbidden.empty() && pUnwanted.empty()) {
        return GetRandomColor(pColors);
    }
    const int count = static_cast<int>(pColors.size());
    const int start = Rand.GetInt(0, count);
    std::vector<int> second;
    for (int i = 0; i < count; ++i) {
        // With colours 1 to 4, 2 forbidden, 3 unwanted and a start of 1, the walk passes 2, sets 3
        // aside and returns 4.
        const int color = pColors[static_cast<size_t>((start + i) % count)];
        if (!Contains(pForbidden, color)) {
            if (!Contains(pUnwanted, color)) {
                return color;
            }
            second.push_back(color);
        }
    }
    if (!second.empty()) {
        // With nothing forbidden, second holds all the colours but turned by the start, as {2, 3,
        // 1} for {1, 2, 3} and start 1; pColors keeps the caller's order for the drawn index.
        return GetRandomColor(pForbidden.empty() ? pColors : second);
    }
    HLog::Error("GetRandomColor_Strip1 error! color count:{0}, strips count:{1}{2}", count, pForbidden.size(),
                pUnwanted.empty() ? "" : Format(", strips2 count:{0}", pUnwanted.size()));
    return 0;
}

int EliminateRand::GetRandomColor_Strip(int pMin, int pMax, const std::vector<int>& pOthers) {
    const int count = pMax - pMin + 1;
    const int start = Rand.GetInt(0, count - 1);
    for (int i = 0; i < count - 1; ++i) {  // the last one of the round is never asked
        const int color = pMin + (start + i) % count;
        if (!Contains(pOthers, color)) {
            return color;
        }
    }
    std::string others;
    for (size_t i = 0; i < pOthers.size(); ++i) {
        others += Format(", strip{0}:{1}", i + 1, pOthers[i]);
    }
    HLog::Error("GetRandomColor_Strip{0} error! min:{1}, max:{2}{3}", pOthers.size(), pMin, pMax, others);
    return 0;
}

int EliminateRand::GenerateRandSeed(int pLevel) {
    return SeedNow(pLevel, Engine::Random::Range(7, 17));
}

// These factors lie above those of GenerateRandSeed, so the two never multiply the time by the
// same number.
int EliminateRand::RefreshRandSeed(int pLevel) {
    return SeedNow(pLevel, Engine::Random::Range(18, 37));
}

}  // namespace Tolvar::Eliminate
