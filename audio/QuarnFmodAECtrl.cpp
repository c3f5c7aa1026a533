#include "audio/QuarnFmodAECtrl.h"

namespace QsFMOD {

template <class Change>
void QuarnFmodAECtrl::EachPort(Change pChange) {
    for (const DefaultRecordSt& record : DefaultEmitterRecordList) {
        Engine::SceneObject* object =
            record.defaultType == DefaultType::Port3D ? Owner().Find(record.Emitter) : nullptr;
        if (object) {
            pChange(*object);
        }
    }
}

void QuarnFmodAECtrl::UpdatePortAudioPos(const glm::vec3& pPosition) {
    EachPort([&](Engine::SceneObject& pPort) { pPort.SetPosition(pPosition); });
}

void QuarnFmodAECtrl::UpdatePortAudioPlayState(bool pState) {
    EachPort([=](Engine::SceneObject& pPort) { pPort.SetActive(pState); });
}

}  // namespace QsFMOD
