#pragma once

#include "autotest/ai/Players.h"
#include "engine/scene/Component.h"

#include <bitset>

namespace ZelFramework {
class Value;
}

namespace Tolvar::AutoTestNew {

enum class AutoMachineState { Default, Init, Running, Pause, Stop };

/// Plays the level that is open, for everybody to see: a move whenever the board has been at rest for a moment. Events
/// lead it from state to state (AutoTestEvent), one in a frame; Start is a short way.
class AutoMachine : public Engine::Component {
public:
    /// Null outside the scene with the tools.
    static AutoMachine* Instance() { return sInstance.Get(); }

    void OnWake() override;
    void OnUpdate() override;
    void OnDestroy() override;

    AutoMachineState GetCurState() const { return mState; }
    /// Chooses the moves from now on; otherwise it is a DecisionTreePlayer.
    void SetPlayer(std::shared_ptr<MovePlayer> pPlayer) { mPlayer = std::move(pPlayer); }
    /// Does nothing unless a level is being played.
    void Start();
    void Stop();

private:
    using Value = ZelFramework::Value;
    void HearEvents();
    void OnEvent(int pEventId, const Value&, const Value&);
    void Enter(AutoMachineState pState);
    Engine::Task<> Play();

    static inline Engine::Handle<AutoMachine> sInstance;

    AutoMachineState mState = AutoMachineState::Default;
    std::bitset<5> mRequests;  // by the states they lead to; Default stands for starting again
    std::shared_ptr<MovePlayer> mPlayer;
    bool mHearsEvents = false;
};

/// Plays a level on an unseen board as fast as possible, from its start or its present state. Returns the number of
/// moves made, at most 300. After each move pGoesOn tells whether play goes on.
int PlayOut(
    Eliminate::EcsEnv& pEnv, MovePlayer& pPlayer, const std::function<bool()>& pGoesOn = [] { return true; });

}  // namespace Tolvar::AutoTestNew
