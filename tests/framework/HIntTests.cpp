/*
 * These tests pin HInt, a fixed-point number with 262144 raw units to the whole, to exact raw
 * results, so a change in rounding by one unit shows.
 */
#include "framework/HInt.h"

#include <gtest/gtest.h>

using HMath::HInt;

TEST(HInt, LosesItsLastDigitsTowardsZero) {
    // Half is 131072 raw, so 3 raw units times it make 1.5 and are cut to 1, and -3 become -1.
    const HInt half(0.5f);
    struct {
        HInt Result;
        int64_t Raw;
    } cases[] = {
        {HInt::one * HInt::one, 262'144},
        {HInt::FromRaw(3) * half, 1},
        {HInt::FromRaw(-3) * half, -1},
        {HInt::FromRaw(-1) * half, 0},
        {HInt(1) / 3, 87'381},
        {HInt(-1) / 3, -87'381},
        {HInt::FromRaw(-3) >> 1, -1},
        {HInt::FromRaw(-3) >> 65, -1},
        {HInt::FromRaw(-3) >> 64, -3},
        {HInt(12'000) * 12'000, int64_t{-124'435'456} * 262'144},
        {HInt::FromRaw(int64_t{1} << 45) / HInt::FromRaw(-1), std::numeric_limits<int64_t>::min()},
        {HInt(1.5f / 262'144), 2},
        {HInt(2.5f / 262'144), 2},
        {HInt(-1.5f / 262'144), -2},
        {HInt(-2.5f / 262'144), -2},
    };
    // Floats are not cut but rounded with halves to even: 1.5 and 2.5 units both give 2.
    for (const auto& [result, raw] : cases) {
        EXPECT_EQ(result.ScaleValue(), raw);
    }
    EXPECT_THROW(HInt(1) / 0, std::domain_error);
}

TEST(HInt, GivesItsWholePart) {
    EXPECT_EQ(HInt(-0.75f).RawInt(), 0);
    EXPECT_EQ(HInt(-1.5f).RawInt(), -1);
    // 2^49 raw units are 2^31 wholes, one more than int holds, and wrap to its minimum.
    EXPECT_EQ(HInt::FromRaw(int64_t{1} << 49).RawInt(), std::numeric_limits<int>::min());
    EXPECT_EQ(HInt(-1.5f).RawFloat(), -1.5f);
}
