/*
 * Plays each state of a template's Animator once and keeps, 15 times a second, a matrix for each
 * part, so that figures can be shown without moving scene objects. Of() returns a figure that is
 * still in use or bakes a temporary copy of the template. Bake() numbers the parts in the order in
 * which it meets them; that number is the part's column in the mesh, in the texture and in
 * mPlaces, and PartOf() finds it by path. The same matrices go to the shader and stay in memory
 * for PlaceOf().
 */
#include "world/gpu_animation/BakedFigure.h"

#include "engine/animation/Animator.h"
#include "engine/scene/Templates.h"
#include "framework/core/ZelDriver.h"
#include "framework/logging/HLog.h"
#include "resources/IResService.h"
#include "world/gpu_animation/CrowdMesh.h"

#include <algorithm>
#include <cmath>
#include <map>

using Engine::SceneObject;
using ZelFramework::HLog;
using ZelFramework::Core::ZelDriver;

namespace GPUAnimationLib {
namespace {

constexpr float BakedRate = 15;

/// Calls pVisit(path, renderer) for all parts below an object.
template <class Visit>
void EachPart(const SceneObject& pObject, const std::string& pPath, const Visit& pVisit) {
    for (const SceneObject* child : pObject.Children()) {
        const std::string path = pPath.empty() ? child->Name : pPath + "/" + child->Name;
        if (const auto* part = child->Get<Engine::MeshRenderer>(); part && part->Mesh) {
            pVisit(path, *part);
        }
        EachPart(*child, path, pVisit);
    }
}

}  // namespace

std::shared_ptr<const BakedFigure> BakedFigure::Of(const std::string& pTemplate) {
    // Only weak pointers are kept: a figure goes with its last user, and a failed bake leaves the
    // entry empty, so that the next call tries again.
    static std::map<std::string, std::weak_ptr<const BakedFigure>> sFigures;
    std::weak_ptr<const BakedFigure>& known = sFigures[pTemplate];
    if (auto figure = known.lock()) {
        return figure;
    }
    const auto original = ZelDriver::GlobalResSvc->LoadAsset<Engine::Template>(pTemplate);
    const SceneObject* rig = original ? original->Object().Find("Root") : nullptr;
    const auto* animator = rig ? rig->Get<Engine::Animator>() : nullptr;
    if (!animator) {
        HLog::Error("烘焙GPU动画出错, 无Animator组件: {0}", pTemplate);
        return nullptr;
    }
    if (!animator->States || animator->States->States.empty()) {
        HLog::Error("InitAnimationDatas error! {0} Animator 无动画片段!", pTemplate);
        return nullptr;
    }
    SceneObject& root = *Engine::Templates::Copy(*rig);
    const auto figure = std::make_shared<BakedFigure>();
    const bool isBaked = figure->Bake(root);
    // The figure keeps merged vertices, paths and matrices but no pointer into the copy, which can
    // go whether baking worked or not.
    root.DestroyNow();
    if (!isBaked) {
        HLog::Error("GPU动画烘焙出错, 请检查GPU动画烘焙数据: {0}", pTemplate);
        return nullptr;
    }
    known = figure;
    return figure;
}

/// False when the figure has no parts, or its animations are too long for a texture.
bool BakedFigure::Bake(SceneObject& pRoot) {
    constexpr int MostRows = 2048;
    std::vector<const Engine::MeshRenderer*> parts;
    EachPart(pRoot, "", [&](const std::string& pPath, const Engine::MeshRenderer& pPart) {
        AddPart(*Mesh, *pPart.Mesh, mParts.size());
        mParts.push_back(pPath);
        parts.push_back(&pPart);
    });
    auto& animator = *pRoot.Get<Engine::Animator>();
    animator.Manual = true;
    const glm::mat4 toRoot = glm::inverse(pRoot.WorldMatrix());
    int row = 0;
    for (const auto& [name, state] : animator.States->States) {
        animator.Play(name);
        // Two seconds give 30 + 1 = 31 rows, first and last moment included. The minimum holds an
        // overlong state at 2049 rows, which is enough to be refused below and cannot overflow the
        // int.
        const int length = static_cast<int>(std::min<float>(animator.CurrentLength() * BakedRate, MostRows)) + 1;
        AnimationDatas.push_back({name, row, length, state.Loop, BakedRate});
        row += length;
        if (parts.empty() || row > MostRows) {
            return false;
        }
        for (int i = 0; i < length; ++i) {
            constexpr float BeforeTheEnd = 0.9999f;  // where a loop begins again
            // Spreads the rows evenly: of 31 rows, row 15 lies at 0.49995. A state with a single
            // row takes moment 0, since the division would be by 0.
            animator.Play(name, length > 1 ? BeforeTheEnd * static_cast<float>(i) / static_cast<float>(length - 1) : 0);
            animator.Advance(0);
            for (const Engine::MeshRenderer* part : parts) {
                mPlaces.push_back(toRoot * part->Owner().WorldMatrix());
                Bounds.Add(part->Mesh->LocalBounds().Transformed(mPlaces.back()));
            }
        }
    }
    PartPlaces places(parts.size(), static_cast<size_t>(row));
    places.Write(mPlaces);
    Material = places.Material;
    return true;
}

const GPUAnimationData* BakedFigure::Find(const std::string& pAnimation) const {
    const auto found = std::ranges::find(AnimationDatas, pAnimation, &GPUAnimationData::Name);
    return found == AnimationDatas.end() ? nullptr : &*found;
}

int BakedFigure::PartOf(const std::string& pPath) const {
    const auto found = std::ranges::find(mParts, pPath);
    return found == mParts.end() ? -1 : static_cast<int>(found - mParts.begin());
}

// With four parts, part 1 at row 2.25 mixes entries 9 and 13 by 0.75 and 0.25. The mix goes
// element by element, so between two rows it is not quite a pure rotation. pRow must not be
// negative.
glm::mat4 BakedFigure::PlaceOf(int pPart, float pRow) const {
    const size_t at = static_cast<size_t>(pRow) * mParts.size() + static_cast<size_t>(pPart);
    const size_t next = std::min(at + mParts.size(), mPlaces.size() - 1);
    const float share = pRow - std::floor(pRow);
    return mPlaces[at] * (1 - share) + mPlaces[next] * share;
}

}  // namespace GPUAnimationLib
