/*
 * Flies something from one point to another by hand-fed updates and writes every event into one
 * string, so that a single comparison checks which events came and in what order. A second test
 * checks how distance, speed and limits give the flying time.
 */
#include "board/view/FlyBev2.h"

#include <gtest/gtest.h>

using namespace Tolvar::Eliminate;

namespace {

struct Flight : testing::Test {
    FlyBev2Config mConfig;
    FlyBev2 mFly;
    std::string mTold;

    Flight() {
        mConfig.Velocity = 2000;
        mConfig.TimeRange = {500, 3000};
        mConfig.FlyMaxHeight = 4;
        mFly.OnFlyBeginEvent = [this] { mTold += "begin "; };
        // Only the first character of x is kept, so 1.8 would be told as "1".
        mFly.OnUpdatePositionEvent = [this](const glm::vec3& pPosition) { mTold += std::to_string(pPosition.x)[0]; };
        mFly.OnUpdateProgressEvent = [this](float pProgress) { mTold += pProgress == 1 ? "! " : " "; };
        mFly.OnFlyArrivedEvent = [this] { mTold += "arrived "; };
        mFly.OnFlyEndEvent = [this] { mTold += "end "; };
    }
};

}  // namespace

TEST_F(Flight, TellsHowItGoes) {
    mFly.Fly(mConfig, {0, 0, 0}, {4, 0, 0}, 1, 1);
    EXPECT_EQ(mFly.VirtualHeight(), 4);
    for (int i = 0; i < 5; ++i) {
        mFly.OnEngineUpdate(0.9f);
    }
    // The two leading blanks are progress told before the start, without a position.
    EXPECT_EQ(mTold, "  begin 1 3 4! arrived end ");
}

TEST_F(Flight, TakesAsLongAsItsWayWithinLimits) {
    // 3 units at 2000 thousandths a second take 1.5 s. A way of 0 is raised to the lower limit of
    // 500 ms, and 100 units, which would take 50 s, are cut to 3000 ms.
    for (const auto& [width, seconds] : {std::pair(0.0f, 0.5f), {3.0f, 1.5f}, {100.0f, 3.0f}}) {
        mFly.Fly(mConfig, {0, 0, 0}, {width, 0, 0});
        EXPECT_FLOAT_EQ(mFly.TotalFlyTime(), seconds) << width;
    }
}
