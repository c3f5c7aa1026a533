/*
 * Loads assets by name and makes scene objects from templates directly through the engine, without
 * keeping any for reuse. Names become paths before each request; the synchronous calls complete
 * the request on the spot, the others await it. Copies made here hold their template until they
 * are destroyed.
 */
#include "resources/ResService.h"

#include "engine/core/Log.h"
#include "engine/scene/Templates.h"
#include "resources/AssetNames.h"

using Engine::SceneObject;
using Engine::Task;
using Engine::Template;

namespace ZelFramework::Core {
namespace {

// Shares ownership of the template with the copy it sits on, so the template cannot be released
// while that copy exists.
class TemplateUse : public Engine::Component {
public:
    std::shared_ptr<Engine::Template> Template;
};

SceneObject* Copy(std::shared_ptr<Template> pTemplate, const SpawnPlace& pPlace) {
    if (!pTemplate) {
        return nullptr;
    }
    // With KeepWorldPose the copy starts without a parent, and Put does the placing afterwards.
    SceneObject* object = Engine::Templates::Copy(pTemplate->Object(), pPlace.KeepWorldPose ? nullptr : pPlace.Parent);
    pPlace.Put(*object);
    object->Add<TemplateUse>().Template = std::move(pTemplate);
    return object;
}

// A failure is logged, but the caller still gets whatever the request holds.
std::shared_ptr<Engine::Asset> Result(const std::shared_ptr<Engine::AssetRequest>& pRequest, std::string_view pKey) {
    if (!pRequest->Succeeded()) {
        Engine::Log::Error("======> 资源加载失败 path =  " + std::string(pKey));
    }
    return pRequest->Get<Engine::Asset>();
}

}  // namespace

std::shared_ptr<Engine::Asset> ResService::Load(std::string_view pKey, const Engine::AssetClass& pClass) {
    const auto request = Engine::Assets::Request(assetpack::GetAssetPathByName(pKey), pClass);
    request->Complete();
    return Result(request, pKey);
}

Task<std::shared_ptr<Engine::Asset>> ResService::LoadAsync(std::string pKey, const Engine::AssetClass& pClass) {
    const auto request = Engine::Assets::Request(assetpack::GetAssetPathByName(pKey), pClass);
    co_await Engine::Loaded(request);
    co_return Result(request, pKey);
}

SceneObject* ResService::Instantiate(const std::string& pKey, const SpawnPlace& pPlace) {
    return Copy(LoadAsset<Template>(pKey), pPlace);
}

Task<SceneObject*> ResService::InstantiateAsync(std::string pKey, SpawnPlace pPlace, Spawned pSpawned) {
    const auto request = Engine::Assets::Request<Template>(assetpack::GetAssetPathByName(pKey), pPlace.Priority);
    co_await Engine::Loaded(request);
    // Called only to log a failure; the template is taken from the request below.
    Result(request, pKey);
    // The parent may have gone during the load, and then no copy is made and pSpawned is not
    // called.
    SceneObject* object = pPlace.Parent.Gone() ? nullptr : Copy(request->Get<Template>(), pPlace);
    if (object && pSpawned) {
        pSpawned(object);
    }
    co_return object;
}

void ResService::ReleaseInstance(SceneObject* pObject, double pDelay) {
    if (pObject) {
        pObject->Destroy(static_cast<float>(pDelay));
    }
}

}  // namespace ZelFramework::Core
