#include "engine/audio/Mixer.h"

#include "engine/core/Application.h"
#include "engine/core/Log.h"

#include <SDL.h>

#include <algorithm>
#include <cmath>
#include <list>
#include <mutex>

namespace Engine {
namespace {

struct Playing {
    int Id;
    std::shared_ptr<Sound> What;
    bool Loop;
    int64_t At;  ///< the next sample; below 0 it has not begun
    float Volume, Target, Step;
    bool Ends;  ///< when it has become silent
};

// A change at once would click.
constexpr float Softly = 0.01f;
constexpr size_t MostPlaying = 64;

std::mutex sMutex;
std::list<Playing> sPlaying;
int sLastId = -1;
SDL_AudioDeviceID sDevice = 0;

void Steer(int pId, float pVolume, float pSeconds, bool pEnds) {
    const std::scoped_lock lock(sMutex);
    const auto playing = std::ranges::find(sPlaying, pId, &Playing::Id);
    if (playing != sPlaying.end()) {
        playing->Target = pVolume;
        playing->Step = std::abs(pVolume - playing->Volume) / (std::max(pSeconds, Softly) * Sound::Rate);
        playing->Ends = pEnds;
    }
}

/// False when it is over.
bool Add(Playing& pPlaying, std::span<float> pSamples) {
    if (pPlaying.Ends && pPlaying.Volume <= 0) {
        return false;
    }
    const std::vector<float>& sound = pPlaying.What->Samples;
    for (float& sample : pSamples) {
        if (pPlaying.At == static_cast<int64_t>(sound.size())) {
            if (!pPlaying.Loop) {
                return false;
            }
            pPlaying.At = 0;
        }
        if (pPlaying.At >= 0) {
            sample += sound[static_cast<size_t>(pPlaying.At)] * pPlaying.Volume;
            pPlaying.Volume += std::clamp(pPlaying.Target - pPlaying.Volume, -pPlaying.Step, pPlaying.Step);
        }
        ++pPlaying.At;
    }
    return true;
}

}  // namespace

bool Mixer::Open() {
    SDL_AudioSpec wanted = {};
    wanted.freq = Sound::Rate;
    wanted.format = AUDIO_F32SYS;
    wanted.channels = 1;
    wanted.samples = 1024;
    wanted.callback = [](void*, Uint8* pBytes, int pSize) {
        Mix({reinterpret_cast<float*>(pBytes), static_cast<size_t>(pSize) / sizeof(float)});
    };
    if (SDL_InitSubSystem(SDL_INIT_AUDIO) == 0) {
        sDevice = SDL_OpenAudioDevice(nullptr, 0, &wanted, nullptr, 0);
    }
    if (!sDevice) {
        Log::Info(std::string("There is no sound: ") + SDL_GetError());
        return false;
    }
    SDL_PauseAudioDevice(sDevice, 0);
    Application::Get().Paused.Add([](bool pPaused) { SDL_PauseAudioDevice(sDevice, pPaused); });
    return true;
}

void Mixer::Close() {
    if (sDevice) {
        SDL_CloseAudioDevice(std::exchange(sDevice, 0));
    }
    sPlaying.clear();
}

int Mixer::Play(std::shared_ptr<Sound> pSound, Way pWay) {
    const std::scoped_lock lock(sMutex);
    const auto delay = static_cast<int64_t>(pWay.Delay * Sound::Rate);
    if (sPlaying.size() == MostPlaying) {
        sPlaying.pop_front();
    }
    sPlaying.push_back({++sLastId, std::move(pSound), pWay.Loop, -delay, pWay.Volume, pWay.Volume, 0, false});
    return sLastId;
}

void Mixer::Stop(int pId) {
    Steer(pId, 0, 0, true);
}

void Mixer::SetVolume(int pId, float pVolume, float pSeconds) {
    Steer(pId, pVolume, pSeconds, false);
}

void Mixer::Mix(std::span<float> pSamples) {
    std::ranges::fill(pSamples, 0.0f);
    const std::scoped_lock lock(sMutex);
    std::erase_if(sPlaying, [&](Playing& pPlaying) { return !Add(pPlaying, pSamples); });
    for (float& sample : pSamples) {
        sample = std::tanh(sample);  // many at once become denser, not distorted
    }
}

}  // namespace Engine
