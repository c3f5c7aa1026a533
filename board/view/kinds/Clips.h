#pragma once

#include "engine/animation/Skeleton.h"

#include <vector>

namespace Tolvar::Eliminate {

/// Plays clips one after another, the last one for ever. Whatever the skeleton plays next ends that.
inline void PlayInTurn(Engine::Skeleton* pSkeleton, std::vector<std::string> pClips) {
    if (!pSkeleton) {
        return;
    }
    const std::string clip = pClips.front();
    pClips.erase(pClips.begin());
    if (pClips.empty()) {
        pSkeleton->Play(clip, true);
    } else {
        pSkeleton->Play(clip, {.OnComplete = [pSkeleton, rest = std::move(pClips)] { PlayInTurn(pSkeleton, rest); }});
    }
}

}  // namespace Tolvar::Eliminate
