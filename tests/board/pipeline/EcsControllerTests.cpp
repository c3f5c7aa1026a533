/*
 * Feeds the controller with frames of different length and counts the ticks and falling steps that
 * come of them. CountingBoard has one rule, which counts in the Tick component, and a falling
 * function, which counts in Falls; either throws when its count reaches FailAt.
 */
#include "board/model/components/Managers.h"
#include "board/pipeline/EcsController.h"

#include <gtest/gtest.h>

namespace Tolvar::Eliminate {
namespace {

struct CountingBoard {
    CountingBoard() : Controller(std::make_unique<EcsEnv>()) {
        static const LogicSystem systems[] = {{"Count", [](EcsEnv& pEnv) {
                                                   if (++pEnv.Context.Get<Tick>().Value == FailAt) {
                                                       throw std::runtime_error("a rule failed");
                                                   }
                                               }}};
        // Both are shared by all boards, because the lambdas capture nothing, so each new board
        // has to reset them. No count ever reaches -1.
        FailAt = -1;
        Falls = 0;
        EcsEnv& env = *Controller.MainEnv();
        env.Context.Add<Tick>();
        env.LogicSystems = systems;
        env.FallingMove = [](EcsEnv&) {
            if (++Falls == FailAt) {
                throw std::runtime_error("a fall failed");
            }
        };
        Controller.AllowLogicFrameLoop = true;
    }
    int Ticks() { return Controller.MainEnv()->Context.Get<Tick>().Value; }

    inline static int FailAt;  // the tick and the falling step
    inline static int Falls;
    EcsController Controller;
};

TEST(EcsController, KeepsTimeWhateverTheFramesAre) {
    for (float frame : {1 / 60.0f, 1 / 59.0f, 1 / 30.0f, 1 / 144.0f, 0.1f}) {
        CountingBoard board;
        // Half a frame is taken off the end, so that rounding in the sum cannot add a frame.
        for (float time = 0; time < 10 - frame / 2; time += frame) {
            board.Controller.LogicUpdate(frame);
        }
        // 10 seconds hold 300 ticks at 30 a second and 600 falling steps at 60.
        EXPECT_NEAR(board.Ticks(), 300, 2) << frame;
        EXPECT_NEAR(board.Falls, 600, 4) << frame;
    }

    CountingBoard smooth;  // every frame moves what falls by one step, however the display trembles
    for (int i = 1; i <= 1000; ++i) {
        // Frames alternate between about 18.7 and 14.7 ms, yet each must bring exactly one step.
        smooth.Controller.LogicUpdate(1 / 60.0f + (i % 2 ? 0.002f : -0.002f));
        EXPECT_EQ(smooth.Falls, i);
    }
}

TEST(EcsController, GoesOnAfterWhatFails) {
    CountingBoard board;
    // Hits the second tick and the second fall. Both count before they throw, so the failed ones
    // are included below.
    CountingBoard::FailAt = 2;
    int told = 0;
    board.Controller.LogicUpdateEvent.Add([&](HMath::HInt) {
        if (++told == 3) {
            board.Controller.AllowLogicFrameLoop = false;
        }
    });
    board.Controller.LogicUpdate(1);
    EXPECT_EQ(told, 3);
    EXPECT_EQ(board.Ticks(), 3);
    // The third call ends the loop in the midst of an update, before the last of 3 times 2 steps.
    EXPECT_EQ(board.Falls, 5);

    // A single frame that is asked for directly runs although the loop is switched off.
    board.Controller.ProcessLogicFrame();
    EXPECT_EQ(told, 4);
}

}  // namespace
}  // namespace Tolvar::Eliminate
