#include "world/mesh_combine/MeshCombiner.h"

#include "engine/render/DrawList.h"
#include "engine/scene/SceneObject.h"

#include <glm/gtc/matrix_transform.hpp>

#include <algorithm>

using Engine::SceneObject;

namespace MeshCombineLib {

constexpr size_t kPartsInRow = 256;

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
        GPUAnimationLib::AddPart(*Mesh, *mParts[i]->Mesh, i % kPartsInRow, i / kPartsInRow);
    }
    mPlaces = GPUAnimationLib::PartPlaces(kPartsInRow, mParts.size() / kPartsInRow + 2);  // a row is read with the next one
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

void MeshCombiner::Draw(Engine::DrawList& pList) {
    if (!Mesh || mParts.empty()) {
        return;
    }
    const glm::mat4 fromCenter = glm::translate(glm::mat4(1), Center), toCenter = glm::inverse(fromCenter);
    std::vector<glm::mat4> places(mParts.size(), glm::mat4(0));
    for (size_t i = 0; i < mParts.size(); ++i) {
        if (const auto& part = mParts[i]; part && part->Enabled() && part->Owner().Active()) {  // others have no size
            places[i] = toCenter * part->Owner().WorldMatrix();
        }
    }
    mPlaces.Write(places);
    const Engine::DrawList::Instance instance{fromCenter, Color, {0, 0, 1, 0}};
    pList.AddMesh(LookOf(nullptr), *Mesh, {&instance, 1});
}

}  // namespace MeshCombineLib
