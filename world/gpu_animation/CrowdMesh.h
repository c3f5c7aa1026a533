#pragma once

#include "engine/render/Material.h"
#include "engine/render/Mesh.h"

#include <span>

/// Many parts in one mesh, which the shader "Custom/World/Crowd" puts where a texture says: in the texture's rows each
/// part has a column.
namespace GPUAnimationLib {

/// Adds a part that has this column; pRow counts from the row that is shown.
void AddPart(Engine::Mesh& pMesh, const Engine::Mesh& pPart, size_t pColumn, size_t pRow = 0);

/// The texture, and the material that reads it.
class PartPlaces {
public:
    PartPlaces() = default;
    PartPlaces(size_t pColumns, size_t pRows);
    /// Row by row; the rest has no size.
    void Write(std::span<const glm::mat4> pPlaces);
    std::shared_ptr<Engine::Material> Material;

private:
    std::shared_ptr<Engine::Texture> mTexture;
};

}  // namespace GPUAnimationLib
