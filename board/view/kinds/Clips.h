#pragma once

#include "engine/animation/Skeleton.h"
#include "engine/core/Call.h"

#include <functional>
#include <vector>

namespace Tolvar::Eliminate {

/// Plays clips one after another, the last one for ever; pOnLast is called when the last one begins. Any other clip
/// that the skeleton is told to play ends the series.
inline void PlayInTurn(Engine::Skeleton* pSkeleton, std::vector<std::string> pClips,
                       std::function<void()> pOnLast = {}) {
    if (!pSkeleton) {
        return;
    }
    const std::string clip = pClips.front();
    pClips.erase(pClips.begin());
    if (pClips.empty()) {
        pSkeleton->Play(clip, true);
        Engine::Call(pOnLast);
    } else {
        pSkeleton->Play(clip, {.OnComplete = [pSkeleton, rest = std::move(pClips), last = std::move(pOnLast)] {
                            PlayInTurn(pSkeleton, rest, last);
                        }});
    }
}

}  // namespace Tolvar::Eliminate
