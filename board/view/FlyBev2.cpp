/*
 * Works out the bend and the duration of a flight from its two ends, then hands both to ThrowBev,
 * which flies it. Describe keeps Velocity above 0, because Fly divides by it.
 */
#include "board/view/FlyBev2.h"

#include <algorithm>

namespace Tolvar::Eliminate {

void FlyBev2Config::Describe(Engine::Fields& pFields) {
    FlyBev1Config::Describe(pFields);
    LIST_FIELDS(Velocity, TimeRange, CtrlPointYOffset, CtrlPointXRatio);
    pFields.Check(Velocity > 0, "needs a Velocity above 0");
}

void FlyBev2::Fly(const FlyBev2Config& pConfig, const glm::vec3& pBegin, const glm::vec3& pEnd, float pDelayBegin,
                  float pDelayEnd) {
    const float bend = std::clamp(pConfig.CtrlPointXRatio, 0.0f, 1.0f);
    const glm::vec3 ctrl = {pBegin.x + (pEnd.x - pBegin.x) * bend, pBegin.y + pConfig.CtrlPointYOffset, pBegin.z};
    const float length = BezierCurveUtil::CalculateBezier2Distance(pBegin, ctrl, pEnd, 8);
    const auto [shortest, longest] = pConfig.TimeRange;
    // Milliseconds: a way of 0.5 at Velocity 1000 takes 500, one of 2 would take 2000 and is cut
    // to the default 1000. The lower limit is applied last, so it wins.
    const float time =
        std::max(std::min(length / static_cast<float>(pConfig.Velocity) * 1'000'000, static_cast<float>(longest)),
                 static_cast<float>(shortest));
    Throw(pConfig, pBegin, ctrl, pEnd, time / 1000, pDelayBegin, pDelayEnd);
}

}  // namespace Tolvar::Eliminate
