/*
 * Serves loads and spawns from the pool service while there is one and from the base class
 * otherwise, deciding anew on each call. What the pools return passes through Checked, which logs
 * a null and hands it on, so callers must still test for it. Results of the base class are
 * returned without that check.
 */
#include "resources/PoolResService.h"

#include "engine/core/Log.h"
#include "resources/PoolExtends.h"

using Engine::SceneObject;
using Engine::Task;
using ZeduvuRadur::PoolService;
using ZelFramework::Core::SpawnPlace;

namespace Tolvar::Res {
namespace {

std::shared_ptr<Engine::Asset> Checked(std::shared_ptr<Engine::Asset> pAsset, std::string_view pKey) {
    if (!pAsset) {
        Engine::Log::Error("资源加载失败 " + std::string(pKey) + " 可能原因：1.资源不存在 2.资源类型错误");
    }
    return pAsset;
}

SceneObject* Checked(SceneObject* pObject, const std::string& pKey) {
    if (!pObject) {
        Engine::Log::Error("===>实例化失败 " + pKey);
    }
    return pObject;
}

}  // namespace

std::shared_ptr<Engine::Asset> PoolResService::Load(std::string_view pKey, const Engine::AssetClass& pClass) {
    PoolService* pools = PoolService::Instance();
    return pools ? Checked(pools->LoadAsset(pKey, pClass), pKey) : ResService::Load(pKey, pClass);
}

Task<std::shared_ptr<Engine::Asset>> PoolResService::LoadAsync(std::string pKey, const Engine::AssetClass& pClass) {
    PoolService* pools = PoolService::Instance();
    if (!pools) {
        co_return co_await ResService::LoadAsync(std::move(pKey), pClass);
    }
    // The key is passed on as a copy and not moved, since it is needed again for the message after
    // the wait.
    co_return Checked(co_await pools->LoadAssetAsync(pKey, pClass), pKey);
}

SceneObject* PoolResService::Instantiate(const std::string& pKey, const SpawnPlace& pPlace) {
    PoolService* pools = PoolService::Instance();
    return pools ? Checked(pools->Spawn(pKey, pPlace), pKey) : ResService::Instantiate(pKey, pPlace);
}

Task<SceneObject*> PoolResService::InstantiateAsync(std::string pKey, SpawnPlace pPlace, Spawned pSpawned) {
    PoolService* pools = PoolService::Instance();
    if (!pools) {
        co_return co_await ResService::InstantiateAsync(std::move(pKey), pPlace, std::move(pSpawned));
    }
    // The wrapper owns copies of the key and the callback, so it does not depend on this
    // coroutine's frame. It logs a null object and withholds it from pSpawned, which may itself be
    // empty.
    const Spawned tell = [pKey, pSpawned](SceneObject* pObject) {
        if (Checked(pObject, pKey) && pSpawned) {
            pSpawned(pObject);
        }
    };
    co_return co_await pools->SpawnAsync(pKey, pPlace, tell);
}

void PoolResService::ReleaseInstance(SceneObject* pObject, double pDelay) {
    // Needs no branch for an absent service, because Recycle handles that case itself; it also
    // leaves objects marked to be kept alone.
    PoolExtends::Recycle(pObject, pDelay);
}

}  // namespace Tolvar::Res
