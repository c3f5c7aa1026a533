/*
 * Makes physics, three mini-games and a random draw for Lua known to the engine in one call.
 * Colliders from object pools also get a handler that puts their state back. The script function
 * is offered to LuaMgr rather than bound here.
 */
#include "minigames/Bindings.h"

#include "engine/physics/PhysicsWorld.h"
#include "engine/scene/SceneObject.h"
#include "lua/LuaMgr.h"
#include "minigames/Common.h"
#include "minigames/cleanup/Bindings.h"
#include "minigames/coinpusher/Bindings.h"
#include "minigames/pinball/Bindings.h"
#include "minigames/pinball/PinBallMgr.h"
#include "resources/ObjectPoolItemReset.h"

#include <stdexcept>

namespace Tolvar {

void RegisterMiniGames(std::function<int()> pGetDeviceLv) {
    using Module::ObjectPool::ObjectPoolItemReset;
    Engine::RegisterPhysics();
    ObjectPoolItemReset::RegisterHandlerFactory<Engine::Collider>(
        [](Engine::Collider& pCollider) -> ObjectPoolItemReset::Handler {
            // The values are copied when the handler is made, and a later run restores them. The
            // handle is tested first because the collider may be gone by then.
            return [collider = Engine::Handle(&pCollider), enabled = pCollider.Enabled(), trigger = pCollider.Trigger] {
                if (collider) {
                    collider->Trigger = trigger;
                    collider->SetEnabled(enabled);
                    collider->Changed();
                }
            };
        });
    Engine::RegisterComponent<MiniGames::WholeWidth>("WholeWidth");
    PinBall::PinBallMgr::GetDeviceLv = std::move(pGetDeviceLv);
    PinBall::Register();
    CoinPusher::Register();
    CleanupMiniGame::Register();
    LuaMgr::Offer([](Engine::Script& pScript) {
        // Scripts draw from 1 up to a number what they leave to chance in the games.
        pScript.Function("LuaHelper.Chance", [](int pMost) {
            // Without this test, Range(1, 1) would quietly answer 1 for a pMost of 0.
            if (pMost < 1) {
                throw std::invalid_argument("nothing can be drawn from 1 up to " + std::to_string(pMost));
            }
            // Range leaves out its upper end, so a pMost of 6 becomes Range(1, 7) and draws 1 to
            // 6.
            return MiniGames::Chance::Range(1, pMost + 1);
        });
    });
}

}  // namespace Tolvar
