#pragma once

#include "engine/render/Material.h"
#include "engine/render/Mesh.h"

#include <span>

/// Meshes made of many parts. The shader "Custom/World/Crowd" reads the place of each part from a texture, in which
/// every part has a column.
namespace GPUAnimationLib {

/// Adds a part whose places are in column pColumn of the texture, pRow rows after the row that is shown.
void AddPart(Engine::Mesh& pMesh, const Engine::Mesh& pPart, size_t pColumn, size_t pRow = 0);

/// The texture with the places of the parts, and the material that reads it.
class PartPlaces {
public:
    PartPlaces() = default;
    PartPlaces(size_t pColumns, size_t pRows);
    /// Writes the places row by row. Parts for which none is given are not seen.
    void Write(std::span<const glm::mat4> pPlaces);
    std::shared_ptr<Engine::Material> Material;

private:
    std::shared_ptr<Engine::Texture> mTexture;
};

}  // namespace GPUAnimationLib
