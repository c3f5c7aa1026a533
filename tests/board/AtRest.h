#pragma once

#include "board/model/components/All.h"
#include "board/pipeline/Boards.h"
#include "board/rules/FallDownApi.h"
#include "board/rules/HintApi.h"
#include "board/rules/InputApi.h"
#include "board/rules/LogicApi.h"
#include "board/rules/MatchApi.h"
#include "config/tables/Board.h"
#include "engine/core/NamedEnum.h"
#include "tests/board/BoardState.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <set>
#include <sstream>

namespace Tolvar::Eliminate {

/// Knows what a board that has come to rest may not leave undone: a piece that can still fall, a match, an empty place
/// where new pieces enter, a cell or mark that belongs to nothing, goal units that are nowhere to be found.
class AtRest {
public:
    /// While the board is as it was built.
    explicit AtRest(EcsEnv& pBoard) : mBoard(pBoard), mMissing(CountMissingGoals(pBoard)) {}

    /// A line for each fault; empty when there is none.
    std::string FindFaults() {
        mFound.str({});
        mLogic.EachGrid([&](const Entity& pGrid) {
            CheckFalling(pGrid);
            CheckMarks(pGrid);
        });
        for (const GridPosition point : mBoard.Context.Get<NewPointMgr>().Data) {
            const Entity* grid = mLogic.GetGrid(point);
            if (grid && IsOpen(*grid)) {
                Report(point) << "nothing has entered";
            }
        }
        for (const MatchResult& match : mBoard.MatchApi->FindMatch()) {
            Report(match.CombinePoint) << "a match is left";
        }
        for (const Entity& cell : mBoard.Context.Each<Cell, CellCfg, GridPos>()) {
            if (!cell.Has<DestroyCell>() && !cell.Has<PropEffect>()) {
                CheckBelongs(cell);
            }
        }
        CheckGoals();
        return mFound.str();
    }

private:
    std::ostream& Report(GridPosition pPlace) { return mFound << "\n" << pPlace.ToString() << ": "; }

    /// A thrower that finds no room keeps its grid.
    static bool IsOpen(const Entity& pGrid) {
        return !pGrid.Is<IsHideGrid>() && LogicApi::CheckCanBeFallDown(pGrid) && !pGrid.Has<LockingGrid>();
    }

    void CheckFalling(const Entity& pGrid) {
        const Entity* piece = pGrid.CellIn<Mid>();
        if (!piece || piece->Has<BigCellRef>() || !LogicApi::CheckGridIsMovable(pGrid) || pGrid.Has<LockingGrid>()) {
            return;
        }
        const GridPosition place = pGrid.Get<GridPos>().Value;
        const Entity* below = mLogic.GetGrid(place + GridPosition::Down);
        const bool isAboveHole = below && below->Is<IsHideGrid>();
        for (const GridPosition step : {GridPosition::Down, GridPosition::DownLeft, GridPosition::DownRight}) {
            const Entity* target = isAboveHole ? nullptr : mLogic.GetGrid(place + step);
            if (target && IsOpen(*target)) {
                Report(place) << "the piece can still fall by " << step.ToString();
            }
        }
    }

    void CheckMarks(const Entity& pGrid) {
        const bool hasLock = pGrid.Has<LockingGrid>() && !pGrid.Has<ThrowCellData>();
        if (hasLock || pGrid.Is<IsEliminateCell>() || pGrid.Is<IsConvertToOtherCell>() ||
            pGrid.Has<IsNeedEliminateAfterSwap>() || pGrid.Has<PropCombineProp>() || pGrid.Has<ChargeLockData>() ||
            !pGrid.Get<EliminateCellData>().EliDataLst.empty()) {
            Report(pGrid.Get<GridPos>().Value) << "a mark is left on the grid";
        }
    }

