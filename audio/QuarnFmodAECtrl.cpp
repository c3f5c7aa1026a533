/*
 * Moves, switches and sets the volume of emitters recorded in one default list and two maps keyed
 * by id. The port methods share EachPort, which narrows the default list to Port3D records and
 * hands out the scene objects that own the emitters. The volume method covers all three
 * collections. Records with an empty handle are skipped.
 */
#include "audio/QuarnFmodAECtrl.h"

#include "audio/FMODAudioEmitterRootMgr.h"

namespace QsFMOD {

template <class Change>
void QuarnFmodAECtrl::EachPort(Change pChange) {
    for (const DefaultRecordSt& record : DefaultEmitterRecordList) {
        if (record.defaultType == DefaultType::Port3D && record.studioEventEmitter) {
            pChange(record.studioEventEmitter->Owner());
        }
    }
}

void QuarnFmodAECtrl::UpdatePortAudioPos(const glm::vec3& pPosition) {
    EachPort([&](Engine::SceneObject& pPort) { pPort.SetPosition(pPosition); });
}

void QuarnFmodAECtrl::UpdatePortAudioPlayState(bool pState) {
    EachPort([=](Engine::SceneObject& pPort) { pPort.SetActive(pState); });
}

// Ids without an entry are skipped, and buildings not named keep their state, as nothing is
// switched off here.
void QuarnFmodAECtrl::UpdateBuildingAudioEmitterState(const std::vector<int>& pBuildingIds) {
    for (const int id : pBuildingIds) {
        const auto emitter = BuildingEmitterRecordDic.find(id);
        if (emitter != BuildingEmitterRecordDic.end() && emitter->second) {
            emitter->second->Owner().SetActive(true);
            emitter->second->SetVolume(FMODAudioEmitterRootMgr::GetCurVolume());
        }
    }
}

void QuarnFmodAECtrl::UpdateAllEmitterVolume(float pVolume) {
    const auto set = [pVolume](const Engine::Handle<Engine::EventEmitter>& pEmitter) {
        if (pEmitter) {
            pEmitter->SetVolume(pVolume);
        }
    };
    for (const DefaultRecordSt& record : DefaultEmitterRecordList) {
        set(record.studioEventEmitter);
    }
    for (const Emitters* emitters : {&DecorateEmitterRecordDic, &BuildingEmitterRecordDic}) {
        for (const auto& [id, emitter] : *emitters) {
            set(emitter);
        }
    }
}

}  // namespace QsFMOD
