/*
 * Serves materials by name from two shared managers, one for labels and one for pictures, each
 * with its own folder and cache. GetMaterial turns the name into a path and asks the resource
 * service only for a path it doesn't know yet. The answer is stored even when it is null, so a
 * missing material is looked for and reported once, until GetAllNames forgets the nulls.
 */
#include "ui/widgets/MaterialManager.h"

#include "engine/core/Log.h"
#include "engine/ui/Canvas.h"
#include "framework/core/ZelDriver.h"
#include "resources/IResService.h"

using ZelFramework::Core::IResService;
using ZelFramework::Core::ZelDriver;

namespace Tolvar {

MaterialManager& MaterialManager::Text() {
    static MaterialManager manager("fonts", "Text字体材质加载失败：");
    return manager;
}

MaterialManager& MaterialManager::Image() {
    static MaterialManager manager("materials", "");
    return manager;
}

std::shared_ptr<Engine::Material> MaterialManager::GetMaterial(const std::string& pName) {
    // In the folder "fonts", "Red" becomes "fonts/Red.json", while "other/Red.json" stays as it
    // is.
    const std::string path = pName.ends_with(".json") ? pName : mFolder + "/" + pName + ".json";
    const auto known = mMaterials.find(path);
    if (known != mMaterials.end()) {
        return known->second;
    }
    const bool exists = IResService::Has(path);
    if (!exists && !mFailure.empty()) {
        Engine::Log::Error(mFailure + path);
    }
    return mMaterials[path] = exists ? ZelDriver::GlobalResSvc->LoadAsset<Engine::Material>(path) : nullptr;
}

std::vector<std::string> MaterialManager::GetAllNames() {
    std::erase_if(mMaterials, [](const auto& pMaterial) { return !pMaterial.second; });
    std::vector<std::string> names = IResService::NamesIn(mFolder);
    std::erase_if(names, [this](const std::string& pName) {  // fonts lie there, too
        // A file without readable text counts as empty and drops out, too.
        return IResService::LoadText(mFolder + "/" + pName + ".json").value_or("").find("\"shader\"") ==
               std::string::npos;
    });
    return names;
}

void MaterialManager::SwitchMaterial(Engine::Graphic& pGraphic, const std::string& pName) {
    if (const auto material = GetMaterial(pName)) {
        pGraphic.Material = material;
    }
}

}  // namespace Tolvar
