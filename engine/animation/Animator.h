#pragma once

#include "engine/animation/Animated.h"

#include <map>
#include <set>

namespace Engine {

/// States, each with a clip, and when one follows another. Its file:
///
///     {
///         "clips": "animations/door.json", "start": "Closed",
///         "states": { "Closed": { "clip": "closed", "loop": true }, "Open": { "clip": "open", "speed": 2 } },
///         "transitions": [
///             { "from": "Closed", "to": "Open", "trigger": "Knock", "fade": 0.1 },
///             { "from": "Open", "to": "Closed", "atEnd": true },
///             { "to": "Closed", "number": "Wind", "above": 0.5 }
///         ]
///     }
class AnimatorStates : public Asset {
public:
    static std::shared_ptr<AnimatorStates> Read(const std::string& pBytes, const std::string& pAddress);

    struct State {
        std::string Clip;
        bool Loop = false;
        float Speed = 1;
        void Describe(Fields& pFields);
    };
    /// Happens when everything that it names holds; the first that can, does.
    struct Transition {
        std::string From;  ///< any state when empty
        std::string To;
        std::string Trigger;
        bool AtEnd = false;
        std::string Number;
        float Above = -1e30f;
        float Below = 1e30f;
        float Fade = 0;
        void Describe(Fields& pFields);
    };

    std::shared_ptr<ClipSet> Clips;
    std::string Start;
    std::map<std::string, State> States;
    std::vector<Transition> Transitions;
    void Describe(Fields& pFields);
};

/// Moves the nodes below its object through a machine of states.
class Animator : public Animated {
public:
    std::shared_ptr<AnimatorStates> States;

    bool HasState(const std::string& pState) const { return States && States->States.count(pState); }
    /// Changes to a state at once, beginning at a part of its clip. False for a missing state.
    bool Play(const std::string& pState, float pFrom = 0) { return Enter(pState, 0, pFrom); }
    bool CrossFade(const std::string& pState, float pSeconds, float pFrom = 0) {
        return Enter(pState, pSeconds, pFrom);
    }
    /// Waits until a transition uses it.
    void SetTrigger(const std::string& pName) { mTriggers.insert(pName); }
    void ResetTrigger(const std::string& pName) { mTriggers.erase(pName); }
    void SetNumber(const std::string& pName, float pValue) { mNumbers[pName] = pValue; }

    const std::string& Current() const { return mState; }
    float CurrentLength() const;
    bool CurrentLoops() const { return mTrack.Current().Loop; }
    /// Clips played: 1.5 is half through the second loop.
    float NormalizedTime() const;
    /// Told the new state.
    Signal<const std::string&> Entered;

    /// Plays another clip wherever the states name this one; null for the usual one again.
    void Override(const std::string& pClip, std::shared_ptr<ClipSet> pFrom, const std::string& pOther = "");
    /// Back to the first state and the set-up pose.
    void Rebind();

    void Advance(float pSeconds) override;
    void Describe(Fields& pFields) override;
    void OnEnable() override;
    void ResetState() override { Rebind(); }

private:
    bool Enter(const std::string& pState, float pFade, float pFrom);
    const Clip* ClipOf(const std::string& pName) const;
    void Show();

    ClipTrack mTrack;
    std::string mState;
    int mLoops = 0;
    std::set<std::string> mTriggers;
    std::map<std::string, float> mNumbers;
    std::map<std::string, std::pair<std::shared_ptr<ClipSet>, std::string>> mOverrides;
    std::vector<std::shared_ptr<ClipSet>> mReplaced;  // earlier overrides, whose clips may still fade out
};

/// Makes what plays clips known to templates.
void RegisterAnimation();

}  // namespace Engine
