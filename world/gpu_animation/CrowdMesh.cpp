/*
 * Joins parts into one mesh and packs their matrices into a texture, so that a part moves when its
 * pixels change. AddPart() marks each vertex with its part's column, and Write() expects the
 * places in that same order of columns.
 */
#include "world/gpu_animation/CrowdMesh.h"

#include "engine/render/Texture.h"

#include <glm/gtc/packing.hpp>

namespace GPUAnimationLib {

constexpr size_t PixelsPerPart = 3;  // rows of a part's matrix; the fourth is always 0, 0, 0, 1

void AddPart(Engine::Mesh& pMesh, const Engine::Mesh& pPart, size_t pColumn, size_t pRow) {
    const auto first = static_cast<uint32_t>(pMesh.Positions.size());
    const size_t count = first + pPart.Positions.size();
    const auto add = [&](auto& pTo, const auto& pFrom, const auto& pMissing) {
        pTo.insert(pTo.end(), pFrom.begin(), pFrom.end());
        // A part of 4 vertices without colours, added to a mesh of 10, inserts nothing and is
        // filled up to 14, so that these lists stay equally long.
        pTo.resize(count, pMissing);
    };
    add(pMesh.Positions, pPart.Positions, glm::vec3(0));
    add(pMesh.Normals, pPart.Normals, glm::vec3(0, 0, -1));
    add(pMesh.Colors, pPart.Colors, glm::vec4(1));
    pMesh.Uvs[1].resize(count, {static_cast<float>(pColumn), 1, static_cast<float>(pRow), 0});
    for (const uint32_t corner : pPart.Triangles) {
        pMesh.Triangles.push_back(first + corner);
    }
}

PartPlaces::PartPlaces(size_t pColumns, size_t pRows)
    : Material(Engine::Material::FromShader("Custom/World/Crowd")),
      mTexture(Engine::Texture::Create(static_cast<int>(pColumns * PixelsPerPart), static_cast<int>(pRows),
                                       Engine::PixelFormat::RgbaHalf)) {
    // Neighbouring pixels are different rows of a matrix or different parts, which filtering would
    // mix.
    mTexture->SetSampling(Engine::Texture::Filter::Nearest, Engine::Texture::Wrap::Clamp);
    if (Material) {
        Material->Set("_AnimatedBoneMatrices", mTexture);
    }
}

void PartPlaces::Write(std::span<const glm::mat4> pPlaces) {
    // With two columns the texture is 6 pixels wide, and part 1 of row 1 starts at pixel 9. There
    // must be no more places than columns times rows.
    std::vector<uint64_t> pixels(static_cast<size_t>(mTexture->Width() * mTexture->Height()));
    auto pixel = pixels.begin();
    for (const glm::mat4& place : pPlaces) {
        const glm::mat4 rows = glm::transpose(place);
        for (int i = 0; i < static_cast<int>(PixelsPerPart); ++i) {
            *pixel++ = glm::packHalf4x16(rows[i]);
        }
    }
    mTexture->Write({reinterpret_cast<const uint8_t*>(pixels.data()), pixels.size() * sizeof(uint64_t)});
}

}  // namespace GPUAnimationLib
