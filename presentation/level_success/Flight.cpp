/*
 * Makes a flight along a curve with one control point, its time being the curve's length divided
 * by the speed, kept within the configured bounds.
 */
#include "presentation/level_success/Flight.h"

#include "board/rules/BezierCurveUtil.h"

#include <algorithm>

namespace Tolvar::LevelSuccess {

RewardItemView::Flight MakeFlight(const FlyConfig& pConfig, const glm::vec3& pBegin, const glm::vec3& pEnd) {
    // CtrlPosX is a share of the way: 0.5 puts the point over the middle, raised by CtrlPosY.
    const glm::vec3 ctrl = pBegin + (pEnd - pBegin) * pConfig.CtrlPosX + glm::vec3(0, pConfig.CtrlPosY, 0);
    const float length = Eliminate::BezierCurveUtil::CalculateBezier2Distance(pBegin, ctrl, pEnd, 8);
    return {.Duration = std::clamp(length / pConfig.Velocity, pConfig.MinTime, pConfig.MaxTime),
            .Begin = pBegin,
            .End = pEnd,
            .Ctrl = ctrl,
            .Move = pConfig.Move,
            .Scale = pConfig.Scale};
}

}  // namespace Tolvar::LevelSuccess
