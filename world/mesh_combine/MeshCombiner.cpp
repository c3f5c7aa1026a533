/*
 * Joins the meshes of many parts into one and draws it in a single call, with a matrix for each
 * part. AddDelete() changes the list and who draws itself, Apply() builds the mesh and the places
 * from it, and Draw() writes the matrices in list order. After a change by AddDelete() an Apply()
 * is needed before drawing, or the matrices no longer match the parts in the mesh.
 */
#include "world/mesh_combine/MeshCombiner.h"

#include "engine/render/DrawList.h"
#include "engine/scene/SceneObject.h"
#include "world/buildings/LightSystemSetting.h"

#include <algorithm>

using Engine::SceneObject;

namespace MeshCombineLib {

constexpr size_t PartsInRow = 256;

void MeshCombiner::AddDelete(Objects pAdd, Objects pDelete) {
    // Deleting first means that an object in both lists ends up combined.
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
        GPUAnimationLib::AddPart(*Mesh, *mParts[i]->Mesh, i % PartsInRow, i / PartsInRow);
    }
    // Rows hold 256 parts: with 300 there are 256 columns and 300 / 256 + 1 = 2 rows, and part 299
    // sits at column 43, row 1.
    mPlaces = GPUAnimationLib::PartPlaces(std::min(mParts.size(), PartsInRow), mParts.size() / PartsInRow + 1);
    Material = mPlaces.Material;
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

Engine::Bounds MeshCombiner::WorldBounds() const {
    const glm::vec3 center = Owner().Position(), half(0.5f);
    return {center - half, center + half};
}

void MeshCombiner::Draw(Engine::DrawList& pList) {
    if (!Mesh || mParts.empty()) {
        return;
    }
    // The instance below applies the owner's matrix again, so both cancel and the parts stay where
    // their objects are.
    const glm::mat4 toOwn = glm::inverse(Owner().WorldMatrix());
    std::vector<glm::mat4> places(mParts.size(), glm::mat4(0));
    const Engine::SceneObject* seen = nullptr;  // its light is that of all
    for (size_t i = 0; i < mParts.size(); ++i) {
        if (const auto& part = mParts[i]; part && part->Live()) {  // the zero matrix hides all others
            places[i] = toOwn * part->Owner().WorldMatrix();
            seen = seen ? seen : &part->Owner();
        }
    }
    if (!seen) {
        return;
    }
    mPlaces.Write(places);
    const glm::vec4 light(Tolvar::LightSystemSetting::LightAt(seen->Position()), 1);
    const Engine::DrawList::Instance instance{Owner().WorldMatrix(), Color * light, {0, 0, 1, 0}};
    pList.AddMesh(LookOf(nullptr), *Mesh, {&instance, 1});
}

}  // namespace MeshCombineLib
