#pragma once

#include "resources/IResService.h"

namespace ZelFramework::Core {

/// Straight from the files, without pools: for modules that need little and seldom. A template is kept for as long as
/// an object made from it lives.
class ResService : public IResService {
public:
    Engine::SceneObject* Instantiate(const std::string& pKey, const SpawnPlace& pPlace = {}) override;
    Engine::Task<Engine::SceneObject*> InstantiateAsync(std::string pKey, SpawnPlace pPlace = {},
                                                        Spawned pSpawned = {}) override;
    void ReleaseInstance(Engine::SceneObject* pObject, double pDelay = 0) override;

protected:
    std::shared_ptr<Engine::Asset> Load(std::string_view pKey, const Engine::AssetClass& pClass) override;
    Engine::Task<std::shared_ptr<Engine::Asset>> LoadAsync(std::string pKey, const Engine::AssetClass& pClass) override;
};

}  // namespace ZelFramework::Core
