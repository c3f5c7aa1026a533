/*
 * Registers the four components of the cleaning game, so that templates can name them, and offers
 * Bind to LuaMgr. Scripts get only CleanupSceneView, first through Instance and then through its
 * methods. Obstacles and targets are reached by events instead, and the vacuum effect through the
 * view's SetDragEffect.
 */
#include "minigames/cleanup/Bindings.h"

#include "lua/LuaMgr.h"
#include "minigames/cleanup/CleanupParts.h"

namespace Tolvar::CleanupMiniGame {
namespace {

void Bind(Engine::Script& pScript) {
    using View = CleanupSceneView;
    pScript.Class<View, Engine::Component>("CleanupSceneView")
        .Function("Instance", [] { return View::Instance.Get(); })
        .Method("SetCleanupInfo", &View::SetCleanupInfo)
        .Method("SetCleanupAudio", &View::SetCleanupAudio)
        .Method("DragEnable", &View::DragEnable)
        .Method("FadeOutCurrentCleanMask", &View::FadeOutCurrentCleanMask)
        .Method("ResetClean", &View::ResetClean)
        .Method("Clear", &View::Clear)
        .Method("SwitchToolState", &View::SwitchToolState)
        .Method("SwitchAnimatorState", &View::SwitchAnimatorState)
        .Method("GetAnimator", &View::GetAnimator)
        .Method("SetDragEffect", &View::SetDragEffect)
        .Method("SetCleanmask", &View::SetCleanmask)
        .Method("GetCleanSpots", &View::GetCleanSpots)
        .Method("SetCleanSpots", &View::SetCleanSpots)
        .Method("GetCleanObjPos", &View::GetCleanObjPos)
        .Fields();
}

}  // namespace

void Register() {
    Engine::RegisterComponent<CleanupSceneView>("CleanupSceneView");
    Engine::RegisterComponent<CleanupObstacleController>("CleanupObstacleController");
    Engine::RegisterComponent<CleanupTargetController>("CleanupTargetController");
    Engine::RegisterComponent<SimpleVacuumEffect>("SimpleVacuumEffect");
    // Bind is handed over instead of being called, as the Script it fills comes from LuaMgr.
    LuaMgr::Offer(&Bind);
}

}  // namespace Tolvar::CleanupMiniGame
