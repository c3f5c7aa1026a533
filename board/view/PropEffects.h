#pragma once

#include "board/view/EffectView.h"

#include <optional>

namespace Engine {
class TrailRenderer;
}

/// What special pieces and boosters are while they act.
namespace Tolvar::Eliminate {

/// A rocket's trail along a row or a column, and what it strikes at the board's edges.
void FireRocket(EliminatePool& pPool, bool pIsHorizontal, const glm::vec3& pPosition);

/// A fly on its way, alone or carrying another piece. The rules say where it is.
class FlyEffectView final : public EffectViewBase {
public:
    using EffectViewBase::EffectViewBase;
    void OnSpawn() override;
    void ProcessViewCmd(const ViewCmd& pCmd) override;
    /// pPair names the piece that came and the one that it came into, "fr": fly, row, column, bomb.
    void PlayWinding(std::string_view pPair, SwapDirection pDirection);

private:
    void SetVirtualHeight(float pHeight);
};

/// A booster: it comes from its button to where it is used, and does its work there.
class BoosterEffectView final : public EffectViewBase {
public:
    using EffectViewBase::EffectViewBase;
    void Fly(const glm::vec3& pBegin, const glm::vec3& pEnd);
    void OnEngineUpdate(float pDeltaTime) override;

private:
    glm::vec3 mBegin{0}, mEnd{0};
    ViewTimer mFlight;
};

/// A booster that sweeps over the whole screen, along a row or down a column.
class SweepEffectView final : public EffectViewBase {
public:
    using EffectViewBase::EffectViewBase;
    void Sweep(const glm::vec3& pEnd, float pVelocity, float pAcceleration);
    void OnEngineUpdate(float pDeltaTime) override;

private:
    glm::vec3 mEnd{0};
    float mVelocity = 0, mAcceleration = 0;
};

/// The beam from a rainbow to a piece that it chose.
class RainbowLinkEffectView final : public EffectViewBase {
public:
    RainbowLinkEffectView(EliminatePool& pPool, const EliPool& pKind);
    /// Tells pTarget, if there is one, when it has arrived and the piece has, too.
    void Link(Entity* pTarget, const glm::vec3& pTargetPos, bool pIsBySuper);
    void OnSpawn() override;
    void OnEngineUpdate(float pDeltaTime) override;
    /// The link becomes shorter until it is gone: pSeconds from now, or after the usual time from its arrival. It
    /// always arrives first.
    void BreakLink(std::optional<float> pSeconds, float pUsual);
    bool IsBySuper() const { return mIsBySuper; }

private:
    /// True when there is nothing more to wait for.
    bool TryNotifyLinkCompleted();
    void BeginBreak();

    glm::vec3 mBegin{0}, mEnd{0};
    float mDistance = 0;
    EntityRef mTarget;
    bool mIsFlying = false;
    bool mIsBySuper = false;
    struct BreakTime {
        float Seconds;
        bool Passes;  // while it still flies
    };
    std::optional<BreakTime> mBreaksIn;
    ViewTimer mBreak;
    float mTrailTime = 0;  // when it began to break
    std::vector<Engine::TrailRenderer*> mTrails;
};

/// A rainbow at work: it chooses pieces, links itself to them, and bursts. Two of them in one just burst.
class RainbowEffectView final : public EffectViewBase {
public:
    using EffectViewBase::EffectViewBase;
    /// Right after it has been spawned. Rainbows have two looks.
    void Begin(bool pIsSuper);
    void OnDespawn() override;
    void ProcessViewCmd(const ViewCmd& pCmd) override;

private:
    void DespawnLinks(int pKind, bool pIsSmooth, float pSeconds);
    void Explode();

    bool mIsSuper = false;
    std::vector<RainbowLinkEffectView*> mLinks;
};

}  // namespace Tolvar::Eliminate
