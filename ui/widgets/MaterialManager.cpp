#include "ui/widgets/MaterialManager.h"

#include "engine/core/Log.h"
#include "engine/ui/Canvas.h"
#include "framework/core/ZelDriver.h"
#include "resources/IResService.h"

using ZelFramework::Core::IResService;
using ZelFramework::Core::ZelDriver;

namespace Tolvar {

MaterialManager& MaterialManager::Text() {
    static MaterialManager manager("fonts");
    return manager;
}

MaterialManager& MaterialManager::Image() {
    static MaterialManager manager("materials");
    return manager;
}

std::shared_ptr<Engine::Material> MaterialManager::GetMaterial(const std::string& pName) {
    const std::string path = pName.ends_with(".json") ? pName : mFolder + "/" + pName + ".json";
    const auto known = mMaterials.find(path);
    if (known != mMaterials.end()) {
        return known->second;
    }
    const bool exists = IResService::Has(path);
    if (!exists) {
        Engine::Log::Error("Text字体材质加载失败：" + path);
    }
    return mMaterials[path] = exists ? ZelDriver::GlobalResSvc->LoadAsset<Engine::Material>(path) : nullptr;
}

void MaterialManager::SwitchMaterial(Engine::Graphic& pGraphic, const std::string& pName) {
    if (const auto material = GetMaterial(pName)) {
        pGraphic.Material = material;
    }
}

}  // namespace Tolvar
