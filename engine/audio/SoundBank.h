#pragma once

#include "engine/audio/AudioClip.h"
#include "engine/core/Curve.h"

namespace Engine {

/// What is heard under a name such as "event:/World/Waves", and how its parameters, from 0 to 1, change that.
struct AudioEvent {
    std::shared_ptr<AudioClip> Clip;
    std::string Bus;
    float Volume = 1;
    bool Loop = false;
    float Reach = 0;                          ///< how far off it can be heard in the world; 0 for everywhere
    std::map<std::string, Curve> Parameters;  ///< each one's share of the volume
    void Describe(Fields& pFields);
};

/// Events that are wanted together. They can be played once the bank is open, and its clips are ready then. Its file
/// is the object of its events by their names.
class SoundBank : public Asset {
public:
    static std::shared_ptr<SoundBank> Read(const std::string& pBytes, const std::string& pAddress);

    /// Gives its name, with which it is closed again; what plays then plays on. Null has no name.
    static std::string Open(std::shared_ptr<SoundBank> pBank);
    static void Close(std::string_view pName);

    std::map<std::string, std::shared_ptr<const AudioEvent>> Events;
};

/// One play of an event. It ends with this object.
class EventInstance {
public:
    enum class State { Playing, Sustaining, Stopped, Starting, Stopping };

    /// Throws when no open bank has the event.
    explicit EventInstance(std::string pPath);
    EventInstance(const EventInstance&) = delete;
    EventInstance& operator=(const EventInstance&) = delete;
    ~EventInstance() { Stop(); }

    /// Starts the event from its beginning.
    void Start();
    void Stop();
    State GetPlaybackState() const;
    void SetVolume(float pVolume);
    /// How far it is from who hears it.
    void SetDistance(float pDistance);
    /// Parameters that the event does not have are ignored.
    void SetParameter(std::string_view pName, float pValue);
    /// Milliseconds since the beginning of its clip.
    int GetTimelinePosition() const;
    const std::string& Path() const { return mPath; }

private:
    float Volume() const;

    std::string mPath;
    std::shared_ptr<const AudioEvent> mEvent;
    int mPlaying = -1;
    float mVolume = 1;
    float mDistance = 0;
    std::map<std::string, float, std::less<>> mParameters;
};

}  // namespace Engine
