/*
 * Plays one level to its end with an automatic casual player and leaves the outcome in the fields
 * of PlayedTry. The constructor does all of it: it builds a board, attaches the difficulty
 * systems, lets player and board take turns, and then copies the results. TryGame stands between
 * them: it answers questions about streak, index and level from the Setup, passes events on, and
 * counts points and collected cells straight into the PlayedTry.
 */
#include "tools/difficulty/PlayedTry.h"

#include "autotest/ai/Players.h"
#include "board/model/BoardEvents.h"
#include "board/model/components/All.h"
#include "board/pipeline/Boards.h"
#include "board/rules/InputApi.h"
#include "board/rules/LogicApi.h"
#include "engine/core/Files.h"
#include "ids/GlobalEvent.h"

using namespace Tolvar::Eliminate;
using ZelFramework::EliminateEvent;
using ZelFramework::GlobalEvent;
using ZelFramework::Value;
using ZelFramework::Core::EventService;
using ZelFramework::Core::TimerService;

namespace Tolvar::DynamicDifficultyAdjustment {

namespace {

struct Events : EventService {
    Events() { Init(ZelFramework::HEnum::ContextType::Test); }
};

/// The game around the board, as far as the difficulty needs it.
struct TryGame : LiveGame, DDAGame {
    TryGame(const PlayedTry::Setup& pSetup, PlayedTry& pTry) : Setup(pSetup), Try(pTry) {}
    void OnPublish(int pEventId, const Value& pParam1, const Value& pParam2, bool, bool pIsGlobal) override {
        // The comparison adds 1 for this event and 0 for others.
        Try.RacePoints += pEventId == EliminateEvent::Eli_OnRainbowLinkBegin;
        (pIsGlobal ? Global : Board).PublishImmediately(pEventId, pParam1, pParam2);
    }
    bool GetIsSuperRainbowActive() override { return false; }
    int GetWinStreakStage(LevelProcessMode) override { return Setup.WinStreak; }
    void TryCollect(int pCell, int pCount, GridPosition, float) override { Try.Collected[pCell] += pCount; }
    int GetDDAVersion() override { return Setup.Config.AdjustVersion; }
    std::optional<int> GetDDAIndex(int) override { return Setup.DDAIndex; }
    DDALevel GetLevelFacts(int) override { return Setup.Facts; }
    std::optional<std::string> LoadText(const std::string& pAddress) override {
        // Replaces the leading "Assets/" by the folder of the Setup, so "Assets/GameData/x" is
        // read from "assets/GameData/x" by default. The start is cut by length, without a look at
        // it.
        return Engine::ReadFile(Setup.Assets + pAddress.substr(std::string_view("Assets/").size()));
    }
    const PlayedTry::Setup& Setup;
    PlayedTry& Try;
    Events Board, Global;
};

bool Rests(EcsEnv& pEnv) {
    const Entity& board = *pEnv.Context.EntityOf<Board>();
    const auto& boards = pEnv.Context.Get<MultiBoardMgr>();
    const LevelState state = pEnv.LogicApi->GetLevelState();
    // The state of several boards matters only where they are enabled and the level is running.
    return state != LevelState::CameraMoving && board.Is<IsStable>() && !board.Has<ShufflingBoard>() &&
           (!boards.Enable || boards.State == MultiBoardState::Idle || state != LevelState::Running);
}

/// Waits until the player may move again, for a minute and a half at most.
void WaitForPlayer(EcsEnv& pEnv) {
    constexpr int LongestTicks = 3000;
    // One update before the first look, as the board could still seem at rest right after a move
    // was entered.
    pEnv.LogicUpdate();
    for (int tick = 0; tick < LongestTicks && !IsOver(pEnv.LogicApi->GetLevelState()); ++tick) {
        const bool isRunning = pEnv.LogicApi->GetLevelState() == LevelState::Running;
        // Once the goals are completed no further move is wanted, so the updates go on until the
        // level itself is over.
        if (isRunning && Rests(pEnv) && !pEnv.LogicApi->CheckGoalIsAllCompleted()) {
            return;
        }
        pEnv.LogicUpdate();
    }
}

}  // namespace

PlayedTry::PlayedTry(const Setup& pSetup) {
    TryGame game(pSetup, *this);
    TimerService timers([] { return 0.0; });
    LevelData level = pSetup.Level;
    // Done on a copy, since the level of the Setup is const and shared by tries on other threads.
    // Seed 1 gives 7932; the product fits into an int up to seed 271,181.
    level.RandSeed = pSetup.Seed * 7919 + 13;
    const auto env = MakeBoard(ShippedSettings(), ShippedConfigs(), &game);
    env->AllowHint = env->IsEnableEvent = env->IsEnableRecordEliData = true;
    // Has to exist before the level is set up and its completion is published, or it would miss
    // both. Declared after the game, the timers and the board that it is given, it is also
    // destroyed before them.
    DDASystems difficulty(*env, game.Board, game.Global, timers, pSetup.Config, game,
                          static_cast<uint32_t>(pSetup.Seed));
    InitLogicData(*env, level);
    game.Global.PublishImmediately(GlobalEvent::Global_OnLevelInitCompleted);
    env->LogicApi->SetLevelState(LevelState::Before);
    WaitForPlayer(*env);

    AutoTestNew::CasualPlayer player(pSetup.Seed);
    // Turns in which the player finds no move count too, so the loop ends in any case: after 60
    // turns for a level of 20 moves.
    for (int tries = 0; tries < 3 * level.TotalStep && !IsOver(env->LogicApi->GetLevelState()); ++tries) {
        if (const auto move = player.AITurn(*env)) {
            if (pSetup.Ratio) {
                difficulty.Controller.ForceSetDDA(true, *pSetup.Ratio);
            }
            env->InputApi->ProcessOperation(move->CurPos, move->Dir);
        }
        WaitForPlayer(*env);
    }
    // A try that ran out of turns counts as not won, just like a failed one.
    IsWon = env->LogicApi->GetLevelState() == LevelState::Success;
    Moves = env->LogicApi->GetUseStep();
    Ticks = env->LogicApi->GetCurTick();
    Pieces = static_cast<int>(env->LogicApi->GetAllPropInBoard().size());
    if (difficulty.Recorder.CurrentData()) {
        // Copied, because the recorder goes away with this constructor. Without a record, Data
        // keeps its defaults.
        Data = *difficulty.Recorder.CurrentData();
    }
}

}  // namespace Tolvar::DynamicDifficultyAdjustment
