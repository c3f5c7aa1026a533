/*
 * Plays a named event from where its scene object is. Volume and parameters are kept here as well
 * as passed to the running instance, so they can be set before a play and are applied again at the
 * next.
 */
#include "engine/audio/EventEmitter.h"

#include "engine/scene/SceneObject.h"

#include <glm/geometric.hpp>

namespace Engine {

void EventEmitter::Play() {
    try {
        mInstance.emplace(Event);
        SetVolume(mVolume);
        for (const auto& [name, value] : mParameters) {
            mInstance->SetParameter(name, value);
        }
        // Comes before the start, so that the sound begins with the loudness for its distance.
        UpdateDistance();
        mInstance->Start();
    } catch (const std::runtime_error& error) {
        // An error after the instance was made must not leave the emitter active.
        mInstance.reset();
        Log::Error(error.what());
    }
}

void EventEmitter::UpdateDistance() {
    if (mInstance && AudioListener::Current) {
        mInstance->SetDistance(glm::distance(AudioListener::Current->Owner().Position(), Owner().Position()));
    }
}

bool EventEmitter::IsPlaying() const {
    return mInstance && mInstance->GetPlaybackState() == EventInstance::State::Playing;
}

void EventEmitter::SetVolume(float pVolume) {
    mVolume = pVolume;
    if (mInstance) {
        mInstance->SetVolume(pVolume);
    }
}

void EventEmitter::SetParameter(const std::string& pName, float pValue) {
    mParameters[pName] = pValue;
    if (mInstance) {
        mInstance->SetParameter(pName, pValue);
    }
}

std::optional<int> EventEmitter::GetTimelinePosition() const {
    return mInstance ? std::optional(mInstance->GetTimelinePosition()) : std::nullopt;
}

}  // namespace Engine
