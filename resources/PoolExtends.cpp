/*
 * Passes spawns and recycles on to the pool service, which is looked up anew on each call because
 * it may come and go.
 */
#include "resources/PoolExtends.h"

#include <algorithm>

using Engine::SceneObject;
using ZeduvuRadur::PoolService;

SceneObject* PoolExtends::Spawn(const std::string& pKey, const ZeduvuRadur::SpawnPlace& pPlace) {
    PoolService* pools = PoolService::Instance();
    return pools ? pools->Spawn(pKey, pPlace) : nullptr;
}

void PoolExtends::Recycle(SceneObject* pObject, double pDelay) {
    constexpr std::string_view keep = "[keep]";
    // The object's own name need only end with the mark, while a direct child must be called
    // exactly that; deeper descendants are not searched.
    if (!pObject || pObject->Name.ends_with(keep) ||
        std::ranges::any_of(pObject->Children(), [&](const SceneObject* pChild) { return pChild->Name == keep; })) {
        return;
    }
    if (PoolService* pools = PoolService::Instance()) {
        pools->Recycle(pObject, pDelay);
    } else {
        pObject->Destroy();
    }
}
