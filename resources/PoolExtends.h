#pragma once

#include "resources/PoolService.h"

/// The pool service for code that may run before it is there or after it has gone: then loads and spawns give nothing,
/// and what is recycled is destroyed.
namespace PoolExtends {

Engine::SceneObject* Spawn(const std::string& pKey, const ZeduvuRadur::SpawnPlace& pPlace = {});
/// Null when the object has no such component; it is there all the same.
template <class T>
T* Spawn(const std::string& pKey, const ZeduvuRadur::SpawnPlace& pPlace = {}) {
    Engine::SceneObject* object = Spawn(pKey, pPlace);
    return object ? object->Get<T>() : nullptr;
}

/// A delay is in real seconds, a negative one means the next frame. An object named "…[keep]", or with a child
/// "[keep]", stays as it is.
void Recycle(Engine::SceneObject* pObject, double pDelay = 0);

template <class T>
std::shared_ptr<T> LoadAsset(std::string_view pKey, bool pPreload = false) {
    auto* pools = ZeduvuRadur::PoolService::Instance();
    return pools ? std::dynamic_pointer_cast<T>(pools->LoadAsset(pKey, Engine::AssetClass::Of<T>(), pPreload))
                 : nullptr;
}
template <class T>
Engine::Task<std::shared_ptr<T>> LoadAssetAsync(std::string pKey, bool pPreload = false) {
    std::shared_ptr<Engine::Asset> asset;
    if (auto* pools = ZeduvuRadur::PoolService::Instance()) {
        asset = co_await pools->LoadAssetAsync(std::move(pKey), Engine::AssetClass::Of<T>(), pPreload);
    }
    co_return std::dynamic_pointer_cast<T>(std::move(asset));
}

}  // namespace PoolExtends
