/*
 * These tests check roots, angles and vectors built on HInt, mostly against exact results that
 * include their rounding errors.
 */
#include "framework/HVector3.h"

#include <gtest/gtest.h>

using namespace HMath;

TEST(HMathUtil, TakesRootsAsRecordedLevelsExpect) {
    const std::pair<HInt, int64_t> cases[] = {{0, 0}, {1, 262'144}, {4, 524'288}, {2, 370'727}, {10'000, 26'216'271}};
    for (const auto& [value, raw] : cases) {
        // The root of 10000 is not exactly 100, which would be 26214400 raw; the recorded 26216271
        // has to stay.
        EXPECT_EQ(HMathUtil::Sqrt(value, 8).ScaleValue(), raw);
    }
    EXPECT_THROW(HMathUtil::Sqrt(-1, 8), std::domain_error);
}

TEST(HMathUtil, LooksUpAngles) {
    const std::pair<HInt, int> cases[] = {{-5, 31'416},         {-1, 31'416}, {0, 15'708},
                                          {HInt(0.5f), 10'472}, {1, 0},       {2, 0}};
    // Angles are whole ten-thousandths of a radian, so 31416 is pi. Cosines beyond -1 and 1 count
    // as those limits.
    for (const auto& [cosine, value] : cases) {
        EXPECT_EQ(HMathUtil::Acos(cosine).Value, value);
    }
    EXPECT_EQ(HArgs::pi.ConvertViewAngle(), 180);
    EXPECT_EQ(HArgs::one_sixth_pi.ConvertViewAngle(), 30);
    EXPECT_EQ(HArgs::pi.ToString(), "Value:31416 Multipler:10000");
    // Angles with different multipliers are refused, not converted.
    EXPECT_THROW((void)(HArgs{1, 10'000} < HArgs{1, 100}), std::invalid_argument);
    EXPECT_THROW((void)(HArgs{1, 10'000} == HArgs{1, 100}), std::invalid_argument);
}

TEST(HVector3, HasLengthDirectionAndAngle) {
    const HVector3 vector(3, 4, 0);
    EXPECT_EQ(vector.magnitude(), 5);
    EXPECT_EQ(vector[1], 4);
    EXPECT_EQ(vector[3], 0);
    // The inverse length is cut first: 262144 / 5 gives 52428, and times 3 that is 157284, a
    // little under the true 0.6.
    EXPECT_EQ(vector.normalized(), HVector3(HInt::FromRaw(157'284), HInt::FromRaw(209'712), 0));
    EXPECT_EQ(HVector3(HInt::FromRaw(511), 0, 0).normalized(), HVector3::zero);
    EXPECT_EQ(HVector3::Angle(HVector3::up, HVector3::right), HArgs::half_pi);
    EXPECT_EQ(HVector3::Angle(HVector3::zero, HVector3::right), HArgs::zero);
    EXPECT_EQ(HVector3::Cross(HVector3::right, HVector3::up), HVector3::front);
    // The factor is not limited to 1, so 2 goes twice as far as the target.
    EXPECT_EQ(HVector3::Lerp(HVector3::zero, vector, 2), HVector3(6, 8, 0));
}
