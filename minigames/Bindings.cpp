#include "minigames/Bindings.h"

#include "engine/physics/PhysicsWorld.h"
#include "engine/scene/SceneObject.h"
#include "minigames/pinball/Bindings.h"
#include "minigames/pinball/PinBallMgr.h"
#include "resources/ObjectPoolItemReset.h"

namespace Tolvar {

void RegisterMiniGames(std::function<int()> pGetDeviceLv) {
    using Module::ObjectPool::ObjectPoolItemReset;
    Engine::RegisterPhysics();
    ObjectPoolItemReset::RegisterHandlerFactory<Engine::Collider>(
        [](Engine::Collider& pCollider) -> ObjectPoolItemReset::Handler {
            return [collider = Engine::Handle(&pCollider), enabled = pCollider.Enabled(), trigger = pCollider.Trigger] {
                if (collider) {
                    collider->Trigger = trigger;
                    collider->SetEnabled(enabled);
                    collider->Changed();
                }
            };
        });
    Engine::Layers::Name(6, "3D");
    Engine::Layers::Name(7, "PinBallBoard");
    PinBall::PinBallMgr::GetDeviceLv = std::move(pGetDeviceLv);
    PinBall::Register();
}

}  // namespace Tolvar
