/*
 * Switches the home world on when the player enters the hall and off when a level starts. OnEnter
 * shows the world, then tells the characters and starts garbage collection by GCMgr; DoOnExit
 * undoes these steps in reverse order.
 */
#include "game/states/States.h"
#include "lua/GCMgr.h"
#include "resources/PoolService.h"
#include "telemetry/launch/LaunchTrackerMgr.h"
#include "world/camera/BuildCameraView.h"
#include "world/characters/CharacterController.h"
#include "world/map/BuildMapMgr.h"

using ZeduvuRadur::PoolService;

namespace Tolvar {
namespace {

/// The home world and its windows, which scripts run.
class HallState : public GameStateBase {
public:
    HallState() : GameStateBase(GameState::Hall, {GameFsmKey::IsBackToHall}) {}

private:
    void OnEnter(Controller&) override {
        const LaunchTrackerMgr::Stage stage(LaunchTrackerStage::Hall);
        // Replaces the limit of 5 that GameInitState leaves behind.
        PoolService::Instance()->LimitAsyncLoadQueue(40);
        ShowHomeWorld(true);
        CharacterController::Instance().OnEnterHallFromLevel();
        GameHall::GCMgr::Instance().OnEnableGC();
        GameHall::GCMgr::Instance().StartIncrementalGCTime();
    }
    void DoOnExit(Controller&) override {
        GameHall::GCMgr::Instance().OnDisableGC();
        // Called while the world is still active, just as the counterpart in OnEnter runs after it
        // has been shown.
        CharacterController::Instance().OnEnterLevelFromHall();
        ShowHomeWorld(false);
    }

    /// Everything there rests while a level is played, and goes on at the same place.
    static void ShowHomeWorld(bool pShow) {
        // Without a camera view there is nothing to switch, and the call does nothing.
        if (Build::BuildCameraView* camera = Build::BuildMapMgr::Instance().GetBuildCameraView()) {
            // The parent is switched, so what lies beside the camera under it rests as well.
            camera->Owner().Parent()->SetActive(pShow);
        }
    }
};

}  // namespace

std::unique_ptr<GameStateBase> MakeHallState() {
    return std::make_unique<HallState>();
}

}  // namespace Tolvar
