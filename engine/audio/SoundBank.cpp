/*
 * Finds events by name in the open banks and plays them through the mixer. An instance looks its
 * event up once, when it is made, and then holds the number of at most one sound. Its loudness is
 * a product of several factors, and a change to one of them sends the whole product to the mixer
 * again.
 */
#include "engine/audio/SoundBank.h"

#include "engine/audio/Mixer.h"

#include <algorithm>
#include <map>

namespace Engine {
namespace {

std::map<std::string, std::shared_ptr<SoundBank>, std::less<>> sOpen;

}  // namespace

void AudioEvent::Describe(Fields& pFields) {
    pFields("clip", Clip);
    pFields("bus", Bus);
    pFields("volume", Volume);
    pFields("loop", Loop);
    pFields("reach", Reach);
    pFields("parameters", Parameters);
    pFields.Check(Clip != nullptr, "has no clip");
}

std::shared_ptr<SoundBank> SoundBank::Read(const std::string& pBytes, const std::string& pAddress) {
    auto bank = std::make_shared<SoundBank>();
    const DataFile file(pBytes, pAddress);
    for (const auto& [name, event] : file.Root().Members()) {
        bank->Events[name] = std::make_shared<AudioEvent>(event.As<AudioEvent>());
    }
    return bank;
}

std::string SoundBank::Open(std::shared_ptr<SoundBank> pBank) {
    // A bank with the same name is replaced. Without a bank the name is empty.
    return pBank ? sOpen.insert_or_assign(pBank->Name(), pBank).first->first : "";
}

void SoundBank::Close(std::string_view pName) {
    if (const auto bank = sOpen.find(pName); bank != sOpen.end()) {
        sOpen.erase(bank);
    }
}

EventInstance::EventInstance(std::string pPath) : mPath(std::move(pPath)) {
    // Banks are searched in the order of their names, so the first one counts when two have the
    // same event.
    for (const auto& [name, bank] : sOpen) {
        if (const auto event = bank->Events.find(mPath); event != bank->Events.end()) {
            mEvent = event->second;
            return;
        }
    }
    throw std::runtime_error("no open bank has the event " + mPath);
}

void EventInstance::Start() {
    // Otherwise the number of the earlier sound would be lost and nothing here could stop it.
    Stop();
    mPlaying = Mixer::Play(mEvent->Clip, {.Volume = Volume(), .Loop = mEvent->Loop, .Bus = mEvent->Bus});
}

void EventInstance::Stop() {
    // With the number back at -1, a second stop and later changes of volume reach no sound.
    Mixer::Stop(std::exchange(mPlaying, -1));
}

EventInstance::State EventInstance::GetPlaybackState() const {
    return Mixer::IsPlaying(mPlaying) ? State::Playing : State::Stopped;
}

float EventInstance::Volume() const {
    float volume = mEvent->Volume * mVolume;
    if (mEvent->Reach > 0) {
        // With a reach of 20, a distance of 5 leaves 0.75, and from 20 on it is silent. A reach of
        // 0 means that distance does not matter.
        volume *= std::max(1 - mDistance / mEvent->Reach, 0.0f);
    }
    for (const auto& [name, curve] : mEvent->Parameters) {
        const auto value = mParameters.find(name);
        // A parameter that was never set counts as 0.
        volume *= curve.Evaluate(value == mParameters.end() ? 0 : value->second);
    }
    return volume;
}

void EventInstance::SetVolume(float pVolume) {
    mVolume = pVolume;
    Mixer::SetVolume(mPlaying, Volume());
}

void EventInstance::SetDistance(float pDistance) {
    // Emitters call this in every update, so an unchanged distance is not passed on to the mixer.
    if (mEvent->Reach > 0 && pDistance != mDistance) {
        mDistance = pDistance;
        Mixer::SetVolume(mPlaying, Volume());
    }
}

void EventInstance::SetParameter(std::string_view pName, float pValue) {
    mParameters.insert_or_assign(std::string(pName), pValue);
    Mixer::SetVolume(mPlaying, Volume());
}

int EventInstance::GetTimelinePosition() const {
    // In milliseconds: 1.5 seconds give 1500.
    return static_cast<int>(1000 * Mixer::Position(mPlaying));
}

}  // namespace Engine
