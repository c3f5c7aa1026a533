#pragma once

#include "resources/ResService.h"

namespace Tolvar::Res {

/// The game's resource service: everything comes from the pools and goes back to them, as soon as there are pools.
class PoolResService final : public ZelFramework::Core::ResService {
public:
    Engine::SceneObject* Instantiate(const std::string& pKey,
                                     const ZelFramework::Core::SpawnPlace& pPlace = {}) override;
    Engine::Task<Engine::SceneObject*> InstantiateAsync(std::string pKey, ZelFramework::Core::SpawnPlace pPlace = {},
                                                        Spawned pSpawned = {}) override;
    void ReleaseInstance(Engine::SceneObject* pObject, double pDelay = 0) override;

protected:
    std::shared_ptr<Engine::Asset> Load(std::string_view pKey, const Engine::AssetClass& pClass) override;
    Engine::Task<std::shared_ptr<Engine::Asset>> LoadAsync(std::string pKey, const Engine::AssetClass& pClass) override;
};

}  // namespace Tolvar::Res
