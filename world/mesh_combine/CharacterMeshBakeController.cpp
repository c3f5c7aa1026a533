/*
 * Shares a time budget per frame among units that combine character meshes. A bake call goes by
 * the object's name to a group, made on first use; the group writes a record for the character and
 * hands it to a unit, either one of its own or one shared under a key. OnLateUpdate then passes
 * free time through the groups to their units. Init must run first, since no group is found
 * without it. The records prevent double registration, lead DestroyInstance to the right unit and
 * keep units in use from being disposed as idle.
 */
#include "world/mesh_combine/CharacterMeshBakeController.h"

#include "framework/core/ZelDriver.h"
#include "framework/logging/HLog.h"
#include "resources/IResService.h"

using Engine::SceneObject;
using ZelFramework::HLog;
using ZelFramework::Core::ZelDriver;

namespace MeshCombineLib {

// ---- A group

CharacterMeshBakeGroup::CharacterMeshBakeGroup(std::shared_ptr<const CharacterBakerConfig> pConfig,
                                               SceneObject& pParent, Destroy pDestroy)
    : mConfig(std::move(pConfig)),
      mCombinedRoot(SceneObject::Create(mConfig->Key, &pParent)),
      mDestroy(std::move(pDestroy)) {
    // These units wait in the usable list, so the first characters need none to be made. Create
    // hands on mDestroy, which must be set by now.
    for (int i = 0; i < mConfig->SingleCombinedInitialSize; ++i) {
        mUsableSingleCombinedList.push_back(&Create<Single>(mConfig->SingleMeshCombinedTemplate));
    }
}

CharacterMeshBakeGroup::~CharacterMeshBakeGroup() {
    if (!mCombinedRoot) {
        return;  // the scene is gone, with all units
    }
    for (const auto* list : {&mUsableSingleCombinedList, &mUsingSingleCombinedList}) {
        std::ranges::for_each(*list, &Single::Dispose);
    }
    for (const auto& [key, unit] : mMultiCombinedDict) {
        unit->Dispose();
    }
    // The units were given shared pointers to these records, so each is reset and not just
    // dropped; LetGo is for characters that still exist.
    for (const Record& record : mCombineDataDict) {
        if (record->Instance) {
            ICharacterMeshCombined::LetGo(*record->Instance);
        }
        record->Reset();
    }
    mCombinedRoot->Destroy();
}

template <class Unit>
Unit& CharacterMeshBakeGroup::Create(const std::shared_ptr<Engine::Template>& pTemplate) {
    SceneObject* object = pTemplate ? Engine::Templates::Copy(pTemplate->Object(), mCombinedRoot)
                                    : SceneObject::Create(mConfig->Key, mCombinedRoot);
    Unit& unit = object->GetOrAdd<Unit>();
    unit.Init(mConfig);
    unit.DestroySceneObjectEvent = mDestroy;
    return unit;
}

/// Null when it is not for this group.
CharacterMeshBakeGroup::Record CharacterMeshBakeGroup::Register(SceneObject& pInstance, size_t pLeastParts) {
    if (!mConfig->Contains(pInstance.Name) || std::ranges::any_of(mCombineDataDict, [&](const Record& pOther) {
            return pOther->Instance.Get() == &pInstance;
        })) {
        return nullptr;
    }
    Record record = std::make_shared<CharacterCombineData>();
    record->Init(pInstance);
    // The parts are known only after Init. A single bake asks for 2, as one part alone has nothing
    // to be combined with; a shared bake asks for 0 and takes any number.
    if (record->ObjectsToCombine.size() < pLeastParts) {
        record->Reset();
        return nullptr;
    }
    mCombineDataDict.push_back(record);
    return record;
}

void CharacterMeshBakeGroup::BakeSingleInstance(SceneObject& pInstance) {
    const Record record = Register(pInstance, 2);
    if (!record) {
        return;
    }
    Single* unit = nullptr;
    if (mUsableSingleCombinedList.empty()) {
        unit = &Create<Single>(mConfig->SingleMeshCombinedTemplate);
    } else {
        unit = mUsableSingleCombinedList.back();
        mUsableSingleCombinedList.pop_back();
    }
    unit->BakeInstance(record);
    mUsingSingleCombinedList.push_back(unit);
}

void CharacterMeshBakeGroup::BakeMultiInstance(SceneObject& pInstance, const std::string& pCombinedKey) {
    const Record record = Register(pInstance, 0);
    if (!record) {
        return;
    }
    auto unit = std::ranges::find(mMultiCombinedDict, pCombinedKey, [](const auto& pOne) { return pOne.first; });
    if (unit == mMultiCombinedDict.end()) {
        mMultiCombinedDict.emplace_back(pCombinedKey, &Create<Multi>(mConfig->MultiMeshCombinedTemplate));
        // emplace_back may move the vector's storage, which makes the iterator from the search
        // invalid, so it is taken anew.
        unit = std::prev(mMultiCombinedDict.end());
    }
    unit->second->BakeInstance(record);
}

bool CharacterMeshBakeGroup::DestroyInstance(const SceneObject& pInstance) {
    const auto found = std::ranges::find_if(
        mCombineDataDict, [&](const Record& pRecord) { return pRecord->Instance.Get() == &pInstance; });
    if (found == mCombineDataDict.end()) {
        return false;
    }
    // The copy keeps the record alive after the erase. The record leaves the list before the unit
    // hears of it, so whatever the unit sets off no longer finds the character here.
    const Record record = *found;
    mCombineDataDict.erase(found);
    record->BelongCombined->DestroyInstance(record);
    return true;
}

float CharacterMeshBakeGroup::OnUpdate(MeshCombineRecorder& pRecorder, float pFreeTime) {
    std::erase_if(mCombineDataDict, [](const Record& pRecord) {
        return !pRecord->Instance && pRecord->Status == CombineStatus::Combined;  // somebody else has destroyed it
    });
    float total = 0;
    const auto update = [&](ICharacterMeshCombined& pUnit) {
        // Each unit gets what the ones before it left. With 4 ms, a first that takes 3 leaves 1;
        // if the second takes 2, the total is 5 and the rest get no turn in this frame.
        if (total < pFreeTime) {
            total += pUnit.OnUpdate(pRecorder, pFreeTime - total);
        }
    };
    for (size_t i = 0; i < mUsingSingleCombinedList.size(); ++i) {  // a character's release may add units
        update(*mUsingSingleCombinedList[i]);
    }
    for (size_t i = 0; i < mMultiCombinedDict.size(); ++i) {
        update(*mMultiCombinedDict[i].second);
    }
    // A unit goes back when it has no object to combine and holds no vertices. The predicate runs
    // once for each unit, so the push inside it makes no double entry.
    std::erase_if(mUsingSingleCombinedList, [&](Single* pUnit) {
        const bool isFree = !pUnit->ObjectToCombine && pUnit->VertexCount() < 1;
        if (isFree) {
            mUsableSingleCombinedList.push_back(pUnit);
        }
        return isFree;
    });
    // Idle times are brought up to date before DestroyIdleCombined compares them. Single units in
    // use are left out, since they aren't disposed there.
    std::ranges::for_each(mUsableSingleCombinedList, &Single::UpdateIdleTime);
    for (const auto& [key, unit] : mMultiCombinedDict) {
        unit->UpdateIdleTime();
    }
    DestroyIdleCombined();
    return total;
}

void CharacterMeshBakeGroup::DestroyIdleCombined() {
    if (!mConfig->EnableAutoDestroyCombined) {
        return;
    }
    const auto destroy = [&](ICharacterMeshCombined& pUnit, const char* pKind) {
        HLog::Debug("[MeshCombine] 销毁闲置的{0}角色网格合并单元: {1} 内的 {2}", pKind, mConfig->Key,
                    pUnit.Owner().Name);
        pUnit.Dispose();
        return true;
    };
    // A unit is in use as long as a character belongs to it, even one that has lost all its parts.
    const auto isIdle = [&](const ICharacterMeshCombined& pUnit) {
        return pUnit.IdleTime > mConfig->AutoDestroyCombinedTime &&
               std::ranges::none_of(mCombineDataDict,
                                    [&](const Record& pRecord) { return pRecord->BelongCombined == &pUnit; });
    };
    auto left = static_cast<int>(mMultiCombinedDict.size());
    std::erase_if(mMultiCombinedDict, [&](const auto& pOne) {
        // The order of the tests matters: destroy runs only for a unit that is surplus and idle,
        // and then left goes down. With 5 idle units and an initial size of 2, the first 3 go.
        return left > mConfig->MultiCombinedInitialSize && isIdle(*pOne.second) && destroy(*pOne.second, "多") &&
               --left >= 0;
    });
    // Those in use count as kept, too.
    const auto used = static_cast<int>(mUsingSingleCombinedList.size()), kept = mConfig->SingleCombinedInitialSize;
    auto usable = static_cast<int>(mUsableSingleCombinedList.size());
    if (usable + used <= kept) {
        return;
    }
    const int least = used < kept ? usable - (kept - used) : kept;
    std::erase_if(mUsableSingleCombinedList, [&](Single* pUnit) {
        return usable > least && isIdle(*pUnit) && destroy(*pUnit, "单") && --usable >= 0;
    });
}

// ---- All groups

void CharacterMeshBakeController::Init() {
    // Enable is tested first, so a call while it is off leaves mHasInit alone and a later one can
    // still do the work.
    if (!Enable || std::exchange(mHasInit, true)) {
        return;
    }
    mCombinedRoot = SceneObject::Create("CombinedRoot");
    mCombinedRoot->KeepAcrossScenes();
    Owner().KeepAcrossScenes();
    std::erase(CharacterBakerConfigList, nullptr);  // configs that could not be loaded
    for (const auto& config : CharacterBakerConfigList) {
        // emplace keeps what is there: of two configs with one key the first counts, and an
        // object's name stays with the first config that lists it.
        if (!mCharacterBakerConfigMap.emplace(config->Key, config).second) {
            HLog::Error("角色网格合并组名称重复，名称:{0}", config->Key);
        }
        for (const std::string& name : config->SceneObjectNameList) {
            mSceneObjectNameMap.emplace(name, config->Key);
        }
    }
}

void CharacterMeshBakeController::OnDestroy() {
    if (std::exchange(mHasInit, false)) {
        // Groups go first, while their own roots still exist: a group that finds its root gone
        // returns early and doesn't let its characters go.
        mGroups.clear();
        if (mCombinedRoot) {
            mCombinedRoot->Destroy();
        }
    }
}

CharacterMeshBakeGroup* CharacterMeshBakeController::TryGetGroup(const std::string& pInstanceName) {
    const auto key = mSceneObjectNameMap.find(pInstanceName);
    if (!mHasInit || key == mSceneObjectNameMap.end()) {
        return nullptr;
    }
    const auto known = std::ranges::find(mGroups, key->second, [](const auto& pOne) { return pOne.first; });
    if (known != mGroups.end()) {
        return known->second.get();
    }
    const auto release = [](SceneObject& pInstance) { ZelDriver::GlobalResSvc->ReleaseInstance(&pInstance); };
    // Init enters each name under a key that is in the config map, so operator[] finds a config
    // here and adds no empty entry.
    return mGroups
        .emplace_back(key->second, std::make_shared<CharacterMeshBakeGroup>(mCharacterBakerConfigMap[key->second],
                                                                            *mCombinedRoot, release))
        .second.get();
}

void CharacterMeshBakeController::BakeSingleInstance(SceneObject& pInstance) {
    if (CharacterMeshBakeGroup* group = TryGetGroup(pInstance.Name)) {
        group->BakeSingleInstance(pInstance);
    }
}

void CharacterMeshBakeController::BakeMultiInstance(SceneObject& pInstance, const std::string& pCombinedKey) {
    if (CharacterMeshBakeGroup* group = TryGetGroup(pInstance.Name)) {
        group->BakeMultiInstance(pInstance, pCombinedKey);
    }
}

bool CharacterMeshBakeController::DestroyInstance(const SceneObject& pInstance) {
    // A copy of each group's pointer: whoever hears of the end may remove the group.
    return std::ranges::any_of(mGroups, [&](auto pOne) { return pOne.second->DestroyInstance(pInstance); });
}

// Erasing runs the group's destructor, unless DestroyInstance or OnLateUpdate still holds a copy;
// then it runs when that copy goes. The names stay mapped, so a later bake makes the group anew.
bool CharacterMeshBakeController::DestroyGroup(const std::string& pGroupKey) {
    return std::erase_if(mGroups, [&](const auto& pOne) { return pOne.first == pGroupKey; }) > 0;
}

void CharacterMeshBakeController::OnLateUpdate() {
    if (!mHasInit) {
        return;
    }
    // Comes before the pause test, so that time is also taken in skipped frames and one long frame
    // doesn't count into the next.
    mMeshCombineRecorder.Update();
    if (mMeshCombineRecorder.DeltaTime >= PauseIfCPUUseTime) {
        return;
    }
    float free = mMeshCombineRecorder.GetFreeTime(TargetFPS, MinUseTime);
    for (size_t i = 0; i < mGroups.size() && free > 0; ++i) {
        const auto group = mGroups[i].second;  // a copy, since the update may remove the group
        free -= group->OnUpdate(mMeshCombineRecorder, free);
    }
}

}  // namespace MeshCombineLib
