#pragma once

#include "engine/audio/AudioClip.h"

namespace Engine {

/// How a clip is played.
struct Playback {
    float Volume = 1;
    bool Loop = false;
    float Delay = 0;  ///< seconds
    bool Mute = false;
    float Pitch = 1;       ///< how much faster, and so higher
    std::string Bus = {};  ///< "bus:/SFX/Board"; "" for none
};

/// Plays clips, up to 64 at once, on the system's own thread. Where there is no sound device nothing is heard. However
/// much plays, the sum is turned down before it distorts.
class Mixer {
public:
    /// False without a device. It rests while the program is paused.
    static bool Open();
    static void Close();
    static bool IsOpen();
    /// What the device takes at once.
    static constexpr int BufferFrames = 1024;
    /// Seconds of sound that it has taken.
    static double Time();

    /// The number to stop it with; numbers begin with 0.
    static int Play(std::shared_ptr<const AudioClip> pClip, Playback pPlayback = {});

    // Calls with the number of a sound that is over, or with -1, do nothing.
    static void Stop(int pId);
    /// Goes there within pSeconds.
    static void SetVolume(int pId, float pVolume, float pSeconds = 0);
    /// Fades the sound in from silence.
    static void FadeIn(int pId, float pVolume, float pSeconds);
    static void SetMute(int pId, bool pMute);
    static void SetPitch(int pId, float pPitch);

    /// Also while its delay lasts.
    static bool IsPlaying(int pId);
    /// Seconds of the clip that were heard; 0 when it is over.
    static float Position(int pId);

    /// Silences all that plays on a bus and on those below it. "bus:/" is above all.
    static void MuteBus(std::string_view pBus, bool pMute);
    static bool IsBusMuted(std::string_view pBus);

    /// The next frames of all that plays; the device asks for them.
    static void Mix(std::span<AudioFrame> pFrames);
};

}  // namespace Engine
