/*
 * Steps a Closing through frames of a tenth of a second and checks when it is due, that it is due
 * once, and that calling off or resetting prevents it.
 */
#include "board/view/kinds/Closing.h"

#include <gtest/gtest.h>

namespace Tolvar::Eliminate {
namespace {

/// In which frame of a tenth of a second it closes, or 0.
int FrameOf(Closing& pClosing) {
    for (int frame = 1; frame <= 30; ++frame) {
        if (pClosing.IsDue(0.1f)) {
            // Asking also moves the time on, so even a very long frame mustn't make it due again.
            EXPECT_FALSE(pClosing.IsDue(10)) << "only once";
            return frame;
        }
    }
    return 0;
}

TEST(Closing, ComesOnceAndNeverInTheNextLife) {
    Closing closing(0.45f);
    closing.Start();
    // Five frames make 0.5 and pass 0.45, but it is due one frame later.
    EXPECT_EQ(FrameOf(closing), 6);
    EXPECT_TRUE(closing.IsNeeded());
    closing.Start();
    closing.CallOff();
    EXPECT_EQ(FrameOf(closing), 0) << "it was hit again";

    closing.StartForGood(0.95f);
    EXPECT_FALSE(closing.IsNeeded()) << "hits no longer open it";
    // Ten frames would cover 0.95, so the 0.45 from the constructor comes on top.
    EXPECT_EQ(FrameOf(closing), 16);
    EXPECT_TRUE(closing.IsForGood());

    closing.StartForGood(1);
    closing.Reset();
    EXPECT_TRUE(closing.IsNeeded());
    EXPECT_EQ(FrameOf(closing), 0);
}

}  // namespace
}  // namespace Tolvar::Eliminate
