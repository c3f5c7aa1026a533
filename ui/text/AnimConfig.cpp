/*
 * Works out the gap between the starts of two characters and the factor on a character's beginning
 * value, and names the fields of the asset.
 */
#include "ui/text/AnimConfig.h"

#include "engine/core/Random.h"

#include <algorithm>

namespace TextAnimationLib {

float AnimConfig::GetEffectiveIntervalTime(int pCharacterCount) const {
    if (pCharacterCount < 2 || !EnableMaxExpectedDuration) {
        return IntervalTime;
    }
    // With 21 characters, 0.3 s for each and 1 s at most, 0.7 / 20 = 0.035 s replaces a longer
    // interval.
    const float room = (MaxExpectedDuration - SingleCharAnimTime) / static_cast<float>(pCharacterCount - 1);
    return std::max(std::min(IntervalTime, room), 0.0f);
}

float AnimConfig::Change::BeginRatio(int pPlace, int pCount) const {
    const float random = EnableRandom ? Engine::Random::Range(RandomRange.x, RandomRange.y) : 1;
    // Of four places the first reads the curve at 0.25 and the last at 1. A sequence overrides the
    // random factor.
    const float share = static_cast<float>(pPlace + 1) / static_cast<float>(std::max(pCount, 1));
    return EnableSequence ? SequenceMultiplier * SequenceCurve.Evaluate(share) : random;
}

void AnimConfig::Describe(Engine::Fields& pFields) {
    LIST_FIELDS(SingleCharAnimTime, TotalTime, IntervalTime, EnableMaxExpectedDuration, MaxExpectedDuration,
                CircleYOffset, BeginYRatio, IsHideCharBeforeAnimBegin, IsHideCharAfterAnimEnd,
                IsHideCharAfterAllAnimEnd, IsJumpEmptyCharAnim, Move, Rotate, Scale, SwapBeginEndPos,
                EnableWholeScaleAnim, WholeScaleAnimCurve, EnableCamber, CamberAngleBegin, CamberAngleEnd, AnimType,
                ScheduleType);
}

}  // namespace TextAnimationLib
