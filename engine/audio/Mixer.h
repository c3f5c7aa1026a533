#pragma once

#include "engine/audio/Sound.h"

#include <span>

namespace Engine {

/// Plays sounds, up to 64 at once, on the system's own thread. Where there is no sound device nothing is heard.
class Mixer {
public:
    /// False without a device.
    static bool Open();
    static void Close();

    struct Way {
        float Volume = 1;
        bool Loop = false;
        float Delay = 0;  ///< seconds
    };
    /// The number to stop it with; numbers begin with 0.
    static int Play(std::shared_ptr<Sound> pSound, Way pWay = {1, false, 0});
    static void Stop(int pId);
    /// Goes there within pSeconds.
    static void SetVolume(int pId, float pVolume, float pSeconds = 0);

    /// The next samples of all that plays; the device asks for them.
    static void Mix(std::span<float> pSamples);
};

}  // namespace Engine
