#include "world/gpu_animation/BakedFigure.h"

#include "engine/animation/Animator.h"
#include "engine/render/Texture.h"
#include "engine/scene/Templates.h"
#include "framework/core/ZelDriver.h"
#include "framework/logging/HLog.h"
#include "resources/IResService.h"

#include <glm/gtc/packing.hpp>

#include <algorithm>
#include <cmath>
#include <map>

using Engine::SceneObject;
using ZelFramework::Core::ZelDriver;

namespace GPUAnimationLib {
namespace {

constexpr float kSampleFrameRate = 15;
constexpr size_t kPixelsPerPart = 3;

/// Calls pVisit(path, renderer) for all parts below an object.
template <class Visit>
void EachPart(const SceneObject& pObject, const std::string& pPath, const Visit& pVisit) {
    for (const SceneObject* child : pObject.Children()) {
        const std::string path = pPath.empty() ? child->Name : pPath + "/" + child->Name;
        if (const auto* part = child->Get<Engine::MeshRenderer>()) {
            pVisit(path, *part);
        }
        EachPart(*child, path, pVisit);
    }
}

}  // namespace

std::shared_ptr<const BakedFigure> BakedFigure::Of(const std::string& pTemplate) {
    static std::map<std::string, std::weak_ptr<const BakedFigure>> sFigures;
    std::weak_ptr<const BakedFigure>& known = sFigures[pTemplate];
    if (auto figure = known.lock()) {
        return figure;
    }
    const auto original = ZelDriver::GlobalResSvc->LoadAsset<Engine::Template>(pTemplate);
    const SceneObject* rig = original ? original->Object().Find("Root") : nullptr;
    if (!rig || !rig->Get<Engine::Animator>()) {
        ZelFramework::HLog::Error("烘焙GPU动画出错, 无Animator组件: {0}", pTemplate);
        return nullptr;
    }
    SceneObject& root = *Engine::Templates::Copy(*rig);
    auto& animator = *root.Get<Engine::Animator>();
    animator.Manual = true;
    const glm::mat4 toRoot = glm::inverse(root.WorldMatrix());

    auto figure = std::make_shared<BakedFigure>();
    figure->Mesh = std::make_shared<Engine::Mesh>();
    std::vector<const Engine::MeshRenderer*> parts;
    EachPart(root, "", [&](const std::string& pPath, const Engine::MeshRenderer& pPart) {
        figure->AddPart(pPath, *pPart.Mesh);
        parts.push_back(&pPart);
    });
    int row = 0;
    for (const auto& [name, state] : animator.States->States) {
        animator.Play(name);
        const int length = static_cast<int>(animator.CurrentLength() * kSampleFrameRate) + 1;
        figure->AnimationDatas.push_back({name, row, length, state.Loop, kSampleFrameRate});
        row += length;
        for (int i = 0; i < length; ++i) {
            constexpr float BeforeTheEnd = 0.9999f;  // where a loop begins again
            animator.Play(name, length > 1 ? BeforeTheEnd * static_cast<float>(i) / static_cast<float>(length - 1) : 0);
            animator.Advance(0);
            for (const Engine::MeshRenderer* part : parts) {
                figure->mPlaces.push_back(toRoot * part->Owner().WorldMatrix());
                figure->Bounds.Add(part->Mesh->LocalBounds().Transformed(figure->mPlaces.back()));
            }
        }
    }
    root.DestroyNow();
    figure->MakeTexture();
    known = figure;
    return figure;
}

void BakedFigure::AddPart(const std::string& pPath, const Engine::Mesh& pMesh) {
    const auto first = static_cast<uint32_t>(Mesh->Positions.size());
    Mesh->Positions.insert(Mesh->Positions.end(), pMesh.Positions.begin(), pMesh.Positions.end());
    Mesh->Normals.insert(Mesh->Normals.end(), pMesh.Normals.begin(), pMesh.Normals.end());
    Mesh->Colors.insert(Mesh->Colors.end(), pMesh.Colors.begin(), pMesh.Colors.end());
    Mesh->Uvs[1].resize(Mesh->Positions.size(), {static_cast<float>(mParts.size()), 1, 0, 0});
    for (uint32_t corner : pMesh.Triangles) {
        Mesh->Triangles.push_back(first + corner);
    }
    mParts.push_back(pPath);
}

void BakedFigure::MakeTexture() {
    std::vector<uint64_t> pixels;
    pixels.reserve(mPlaces.size() * kPixelsPerPart);
    for (const glm::mat4& place : mPlaces) {
        const glm::mat4 rows = glm::transpose(place);
        for (int i = 0; i < static_cast<int>(kPixelsPerPart); ++i) {
            pixels.push_back(glm::packHalf4x16(rows[i]));
        }
    }
    const size_t width = mParts.size() * kPixelsPerPart;
    auto texture = Engine::Texture::Create(static_cast<int>(width), static_cast<int>(pixels.size() / width),
                                           Engine::PixelFormat::RgbaHalf);
    texture->SetSampling(Engine::Texture::Filter::Nearest, Engine::Texture::Wrap::Clamp);
    texture->Write({reinterpret_cast<const uint8_t*>(pixels.data()), pixels.size() * sizeof(uint64_t)});
    Material = Engine::Material::FromShader("Custom/World/Crowd");
    Material->Set("_AnimatedBoneMatrices", texture);
}

const GPUAnimationData* BakedFigure::Find(const std::string& pAnimation) const {
    const auto found = std::ranges::find(AnimationDatas, pAnimation, &GPUAnimationData::Name);
    return found == AnimationDatas.end() ? nullptr : &*found;
}

int BakedFigure::PartOf(const std::string& pPath) const {
    const auto found = std::ranges::find(mParts, pPath);
    return found == mParts.end() ? -1 : static_cast<int>(found - mParts.begin());
}

glm::mat4 BakedFigure::PlaceOf(int pPart, float pRow) const {
    const size_t at = static_cast<size_t>(pRow) * mParts.size() + static_cast<size_t>(pPart);
    const size_t next = std::min(at + mParts.size(), mPlaces.size() - 1);
    const float share = pRow - std::floor(pRow);
    return mPlaces[at] * (1 - share) + mPlaces[next] * share;
}

}  // namespace GPUAnimationLib
