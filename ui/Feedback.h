#pragma once

#include "ids/VibrateType.h"

#include <functional>

namespace Tolvar {

/// What the interface has the player hear and feel. Whoever can do that fills it in; until then nothing happens.
struct Feedback {
    std::function<int(int pSound)> PlaySound = [](int) { return -1; };  ///< the play's number, -1 for none
    std::function<void(int pPlayId)> StopSound = [](int) {};
    std::function<float(int pSound)> SoundLength = [](int) { return 0.0f; };  ///< in seconds
    std::function<bool()> IsMuted = [] { return false; };  ///< the player wants to hear nothing; films ask
    std::function<void(VibrateType pType)> PlayVibrate = [](VibrateType) {};

    std::function<bool()> HasBoard = [] { return true; };  ///< before there is one, clicks are silent

    static Feedback& Get() {
        static Feedback feedback;
        return feedback;
    }
};

}  // namespace Tolvar
