/*
 * Collects the mesh parts of a character into its record and measures the time that combining
 * takes. Init walks the object tree through MeshCombineUtils, and Reset lets go of what it found.
 * MeshCombineRecorder needs one Update a frame; GetFreeTime then turns the last frame's length
 * into a budget, and PredictUseTime estimates costs from what Record has added up.
 */
#include "world/mesh_combine/CharacterCombine.h"

#include "engine/core/Clock.h"
#include "engine/render/Mesh.h"
#include "engine/scene/SceneObject.h"

#include <algorithm>

using Engine::SceneObject;

namespace MeshCombineLib {

void CharacterBakerConfig::InitSceneObjectNameList(std::span<SceneObject* const> pObjects, bool pHasCloneSuffix) {
    SceneObjectNameList.clear();
    for (const SceneObject* object : pObjects) {
        SceneObjectNameList.push_back(object->Name + (pHasCloneSuffix ? "(Clone)" : ""));
    }
}

// ---- Records

void CharacterCombineData::Init(SceneObject& pInstance) {
    Instance = &pInstance;
    // The search below appends, so parts from an earlier Init have to go first.
    ObjectsToCombine.clear();
    VertexCount = MeshCombineUtils::GetMeshSceneObjectsAndReturnVertexCount(pInstance, ObjectsToCombine);
    Status = CombineStatus::UnCombine;
    NeedDestroyAfterUnCombined = false;
}

void CharacterCombineData::Reset() {
    Status = CombineStatus::Invalid;
    Instance = nullptr;
    BelongCombined = nullptr;
    ObjectsToCombine.clear();
    NeedDestroyAfterUnCombined = false;
}

// ---- Meshes

int MeshCombineUtils::CheckIsMeshSceneObjectAndReturnVertexCount(const SceneObject& pObject) {
    const auto* renderer = pObject.Get<Engine::MeshRenderer>();
    return renderer && renderer->Mesh ? static_cast<int>(renderer->Mesh->Positions.size()) : 0;
}

int MeshCombineUtils::GetMeshSceneObjectsAndReturnVertexCount(SceneObject& pObject,
                                                              std::vector<Engine::Handle<SceneObject>>& pObjects) {
    int count = CheckIsMeshSceneObjectAndReturnVertexCount(pObject);
    if (count > 0) {
        pObjects.emplace_back(&pObject);
    }
    for (SceneObject* child : pObject.Children()) {
        count += GetMeshSceneObjectsAndReturnVertexCount(*child, pObjects);
    }
    return count;
}

// ---- Time

void MeshCombineRecorder::Update() {
    const double now = Engine::Clock::RealTime();
    DeltaTime = static_cast<float>(now - std::exchange(mLastTime, now));
    ++mWindowFrames;
    mWindowTime += DeltaTime;
    if (mWindowTime >= 1) {
        // The cast cuts off the fraction: 61 frames in 1.02 seconds make 59.8, so Fps is 59.
        Fps = static_cast<int>(static_cast<float>(mWindowFrames) / mWindowTime);
        mWindowTime = 0;
        mWindowFrames = 0;
    }
}

float MeshCombineRecorder::GetFreeTime(int pTargetFps, float pMinFreeTime) const {
    // At 50 frames a second and a last frame of 0.015 seconds, 0.005 are left. After one of 0.03
    // the result is negative and the minimum counts.
    const float free = 1 / static_cast<float>(pTargetFps) - DeltaTime;
    return free > 0 ? free : std::max(pMinFreeTime, 0.0f);
}

void MeshCombineRecorder::Record(int pVertexCount, float pUseTime) {
    mTotalVertexCount += pVertexCount;
    mTotalUseTime += pUseTime;
}

float MeshCombineRecorder::PredictUseTime(int pVertexCount) const {
    // The average over all records: after 20000 vertices in 0.004 seconds, 5000 are put at 0.001.
    // With no record yet, the divisor 1 gives 0.
    return mTotalUseTime / static_cast<float>(std::max(mTotalVertexCount, 1)) * static_cast<float>(pVertexCount);
}

}  // namespace MeshCombineLib
