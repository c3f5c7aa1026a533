/*
 * Keeps one combined mesh in step with the characters that join and leave it. BakeInstance()
 * queues a record; DestroyInstance() destroys a character that still waits and queues one that is
 * in the mesh. OnUpdate() takes records from the queues while time is left, AddDeleteApply() hands
 * their parts to the MeshCombiner and measures the cost, and those marked for it are destroyed
 * last. The single unit follows its character and fades with it, while the crowd unit follows the
 * camera and tracks who is shown. Init() has to come first, because the mesh work uses mCombiner
 * unchecked.
 */
#include "world/mesh_combine/CharacterMeshCombined.h"

#include "engine/animation/Tween.h"
#include "engine/core/Clock.h"
#include "framework/logging/HLog.h"
#include "world/characters/EntityView.h"
#include "world/map/BuildMapMgr.h"

#include <algorithm>
#include <limits>

using Engine::Clock;
using Engine::SceneObject;
using Tolvar::Visitor::EntityView;
using ZelFramework::HLog;

namespace MeshCombineLib {

void ICharacterMeshCombined::Init(const std::shared_ptr<const CharacterBakerConfig>& pConfig) {
    mConfig = pConfig;
    mCombiner = &Owner().GetOrAdd<MeshCombiner>();
    mCombiner->Clear();
}

void ICharacterMeshCombined::Dispose() {
    DestroyInstances();
    // DestroyInstance() alone fills this list, so all in it were handed over to be destroyed. They
    // hang below the owner by now and have to go through Destroy() before it does, or
    // DestroySceneObjectEvent would miss them.
    std::ranges::for_each(mUnCombineLst, [this](const Record& pRecord) { Destroy(pRecord); });
    Owner().Destroy();
}

void ICharacterMeshCombined::UpdateIdleTime() {
    // Goes by the vertices of the last applied mesh, not by the waiting lists; AddDeleteApply()
    // sets the time back to 0 after a change.
    IdleTime += mVertexCount < 1 ? Clock::DeltaTime() : 0;
}

void ICharacterMeshCombined::OnSetActive(bool pActivate) {
    if (mCombiner) {
        mCombiner->Visible = pActivate;
    }
}

// ---- Who comes and goes

void ICharacterMeshCombined::BakeInstance(const Record& pRecord) {
    pRecord->BelongCombined = this;
    pRecord->Status = CombineStatus::Combining;
    mCombineLst.push_back(pRecord);
    if (!pRecord->ObjectsToCombine.empty()) {
        Owner().Layer = pRecord->ObjectsToCombine.front()->Layer;  // for the same cameras
    }
    if (auto* view = pRecord->Instance->Get<EntityView>()) {
        // The crowd keys its members by this same id, and looks them up by the index that
        // OnHideSceneObject() gets. The callbacks hold a bare this, so LetGo() must clear them
        // before the character outlives the unit.
        view->MeshCombineIndex = pRecord->Instance->InstanceId();
        view->HideEvent = [this](bool pIsHide, int pIndex) { OnHideSceneObject(pIsHide, pIndex); };
        view->FadeInOutEvent = [this](bool pIsFadeOut, Engine::Property pColor, float pDuration) {
            OnFadeInOutSceneObject(pIsFadeOut, pColor, pDuration);
        };
    }
    OnSetActive(true);
}

/// False when it was not here.
bool ICharacterMeshCombined::UnBakeInstance(CharacterCombineData& pRecord) {
    const auto isIt = [&](const Record& pOther) { return pOther.get() == &pRecord; };
    // A waiting character has no part in the mesh yet, so leaving the queue is enough. A combined
    // one only changes its status here; the caller has to queue it for removal.
    if (pRecord.Status == CombineStatus::Combining) {
        std::erase_if(mCombineLst, isIt);
        pRecord.Status = CombineStatus::UnCombine;
    } else if (pRecord.Status == CombineStatus::Combined) {
        pRecord.Status = CombineStatus::UnCombining;
    } else {
        HLog::Error("UnBakeInstance error: combineData.Status == {0}", pRecord.Status);
        return false;
    }
    return true;
}

void ICharacterMeshCombined::DestroyInstance(const Record& pRecord) {
    pRecord->NeedDestroyAfterUnCombined = true;
    if (UnBakeInstance(*pRecord) && pRecord->Status == CombineStatus::UnCombining) {
        mUnCombineLst.push_back(pRecord);
    }
    if (pRecord->Status == CombineStatus::UnCombine) {
        Destroy(pRecord);
    } else if (pRecord->Instance) {
        // Still in the mesh: it is switched off now and kept under the unit until OnUpdate() has
        // taken its parts out.
        pRecord->Instance->SetActive(false);
        pRecord->Instance->SetParent(&Owner());
    }
}

void ICharacterMeshCombined::LetGo(SceneObject& pInstance) {
    if (auto* view = pInstance.Get<EntityView>()) {
        view->HideEvent = nullptr;
        view->FadeInOutEvent = nullptr;
    }
}

void ICharacterMeshCombined::Destroy(const Record& pRecord) {
    if (SceneObject* instance = pRecord->Instance) {
        LetGo(*instance);  // it may become another visitor
        DestroySceneObjectEvent ? DestroySceneObjectEvent(*instance) : instance->Destroy();
    }
    pRecord->Reset();
}

void ICharacterMeshCombined::DestroyInstances() {
    for (const Record& record : std::exchange(mToDestroySceneObjectLst, {})) {
        Destroy(record);
    }
}

// ---- The mesh

int ICharacterMeshCombined::Take(std::vector<Record>& pFrom, bool pIsCombining) {
    const Record record = pFrom.front();
    pFrom.erase(pFrom.begin());
    record->Status = pIsCombining ? CombineStatus::Combined : CombineStatus::UnCombine;
    const char* what = pIsCombining ? "合并网格出错" : "解除合并网格出错";
    if (!record->Instance) {
        HLog::Error("[MeshCombine] {0}, 实例对象被错误销毁了, Combined : {1}", what, Owner().Name);
        // With its only character gone, a single unit has nothing left to draw. A crowd keeps its
        // mesh for the others; HasLostParts() makes it drop the dead parts.
        if (!IsShared()) {
            mCombiner->Clear();
            mVertexCount = 0;
        }
    }
    for (const auto& part : record->ObjectsToCombine) {
        if (part) {
            (pIsCombining ? mToAddSceneObjectLst : mToDeleteSceneObjectLst).push_back(part);
        } else if (record->Instance) {
            HLog::Error("[MeshCombine] {0}, mesh已被删除, Combined : {1}, SceneObject : {2}", what, Owner().Name,
                        record->Instance->Name);
        }
    }
    if (record->NeedDestroyAfterUnCombined) {
        mToDestroySceneObjectLst.push_back(record);
    }
    return record->VertexCount;
}

float ICharacterMeshCombined::OnUpdate(MeshCombineRecorder& pRecorder, float pFreeTime) {
    if (pFreeTime <= 0) {
        return 0;
    }
    const float most = IsShared() ? pFreeTime : std::numeric_limits<float>::infinity();
    float predicted = 0;
    int vertices = 0;
    // The sum is checked before a record is taken, so the last one may overrun. With 0.002 s free
    // and 0.0015 s predicted for each, the first brings it to 0.0015 and the second to 0.003,
    // where it stops.
    const auto takeFrom = [&](std::vector<Record>& pFrom, bool pIsCombining) {
        while (!pFrom.empty() && predicted <= most) {  // the first one in any case, or it would wait for ever
            const int count = Take(pFrom, pIsCombining);
            predicted += pRecorder.PredictUseTime(count);
            vertices += count;
        }
    };
    takeFrom(mUnCombineLst, false);
    // Leaving comes first; if it uses up the time, newcomers wait for a later call and go on
    // drawing themselves.
    if (predicted < most) {
        takeFrom(mCombineLst, true);
    }
    const float used = AddDeleteApply();
    if (used > 0) {
        pRecorder.Record(vertices, used);
        HLog::Debug(
            "[MeshCombine] 处理顶点数量:{0}({1}), 添加删除耗时:{2}ms, 应用耗时:{3}ms, 总耗时:{4}ms, 预测耗时:{5}ms, "
            "Tick:{6}",
            vertices, mVertexCount, AddDeleteTime, ApplyTime, used * 1000, predicted * 1000, Clock::Frame());
    }
    // Only after the rebuild: AddDelete() has made the parts visible again by then, as a character
    // that is reused needs them.
    DestroyInstances();
    UpdateBounds();
    return used;
}

void ICharacterMeshCombined::WaitForCombined(MeshCombineRecorder* pRecorder) {
    MeshCombineRecorder nobody;
    OnUpdate(pRecorder ? *pRecorder : nobody, std::numeric_limits<float>::infinity());
}

/// Returns how many seconds that has taken; none when nothing has changed.
float ICharacterMeshCombined::AddDeleteApply() {
    // A part destroyed from outside also forces a rebuild, though both lists are empty.
    if (mToAddSceneObjectLst.empty() && mToDeleteSceneObjectLst.empty() && !mCombiner->HasLostParts()) {
        return 0;
    }
    const auto since = [](double pBegin) { return static_cast<float>((Clock::RealTime() - pBegin) * 1000); };
    const double begin = Clock::RealTime();
    OnSetActive(true);
    mCombiner->AddDelete(std::exchange(mToAddSceneObjectLst, {}), std::exchange(mToDeleteSceneObjectLst, {}));
    AddDeleteTime = since(begin);
    const double applied = Clock::RealTime();
    mCombiner->Apply();
    ApplyTime = since(applied);
    mVertexCount = mCombiner->VertexCount();
    IdleTime = 0;
    return (AddDeleteTime + ApplyTime) / 1000;
}

/// Moves the unit's object, whose position decides whether the mesh is drawn, and in which order.
void ICharacterMeshCombined::UpdateBounds() {
    if (const std::optional<glm::vec3> center = WantedCenter()) {
        Owner().SetPosition(*center);
    }
}

// ---- One character

void CharacterSingleMeshCombined::BakeInstance(const Record& pRecord) {
    ICharacterMeshCombined::BakeInstance(pRecord);
    ObjectToCombine = pRecord->Instance;
    mFirstPart = pRecord->ObjectsToCombine.empty() ? nullptr : pRecord->ObjectsToCombine.front();
}

void CharacterSingleMeshCombined::DestroyInstance(const Record& pRecord) {
    ICharacterMeshCombined::DestroyInstance(pRecord);
    // Without a first part WantedCenter() gives none, and the unit stays where it last was.
    ObjectToCombine = mFirstPart = nullptr;
}

std::optional<glm::vec3> CharacterSingleMeshCombined::WantedCenter() const {
    return mFirstPart ? std::optional(mFirstPart->Position()) : std::nullopt;
}

void CharacterSingleMeshCombined::OnFadeInOutSceneObject(bool pIsFadeOut, Engine::Property, float pDuration) {
    if (mCombiner) {
        // A running fade is stopped first, or two would write the same colour. The new one starts
        // from alpha 1 or 0, whatever the last had reached, and keeps red, green and blue.
        Engine::Tweens::Kill(Owner());
        const glm::vec4 seen(glm::vec3(mCombiner->Color), 1), unseen(glm::vec3(mCombiner->Color), 0);
        const auto set = [combiner = mCombiner](const glm::vec4& pColor) { combiner->Color = pColor; };
        Engine::Tweens::Value<glm::vec4>(pIsFadeOut ? seen : unseen, pIsFadeOut ? unseen : seen, pDuration, set)
            .SetTarget(&Owner());
    }
}

// ---- A crowd

void CharacterMultiMeshCombined::BakeInstance(const Record& pRecord) {
    ICharacterMeshCombined::BakeInstance(pRecord);
    mObjectsToCombineActivatedDict[pRecord->Instance->InstanceId()] = {pRecord->Instance};
}

void CharacterMultiMeshCombined::DestroyInstance(const Record& pRecord) {
    // Before the base class, which may destroy the instance and reset the record; the id could not
    // be read afterwards.
    if (pRecord->Instance) {
        mObjectsToCombineActivatedDict.erase(pRecord->Instance->InstanceId());
    }
    ICharacterMeshCombined::DestroyInstance(pRecord);
}

/// Where the camera looks, which is 45 degrees down: a crowd is always in sight.
std::optional<glm::vec3> CharacterMultiMeshCombined::WantedCenter() const {
    const Engine::Camera* camera = Tolvar::Build::BuildMapMgr::Instance().Camera();
    if (!camera) {
        return std::nullopt;
    }
    // At 45 degrees a drop of one unit takes the view one unit along z: an eye at y 20, z 5 with
    // BoundsY 2 looks at z 5 + 20 - 2 = 23.
    const glm::vec3 eye = camera->Owner().Position();
    return glm::vec3(eye.x, mConfig->BoundsY, eye.z + eye.y - mConfig->BoundsY);
}

void CharacterMultiMeshCombined::OnHideSceneObject(bool pIsHide, int pIndex) {
    const auto found = mObjectsToCombineActivatedDict.find(pIndex);
    if (found != mObjectsToCombineActivatedDict.end() && found->second.Instance) {
        // Of three members two may be hidden and the unit stays visible; hiding the third turns
        // the renderer off. An unknown index changes nothing.
        found->second.IsShown = !pIsHide;
        found->second.Instance->Get<EntityView>()->HideByAnimator(pIsHide);  // the others stay
        OnSetActive(
            std::ranges::any_of(mObjectsToCombineActivatedDict, [](auto& pOne) { return pOne.second.IsShown; }));
    }
}

}  // namespace MeshCombineLib
