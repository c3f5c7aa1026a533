#pragma once

#include "engine/audio/EventEmitter.h"
#include "engine/scene/SceneObject.h"

namespace QsFMOD {

/// Stands at the root of a land's emitters and knows them by their kinds.
class QuarnFmodAECtrl : public Engine::Component {
public:
    enum class DefaultType { Environment3D, Environment2D, Port3D };
    struct DefaultRecordSt {
        DefaultType defaultType = DefaultType::Environment3D;
        std::string Emitter;  ///< the name of its object
        void Describe(Engine::Fields& pFields) {
            pFields("defaultType", defaultType, {"Environment3D", "Environment2D", "Port3D"});
            pFields("emitter", Emitter);
        }
    };
    std::vector<DefaultRecordSt> DefaultEmitterRecordList;

    void UpdatePortAudioPos(const glm::vec3& pPosition);
    void UpdatePortAudioPlayState(bool pState);

    void Describe(Engine::Fields& pFields) override { LIST_FIELDS(DefaultEmitterRecordList); }

private:
    template <class Change>
    void EachPort(Change pChange);
};

}  // namespace QsFMOD
