/*
 * Builds a small game around one AudioController: a fixed clock, the resource, event and timer
 * services, and a scene object that carries the controller. A test plays something, lets frames
 * pass with Run() and listens with Volume(), in which no frame passes. Services and controller are
 * set globally, so two such fixtures cannot live side by side.
 */
#pragma once

#include "audio/AudioController.h"
#include "audio/EliminateFMODAudioController.h"
#include "audio/FMODAudioEmitterRootMgr.h"
#include "engine/audio/Mixer.h"
#include "engine/core/Clock.h"
#include "engine/scene/Scene.h"
#include "framework/core/ZelDriver.h"
#include "framework/events/EventService.h"
#include "framework/logging/HLog.h"
#include "framework/timers/TimerService.h"
#include "lua/LuaMgr.h"
#include "resources/ResService.h"
#include "tests/LogLines.h"

#include <gmock/gmock.h>

namespace Tolvar {

/// What the audio needs of the game, with the data that ships. Time passes in Run() only.
class AudioFixture : public testing::Test {
protected:
    AudioController* mAudio = nullptr;
    // These are only collected; a test that cares about errors has to look here itself.
    Engine::LogLines mErrors{Engine::LogLevel::Error};

    AudioFixture() {
        using ZelFramework::Core::ZelDriver;
        ZelFramework::HLog::Setup({});
        Engine::Clock::StartFixed();
        Engine::Clock::SetTargetFrameRate(20);
        ZelDriver::GlobalResSvc = std::make_shared<ZelFramework::Core::ResService>();
        ZelDriver::GlobalEventSvc = std::make_shared<ZelFramework::Core::EventService>();
        ZelDriver::GlobalEventSvc->Init(ZelFramework::HEnum::ContextType::Global);
        ZelDriver::GlobalTimerSvc = std::make_shared<ZelFramework::Core::TimerService>();
        // The scene object owns the controller, so the pointer must not be used after
        // World::Quit().
        mAudio = &Engine::SceneObject::Create("audio")->Add<AudioController>();
        AudioController::SetInstance(*mAudio);
    }
    ~AudioFixture() override {
        EliminateFMODAudioController::ResetStatic();
        // The scene ends while the services are still there, so that whatever its objects do at
        // their end can find them.
        Engine::StopForgotten();
        Engine::World::Quit();
        Engine::World::EndFrame();
        Engine::Mixer::Close();
        QsFMOD::FMODAudioEmitterRootMgr::startSetVolume = -1;
        ZelFramework::Core::ZelDriver::GlobalResSvc = nullptr;
        ZelFramework::Core::ZelDriver::GlobalEventSvc = nullptr;
        ZelFramework::Core::ZelDriver::GlobalTimerSvc = nullptr;
        ZelFramework::HLog::Dispose();
        Engine::Clock::StartReal();
    }

    /// Frames of 50 ms.
    void Run(int pFrames = 1) {
        for (int i = 0; i < pFrames; ++i) {
            Engine::Clock::Tick();
            Engine::World::Update();
            ZelFramework::Core::ZelDriver::GlobalTimerSvc->OnTimerUpdate();
            Engine::World::EndFrame();
        }
    }
    /// The loudest moment of what is heard now.
    static float Volume(float pSeconds = 0.1f) {
        // Only the left side and its highest positive value count. The time has to give at least
        // one frame, for an empty range has no maximum.
        std::vector<Engine::AudioFrame> frames(static_cast<size_t>(pSeconds * Engine::AudioClip::Rate));
        Engine::Mixer::Mix(frames);
        return std::ranges::max(frames, {}, &Engine::AudioFrame::Left).Left;
    }
};

}  // namespace Tolvar
