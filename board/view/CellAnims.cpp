#include "board/view/CellAnims.h"

#include "engine/core/Random.h"

#include <numbers>

using Engine::Random;

namespace Tolvar::Eliminate {

void CellAnims::Play(ECellAnimType pType) {
    const float durations[] = {mCfg.SwapBlocked.Duration, mCfg.Click.Duration, mCfg.Hit.Duration,
                               mCfg.QuickShaking.Duration};
    ViewTimer& timer = Timer(pType);
    if (pType == ECellAnimType::Hit) {
        if (timer.IsRunning) {
            return;
        }
        const auto draw = [](const Sway& pSway) { return Random::Range(pSway.Amount.x, pSway.Amount.y); };
        mHitAmount = {draw(mCfg.Hit.PosX), draw(mCfg.Hit.PosY), draw(mCfg.Hit.Rotation)};
        mHitAmount.z *= Random::Range(0, 2) ? -1.0f : 1.0f;
    } else if (pType == ECellAnimType::QuickShaking) {
        mPhase = Random::Range(0.0f, 2 * std::numbers::pi_v<float>);
    }
    timer.Start(durations[static_cast<size_t>(pType)]);
}

void CellAnims::PlaySwapBlocked(int pSwapDir, float pEliSize) {
    static const std::array<glm::vec3, 5> sDirections = {glm::vec3(0), {-1, 0, 0}, {0, 1, 0}, {1, 0, 0}, {0, -1, 0}};
    if (pSwapDir >= 1 && pSwapDir <= 4) {
        mNudge = sDirections[static_cast<size_t>(pSwapDir)] * mCfg.SwapBlocked.MoveMaxDistance * pEliSize;
    }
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
         [&](float pTime) { pPose.Angle += mCfg.Click.Angle * mCfg.Click.Rotation.Evaluate(pTime); });
    play(ECellAnimType::Hit, [&](float pTime) {
        const Hit& cfg = mCfg.Hit;
        pPose.Offset += glm::vec3(cfg.PosX.Course.Evaluate(pTime) * mHitAmount.x,
                                  cfg.PosY.Course.Evaluate(pTime) * mHitAmount.y, 0);
        pPose.Angle += cfg.Rotation.Course.Evaluate(pTime) * mHitAmount.z;
        pPose.Scale *= cfg.Scale.At(pTime);
    });
    play(ECellAnimType::QuickShaking, [&](float pTime) {
        const Shiver& cfg = mCfg.QuickShaking;
        const float swing = pTime < 1 ? cfg.Envelope.Evaluate(pTime, 1) : 0;
        const float angle = mPhase + pTime * cfg.Duration * cfg.Frequency * 2 * std::numbers::pi_v<float>;
        pPose.Offset += glm::vec3(cfg.PosX, cfg.PosY, 0) * swing * std::sin(angle);
        pPose.Angle += cfg.Rotation * swing * std::sin(angle);
        pPose.Scale *= glm::vec3(1 + cfg.Scale * swing * std::sin(angle), 1 + cfg.Scale * swing * std::cos(angle), 1);
    });
}

}  // namespace Tolvar::Eliminate