    void CheckBelongs(const Entity& pCell) {
        const GridPosition place = pCell.Get<GridPos>().Value;
        const std::string name = Engine::NameOf(pCell.Get<Cell>().CellType);
        const Entity* grid = mLogic.GetGrid(place);
        const auto layers = grid ? LogicApi::CellsOf(*grid) : std::array<Entity*, 5>();
        if (std::ranges::find(layers, &pCell) == layers.end() && !IsInAlbum(pCell)) {
            Report(place) << name << " lies nowhere";
        }
        if (pCell.Has<BigCellRef>() && !mBoard.Context.Find(pCell.Get<BigCellRef>().BigCell)) {
            Report(place) << name << " is part of nothing";
        }
        if (pCell.Has<BeFlySelectedData>() || pCell.Has<BeRainbowSelected>() || pCell.Is<IsBeFlyAttack>()) {
            Report(place) << name << " is still aimed at";
        }
    }
    bool IsInAlbum(const Entity& pStamp) {
        for (const Entity& album : mBoard.Context.Each<StampAlbumCtrl>()) {
            const auto& stamps = album.Get<StampAlbumCtrl>().StampList;
            if (std::ranges::find(stamps, EntityRef(pStamp)) != stamps.end()) {
                return true;
            }
        }
        return false;
    }

    void CheckGoals() {
        for (const auto& [goal, missing] : CountMissingGoals(mBoard)) {
            if (missing != mMissing.at(goal)) {
                mFound << "\ngoal " << goal << ": " << missing << " are missing, " << mMissing.at(goal) << " at first";
            }
        }
    }

    EcsEnv& mBoard;
    LogicApi& mLogic = *mBoard.LogicApi;
    std::map<int, int> mMissing;
    std::ostringstream mFound;
};

/// A hash over all boards that have come to rest in this program's random plays: another one means other rules.
inline size_t gRestedBoards = 0;

/// Plays a level that is about to begin: random moves, now and then a booster or a swap that is refused, some while
/// pieces still fall. Whenever the board comes to rest, it has left nothing undone, and it stays so until the next move.
inline void PlayAtRandom(EcsEnv& pBoard, int pSeed, int pMoves) {
    constexpr int Longest = 900;
    constexpr int ASecond = 30;
    ZelFramework::Utility::HRandom chance(pSeed);
    const auto oneIn = [&](int pCount) { return chance.GetInt(0, pCount) == 0; };
    AtRest rest(pBoard);
    LogicApi& logic = *pBoard.LogicApi;
    const auto isRunning = [&] { return logic.GetLevelState() == LevelState::Running; };
    const auto isStable = [&] { return pBoard.FallDownApi->State.IsBoardStable; };
    pBoard.MatchApi->TryMatchInCurFrame();  // drawn boards may hold one
    WaitUntilBoardStable(pBoard);
    for (int move = 1; move <= pMoves && isRunning(); ++move) {
        const auto moves = pBoard.HintApi->TryFindHints({.SingleProps = true, .TwoProps = true});
        if (moves.empty()) {
            break;
        }
        const HintData& chosen = moves[static_cast<size_t>(chance.GetInt(0, static_cast<int>(moves.size())))];
        if (oneIn(10)) {
            logic.CancleUseMagic();
            logic.SelectMagic(chance.GetInt(1, 6));
            pBoard.InputApi->UseMagic(chosen.CurPos);
        } else {
            pBoard.InputApi->ProcessOperation(chosen.CurPos, oneIn(10) ? GridPosition::Up : chosen.Dir);
        }
        if (oneIn(4)) {
            for (int wait = chance.GetInt(1, 2 * ASecond); wait > 0; --wait) {
                pBoard.LogicUpdate();
            }
            continue;
        }
        int ticks = 0;
        do {
            pBoard.LogicUpdate();
        } while (!isStable() && ++ticks < Longest);
        ASSERT_LT(ticks, Longest) << "move " << move << " never ends";
        ASSERT_EQ(rest.FindFaults(), "") << "after move " << move;
        gRestedBoards = gRestedBoards * 31 + std::hash<std::string>()(StateOf(pBoard));
        for (int i = 0; i < ASecond && isStable(); ++i) {
            pBoard.LogicUpdate();
        }
        ASSERT_TRUE(isStable() || logic.CheckBoardIsShuffling() || !isRunning() || logic.CheckIsMultiBoard())
            << "after move " << move;
    }
}

}  // namespace Tolvar::Eliminate
