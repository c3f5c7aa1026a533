/*
 * Looks two moves ahead on copies of the board and picks the move with the highest score. AITurn
 * shares the first moves out among threads; Try plays a move on a copy, adds up what it cleared
 * and returns the copy, on which the second moves are tried in turn. CalculateSingleScore gives
 * each recorded item its points from the score table. The settings from AutoTestCfg decide how far
 * the search goes and how much a second move counts.
 */
#include "autotest/ai/DecisionTreePlayer.h"

#include "board/model/components/All.h"
#include "board/pipeline/Boards.h"
#include "board/rules/EliminateConfigs.h"
#include "board/rules/InputApi.h"
#include "board/rules/LogicApi.h"
#include "board/rules/MultiBoardApi.h"
#include "engine/assets/Assets.h"
#include "engine/async/Jobs.h"
#include "framework/logging/HLog.h"
#include "resources/IResService.h"

#include <atomic>
#include <cmath>
#include <thread>

namespace Tolvar::AutoTestNew {

using namespace Eliminate;

AutoTestItemCfg AutoTestCfg::Load() {
    const std::string address = "GameData/Config/AutoTestCfg.json";
    const Engine::DataFile file(ZelFramework::Core::IResService::LoadText(address).value_or(""), address);
    AutoTestCfg cfg;
    Engine::Fields::Read(file.Root(), cfg);
    // An index outside the list throws std::out_of_range; a negative one does too, as the cast
    // makes it huge.
    return cfg.CfgList.at(static_cast<size_t>(cfg.UseIndex));
}

DecisionTreePlayer::DecisionTreePlayer(AutoTestItemCfg pCfg, const ZelFramework::Core::SchemeMgr& pTables)
    : mCfg(std::move(pCfg)) {
    const auto* table =
        pTables.GetScheme<ZelFramework::Scheme::AutoTestScoreScheme>(ZelFramework::HEnum::SchemeType::AutoTestScore);
    for (const auto& row : table->AutoTestScoreList) {
        mScores.emplace(row.Id, std::make_shared<const ZelFramework::Scheme::AutoTestScoreItem>(row));
    }
}

std::optional<OperationModel> DecisionTreePlayer::AITurn(EcsEnv& pEnv) {
    constexpr HintApi::Search AllMoves = {.SingleProps = true, .TwoProps = true, .All = true};
    std::vector<HintData> moves = FindMoves(pEnv, AllMoves);
    // Gives the moves a settled order, since the choice at the end takes the first of equal
    // scores.
    std::ranges::stable_sort(moves, std::less());
    struct Worth {
        int First = 0, Second = 0;
    };
    std::vector<Worth> worth(moves.size());
    std::atomic<int> tried = 0;
    std::atomic<bool> isOver = false;
    // Runs on several threads. Each call writes to its own entry of worth, so that needs no lock;
    // what the threads share is atomic. Moves skipped after isOver keep a worth of 0.
    const auto look = [&](int pMove) {
        Worth& result = worth[static_cast<size_t>(pMove)];
        if (isOver) {
            return;
        }
        const Outcome first = Try(pEnv, moves[static_cast<size_t>(pMove)]);
        // A first move this good ends the whole search; its second moves are not tried.
        if (first.Score > mCfg.CuttingScoreThreshold) {
            result.First = first.Score;
            isOver = true;
            return;
        }
        const std::vector<HintData> next = FindMoves(*first.Board, AllMoves);
        result.First = next.empty() ? 0 : first.Score;  // a dead board is worth nothing
        for (const HintData& move : next) {
            if (isOver) {
                return;
            }
            const auto second = static_cast<float>(Try(*first.Board, move).Score);
            // The best second move counts, not their sum, and LuckRatio scales it: 40 points at
            // 0.5 add 20. As Second starts at 0, a poor second move takes nothing away.
            result.Second = std::max(result.Second, static_cast<int>(std::nearbyint(mCfg.LuckRatio * second)));
            // The count covers the second moves of all threads. With SearchMaxCount 100, the 101st
            // ends the search.
            isOver = isOver || ++tried > mCfg.SearchMaxCount;
        }
    };
    Engine::ParallelFor(static_cast<int>(moves.size()), static_cast<int>(std::thread::hardware_concurrency()), look);

    std::optional<OperationModel> best;
    for (size_t i = 0; i < moves.size(); ++i) {
        const bool isWon = worth[i].First == SUCCESS_SCORE;
        const int score = isWon ? SUCCESS_SCORE : worth[i].First + worth[i].Second;
        // The first move is taken even at a score of 0, so a board with moves gets an answer and
        // one without gives an empty result. Later moves must be strictly better: 30 + 20 beats 45
        // + 0.
        if (!best || score > best->Score) {
            best = OperationModel{moves[i].CurPos, moves[i].Dir, score};
        }
        if (isWon) {
            break;
        }
    }
    return best;
}

DecisionTreePlayer::Outcome DecisionTreePlayer::Try(const EcsEnv& pEnv, const HintData& pMove) const {
    // The given board is only copied, which lets several threads try moves from it.
    Outcome outcome = {CopyBoard(pEnv)};
    EcsEnv& board = *outcome.Board;
    // Recording has to be on before the move is made, or the score below would miss what it
    // clears.
    board.IsEnableRecordEliData = true;
    const auto recorder = board.CreateEliDataItemRecorder();
    board.InputApi->ProcessOperation(pMove.CurPos, pMove.Dir);
    WaitUntilBoardStable(board);
    // Completed goals count as a win even before the level state says so; with several boards, so
    // do the goals of the current step.
    if (board.LogicApi->GetLevelState() == LevelState::Success || board.LogicApi->CheckGoalIsAllCompleted() ||
        (board.LogicApi->CheckIsMultiBoard() && board.MultiBoardApi->State.CurStepCompleteCurGoals)) {
        outcome.Score = SUCCESS_SCORE;
    } else {
        float score = 0;
        for (const size_t index : recorder->Items) {
            const EliDataItem& item = board.EliDataItems[index];
            // The curve weighs an item by the frames since the recorder began: one at frame 130,
            // with the recorder at 100, is weighted at 30.
            score += static_cast<float>(CalculateSingleScore(board, item)) *
                     mCfg.ScoreDecreaseCurve.Evaluate(static_cast<float>(item.Frame - recorder->Frame), 1);
        }
        outcome.Score = static_cast<int>(std::nearbyint(score));
    }
    // Comes after the loop, which still reads the recorder's items and frame.
    board.DestroyEliDataItemRecorder(recorder);
    return outcome;
}

int DecisionTreePlayer::CalculateSingleScore(EcsEnv& pEnv, const EliDataItem& pItem) const {
    const bool isOfCell = pItem.DataType == EliDataItemType::Eliminate ||
                          pItem.DataType == EliDataItemType::CombineProp ||
                          pItem.DataType == EliDataItemType::TriggerProp;
    // Items of cells are looked up by cell id, others by the number of their type, so both kinds
    // of id share one table.
    const int id = isOfCell ? CellIdOf(pItem.Cell, pItem.Color, pItem.Hp) : static_cast<int>(pItem.DataType);
    const auto row = mScores.find(id);
    if (row == mScores.end()) {
        return 0;  // nobody has said what it is worth
    }
    if (pItem.DataType == EliDataItemType::CombineProp) {
        return row->second->GenScore;
    }
    const bool isGoal = isOfCell && pEnv.LogicApi->CheckIsValidGoal(pEnv.Config->GetCell(id).GoalId);
    // A cell that is a valid goal gets the adjustment on top: EliScore 10 and GoalScoreAdjust 5
    // give 15, otherwise 10.
    return row->second->EliScore + (isGoal ? row->second->GoalScoreAdjust : 0);
}

}  // namespace Tolvar::AutoTestNew
