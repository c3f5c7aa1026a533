/*
 * Picks moves for two kinds of automatic player from the hints that the board offers.
 * LookAheadPlayer plays each move on a copy with Try and lets WorkLeft put a number on the result,
 * where less is better. CasualPlayer simulates nothing: it adds up SizeOf for the matches of a
 * move and compares a few moves drawn by chance. Both get their moves from FindMoves and give back
 * nothing when there are none.
 */
#include "autotest/ai/Players.h"

#include "board/model/components/All.h"
#include "board/pipeline/Boards.h"
#include "board/rules/InputApi.h"
#include "board/rules/LogicApi.h"

namespace Tolvar::AutoTestNew {

using namespace Eliminate;

namespace {

/// What is left to do, in layers of obstacles; special pieces are worth some.
double WorkLeft(EcsEnv& pBoard) {
    constexpr double Won = -1000, OnTheNextBoard = -500, MostForPieces = 5;
    LogicApi& logic = *pBoard.LogicApi;
    if (logic.GetLevelState() == LevelState::Success || logic.CheckGoalIsAllCompleted()) {
        return Won;
    }
    double work = logic.GetRemainGoalsLayers();
    for (const auto& [goal, left] : pBoard.Context.Get<GoalMgr>().Data) {
        work += KindOf(goal) == CellType::Coin ? left : 0;  // has no layers
    }
    const auto& boards = pBoard.Context.Get<MultiBoardMgr>();
    // Reaching the next board beats ordinary progress on this one, but not a win at -1000.
    if (boards.Enable && (boards.State != MultiBoardState::Idle || logic.GetLevelState() == LevelState::CameraMoving)) {
        return work + OnTheNextBoard;
    }
    double pieces = 0;
    for (CellType piece : logic.GetAllPropInBoard()) {
        pieces += piece == CellType::Rainbow ? 1.9 : piece == CellType::Bomb ? 1.2 : 0.9;
    }
    // The cap keeps a hoard of pieces from outweighing the goals: three Rainbows would be worth
    // 5.7 and count as 5.
    return work - std::min(pieces, MostForPieces);
}

double Try(const EcsEnv& pBoard, const HintData& pMove) {
    constexpr int MostTicks = 400;
    const auto copy = CopyBoard(pBoard);
    copy->Context.Get<NewPointMgr>().Data = {};
    copy->InputApi->ProcessOperation(pMove.CurPos, pMove.Dir);
    int tick = 0;
    // The move gets one tick before the board is first asked whether it is stable. The limit ends
    // a board that never comes to rest, which is then judged as it stands.
    do {
        copy->LogicUpdate();
    } while (++tick < MostTicks && !copy->LogicApi->CheckBoardIsStable() && !IsOver(copy->LogicApi->GetLevelState()));
    return WorkLeft(*copy);
}

/// What somebody sees who does not count.
int SizeOf(const HintData& pMove) {
    if (pMove.IsTriggerProp2()) {
        return 14;
    }
    switch (pMove.HintType) {
        case HintType::Trigger_Row:
        case HintType::Trigger_Col: return 6;
        case HintType::Trigger_Fly: return 5;
        case HintType::Trigger_Bomb: return 8;
        case HintType::Trigger_Rainbow: return 9;
        default: return static_cast<int>(pMove.Points.size()) + 1;
    }
}

}  // namespace

std::vector<HintData> FindMoves(EcsEnv& pEnv, const HintApi::Search& pSearch) {
    std::vector<HintData> moves = pEnv.HintApi->TryFindHints(pSearch);
    // Takes out double clicks on a Rainbow; swaps with one stay.
    std::erase_if(moves, [&](const HintData& pMove) {
        return pMove.Dir == GridPosition::Zero && pEnv.InputApi->CheckIsRainbow2(*pEnv.LogicApi->GetGrid(pMove.CurPos));
    });
    return moves;
}

std::optional<OperationModel> LookAheadPlayer::AITurn(EcsEnv& pEnv) {
    constexpr int LeastDifference = 100;  // in thousandths
    std::optional<OperationModel> best;
    double least = std::numeric_limits<double>::max();
    std::set<std::pair<GridPosition, GridPosition>> tried;  // two matches may take the same move
    for (const HintData& move : FindMoves(pEnv, {.SingleProps = true, .TwoProps = true})) {
        // The pair is sorted, so a swap from A to B and one from B to A have the same key, and
        // only the first is simulated.
        if (!tried.insert(std::minmax({move.CurPos, move.CurPos + move.Dir})).second) {
            continue;
        }
        // Adds at most a tenth, which decides between equal moves but cannot make up for a whole
        // layer or a piece worth 0.9.
        const double work = Try(pEnv, move) + 0.001 * mChance.GetInt(0, LeastDifference);
        if (work < least) {
            least = work;
            best = OperationModel{move.CurPos, move.Dir, static_cast<int>(-work)};
        }
    }
    return best;
}

std::optional<OperationModel> CasualPlayer::AITurn(EcsEnv& pEnv) {
    constexpr int Looks = 3;
    std::map<std::pair<GridPosition, GridPosition>, OperationModel> moves;  // two matches may take the same one
    for (const HintData& move : FindMoves(pEnv, {.SingleProps = true, .TwoProps = true})) {
        const auto grids = std::minmax({move.CurPos, move.CurPos + move.Dir});
        // A swap that makes two matches of three points scores 4 + 4 = 8. The direction found
        // first is kept.
        moves.try_emplace(grids, OperationModel{move.CurPos, move.Dir}).first->second.Score += SizeOf(move);
    }
    std::optional<OperationModel> best;
    for (int i = 0; i < Looks && !moves.empty(); ++i) {
        // The same move may be drawn again, so fewer than three may be compared. GetInt must leave
        // out its upper bound, or this would reach the end of the map.
        const auto& seen = std::next(moves.begin(), mChance.GetInt(0, static_cast<int>(moves.size())))->second;
        if (!best || seen.Score > best->Score) {
            best = seen;
        }
    }
    return best;
}

}  // namespace Tolvar::AutoTestNew
