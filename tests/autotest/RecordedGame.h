/*
 * Plays levels with random moves on the running game and shows their records again, keeping a hash
 * of the board each time it comes to rest. Play returns the key that Show takes. Both start by
 * clearing mBoards and then fill it through OnTick, so a caller has to copy the hashes of one
 * before calling the other. Once a level is built, OnBuilt stops the board's own loop, and Play
 * makes each tick itself.
 */
#pragma once

#include "autotest/replay/AutoReshowLevelMgr.h"
#include "board/model/BoardEvents.h"
#include "framework/events/EventService.h"
#include "replay/record/OperationRecorderMgr.h"
#include "tests/board/BoardState.h"
#include "tests/game/RunningGame.h"

namespace Tolvar::AutoTestNew {

using namespace Eliminate;
using ReshowLevel::ReshowLevelMachine;
using ZelFramework::AutoTestEvent;

/// Plays levels on the whole game, so that their records can be shown again. Game is PlayedGame for tests, RunningGame
/// for others.
template <class Game>
class RecordedGame : public Game {
protected:
    using Value = ZelFramework::Value;
    std::vector<size_t> mBoards;  // a hash for each rest of the level under way
    // Set by OnBuilt and reset by Play before it starts a level, so that Play can wait for the new
    // board.
    bool mIsBuilt = false;

    RecordedGame() {
        RunningGame::InHall();
        EliminateModule& module = EliminateModule::Instance();
        module.EventSvc->Subscribe<&RecordedGame::OnBuilt>(AutoTestEvent::OnLevelInitCompleted, *this);
        module.Board->LogicUpdateEvent.Add([this](HMath::HInt) { OnTick(); });
    }
    // The event service belongs to a module that outlives this object and would go on calling it.
    ~RecordedGame() { EliminateModule::Instance().EventSvc->UnsubscribeByTarget(this); }

    void OnTick() {
        const auto& done = RunningGame::Env().RecordableDatas;
        const bool isWon =
            RunningGame::Env().Context.Has<GoalMgr>() && RunningGame::Env().Context.Get<GoalMgr>().IsAllCompleted;
        // The newest record has to be a rest of this very tick; otherwise one rest would be hashed
        // again in each tick until something else is recorded. Boards after the goals are met are
        // left out.
        if (!isWon && !done.empty() && done.back().DataType == RecordableOperationDataType::BoardStable &&
            done.back().Frame == RunningGame::Env().LogicApi->GetCurTick()) {
            mBoards.push_back(std::hash<std::string>()(StateOf(RunningGame::Env())));
        }
    }
    void OnBuilt(int, const Value&, const Value&) {
        mIsBuilt = true;
        // Otherwise ticks would come from the frames as well as from Play, and moves would no
        // longer fall on ticks that the seed decides.
        EliminateModule::Instance().Board->AllowLogicFrameLoop = false;
    }

    /// A level with moves of all kinds at any time, until it is won or lost. Returns the key of its record.
    /// pSteadyMoves makes so many, one a second.
    std::string Play(int pLevel, int pSeed, int pSteadyMoves = 0) {
        EliminateModule& module = EliminateModule::Instance();
        // All choices come from this one generator, so a level and a seed give the same game. A
        // draw added or moved changes all that follow it.
        ZelFramework::Utility::HRandom chance(pSeed);
        // The upper bound is left out: for 3 it draws 0, 1 or 2 and is true for 0. Likewise the
        // booster below is 1001, 1002 or 1003.
        const auto oneIn = [&](int pCount) { return chance.GetInt(0, pCount) == 0; };
        if (oneIn(3)) {
            RunningGame::Env().SetBooster(chance.GetInt(1001, 1004));
        }
        EnableBoardView(true, true);
        mBoards.clear();
        mIsBuilt = false;
        module.SetLevel(pLevel, false);
        module.PublishStartOrRestart(pLevel, LevelProcessMode::Replay, {});
        // Runs at least 60 frames, and more if the level isn't built by then.
        for (int frame = 0; frame < 60 || !mIsBuilt; ++frame) {
            Engine::Display::RunFrame(false);
        }
        LogicApi& logic = *RunningGame::Env().LogicApi;
        int wait = 0;
        for (int tick = 0, bought = 0; tick < 20'000; ++tick) {
            Engine::Display::RunFrame(false);  // what is shown takes its time, too
            module.Board->ProcessLogicFrame();
            const LevelState state = logic.GetLevelState();
            // Out of moves, a steady game always buys five more. Any other does so at most twice,
            // and each time with a chance of one half; if it doesn't, the next branch ends the
            // game.
            if (state == LevelState::NoStep && (pSteadyMoves > 0 || (bought < 2 && oneIn(2)))) {
                ++bought;
                logic.AddStep(5, false);
                logic.SetLevelState(LevelState::Running);
            } else if (state == LevelState::Success || state == LevelState::NoStep || state == LevelState::DeadGame) {
                break;
            }
            // Counts ticks down to the next move: a wait of 30 lets 29 ticks pass and acts in the
            // 30th.
            if (--wait > 0 || !RunningGame::Env().InputApi->AllowInputFrameLoop()) {
                continue;
            }
            // Comes after the wait, so the last steady move still has its ticks to play out.
            if (pSteadyMoves > 0 && logic.GetUseStep() >= pSteadyMoves) {
                break;
            }
            const auto moves = RunningGame::Env().HintApi->TryFindHints({.SingleProps = true, .TwoProps = true});
            if (moves.empty()) {
                continue;
            }
            const HintData& move = moves[static_cast<size_t>(chance.GetInt(0, static_cast<int>(moves.size())))];
            // About one move in fifteen is a magic used at the place of the hint, but never in a
            // steady game.
            if (pSteadyMoves == 0 && oneIn(15)) {
                logic.SelectMagic(chance.GetInt(1, 6));
                RunningGame::Env().InputApi->UseMagic(move.CurPos);
            } else {
                RunningGame::Env().InputApi->ProcessOperation(move.CurPos, move.Dir);
            }
            wait = pSteadyMoves > 0 ? 30 : oneIn(3) ? chance.GetInt(1, 20) : 60;  // also while pieces still fall
        }
        Engine::Display::RunFrame(false);  // in which the record is written
        return module.Recorder->GetCurKey();
    }

    // Shows the record with this key at the given speed and runs frames until it ends. The machine
    // has to live until then, as the replay is its coroutine. Playing on after a win is allowed
    // just for this time.
    ReshowLevelMachine::Result Show(const std::string& pKey, float pSpeed, bool pEnableView) {
        mBoards.clear();
        RunningGame::Env().Game.Autoplay.PlaysOnAfterSuccess = true;
        ReshowLevelMachine machine;
        auto replay = machine.RunAsync(pKey, pSpeed, pEnableView);
        while (!replay.Done()) {
            Engine::Display::RunFrame(false);
        }
        RunningGame::Env().Game.Autoplay.PlaysOnAfterSuccess = false;
        return replay.Result();
    }
};

}  // namespace Tolvar::AutoTestNew
