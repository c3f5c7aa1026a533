#pragma once

#include "engine/animation/Pose.h"
#include "engine/core/Signal.h"
#include "engine/scene/Component.h"
#include "engine/scene/Poolable.h"

#include <functional>
#include <memory>
#include <string>
#include <vector>

namespace Engine {

/// One clip at a time, the last one fading out under it.
class ClipTrack {
public:
    struct Playing {
        const Engine::Clip* Clip = nullptr;
        float Time = 0;  ///< within the clip
        float Speed = 1;
        bool Loop = false;
        bool Ended = false;
        /// Called at the end, and at the end of each loop; not when it is replaced or cleared.
        std::function<void()> Completed;
    };

    /// Takes the place of what plays, within pMix seconds. A clip of null fades to the set-up pose.
    void Play(Playing pPlaying, float pMix = 0);
    void Clear();

    const Playing& Current() const { return mCurrent; }
    Playing& Current() { return mCurrent; }

    /// Moves on and tells what happens on the way. What is told may play something else, or destroy the track's owner:
    /// pAlive is asked after each call. False when it no longer is.
    bool Step(float pSeconds, Signal<const Clip::Event&>& pEvents, const std::function<bool()>& pAlive);
    void AddTo(Pose& pPose) const;

private:
    static float Advance(Playing& pPlaying, float pSeconds);

    Playing mCurrent;
    Playing mPrevious;
    float mMix = 0;
    float mMixed = 0;
    int mPlayed = 0;  // counts the calls of Play and Clear
};

/// What plays clips on the nodes below its object: the common half of Skeleton and Animator. All live ones move between
/// the updates and the late updates of a frame.
class Animated : public Component, public Poolable {
public:
    float Speed = 1;
    bool Unscaled = false;  ///< goes on while the game time stands still
    /// Moves only when Advance is called.
    bool Manual = false;

    Signal<const Clip::Event&> Events;

    virtual void Advance(float pSeconds) = 0;

    void OnEnable() override;
    void OnDisable() override;
    void Describe(Fields& pFields) override;

protected:
    Engine::Pose& Pose();

private:
    static void AdvanceAll();

    std::unique_ptr<Engine::Pose> mPose;
};

}  // namespace Engine
