#pragma once

#include "engine/audio/EventEmitter.h"
#include "framework/Value.h"

#include <functional>
#include <optional>

namespace Extension::Component {

/// Stands beside an emitter of the home world and has it follow the manager's volume, the player's switches and the
/// camera: the event's parameter "Distance" goes from 0, as near as can be, to 1. A building is heard once it is
/// unlocked.
class FMODEmitterExpend : public Engine::Component {
public:
    enum class AudioType { Common, Building, Bgm };
    AudioType audioType = AudioType::Common;
    int64_t buildingId = 0;

    struct CameraZoom {
        float Size, Min, Max;
    };
    /// Nothing while the building map is not shown. Set by the home world.
    static inline std::function<std::optional<CameraZoom>()> BuildCamera;

    void UpdateDistanceValue();
    void UpdateVolume(float pVolume);
    void UpdateSelfEnableByBuildingUnLockState(const std::vector<int>& pBuildingIds);
    /// An event may take its time to begin, so it is looked after and started again.
    void StartPlayWithDelay();

    void Describe(Engine::Fields& pFields) override;
    void OnWake() override;
    void OnEnable() override;
    void OnDisable() override;

private:
    void Play();
    Engine::Task<> PlayWithDelay();
    void OnZoom(int, const ZelFramework::Value&, const ZelFramework::Value&) { UpdateDistanceValue(); }

    Engine::Handle<Engine::EventEmitter> mEmitter;
    bool mFmodEnable = true;  ///< for a building: it is unlocked
    int mPlayWithDelay = 0;
    std::vector<std::function<void()>> mUnsubscribe;
};

}  // namespace Extension::Component
