#pragma once

#include "audio/haptics/HapticClips.h"
#include "engine/core/Signal.h"
#include "engine/scene/Component.h"

namespace Haptics {

/// The player's switch for vibrations, and one vibration at a time. As a component of a scene it passes on what the
/// HapticController tells.
class VibrationsManager : public Engine::Component {
public:
    /// Read from the player's settings once scripts have them; off until then.
    static bool IsVibrationEnable();
    static inline bool VibrationEnableState = false;

    /// Plays a clip in the next frame: of several in one frame the last is felt, and after a stop none.
    static void PlayVibration(std::shared_ptr<const HapticClip> pClip);
    static void StopVibration();
    /// Plays a clip in the next frame, whatever the switch says.
    static void DelayedPlay(std::shared_ptr<const HapticClip> pClip);
    static void Loop(bool pEnabled);
    static void Seek(float pSeconds);
    static void PlayEmphasis(float pAmplitude, float pFrequency);
    static bool IsPlaying();

    Engine::Signal<> LoadedClipChanged, PlaybackStarted, PlaybackStopped;
    void OnWake() override;
    void OnDestroy() override;

private:
    static inline bool syncLuaVibrationEnableSetting = false;
    static inline int _playRequestVersion = 0;
    std::array<int, 3> mListeners = {};
};

}  // namespace Haptics
