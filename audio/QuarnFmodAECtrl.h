#pragma once

#include "engine/audio/EventEmitter.h"
#include "engine/scene/Templates.h"

#include <map>
#include <vector>

namespace QsFMOD {

/// Stands at the root of a land's emitters and knows them by their kinds.
class QuarnFmodAECtrl : public Engine::Component {
public:
    enum class DefaultType { Environment3D, Environment2D, Port3D };
    struct DefaultRecordSt {
        DefaultType defaultType = DefaultType::Environment3D;
        Engine::Handle<Engine::EventEmitter> studioEventEmitter;
        void Describe(Engine::Fields& pFields) {
            LIST_FIELDS(defaultType);
            pFields("emitter", studioEventEmitter);
        }
    };
    std::vector<DefaultRecordSt> DefaultEmitterRecordList;
    using Emitters = std::map<int64_t, Engine::Handle<Engine::EventEmitter>>;
    /// Emitters by the ids of buildings and decorations; whoever adds one lists it here.
    Emitters BuildingEmitterRecordDic, DecorateEmitterRecordDic;

    void UpdatePortAudioPos(const glm::vec3& pPosition);
    void UpdatePortAudioPlayState(bool pState);
    /// Switches on those of some buildings.
    void UpdateBuildingAudioEmitterState(const std::vector<int>& pBuildingIds);
    void UpdateAllEmitterVolume(float pVolume);

    OVERRIDE_FIELDS(DefaultEmitterRecordList)

private:
    template <class Change>
    void EachPort(Change pChange);
};

}  // namespace QsFMOD
