/*
 * Ties an event emitter to the manager's static signals and to the zoom events of the building
 * camera. Waking finds the emitter and sets its first distance, play state and volume; enabling
 * and disabling add and remove the listeners. Music listens to its own volume and play signals,
 * apart from the other types. Buildings do not start on waking: volume, zoom and unlock changes
 * start them through a routine that tries repeatedly, and a play order starts or stops them
 * directly.
 */
#include "audio/FMODEmitterExpend.h"

#include "audio/AudioController.h"
#include "audio/FMODAudioEmitterRootMgr.h"
#include "framework/core/ZelDriver.h"
#include "framework/events/EventService.h"
#include "ids/GlobalEvent.h"

#include <algorithm>

using QsFMOD::FMODAudioEmitterRootMgr;
using Tolvar::AudioController;
using ZelFramework::GlobalEvent;
using ZelFramework::Core::ZelDriver;

namespace Extension::Component {

void FMODEmitterExpend::Describe(Engine::Fields& pFields) {
    LIST_FIELDS(audioType, buildingId);
}

void FMODEmitterExpend::OnWake() {
    mEmitter = Owner().Get<Engine::EventEmitter>();
    UpdateDistanceValue();
    const auto& manager = FMODAudioEmitterRootMgr::Instance;
    if (!mEmitter || !mEmitter->Enabled() || !manager) {
        return;
    }
    // Music and the other types wait for different flags. If the flag is not set yet, the emitter
    // stays as it is until a later signal reaches it.
    if (!(audioType == AudioType::Bgm ? manager->LoadBgmFModFinish : manager->LoadFModFinish)) {
        return;
    }
    if (audioType != AudioType::Building) {
        mEmitter->Play();
    }
    // UpdateVolume would clamp the unset -1 to 0 and silence the emitter.
    if (manager->CurrentVolume != -1) {
        UpdateVolume(manager->CurrentVolume);
    }
}

void FMODEmitterExpend::OnEnable() {
    auto& events = *ZelDriver::GlobalEventSvc;
    events.Subscribe<&FMODEmitterExpend::OnZoom>(GlobalEvent::Global_BuildCameraMinMaxZoomChanged, *this);
    events.Subscribe<&FMODEmitterExpend::OnZoom>(GlobalEvent::Global_BuildCameraZoomValChanged, *this);
    const auto listen = [this](auto& pSignal, auto pListener) {
        // The signals are static and outlive this component, so holding them by reference is
        // sound, but the listeners capture this and have to be removed through the stored calls.
        mUnsubscribe.push_back([&pSignal, id = pSignal.Add(pListener)] { pSignal.Remove(id); });
    };
    using Manager = FMODAudioEmitterRootMgr;
    const bool isBgm = audioType == AudioType::Bgm;
    listen(isBgm ? Manager::OnUpdateBgmVolume : Manager::OnSetVolume, [this](float pVolume) { UpdateVolume(pVolume); });
    listen(isBgm ? Manager::OnBgmPlayAction : Manager::OnFMODPlayAction, [this] { Play(); });
    if (!isBgm) {
        listen(Manager::OnUpdateBuildingAudioEmitter,
               [this](const std::vector<int>& pIds) { UpdateSelfEnableByBuildingUnLockState(pIds); });
    }
}

void FMODEmitterExpend::OnDisable() {
    ZelDriver::GlobalEventSvc->UnsubscribeByTarget(this);
    // The exchange leaves the list empty, so enabling again does not pile new entries on used
    // ones.
    for (const auto& unsubscribe : std::exchange(mUnsubscribe, {})) {
        unsubscribe();
    }
}

void FMODEmitterExpend::UpdateDistanceValue() {
    const std::optional<CameraZoom> camera = BuildCamera ? BuildCamera() : std::nullopt;
    if (!camera || !mEmitter) {
        return;
    }
    const float range = camera->Max - camera->Min;
    // With Min 5, Max 15 and Size 10 the distance is 0.5. A range of 0 gives 0 instead of a
    // division by zero.
    const float distance = range > 0 ? std::clamp((camera->Size - camera->Min) / range, 0.0f, 1.0f) : 0;
    mEmitter->SetParameter("Distance", distance);
    // Zooming in from the far end, where distance is 1, wakes an unlocked building that is not
    // playing.
    if (audioType == AudioType::Building && mFmodEnable && distance < 1 && !AudioController::Instance().IsMuteSound &&
        !mEmitter->IsPlaying()) {
        StartPlayWithDelay();
    }
}

void FMODEmitterExpend::UpdateVolume(float pVolume) {
    const float volume = std::clamp(pVolume, 0.0f, 1.0f);
    if (!mEmitter) {
        return;
    }
    mEmitter->SetVolume(volume);
    // Values on the way, such as 0.5, start nothing; a building begins when full volume is
    // reached.
    if (audioType == AudioType::Building && mFmodEnable && volume == 1) {
        StartPlayWithDelay();
    }
}

void FMODEmitterExpend::UpdateSelfEnableByBuildingUnLockState(const std::vector<int>& pBuildingIds) {
    if (audioType != AudioType::Building) {
        return;
    }
    // Has to be set before UpdateVolume below, which reads it to decide whether to start the
    // building. A locked one gets volume 0.
    mFmodEnable = std::ranges::find(pBuildingIds, buildingId) != pBuildingIds.end();
    if (mFmodEnable && mEmitter && !mEmitter->IsActive()) {
        StartPlayWithDelay();
    }
    UpdateVolume(mFmodEnable ? FMODAudioEmitterRootMgr::GetCurVolume() : 0);
}

void FMODEmitterExpend::Play() {
    if (!mEmitter || !mEmitter->Enabled()) {
        return;
    }
    if (audioType == AudioType::Building) {
        if (!mFmodEnable || AudioController::Instance().IsMuteSound) {
            // A play order also silences: a locked or muted building is stopped by it.
            return mEmitter->Stop();
        }
        if (mEmitter->IsPlaying()) {
            return;
        }
    }
    mEmitter->Play();
}

void FMODEmitterExpend::StartPlayWithDelay() {
    // Zoom and volume changes can come in quick succession; a running routine already covers them.
    if (!IsRunning(mPlayWithDelay)) {
        mPlayWithDelay = StartRoutine(PlayWithDelay());
    }
}

Engine::Task<> FMODEmitterExpend::PlayWithDelay() {
    constexpr int MostRetries = 10;
    // Counting from 0 to 10 makes eleven passes of two seconds, so it gives up after about 22
    // seconds.
    for (int i = 0; i <= MostRetries; ++i) {
        co_await Engine::Seconds(1);
        if (!mEmitter) {
            break;
        }
        if (!mEmitter->IsPlaying()) {
            mEmitter->Play();
        }
        co_await Engine::Seconds(1);
        // The emitter may have gone during the wait, so it is checked again. A timeline that has
        // left 0 shows that the event has begun.
        if (!mEmitter || mEmitter->GetTimelinePosition() != 0) {
            break;
        }
    }
}

}  // namespace Extension::Component
