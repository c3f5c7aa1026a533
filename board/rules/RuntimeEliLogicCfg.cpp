/*
 * Works out a level's sizes, falling speeds and skill timings once, in the constructor, so that
 * play only looks them up. The order there matters: sizes come first, then speeds, then the fall
 * of a new piece, which needs both, and last a table of ticks for every skill sequence. Travel
 * times are found by stepping a speed over a distance in steps of mStep, the same length for falls
 * and skills.
 */
#include "board/rules/RuntimeEliLogicCfg.h"

#include "framework/logging/HLog.h"

#include <algorithm>
#include <cmath>

using HMath::HInt;

namespace Tolvar::Eliminate {
namespace {

HInt Percent(int pValue) {
    return HInt(static_cast<float>(pValue) / 100.0f);
}

}  // namespace

// mStep is one falling step in seconds: a FallDownFrame of 50 gives 1000 / 50 = 20 milliseconds,
// thus 0.02.
RuntimeEliLogicCfg::RuntimeEliLogicCfg(const BoardSettings& pSettings, int pBoardRows, int pBoardColumns,
                                       const LogicClock& pClock)
    : mStep(HInt(1000.0f / static_cast<float>(pClock.FallDownFrame)) / 1000), mClock(pClock) {
    const EliLogicCfg& logic = pSettings.Logic;
    const EliViewCfg& view = pSettings.View;
    // Shrinks boards beyond 11 by 9 and never enlarges small ones. With 11 rows and 12 columns the
    // factors are 1 and 0.75, so 0.75 is used. An empty board keeps 1, which avoids dividing by
    // zero.
    float fit = 1;
    if (pBoardRows > 0 && pBoardColumns > 0) {
        fit = std::min({1.0f, static_cast<float>(EliminateConst::DEV_MAX_ROW) / static_cast<float>(pBoardRows),
                        static_cast<float>(EliminateConst::DEV_MAX_COL) / static_cast<float>(pBoardColumns)});
    }
    EliScale = HMath::HMathUtil::Min(HInt(view.BoardWidthRatio) / 100, 1) * HInt(fit) * HInt(view.CellAndGridScale);
    const HInt diagonal = HMath::HMathUtil::Sqrt(2, 8);
    EliSize_Raw = HInt(EliminateConst::GridSize);
    EliSize = EliSize_Raw * EliScale;
    EliBevelSize_Raw = EliSize_Raw * diagonal;
    EliBevelSize = EliSize * diagonal;

    // Speeds shrink along with the grids, so a piece needs the same time per grid on a large
    // board.
    BeginVelocity = logic.BeginVelocity * EliScale;
    MaxVelocity = logic.MaxVelocity * EliScale;
    Acceleration = logic.Acceleration * EliScale;
    if (logic.UseFallingCurve) {
        for (int velocity : logic.FallingVelocityList) {
            mFallingVelocityList.push_back(velocity * EliScale / 100);
        }
        // The list's ends replace the plain settings, so a curve needs at least one speed.
        BeginVelocity = mFallingVelocityList.front();
        MaxVelocity = mFallingVelocityList.back();
    }
    GeneratingNewPointHeight = HInt(logic.GeneratingNewPointHeight) * EliSize;
    GeneratingSlideExitHeight = HInt(logic.GeneratingSlideExitHeight) * EliSize;
    FallingLeftThreshold = Percent(logic.FallingLeftThreshold);
    FallingCompletedThreshold = Percent(logic.FallingCompletedThreshold);
    FallingBevelSpeedRatio = Percent(logic.FallingBevelSpeedRatio);
    // The setting says how much speed is lost: 30 leaves 0.7.
    ThroughSlideFallDownVelocityAttenuationRatio = HInt(100 - logic.ThroughSlideFallDownVelocityAttenuationRatio) / 100;
    // The height holds the size of a grid already; the pieces' first speeds were tuned with it twice.
    const Travel drop = CalculateFallingTime(GeneratingNewPointHeight * EliSize_Raw);
    // Worked out only now because CalculateFallingTime reads the speeds and the list filled above.
    GeneratingNewPointTime = drop.Time;
    GeneratingNewPointEndVelocity = drop.EndVelocity;

    mSkillTicks.reserve(static_cast<size_t>(pSettings.SequenceCount));
    for (const SkillCfg& skill : pSettings.Skills) {
        for (const SkillSequence& sequence : skill.SkillSeqLst) {
            // Tables are stored in the order of this walk and looked up by sequence id, so ids
            // must count up from 0 in the same order.
            mSkillTicks.push_back(FillTriggerFrameData(sequence));
        }
    }
}

// Steps past the end keep the last speed. The list must not be empty, as there would be no valid
// index to clamp to.
HInt RuntimeEliLogicCfg::GetFallingVelocity(int pStep) const {
    const int last = static_cast<int>(mFallingVelocityList.size()) - 1;
    return mFallingVelocityList[static_cast<size_t>(std::clamp(pStep, 0, last))];
}

RuntimeEliLogicCfg::Travel RuntimeEliLogicCfg::CalculateTriggerTime(HInt pBegin, HInt pMax, HInt pAcceleration,
                                                                    HInt pDistance) const {
    // The speed rises before each move. With a step of 0.02, a start of 0, acceleration 10 and a
    // maximum of 1, a distance of 0.01 takes two steps, at 0.2 and 0.4: 40 milliseconds, ending at
    // 0.4.
    HInt speed = pBegin;
    int steps = 0;
    do {
        const HInt faster = HMath::HMathUtil::Min(speed + pAcceleration * mStep, pMax);
        // No way forward and no gain in speed would loop forever. Starting at 0 is fine as long as
        // the speed still grows.
        const bool isStuck = faster * mStep <= 0 && faster <= speed;
        speed = faster;
        if (isStuck) {
            ZelFramework::HLog::Error("A distance is never covered: speed {0}, acceleration {1}", pBegin.RawFloat(),
                                      pAcceleration.RawFloat());
            break;
        }
        pDistance -= speed * mStep;
        ++steps;
    } while (pDistance > 0);
    return {HInt(steps) * mStep * 1000, speed};
}

RuntimeEliLogicCfg::Travel RuntimeEliLogicCfg::CalculateFallingTime(HInt pDistance) const {
    if (mFallingVelocityList.empty()) {
        return CalculateTriggerTime(BeginVelocity, MaxVelocity, Acceleration, pDistance);
    }
    // The first speed is never used, as when a piece falls.
    int steps = 0;
    do {
        // Moving by at least the smallest HInt makes the loop end even if the list holds a speed
        // of 0.
        pDistance -= HMath::HMathUtil::Max(GetFallingVelocity(++steps) * mStep, HInt::FromRaw(1));
    } while (pDistance > 0);
    return {HInt(steps) * mStep * 1000, GetFallingVelocity(steps)};
}

int RuntimeEliLogicCfg::GetSkillTriggerFrame(const SkillSequence& pSequence, int pRow, int pColumn) const {
    // Rows and columns count from 1 and are checked by at(), whereas the id is used unchecked.
    return mSkillTicks[static_cast<size_t>(pSequence.Id)]
        .at(static_cast<size_t>(pRow - 1))
        .at(static_cast<size_t>(pColumn - 1));
}

RuntimeEliLogicCfg::Ticks RuntimeEliLogicCfg::FillTriggerFrameData(const SkillSequence& pSequence) const {
    const auto nearest = [this](HInt pMilliseconds) {
        // Rounds to the nearest tick; in the default rounding mode halves go to the even one, so
        // 2.5 becomes 2.
        return static_cast<int>(std::nearbyint(mClock.Time2Frame(pMilliseconds).RawFloat()));
    };
    if (pSequence.SkillType == SkillType::Directional) {
        constexpr int GridsOfABoard = EliminateConst::MAX_ROW * EliminateConst::MAX_COL;
        Ticks ticks(1);
        // Column i + 1 holds i intervals, so the centre is at 0 and a grid three away at three
        // intervals.
        for (int i = 0; i <= GridsOfABoard; ++i) {
            ticks[0].push_back(nearest(HInt(pSequence.DirData.TriggerIntervalTime) * i));
        }
        return ticks;
    }

    const SkillSequence_NonDir& area = pSequence.NonDirData;
    const bool isCircle = area.AreaSelector == SkillAreaSelector::Circle;
    const bool isPoint = area.AreaSelector == SkillAreaSelector::SinglePoint;
    const int rings = std::min(21, area.AreaRange);  // up to the diagonal of the largest board
    if (area.TriggerType == SkillTriggerType::SameTime) {
        const int tick = mClock.Ticks(area.SameTime);
        // The table's shape sets what can be asked for without throwing. A range of 3 gives a
        // circle 3 by 3 entries, and other areas one row of 4, the centre included.
        const int rows = isCircle ? rings : 1;
        const int columns = isPoint ? 1 : isCircle ? rings : area.AreaRange + 1;
        return Ticks(static_cast<size_t>(rows), std::vector<int>(static_cast<size_t>(columns), tick));
    }
    if (isPoint || area.TriggerType == SkillTriggerType::ByCondition) {
        // Only the centre has a time, which is 0.
        return {{0}};
    }
    Ticks ticks;
    if (isCircle) {
        for (int row = 0; row < rings; ++row) {
            std::vector<int>& line = ticks.emplace_back();
            for (int column = 0; column < rings; ++column) {
                // Straight-line distance from the centre: 3 rows and 4 columns away is 5 grids.
                // The unscaled size keeps timing independent of the board's scale. Even the centre
                // takes one step, since a travel has at least one.
                const HInt distance = HMath::HMathUtil::Sqrt(row * row + column * column, 8) * EliSize_Raw;
                line.push_back(nearest(CalculateTriggerTime(area.TriggerBeginVelocity, area.TriggerMaxVelocity,
                                                            area.TriggerAcceleration, distance)
                                           .Time));
            }
        }
        return ticks;
    }
    ticks.emplace_back();
    HInt time;
    HInt speed = area.TriggerBeginVelocity;
    for (int i = 0; i <= area.AreaRange; ++i) {
        // Stored before the next grid is added, so the centre gets 0. Each grid then starts at the
        // speed the last one ended with, and takes whole steps of its own.
        ticks[0].push_back(nearest(time));
        const Travel step = CalculateTriggerTime(speed, area.TriggerMaxVelocity, area.TriggerAcceleration, EliSize_Raw);
        time += step.Time;
        speed = step.EndVelocity;
    }
    return ticks;
}

}  // namespace Tolvar::Eliminate
