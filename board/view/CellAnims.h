#pragma once

#include "board/view/IEliminateView.h"

#include <array>

namespace Tolvar::Eliminate {

/// How a cell's picture stands off from where the cell is. It is put together anew in each frame from all that moves
/// the picture, so nothing has to be put back.
struct SkinPose {
    glm::vec3 Offset = glm::vec3(0);  ///< in the world
    float Angle = 0;
    glm::vec3 Scale = glm::vec3(1);
    glm::vec4 Color = glm::vec4(1);
    float Height = 0;  ///< above the board; see LightSimulator

    bool operator==(const SkinPose&) const = default;
};

/// The small answers that all cells share: to a swap that cannot be, a touch, a hit.
enum class ECellAnimType { SwapBlocked, Click, Hit, QuickShaking, Count };

class CellAnims {
public:
    CellAnims(const ViewSettings& pCfg, CellType pKind)
        : mCfg(pCfg), mClickCfg(pCfg.GetClick(pKind)), mHitCfg(pCfg.GetHit(pKind)) {}

    void Play(ECellAnimType pType);
    void PlaySwapBlocked(SwapDirection pDirection, float pEliSize);
    void Stop() { mTimers = {}; }
    void Stop(ECellAnimType pType) { Timer(pType).Stop(); }
    void AddTo(SkinPose& pPose, float pDeltaTime);

private:
    ViewTimer& Timer(ECellAnimType pType) { return mTimers[static_cast<size_t>(pType)]; }

    const ViewSettings& mCfg;
    const Shake& mClickCfg;
    const Eliminate::Hit& mHitCfg;
    std::array<ViewTimer, static_cast<size_t>(ECellAnimType::Count)> mTimers;
    glm::vec3 mNudge{0};
    /// What has been drawn for this time.
    struct Amounts {
        float PosX = 0, PosY = 0, Rotation = 0, ScaleX = 1, ScaleY = 1;
    };
    template <class Settings>
    static Amounts Draw(const Settings& pSettings);
    Amounts mHit, mShiver;
    float mPhase = 0;
};

}  // namespace Tolvar::Eliminate
