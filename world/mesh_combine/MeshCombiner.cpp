#include "world/mesh_combine/MeshCombiner.h"

#include "engine/render/DrawList.h"
#include "engine/render/Texture.h"
#include "engine/scene/SceneObject.h"

#include <glm/gtc/packing.hpp>

#include <algorithm>

using Engine::SceneObject;

namespace MeshCombineLib {

constexpr size_t kPartsInRow = 256, kPixelsPerPart = 3;

void MeshCombiner::AddDelete(Objects pAdd, Objects pDelete) {
    for (const auto& object : pDelete) {
        auto* part = object ? object->Get<Engine::MeshRenderer>() : nullptr;
        if (part && std::erase(mParts, part) > 0) {
            part->Visible = true;
        }
    }
    for (const auto& object : pAdd) {
        auto* part = object ? object->Get<Engine::MeshRenderer>() : nullptr;
        if (part && part->Mesh) {
            mParts.emplace_back(part);
            part->Visible = false;
        }
    }
}

static bool IsLost(const Engine::Handle<Engine::MeshRenderer>& pPart) {
    return !pPart;
}

bool MeshCombiner::HasLostParts() const {
    return std::ranges::any_of(mParts, &IsLost);
}

void MeshCombiner::Apply() {
    std::erase_if(mParts, &IsLost);
    Mesh = std::make_shared<Engine::Mesh>();
    for (size_t i = 0; i < mParts.size(); ++i) {
        AddMesh(*mParts[i]->Mesh, i);
    }
    // Whoever reads a row also looks at the next one.
    const size_t rows = mParts.size() / kPartsInRow + 2;
    mPlaces = Engine::Texture::Create(kPartsInRow * kPixelsPerPart, static_cast<int>(rows), Engine::PixelFormat::RgbaHalf);
    mPlaces->SetSampling(Engine::Texture::Filter::Nearest, Engine::Texture::Wrap::Clamp);
    Material = Engine::Material::FromShader("Custom/World/Crowd");
    if (Material) {
        Material->Set("_AnimatedBoneMatrices", mPlaces);
    }
}

void MeshCombiner::AddMesh(const Engine::Mesh& pPart, size_t pNumber) {
    const auto first = static_cast<uint32_t>(Mesh->Positions.size());
    const auto add = [](auto& pTo, const auto& pFrom) { pTo.insert(pTo.end(), pFrom.begin(), pFrom.end()); };
    add(Mesh->Positions, pPart.Positions);
    add(Mesh->Normals, pPart.Normals);
    add(Mesh->Colors, pPart.Colors);
    Mesh->Uvs[1].resize(Mesh->Positions.size(),
                        {static_cast<float>(pNumber % kPartsInRow), 1, static_cast<float>(pNumber / kPartsInRow), 0});
    for (uint32_t corner : pPart.Triangles) {
        Mesh->Triangles.push_back(first + corner);
    }
}

void MeshCombiner::Clear() {
    for (const auto& part : mParts) {
        if (part) {
            part->Visible = true;
        }
    }
    mParts.clear();
    Mesh = nullptr;
}

void MeshCombiner::Draw(Engine::DrawList& pList) {
    if (!Mesh || mParts.empty()) {
        return;
    }
    const glm::mat4 toOwn = glm::inverse(Owner().WorldMatrix());
    std::vector<uint64_t> pixels(static_cast<size_t>(mPlaces->Width() * mPlaces->Height()));
    for (size_t i = 0; i < mParts.size(); ++i) {
        if (const auto& part = mParts[i]; part && part->Enabled() && part->Owner().Active()) {  // others have no size
            const glm::mat4 rows = glm::transpose(toOwn * part->Owner().WorldMatrix());
            for (size_t row = 0; row < kPixelsPerPart; ++row) {
                pixels[i * kPixelsPerPart + row] = glm::packHalf4x16(rows[static_cast<int>(row)]);
            }
        }
    }
    mPlaces->Write({reinterpret_cast<const uint8_t*>(pixels.data()), pixels.size() * sizeof(uint64_t)});
    const Engine::DrawList::Instance instance{Owner().WorldMatrix(), Color, {0, 0, 1, 0}};
    pList.AddMesh(LookOf(nullptr), *Mesh, {&instance, 1});
}

}  // namespace MeshCombineLib
