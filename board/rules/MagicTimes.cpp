/*
 * Works out by plain kinematics when a booster that sweeps across the screen passes given places.
 * SweepOf lays its way out from the camera's middle and the settings, then asks CalculateMoveTime
 * for the time to the first grid and to the end. Both times count from the start of the movement,
 * so DelayShowTime comes on top of them.
 */
#include "board/rules/MagicTimes.h"

#include "board/rules/LogicApi.h"
#include "framework/logging/HLog.h"

#include <cmath>

namespace Tolvar::Eliminate {

// Solves a·t²/2 + v·t = d for t. Only the length of the way counts, so a sweep towards smaller y
// needs no negative speed.
float MagicTimes::CalculateMoveTime(float pDistance, float pVelocity, float pAcceleration) {
    const float distance = std::abs(pDistance);
    if (distance == 0 || std::abs(pAcceleration) <= 0.001f) {
        return distance / pVelocity;
    }
    const float root = pVelocity * pVelocity + 2 * pAcceleration * distance;
    if (root < 0) {  // it would stop before
        ZelFramework::HLog::Error("CalculateMoveTime error! 加速度设置错误, acceleration: {0}, velocity: {1}",
                                  pAcceleration, pVelocity);
        return distance / pVelocity;
    }
    const float first = (std::sqrt(root) - pVelocity) / pAcceleration;
    const float second = (-pVelocity - std::sqrt(root)) / pAcceleration;
    // With a positive speed, speeding up gives one negative root, and the larger counts. Slowing
    // down gives two positive ones, and the smaller is the first passing: speed 10, acceleration
    // -2 and distance 16 give 2 and 8, so 2.
    return first * second < 0 ? std::max(first, second) : std::min(first, second);
}

MagicTimes::Sweep MagicTimes::SweepOf(EcsEnv& pEnv, SkillName pBooster, GridPosition pFirst) {
    // 11 × 1080 / 1920 = 6.1875.
    constexpr float HalfWidth = 6.1875f, HalfHeight = 11;  // of what a screen of the usual shape shows

    const SweepCfg& cfg = pEnv.Settings->Sweep;
    const SkillSequence_NonDir& course = pEnv.Settings->Skill(pBooster).SkillSeqLst.front().NonDirData;
    const HMath::HVector3 middle = pEnv.LogicApi->CalculateCameraPos(pEnv.Context.Get<MultiBoardMgr>().CurFocusPos);
    const HMath::HVector3 first = pEnv.LogicApi->TransformGPos2HVec3(pFirst);
    const bool isRow = pBooster == SkillName::MagicRow;
    Sweep sweep{};
    sweep.Begin = isRow ? middle.x.RawFloat() - HalfWidth - cfg.BeginXOffset
                        : middle.y.RawFloat() + HalfHeight + cfg.BeginYOffset;
    sweep.End =
        isRow ? middle.x.RawFloat() + HalfWidth + cfg.EndXOffset : middle.y.RawFloat() - HalfHeight - cfg.EndYOffset;
    sweep.Velocity = static_cast<float>(course.TriggerBeginVelocity);
    sweep.Acceleration = static_cast<float>(course.TriggerAcceleration);
    sweep.DelayShowTime = static_cast<float>(course.DelayTriggerTime) / 1000;
    const auto timeTo = [&](float pPlace) {
        return CalculateMoveTime(pPlace - sweep.Begin, sweep.Velocity, sweep.Acceleration);
    };
    const int grids = isRow ? cfg.MagicRowBeginTriggerGPosOffset : cfg.MagicColBeginTriggerGPosOffset;
    sweep.Reach = timeTo(((isRow ? first.x : first.y) + pEnv.RuntimeEliLogicCfg->EliSize * grids).RawFloat());
    // A lead longer than the whole sweep gives 0, not a negative delay.
    sweep.EndDelay = std::max(0.0f, timeTo(sweep.End) - cfg.BurstBeforeEnd);
    return sweep;
}

}  // namespace Tolvar::Eliminate
