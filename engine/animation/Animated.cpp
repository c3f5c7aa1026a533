/*
 * Moves clips forward in time, tells their events and blends the track's last two clips into a
 * pose. Once a frame a single listener walks the enabled objects and advances those that are not
 * Manual. Callbacks may start another clip, disable objects or destroy the owner in the middle of
 * a step, and much of the order here exists for that.
 */
#include "engine/animation/Animated.h"

#include "engine/core/Clock.h"
#include "engine/core/Log.h"
#include "engine/scene/Scene.h"

#include <algorithm>
#include <cmath>

namespace Engine {

void ClipTrack::Play(Playing pPlaying, float pMix) {
    // Step compares this number after its callbacks to learn whether the clip it works on was
    // replaced.
    ++mPlayed;
    mPrevious = pMix > 0 ? std::move(mCurrent) : Playing();
    mPrevious.Completed = nullptr;
    mCurrent = std::move(pPlaying);
    mMix = pMix;
    mMixed = 0;
}

void ClipTrack::Clear() {
    Play({});
}

float ClipTrack::Advance(Playing& pPlaying, float pSeconds) {
    const float before = pPlaying.Time;
    if (pPlaying.Clip && !pPlaying.Ended) {
        pPlaying.Time += pSeconds * pPlaying.Speed;
    }
    return before;
}

bool ClipTrack::Step(float pSeconds, Signal<const Clip::Event&>& pEvents, const std::function<bool()>& pAlive) {
    mMixed = std::min(mMixed + pSeconds, mMix);
    Advance(mPrevious, pSeconds);
    // The clip that fades out only keeps time, looping or holding its end; it tells no events and
    // no completion.
    if (mPrevious.Clip) {
        mPrevious.Time = mPrevious.Loop ? std::fmod(mPrevious.Time, mPrevious.Clip->Length)
                                        : std::min(mPrevious.Time, mPrevious.Clip->Length);
    }

    const Clip* clip = mCurrent.Clip;
    if (!clip || mCurrent.Ended) {
        return true;
    }
    const int played = mPlayed;
    float from = Advance(mCurrent, pSeconds);
    // More loops than that in one step come from damaged data, and might have no end.
    mCurrent.Time = std::min(mCurrent.Time, 1000 * clip->Length);
    for (;;) {
        const bool atEnd = mCurrent.Time >= clip->Length;
        const float to = atEnd ? clip->Length : mCurrent.Time;
        // An event exactly at to waits for the next step, except at the clip's end, since a new
        // loop starts from 0. With length 1, from 0.9 and 0.3 to go, this tells 0.9 to 1
        // inclusive, wraps, then tells 0 up to but not including 0.2.
        for (const Clip::Event& event : clip->Events) {
            if (event.Time >= from && (event.Time < to || (atEnd && event.Time == to))) {
                pEvents(event);
                if (!pAlive()) {
                    return false;
                }
                if (played != mPlayed) {
                    return true;
                }
            }
        }
        if (!atEnd) {
            return true;
        }
        mCurrent.Ended = !mCurrent.Loop;
        mCurrent.Time = mCurrent.Loop ? mCurrent.Time - clip->Length : clip->Length;
        // A copy, because the callback may call Play and so overwrite the function that is
        // running.
        if (const auto completed = mCurrent.Completed) {
            completed();
            if (!pAlive()) {
                return false;
            }
        }
        if (mCurrent.Ended || played != mPlayed) {
            return true;
        }
        from = 0;
    }
}

void ClipTrack::AddTo(Pose& pPose) const {
    const float share = mMix > 0 ? mMixed / mMix : 1;
    if (mPrevious.Clip && share < 1) {
        pPose.Add(*mPrevious.Clip, mPrevious.Time, 1 - share);
    }
    if (mCurrent.Clip) {
        pPose.Add(*mCurrent.Clip, mCurrent.Time, share);
    }
}

// ---- All that plays

static std::vector<Handle<Animated>> sLive;

void Animated::OnEnable() {
    // The static makes this happen at the first enable only, however many objects follow.
    [[maybe_unused]] static const int sListener = World::Animate.Add(AdvanceAll);
    sLive.push_back(this);
}

void Animated::OnDisable() {
    // Its place stays until the next frame, so that a walk over the list goes on.
    std::replace_if(
        sLive.begin(), sLive.end(), [this](Animated* pLive) { return pLive == this; }, nullptr);
}

void Animated::AdvanceAll() {
    std::erase_if(sLive, [](Animated* pLive) { return !pLive; });
    // An index, with the size read anew each time, lets objects be enabled during the walk; they
    // are reached in the same frame.
    for (size_t i = 0; i < sLive.size(); ++i) {
        Animated* live = sLive[i];
        if (live && !live->Manual) {
            try {
                live->Advance((live->Unscaled ? Clock::UnscaledDeltaTime() : Clock::DeltaTime()) * live->Speed);
            } catch (...) {
                Log::CurrentException("A clip of " + live->Owner().Name, live->Owner().InstanceId());
            }
        }
    }
}

Pose& Animated::Pose() {
    if (!mPose) {
        mPose = std::make_unique<Engine::Pose>(Owner());
    }
    return *mPose;
}

void Animated::Describe(Fields& pFields) {
    pFields("speed", Speed);
    pFields("unscaled", Unscaled);
}

}  // namespace Engine
