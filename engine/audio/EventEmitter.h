#pragma once

#include "engine/audio/SoundBank.h"
#include "engine/scene/Component.h"

#include <optional>

namespace Engine {

/// Who hears the emitters; the last one that was switched on counts.
class AudioListener : public Component {
public:
    static inline Handle<AudioListener> Current;
    void OnEnable() override { Current = this; }
};

/// Lets a scene object be heard: plays an event for as long as the object is there and switched on, the more softly the
/// farther off the listener is. Volume and parameters stay from one play to the next.
class EventEmitter : public Component {
public:
    std::string Event;

    /// An event that no open bank has is told in the log.
    void Play();
    void Stop() { mInstance.reset(); }
    bool IsPlaying() const;
    /// True from a play to its stop, also when the event has come to its end.
    bool IsActive() const { return mInstance.has_value(); }

    void SetVolume(float pVolume);
    void SetParameter(const std::string& pName, float pValue);
    /// Nothing while it is not active.
    std::optional<int> GetTimelinePosition() const;

    void Describe(Fields& pFields) override { pFields("event", Event); }
    void OnUpdate() override { UpdateDistance(); }
    void OnDisable() override { Stop(); }

private:
    void UpdateDistance();

    std::optional<EventInstance> mInstance;
    float mVolume = 1;
    std::map<std::string, float> mParameters;
};

}  // namespace Engine
