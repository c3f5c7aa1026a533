/*
 * Plays a cell's short reactions by adding them to the pose of the frame. Play draws random
 * amounts and starts one timer for each kind of reaction; AddTo steps the running timers and
 * applies their curves. Offsets and angles add up and scales multiply, so several reactions can
 * run together. As AddTo moves the time on, it has to be called once a frame.
 */
#include "board/view/CellAnims.h"

#include "engine/core/Random.h"

#include <numbers>

using Engine::Random;

namespace Tolvar::Eliminate {

template <class Settings>
CellAnims::Amounts CellAnims::Draw(const Settings& pSettings) {
    // The settings of a hit keep the range in Amount, beside a curve; those of the shiver are the
    // ranges themselves.
    const auto draw = [](const auto& pAmount) {
        if constexpr (requires { pAmount.Amount; }) {
            return Random::Range(pAmount.Amount.x, pAmount.Amount.y);
        } else {
            return Random::Range(pAmount.x, pAmount.y);
        }
    };
    return {draw(pSettings.PosX), draw(pSettings.PosY), draw(pSettings.Rotation), draw(pSettings.ScaleX),
            draw(pSettings.ScaleY)};
}

void CellAnims::Play(ECellAnimType pType) {
    // Stands in the order of ECellAnimType, whose value is the index below.
    const float durations[] = {mCfg.SwapBlocked.Duration, mClickCfg.Duration, mHitCfg.Duration,
                               mCfg.QuickShaking.Duration};
    ViewTimer& timer = Timer(pType);
    if (pType == ECellAnimType::Hit) {
        // A hit during a hit changes nothing, while the other reactions start anew.
        if (timer.IsRunning) {
            return;
        }
        mHit = Draw(mHitCfg);
        mHit.Rotation *= Random::Range(0, 2) ? -1.0f : 1.0f;
    } else if (pType == ECellAnimType::QuickShaking) {
        mShiver = Draw(mCfg.QuickShaking);
        // A random start keeps cells that shiver together out of step.
        mPhase = Random::Range(0.0f, 2 * std::numbers::pi_v<float>);
    }
    timer.Start(durations[static_cast<size_t>(pType)]);
}

void CellAnims::PlaySwapBlocked(SwapDirection pDirection, float pEliSize) {
    // Indexed by the value of SwapDirection, so the order must match that enum.
    static const std::array<glm::vec3, 5> sWays = {glm::vec3(0), {-1, 0, 0}, {0, 1, 0}, {1, 0, 0}, {0, -1, 0}};
    mNudge = sWays[static_cast<size_t>(pDirection)] * mCfg.SwapBlocked.MoveMaxDistance * pEliSize;
    Play(ECellAnimType::SwapBlocked);
}

void CellAnims::AddTo(SkinPose& pPose, float pDeltaTime) {
    const auto play = [&](ECellAnimType pType, auto pApply) {
        if (ViewTimer& timer = Timer(pType); timer.IsRunning) {
            pApply(timer.Step(pDeltaTime));
        }
    };
    play(ECellAnimType::SwapBlocked, [&](float pTime) {
        pPose.Offset += mNudge * mCfg.SwapBlocked.Move.Evaluate(pTime);
        pPose.Scale *= mCfg.SwapBlocked.Scale.Evaluate(pTime, 1);
    });
    play(ECellAnimType::Click,
         [&](float pTime) { pPose.Angle += mClickCfg.Angle * mClickCfg.Rotation.Evaluate(pTime); });
    play(ECellAnimType::Hit, [&](float pTime) {
        const Hit& cfg = mHitCfg;
        pPose.Offset +=
            glm::vec3(cfg.PosX.Course.Evaluate(pTime) * mHit.PosX, cfg.PosY.Course.Evaluate(pTime) * mHit.PosY, 0);
        pPose.Angle += cfg.Rotation.Course.Evaluate(pTime) * mHit.Rotation;
        pPose.Scale *= glm::vec3(cfg.ScaleX.Course.Evaluate(pTime, 1) * mHit.ScaleX,
                                 cfg.ScaleY.Course.Evaluate(pTime, 1) * mHit.ScaleY, 1);
    });
    play(ECellAnimType::QuickShaking, [&](float pTime) {
        const Shiver& cfg = mCfg.QuickShaking;
        // Zero at the end, so the last step leaves the pose as it was.
        const float swing = pTime < 1 ? cfg.Envelope.Evaluate(pTime, 1) : 0;
        // A duration of 0.5 and a frequency of 10 make 5 full swings.
        const float angle = mPhase + pTime * cfg.Duration * cfg.Frequency * 2 * std::numbers::pi_v<float>;
        pPose.Offset += swing * glm::vec3(std::sin(angle) * mShiver.PosX,
                                          std::sin(angle * cfg.PosY_FrequencyRatio) * mShiver.PosY, 0);
        pPose.Angle += swing * std::sin(angle) * mShiver.Rotation;
        // Width and height are a quarter swing apart: at full swing with ScaleX 0.1 the cell is
        // 1.1 wide just when its height is back at 1.
        pPose.Scale *=
            glm::vec3(1 + swing * std::sin(angle) * mShiver.ScaleX, 1 + swing * std::cos(angle) * mShiver.ScaleY, 1);
    });
}

}  // namespace Tolvar::Eliminate
