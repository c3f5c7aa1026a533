#include "engine/audio/EventEmitter.h"

namespace Engine {
namespace {

[[maybe_unused]] const bool sRegistered = (RegisterComponent<EventEmitter>("EventEmitter"), true);

}  // namespace

void EventEmitter::Play() {
    try {
        mInstance.emplace(Event);
        SetVolume(mVolume);
        for (const auto& [name, value] : mParameters) {
            mInstance->SetParameter(name, value);
        }
        mInstance->Start();
    } catch (const std::runtime_error& error) {
        mInstance.reset();
        Log::Error(error.what());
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
