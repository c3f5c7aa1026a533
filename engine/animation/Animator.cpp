/*
 * Runs a state machine on top of one clip track. Advance takes at most one transition, then moves
 * the track, and shows the pose if the object is still there. Entering a state swaps the clip,
 * restarts the loop count and shows the result at once. The first enable enters the start state,
 * while a later one goes on with the state it finds.
 */
#include "engine/animation/Animator.h"

#include "engine/animation/Skeleton.h"

namespace Engine {

void AnimatorStates::State::Describe(Fields& pFields) {
    pFields("clip", Clip);
    pFields("loop", Loop);
    pFields("speed", Speed);
}

void AnimatorStates::Transition::Describe(Fields& pFields) {
    pFields("from", From);
    pFields("to", To);
    pFields("trigger", Trigger);
    pFields("atEnd", AtEnd);
    pFields("number", Number);
    pFields("above", Above);
    pFields("below", Below);
    pFields("fade", Fade);
}

void AnimatorStates::Describe(Fields& pFields) {
    pFields("clips", Clips);
    pFields("start", Start);
    pFields("states", States);
    pFields("transitions", Transitions);
    pFields.Check(Clips != nullptr, "needs clips");
    pFields.Check(States.count(Start), "starts with a state that is missing");
    for (const auto& [name, state] : States) {
        // Enter reads the clip's length without a test for null, so a state without a clip has to
        // be caught here.
        pFields.Check(!Clips || Clips->Find(state.Clip), "has the state " + name + " without a clip");
    }
    for (const Transition& transition : Transitions) {
        pFields.Check(States.count(transition.To), "leads to the missing state " + transition.To);
    }
}

std::shared_ptr<AnimatorStates> AnimatorStates::Read(const std::string& pBytes, const std::string& pAddress) {
    const DataFile file(pBytes, pAddress);
    auto states = std::make_shared<AnimatorStates>();
    Fields::Read(file.Root(), *states);
    return states;
}

float Animator::CurrentLength() const {
    const Clip* clip = mTrack.Current().Clip;
    return clip ? clip->Length : 0;
}

float Animator::NormalizedTime() const {
    const float length = CurrentLength();
    // Two finished loops and 0.5 seconds of a 2 second clip give 2.25.
    return length > 0 ? static_cast<float>(mLoops) + mTrack.Current().Time / length : 0;
}

void Animator::Override(const std::string& pClip, std::shared_ptr<ClipSet> pFrom, const std::string& pOther) {
    // The track holds bare pointers into the old set, for the current clip and perhaps for one
    // fading out, so the set is kept alive until Rebind.
    if (const auto last = mOverrides.find(pClip); last != mOverrides.end() && last->second.first != pFrom) {
        mReplaced.push_back(last->second.first);
    }
    if (pFrom) {
        mOverrides[pClip] = {std::move(pFrom), pOther.empty() ? pClip : pOther};
    } else {
        mOverrides.erase(pClip);
    }
    // The state that shows it goes on with the new clip.
    if (HasState(mState) && States->States.at(mState).Clip == pClip) {
        mTrack.Current().Clip = ClipOf(pClip);
    }
}

const Clip* Animator::ClipOf(const std::string& pName) const {
    const auto other = mOverrides.find(pName);
    // An override whose set lacks the clip falls back to the states' own clips.
    const Clip* clip = other == mOverrides.end() ? nullptr : other->second.first->Find(other->second.second);
    return clip ? clip : States->Clips->Find(pName);
}

bool Animator::Enter(const std::string& pState, float pFade, float pFrom) {
    if (!HasState(pState)) {
        return false;
    }
    const AnimatorStates::State& state = States->States.at(pState);
    const Clip* clip = ClipOf(state.Clip);
    mState = pState;
    mLoops = 0;
    // pFrom is a share of the length: 0.25 of a 2 second clip starts at 0.5 seconds.
    mTrack.Play({clip, pFrom * clip->Length, state.Speed, state.Loop, false, [this] { mLoops += CurrentLoops(); }},
                pFade);
    Show();
    // This comes last, when state, track and pose are already the new ones.
    Entered(mState);
    return true;
}

void Animator::Rebind() {
    // The track has to let go of its clips before mReplaced gives up their sets. Overrides stay in
    // force.
    mTrack.Clear();
    mReplaced.clear();
    mTriggers.clear();
    mNumbers.clear();
    Pose().Reset();
    if (States) {
        Enter(States->Start, 0, 0);
    }
}

void Animator::Advance(float pSeconds) {
    if (!States) {
        return;
    }
    for (const AnimatorStates::Transition& transition : States->Transitions) {
        const auto number = mNumbers.find(transition.Number);
        const float value = number == mNumbers.end() ? 0 : number->second;
        // The first transition that fits wins. An empty From fits any state but the target, which
        // keeps the target from being entered again and again. A number that was never set counts
        // as 0, and both limits are exclusive: with Above 0 and Below 5, neither 0 nor 5 fits.
        if ((transition.From.empty() ? transition.To != mState : transition.From == mState) &&
            (transition.Trigger.empty() || mTriggers.count(transition.Trigger)) &&
            (!transition.AtEnd || NormalizedTime() >= 1) &&
            (transition.Number.empty() || (value > transition.Above && value < transition.Below))) {
            // Only the trigger that was used is spent; others wait for a transition that asks for
            // them.
            mTriggers.erase(transition.Trigger);
            Enter(transition.To, transition.Fade, 0);
            break;
        }
    }
    // Made before Step, since a callback may destroy this object, and Show must not run on it
    // then.
    const Handle<Animator> self = this;
    if (mTrack.Step(pSeconds, Events, [&self] { return self != nullptr; })) {
        Show();
    }
}

void Animator::Show() {
    Pose().Begin();
    mTrack.AddTo(Pose());
    Pose().Apply();
}

void Animator::Describe(Fields& pFields) {
    Animated::Describe(pFields);
    pFields("states", States);
}

void Animator::OnEnable() {
    Animated::OnEnable();
    if (mState.empty()) {
        Rebind();
    }
}

void RegisterAnimation() {
    RegisterComponent<Skeleton>("Skeleton");
    RegisterComponent<Animator>("Animator");
}

}  // namespace Engine
