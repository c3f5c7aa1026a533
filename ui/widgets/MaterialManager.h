#pragma once

#include "engine/render/Material.h"

#include <map>
#include <string>
#include <vector>

namespace Engine {
class Graphic;
}

namespace Tolvar {

/// Materials of one kind, the files of a folder, by their names.
class MaterialManager {
public:
    /// pFailure begins the error that tells of a missing one; without it nobody misses them.
    MaterialManager(std::string pFolder, std::string pFailure)
        : mFolder(std::move(pFolder)), mFailure(std::move(pFailure)) {}

    /// The materials of labels: their outlines and shadows.
    static MaterialManager& Text();
    static MaterialManager& Image();

    /// A material by its name, or by the path of its file. Null for a missing one, which is looked for once.
    std::shared_ptr<Engine::Material> GetMaterial(const std::string& pName);
    /// The names of all materials in the folder. Those that were missing before are looked for again.
    std::vector<std::string> GetAllNames();
    /// Leaves the graphic as it is when there is no such material.
    void SwitchMaterial(Engine::Graphic& pGraphic, const std::string& pName);

private:
    const std::string mFolder, mFailure;
    std::map<std::string, std::shared_ptr<Engine::Material>> mMaterials;
};

}  // namespace Tolvar
