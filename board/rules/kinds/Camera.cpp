/*
 * Lets cameras be hit again and again without being used up, so HitCamera returns false even for a
 * hit that counted, and closes them once their goal is done.
 */
#include "board/rules/kinds/Hit.h"
#include "board/rules/kinds/SetUp.h"

namespace Tolvar::Eliminate {
namespace {

bool HitCamera(Hit& pHit) {
    if (pHit.HitEndless(pHit.Cfg.Cells.CameraCfg.EliminatingTime)) {
        pHit.ShowHp();
        pHit.Vibrate();
    }
    return false;
}

void CloseCameras(EcsEnv& pEnv, int pGoalId) {
    // The call may come for another goal, which must leave the cameras alone.
    if (pGoalId != LogicApi::CameraGoal) {
        return;
    }
    pEnv.LogicApi->EachShowingGrid([&](const Entity& pGrid) {
        Entity* mid = pGrid.CellIn<Mid>();
        // A camera is known by its cell id, which is compared directly with the goal id.
        if (mid && mid->Get<CellCfg>().Id == pGoalId) {
            pEnv.LogicApi->CloseCell(*mid, 0);
        }
    });
}

}  // namespace

constinit const KindRules CameraRules = {.Hit = HitCamera,
                                         .KnowsConversion = false,
                                         .CanLeave = false,
                                         .IsEndless = true,
                                         .GoalScore = &GoalLayerCalculateConfig::CameraScore,
                                         .OnGoalDone = CloseCameras,
                                         .Closes = true,
                                         .LeavesFootcloth = true};

}  // namespace Tolvar::Eliminate
