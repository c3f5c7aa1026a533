/*
 * Turns frame time into the board's fixed steps and keeps hold of the one controller that others
 * can ask for. A step runs the tick first if one is due, then the falling step, and then tells the
 * listeners. Stepping by hand leaves the owed time alone and lets errors through to the caller.
 */
#include "board/pipeline/EcsController.h"

#include "framework/logging/HLog.h"

namespace Tolvar::Eliminate {

namespace {

EcsController* gMain = nullptr;

}  // namespace

EcsController::EcsController(std::unique_ptr<EcsEnv> pMainEnv) : mMainEnv(std::move(pMainEnv)) {
    gMain = this;
}

EcsController::~EcsController() {
    gMain = nullptr;
}

EcsController* EcsController::Main() {
    return gMain;
}

EcsEnv* EcsController::MainEnv() {
    return gMain ? gMain->mMainEnv.get() : nullptr;
}

// The falling rate is never below the logic rate: at 20 frames Logic30_ViewAppFrame gives 30 and
// 30, at 60 it gives 30 and 60.
LogicClock EcsController::ClockFor(EliminateMode pMode, int pFrameRate) {
    const int logic = pMode == EliminateMode::UsingAppFrame ? pFrameRate : 30;
    const int falling = pMode == EliminateMode::Logic30_ViewNoLimit ? 60 : pFrameRate;
    return {logic, std::max(logic, falling)};
}

void EcsController::LogicUpdate(float pDeltaTime) {
    if (!AllowLogicFrameLoop) {
        return;
    }
    mFrameTime += pDeltaTime * EcsRunningRatio;
    const float step = 1.0f / static_cast<float>(mMainEnv->Clock.FallDownFrame);
    // The time is rounded to the nearest step, so that frames that are nearly as long as a step take one each.
    while (AllowLogicFrameLoop && mFrameTime > step / 2) {
        mFrameTime -= step;
        // Asked once and kept, since the same answer decides after the falling step whether
        // listeners are told.
        const bool isTick = mMainEnv->IsTickDue();
        if (isTick) {
            Run(&EcsEnv::ExecuteTick);
        }
        Run(&EcsEnv::ExecuteFallingStep);
        if (isTick) {
            LogicUpdateEvent(mMainEnv->Clock.TickTime());
        }
    }
}

void EcsController::Run(void (EcsEnv::*pStep)()) {
    try {
        (*mMainEnv.*pStep)();
    } catch (const std::exception& error) {
        ZelFramework::HLog::Error("Ecs LogicFrameLoop error! error：{0}", error.what());
    }
}

void EcsController::ProcessLogicFrame() {
    mMainEnv->LogicUpdate();
    LogicUpdateEvent(mMainEnv->Clock.TickTime());
}

}  // namespace Tolvar::Eliminate
