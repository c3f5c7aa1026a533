/*
 * Turns published wishes into moves between the five game states. OnWish only notes a wish as a
 * switch on the machine's blackboard; the transitions added in the constructor read those switches
 * when Update runs the machine, so the event itself changes no state. Entering a state goes
 * through DoOnBefore, which takes back the switches that led there and announces the new state.
 * The array of states is indexed by GameState, so MakeGameStates must list them in the order of
 * that enum.
 */
#include "game/GameStateController.h"

#include "framework/core/ZelDriver.h"
#include "framework/events/EventService.h"
#include "game/states/States.h"
#include "ids/GlobalEvent.h"
#include "level/EliminateModule.h"

using ZelFramework::GlobalEvent;
using ZelFramework::Core::ZelDriver;

namespace Tolvar {

void GameStateBase::DoOnBefore(Controller& pMachine) {
    // Cleared before the announcement and OnEnter, so that a wish made during either of them is
    // kept for a later update.
    for (GameFsmKey key : mFulfilled) {
        pMachine.Blackboard.SetValue(key, false);
    }
    // Written before the event goes out: a listener that asks GameFacts already finds the new
    // state.
    GameFacts::Get().State = mType;
    ZelDriver::GlobalEventSvc->PublishImmediately(GlobalEvent::Global_ChangeGameState, mType);
    OnEnter(pMachine);
}

// mMachine starts on a reference to *mStates[0], so mStates must stay declared before it.
GameStateController::GameStateController(States pStates) : mStates(std::move(pStates)), mMachine(*mStates[0]) {
    const auto has = [](GameFsmKey pKey) {
        // The key is captured by value because the decision outlives this call. A switch that was
        // never set reads as false.
        return [pKey](GameFsm& pMachine) { return pMachine.Blackboard.GetValue(pKey, false); };
    };
    const auto add = [this](GameState pFrom, auto pDecision, GameState pTo) {
        mStates[static_cast<size_t>(pFrom)]->AddTransition({pDecision, *mStates[static_cast<size_t>(pTo)]});
    };
    add(GameState::Default, has(GameFsmKey::IsGoInit), GameState::GameInit);
    add(GameState::Default, has(GameFsmKey::IsReGengXin), GameState::ReGengXin);
    add(GameState::ReGengXin, has(GameFsmKey::IsReGengXinGoInit), GameState::GameInit);
    add(GameState::GameInit, has(GameFsmKey::IsInitDone), GameState::Hall);
    add(GameState::Hall, has(GameFsmKey::IsLevelStart), GameState::LevelGoing);
    add(
        GameState::LevelGoing,
        [](GameFsm& pMachine) {
            return pMachine.Blackboard.GetValue(GameFsmKey::IsBackToHall, false) &&
                   !pMachine.Blackboard.GetValue(GameFsmKey::IsLevelStart, false);
        },
        GameState::Hall);
    // A restart enters LevelGoing again from itself, so a start alone is not enough here:
    // IsLevelRestart must be set as well.
    add(
        GameState::LevelGoing,
        [](GameFsm& pMachine) {
            return pMachine.Blackboard.GetValue(GameFsmKey::IsLevelStart, false) &&
                   pMachine.Blackboard.GetValue(GameFsmKey::IsLevelRestart, false);
        },
        GameState::LevelGoing);

    for (int event : {GlobalEvent::Global_GoReGengXinState, GlobalEvent::Global_GoGameInitState,
                      GlobalEvent::Global_GoGameInitFromReGengXinState, GlobalEvent::Global_GameInitDone,
                      GlobalEvent::Global_StartLevel, GlobalEvent::Global_RestartLevel, GlobalEvent::Global_BackHall}) {
        ZelDriver::GlobalEventSvc->Subscribe<&GameStateController::OnWish>(event, *this);
    }
}

GameStateController::~GameStateController() {
    ZelDriver::GlobalEventSvc->UnsubscribeByTarget(this);
}

void GameStateController::OnWish(int pEventId, const ZelFramework::Value& pParam1, const ZelFramework::Value&) {
    auto& blackboard = mMachine.Blackboard;
    switch (pEventId) {
        case GlobalEvent::Global_GoReGengXinState: return blackboard.SetValue(GameFsmKey::IsReGengXin, true);
        case GlobalEvent::Global_GoGameInitState: return blackboard.SetValue(GameFsmKey::IsGoInit, true);
        case GlobalEvent::Global_GoGameInitFromReGengXinState:
            return blackboard.SetValue(GameFsmKey::IsReGengXinGoInit, true);
        case GlobalEvent::Global_GameInitDone: return blackboard.SetValue(GameFsmKey::IsInitDone, true);
        case GlobalEvent::Global_BackHall:
            // Going back withdraws a start that is still pending: a restart and then a way back
            // before the next update leave only IsBackToHall set, and the machine goes to the
            // hall.
            blackboard.SetValue(GameFsmKey::IsBackToHall, true);
            blackboard.SetValue(GameFsmKey::IsLevelStart, false);
            return blackboard.SetValue(GameFsmKey::IsLevelRestart, false);
        // Global_StartLevel and Global_RestartLevel, the two other events subscribed to; both must
        // carry the EliLevelParams as first parameter. IsLevelRestart is written in either case,
        // so a plain start replaces an earlier wish to restart.
        default:
            blackboard.SetValue(GameFsmKey::LevelParams, pParam1.As<std::shared_ptr<EliLevelParams>>());
            blackboard.SetValue(GameFsmKey::IsLevelRestart, pEventId == GlobalEvent::Global_RestartLevel);
            blackboard.SetValue(GameFsmKey::IsLevelStart, true);
    }
}

namespace {

/// Nothing to do until the program knows whether to update itself.
class DefaultState : public GameStateBase {
public:
    DefaultState() : GameStateBase(GameState::Default) {}
};

}  // namespace

GameStateController::States MakeGameStates() {
    return {std::make_unique<DefaultState>(), MakeReGengXinState(), MakeGameInitState(), MakeHallState(),
            MakeLevelGoingState()};
}

}  // namespace Tolvar
