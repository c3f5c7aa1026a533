/*
 * Checks points on Bezier curves and their measured lengths against values worked out by hand, in
 * floating point and in fixed point.
 */
#include "board/rules/BezierCurveUtil.h"

#include <gtest/gtest.h>

using namespace Tolvar::Eliminate;
using namespace Tolvar::Eliminate::BezierCurveUtil;
using HMath::HInt;
using HMath::HVector3;

TEST(BezierCurves, PassTheirEndsAndGoOnBeyond) {
    const glm::vec3 begin(0, 0, 0), ctrl(1, 2, 0), end(4, 0, 0);
    EXPECT_EQ(GetBezier2Pos(0.0f, begin, ctrl, end), begin);
    EXPECT_EQ(GetBezier2Pos(0.5f, begin, ctrl, end), glm::vec3(1.5f, 1, 0));
    EXPECT_EQ(GetBezier2Pos(1.0f, begin, ctrl, end), end);
    // Beyond the end the weights are 1, -4 and 4: x is -4 + 16 = 12 and y is -4 * 2 = -8.
    EXPECT_EQ(GetBezier2Pos(2.0f, begin, ctrl, end), glm::vec3(12, -8, 0));
    // Half way the weights are 1/8, 3/8, 3/8 and 1/8, so x is 3 + 1 and y is 3 + 3.
    EXPECT_EQ((BezierCurve3{{begin, {0, 8, 0}, {8, 8, 0}, {8, 0, 0}}}.GetPos(0.5f)), glm::vec3(4, 6, 0));
}

TEST(BezierCurves, AreMeasuredInSteps) {
    const HVector3 begin(0, 0, 0), ctrl(5, 0, 0), end(10, 0, 0);
    EXPECT_FLOAT_EQ(CalculateBezier2Distance(glm::vec3(0), glm::vec3(5, 0, 0), glm::vec3(10, 0, 0), 8), 10);
    // A third is rounded down, so the last step ends a little early, on every machine by the same.
    const HInt length = CalculateBezier2Distance(begin, ctrl, end, 3);
    EXPECT_LT(length, HInt(10));
    EXPECT_GT(length, HInt(10) - HInt(1) / 1000);
    // No steps at all count as one, so there is no division by zero.
    EXPECT_EQ(CalculateBezier2Distance(begin, ctrl, end, 0), CalculateBezier2Distance(begin, ctrl, end, 1));
}
