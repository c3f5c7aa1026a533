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
    explicit MaterialManager(std::string pFolder) : mFolder(std::move(pFolder)) {}

    /// The materials of labels: their outlines and shadows.
    static MaterialManager& Text();
    static MaterialManager& Image();

    /// A material by its name, or by the path of its file. Null for a missing one, which the log tells of once.
    std::shared_ptr<Engine::Material> GetMaterial(const std::string& pName);
    /// Leaves the graphic as it is when there is no such material.
    void SwitchMaterial(Engine::Graphic& pGraphic, const std::string& pName);

private:
    std::string mFolder;
    std::map<std::string, std::shared_ptr<Engine::Material>> mMaterials;
};

}  // namespace Tolvar
