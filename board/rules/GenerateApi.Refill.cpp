/*
 * Decides which cells enter at the spawn points and keeps their number within what the goals ask
 * for. InitCreateDatas builds a table for each point, then InitCreateFocusGoalsData notes how much
 * of each special goal is still to come and takes out cells that no goal needs any more.
 * GetNewCell draws from a point's table, after Refresh has weighed it if the difficulty adjustment
 * is on, and counts the goals down. The tables, the counts and the last adjusted draw are shared
 * through State.
 */
#include "board/rules/GenerateApi.h"
#include "board/model/components/Managers.h"
#include "board/rules/DDAApi.h"
#include "board/rules/EliminateConfigs.h"
#include "board/rules/FallDownApi.h"
#include "board/rules/LogicApi.h"
#include "config/tables/Board.h"
#include "framework/logging/HLog.h"

#include <cmath>

using ZelFramework::HLog;

namespace Tolvar::Eliminate {

void GenerateApi::InitCreateDatas(const LevelData& pLevel) {
    State.Basic = SpawnPoint::MakeTable(pLevel.CreateCellDatas);
    State.SpawnPoints.Clear();
    for (const BoardData& board : pLevel.BoardDatas) {
        for (GridPosition point : board.NewPoints) {
            // All points of all boards have to be there before the second pass: it looks them up
            // with At, and a later Set would replace a table of its own with the basic one.
            State.SpawnPoints.Set(mEnv.TransformGridPos(point, board.Row), SpawnPoint(State.Basic));
        }
    }
    for (const BoardData& board : pLevel.BoardDatas) {
        for (const SpecialCreateCellData& own : board.SpecialCreateCellDatas) {
            State.SpawnPoints.At(mEnv.TransformGridPos(own.Position, board.Row)).SetOwnItems(own.CreateCellDatas);
        }
    }
}

void GenerateApi::SetColorCount(int pCount) {
    // Works on a copy and swaps the pointer at the end, so whoever else holds the old level data
    // sees no change. The table gets one entry of weight 1 per colour: a count of 4 gives colours
    // 1 to 4, equally likely. Only Basic is rebuilt here, not the points.
    auto level = std::make_shared<LevelData>(*mEnv.CurLevelData);
    level->ColorCount = pCount;
    level->CreateCellDatas.clear();
    for (int color = 1; color <= pCount; ++color) {
        const int id = CellIdOf(CellType::Normal, static_cast<ColorType>(color));
        level->CreateCellDatas.push_back({.CellId = id, .Weight = 1, .CellParams = {}});
    }
    State.Basic = SpawnPoint::MakeTable(level->CreateCellDatas);
    mEnv.CurLevelData = std::move(level);
}

void GenerateApi::ForceSetBasicCreateDatas() {
    // Drops the special kinds from Basic for good, then gives every point that table, so points
    // lose their own items too.
    std::erase_if(State.Basic,
                  [](const SpawnPoint::Entry& pEntry) { return KindOf(pEntry.CellId) != CellType::Normal; });
    for (auto& [place, point] : State.SpawnPoints) {
        point.SetTable(State.Basic);
    }
}

void GenerateApi::InitCreateFocusGoalsData() {
    ZelFramework::OrderedMap<int, double> missing;
    for (const auto& [goal, count] : mEnv.Context.Get<GoalMgr>().Data) {
        const CellType type = KindOf(goal);
        // Plain pieces are left out: goals for them put no limit on what enters.
        if (type != CellType::None && type != CellType::Normal) {
            missing.Set(goal, count);
        }
    }
    mEnv.LogicApi->EachGrid([&](const Entity& pGrid) {
        // A goal of 10 with 4 on the board leaves 6 to come. A goal of 3 with 5 on the board
        // leaves -2, and its cells are taken out of the spawn points below.
        for (const auto& [goal, amount] : mEnv.LogicApi->GetGridIncludeGoals(pGrid)) {
            if (double* count = missing.Find(goal)) {
                *count -= static_cast<double>(amount);
            }
        }
    });
    State.GoalsToCome.Clear();
    for (const auto& [goal, count] : missing) {
        if (count > 0) {
            // Counts are whole numbers from here on. A remainder such as 2.5 is reported and cut
            // to 2; from 999999 up it is cut without a report.
            if (count < 999'999 && count - std::floor(count) > 0.01) {
                HLog::Error("GenerateApi InitCreateFocusGoalsData error! goalId : {0}, count : {1}", goal, count);
            }
            State.GoalsToCome.Set(goal, static_cast<int>(count));
        } else {
            Remove(mEnv.Config->GetSameGoalCells(goal));
        }
    }
}

/// Takes cells out of all spawn points.
void GenerateApi::Remove(std::span<const int> pCellIds) {
    for (auto& [place, point] : State.SpawnPoints) {
        bool hasChanged = false;
        for (int id : pCellIds) {
            // The |= calls Remove for each id even after a change was found; a short-circuiting or
            // would leave later ids in the table.
            hasChanged |= point.Remove(id);
        }
        // Thresholds are worked out from the entries, so a point that lost one needs new ones
        // before its next draw.
        if (hasChanged) {
            Refresh(place, point);
        }
    }
}

GenInfo GenerateApi::Refresh(GridPosition pPosition, SpawnPoint& pPoint) {
    if (!mEnv.DDAApi->CheckDDAEnable()) {
        pPoint.RefreshThresholds();
        return {};
    }
    const Vector4Int ratios = mEnv.DDAApi->GetDDARatio();
    const auto share = [](int pRatio) { return HMath::HInt(pRatio) / Vector4Int::MULTIPLIER; };
    const int tick = mEnv.LogicApi->GetCurTick();
    // The neighbour counts only if it is a spawn point itself; otherwise -1 stands for its last
    // cell.
    const SpawnPoint* left = State.SpawnPoints.Find(pPosition + GridPosition::Left);
    GenInfo info = pPoint.RefreshThresholds({.SameAsLast = share(ratios.x),
                                             .SameAsLeft = share(ratios.y),
                                             .Scarcity = share(ratios.z),
                                             .Last = pPoint.GetLastCellId(tick),
                                             .LeftLast = left ? left->GetLastCellId(tick) : -1,
                                             .CountOnBoard =
                                                 [this](int pCellId) {
                                                     const int* count = mEnv.LogicApi->State.BoardState.Find(pCellId);
                                                     return count ? *count : 0;
                                                 },
                                             .Level = mEnv.CurLevelData->Level});
    info.Ratio = ratios;
    return info;
}

NewCell GenerateApi::GetNewCell(GridPosition pPosition) {
    SpawnPoint& point = State.SpawnPoints.At(pPosition);
    SpawnPoint::Entry picked;
    // Two draws at most. If the first cell provides more than its goal still needs, say 3 where 2
    // are to come, that cell is taken out everywhere and another is drawn. The second draw is used
    // even if it is too much as well.
    for (bool isSecond : {false, true}) {
        const bool isAdjusted = mEnv.DDAApi->CheckDDAEnable();
        if (isAdjusted) {
            // Refreshed before each draw, since the shares depend on the last cells and on what
            // lies on the board now.
            State.LastAdjusted = Refresh(pPosition, point);
        }
        picked = point.GetNewCell(mEnv.EliminateRand.Rand, mEnv.LogicApi->GetCurTick());
        if (isAdjusted) {
            State.LastAdjusted.Cell = picked.CellId;
        }
        if (picked.CellId == 0) {
            HLog::Error("GetNewCell error! nothing is left to enter at {0}", pPosition.ToString());
            return {CellType::Normal, ColorType::Color1};
        }
        // No more than the goals still ask for.
        const ZelFramework::Scheme::CellItem& row = mEnv.Config->GetCell(picked.CellId);
        int* toCome = State.GoalsToCome.Find(row.GoalId);
        // Cells whose goal has no count to come enter without limit.
        if (!toCome || *toCome < 1) {
            break;
        }
        if (*toCome >= row.ProvideGoalCount) {
            *toCome -= row.ProvideGoalCount;
            // The goal is met by what has entered, so its entry goes, and with it all cells that
            // provide it. toCome points into the map and must not be used after this.
            if (*toCome == 0) {
                State.GoalsToCome.Remove(row.GoalId);
                Remove(mEnv.Config->GetSameGoalCells(row.GoalId));
            }
            break;
        }
        Remove({&picked.CellId, 1});
        if (isSecond) {
            break;
        }
    }
    const auto [type, color, hp] = SplitCellId(picked.CellId);
    return {type, color, hp, picked.CellParams};
}

// The first point with a matching entry decides, and in it the first such entry; later ones with
// other hit points are passed over.
int GenerateApi::GetNewCellHp(CellType pType, ColorType pColor) {
    for (const auto& [place, point] : State.SpawnPoints) {
        int found = 0;
        point.EachCellId([&](int pCellId) {
            const auto [type, color, hp] = SplitCellId(pCellId);
            found = found == 0 && type == pType && color == pColor ? hp : found;
        });
        if (found != 0) {
            return found;
        }
    }
    return 0;
}

void GenerateApi::DebugCreateDatas() const {
    for (const auto& [place, point] : State.SpawnPoints) {
        HLog::Debug("生成点：{0}\n{1}", place.ToString(), point.ToString());
    }
    HLog::Debug("{0}", State.LastAdjusted.ToString());
}

void GenerateApi::GenerateMidCellAtNewPoint(const NewCell& pNew, Entity& pGrid) {
    CreateMidCell(CellGeneratingType::GenerateAtNewPoint, pNew, pGrid);
    // Told only once the cell is in the grid and the grid is Generating.
    mEnv.FallDownApi->OnNewPointGenerating(pGrid);
}

void GenerateApi::GenerateMidCellAtSlideExit(const NewCell& pNew, Entity& pGrid) {
    CreateMidCell(CellGeneratingType::GenerateAtSlideExit, pNew, pGrid);
    mEnv.FallDownApi->OnSlideExitGenerating(pGrid);
}

}  // namespace Tolvar::Eliminate
