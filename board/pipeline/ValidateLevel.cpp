/*
 * Checks a level and stops at the first problem with a std::runtime_error that describes it. The
 * Validator goes from the level's own numbers and tables to its boards, then to clouds and
 * portals, which may reach over several boards. That order matters, as later checks index arrays
 * and look up portals by what earlier ones have ensured. Field joins the boards into one set of
 * places and tells where a piece goes from each; the portal check and the search for bird traps
 * both follow it.
 */
#include "board/model/BigCellShape.h"
#include "board/pipeline/LevelFile.h"
#include "board/rules/EliminateConfigs.h"
#include "board/rules/LogicApi.h"
#include "framework/collections/CollectionsExtension.h"
#include "framework/util/Format.h"

#include <algorithm>
#include <array>
#include <map>
#include <set>
#include <stdexcept>

using ZelFramework::Extension::Contains;

namespace Tolvar::Eliminate {

namespace {

// The arguments are worked out at the call even when the condition holds, so they must be valid in
// both cases. A failure throws, so a check may build on those before it.
template <class... Arguments>
void Require(bool pHolds, std::string_view pProblem, const Arguments&... pArguments) {
    if (!pHolds) {
        throw std::runtime_error(ZelFramework::Format(pProblem, pArguments...));
    }
}

bool IsInside(GridPosition pPosition) {
    return pPosition.Row >= 0 && pPosition.Row < LevelData::BoardRows && pPosition.Column >= 0 &&
           pPosition.Column < LevelData::BoardColumns;
}

/// The grid that pieces can be on, or null.
const GridDataItem* FindGrid(const BoardData& pBoard, GridPosition pPosition) {
    // Hidden grids are found too; callers that need a visible one look at IsHideGrid themselves.
    const GridDataItem* grid = pBoard.GridDatas.Find(pPosition);
    return grid && grid->IsValid ? grid : nullptr;
}

/// A layer that big cells can be on.
struct Layer {
    int GridDataItem::*Cell;
    bool GridDataItem::*IsBigCell;
    int GridDataItem::*Size;
};
constexpr Layer BigCellLayers[] = {
    {&GridDataItem::BottomCollection, &GridDataItem::BottomCollectionIsBigCell,
     &GridDataItem::BottomCollectionBigCellSize},
    {&GridDataItem::Mid, &GridDataItem::MidIsBigCell, &GridDataItem::MidBigCellSize},
    {&GridDataItem::Top, &GridDataItem::TopIsBigCell, &GridDataItem::TopBigCellSize},
};

/// Every big cell has its parts, and every part its big cell.
void ValidateBigCells(const BoardData& pBoard, const Layer& pLayer) {
    // Two passes: from each anchor to its parts, marking their places, then from each part back to
    // a mark. The marks are indexed by row and column without a range check, so ValidateBoard must
    // have found the grids inside the board first.
    std::array<std::array<bool, LevelData::BoardColumns>, LevelData::BoardRows> isCovered{};
    for (const auto& [anchor, grid] : pBoard.GridDatas) {
        const int cell = grid.*pLayer.Cell;
        if (!grid.IsValid || grid.IsHideGrid || cell <= 0 || !(grid.*pLayer.IsBigCell)) {
            continue;
        }
        const CellType kind = KindOf(cell);
        const auto places = GridsOf(ShapeOf(kind, UnpackSize(kind, grid.*pLayer.Size)), anchor);
        Require(!places.empty(), "cell {0} at {1} is no big cell, or has no size", cell, anchor.ToString());
        for (const GridPosition place : places) {
            const GridDataItem* part = FindGrid(pBoard, place);
            Require(part && !part->IsHideGrid && KindOf(part->*pLayer.Cell) == kind,
                    "the big cell {0} at {1} lacks its part at {2}", cell, anchor.ToString(), place.ToString());
            bool& covered = isCovered[static_cast<size_t>(place.Row)][static_cast<size_t>(place.Column)];
            // Two big cells of one kind both pass the check above on a shared place, so their
            // overlap is caught here.
            Require(!covered, "two big cells share {0}", place.ToString());
            covered = true;
        }
    }
    for (const auto& [place, grid] : pBoard.GridDatas) {
        // Goes by the kind and not by the big cell flag, so a part that no anchor has reached is
        // caught.
        const bool isPart = grid.IsValid && !grid.IsHideGrid && IsBigKind(KindOf(grid.*pLayer.Cell));
        Require(!isPart || isCovered[static_cast<size_t>(place.Row)][static_cast<size_t>(place.Column)],
                "cell {0} at {1} belongs to no big cell", grid.*pLayer.Cell, place.ToString());
    }
}

/// Where pieces fall, over all boards.
struct Field {
    std::map<GridPosition, bool> Grids;            ///< true for those that only let pieces pass
    std::map<GridPosition, GridPosition> Portals;  ///< from entrance to exit
    std::set<GridPosition> BirdExits;
    std::set<GridPosition> Fed;  ///< from above, through the board or a portal

    explicit Field(const LevelData& pLevel) {
        // Both ends are gathered over all boards before they are joined, as an entrance and its
        // exit may stand on different boards.
        std::map<int, GridPosition> exits;  // by index
        std::map<GridPosition, int> entrances;
        for (const BoardData& board : pLevel.BoardDatas) {
            // With three boards, Row 0 gives 2, Row -1 gives 1 and Row -2 gives 0: the last board
            // keeps its own places, and the first goes up by twice BoardRows.
            const int above = static_cast<int>(pLevel.BoardDatas.size()) - 1 + board.Row;
            const auto placeOf = [&](GridPosition pPlace) {
                return pPlace + GridPosition::Up * (above * LevelData::BoardRows);
            };
            for (const auto& [position, grid] : board.GridDatas) {
                if (grid.IsValid) {
                    Grids[placeOf(position)] = grid.IsHideGrid;
                }
            }
            for (const SlideItem& end : board.Slides) {
                if (end.IsEnter) {
                    entrances[placeOf(end.Position)] = end.Index;
                } else {
                    exits[end.Index] = placeOf(end.Position);
                }
            }
            for (GridPosition exit : board.BirdExits) {
                BirdExits.insert(placeOf(exit));
            }
            for (GridPosition point : board.NewPoints) {
                Fed.insert(placeOf(point));
            }
        }
        for (const auto& [entrance, index] : entrances) {
            // An entrance without an exit makes this throw std::out_of_range. Run checks the pairs
            // before it builds a Field; FindBirdTraps does not, so it needs a level that has
            // passed.
            Portals[entrance] = exits.at(index);
        }
        for (const auto& [place, isHidden] : Grids) {
            // Hidden grids feed too, as pieces pass through them. An entrance feeds its exit and
            // not the place straight under it.
            Fed.insert(Below(place));
        }
    }

    /// The next place straight down, which may be none of the grids.
    GridPosition Below(GridPosition pPlace) const {
        const auto portal = Portals.find(pPlace);
        return portal != Portals.end() ? portal->second : pPlace + GridPosition::Down;
    }
};

class Validator {
public:
    Validator(const LevelData& pLevel, const EliminateConfigs& pConfigs) : mLevel(pLevel), mConfigs(pConfigs) {}

    void Run() const {
        Require(mLevel.ColorCount >= 1 && mLevel.ColorCount <= 6, "{0} colours", mLevel.ColorCount);
        Require(mLevel.SingleBoardWidth >= 1 && mLevel.SingleBoardWidth <= LevelData::BoardColumns &&
                    mLevel.SingleBoardHeight >= 1 && mLevel.SingleBoardHeight <= LevelData::BoardRows,
                "boards of {0} x {1}", mLevel.SingleBoardWidth, mLevel.SingleBoardHeight);

        constexpr int MostMoves = 9'999;
        Require(mLevel.TotalStep >= 1 && mLevel.TotalStep <= MostMoves, "{0} moves", mLevel.TotalStep);

        Require(!mLevel.GoalDatas.empty(), "there is no goal");
        std::set<int> goals;
        for (const GoalItem& goal : mLevel.GoalDatas) {
            RequireCell(goal.CellId, "a goal");
            RequireCount(goal);
            Require(goals.insert(goal.CellId).second, "cell {0} is a goal twice", goal.CellId);
        }

        ValidateTable(mLevel.CreateCellDatas, "the refill table");
        Require(std::ranges::any_of(mLevel.CreateCellDatas,
                                    [](const CreateCellDataItem& pItem) {
                                        return KindOf(pItem.CellId) == CellType::Normal && pItem.Weight > 0;
                                    }),
                "the refill table has no coloured piece");

        const size_t count = mLevel.BoardDatas.size();
        Require(count >= 1 && count <= 3, "{0} boards", count);
        for (size_t i = 0; i < count; ++i) {
            const BoardData& board = mLevel.BoardDatas[i];
            // The boards stand at 0, -1 and -2 in the order of the list, and Field reckons their
            // heights from that.
            Require(board.Row == -static_cast<int>(i) && board.Col == 0, "board {0} stands at {1}, {2}", i, board.Row,
                    board.Col);
            ValidateBoard(board);
        }
        ValidateClouds();
        // Comes after the boards, because building a Field relies on portals having both ends.
        ValidatePortals();
        Require(!Has(CellType::Mole) || !Has(CellType::Footcloth),
                "moles throw their sand on the floor, which footcloth covers");
    }

private:
    static void RequireCount(const GoalItem& pGoal) {
        constexpr int Most = 999'999;
        Require(pGoal.Count >= 0 && pGoal.Count <= Most, "{0} of cell {1} are the goal", pGoal.Count, pGoal.CellId);
    }
    void RequireCell(int pCellId, std::string_view pWhere) const {
        Require(mConfigs.HasCell(pCellId), "{0} names the unknown cell {1}", pWhere, pCellId);
    }

    void ValidateTable(const std::vector<CreateCellDataItem>& pTable, std::string_view pName) const {
        std::set<std::pair<int, int>> weighted;
        for (const CreateCellDataItem& item : pTable) {
            RequireCell(item.CellId, pName);
            Require(!IsBigKind(KindOf(item.CellId)), "{0} names the big cell {1}", pName, item.CellId);
            Require(item.Weight >= 0 && item.Weight <= 1'000'000, "{0} has the weight {1}", pName, item.Weight);
            const int params = item.CellParams.value_or(0);
            Require(params >= 0 && params < 10'000, "{0} gives cell {1} the parameter {2}", pName, item.CellId, params);
            // Entries are the same if cell and parameter both match, and a missing parameter is 0.
            // So cell 5 without a parameter clashes with cell 5 and 0, but not with cell 5 and 1.
            // Entries of weight 0 are not recorded and may repeat.
            Require(item.Weight == 0 || weighted.emplace(item.CellId, params).second, "{0} names cell {1} twice", pName,
                    item.CellId);
        }
    }

    void ValidateBoard(const BoardData& pBoard) const {
        Require(std::ranges::any_of(pBoard.GridDatas, [](const auto& pEntry) { return pEntry.second.IsValid; }),
                "a board has no grid");
        for (const auto& [position, grid] : pBoard.GridDatas) {
            Require(IsInside(position), "a grid lies outside its board");
            if (grid.IsValid && !grid.IsHideGrid) {
                ValidateGrid(position, grid);
            }
        }
        for (const Layer& layer : BigCellLayers) {
            ValidateBigCells(pBoard, layer);
        }

        for (const GoalItem& goal : pBoard.GoalDatas) {
            // An id of 0 or less is not looked up here, unlike in the goals of the level, but its
            // count is still checked.
            if (goal.CellId > 0) {
                RequireCell(goal.CellId, "a goal of a board");
            }
            RequireCount(goal);
        }
        for (GridPosition point : pBoard.NewPoints) {
            Require(IsInside(point) && std::ranges::count(pBoard.NewPoints, point) == 1,
                    "the spawn point {0} is outside its board, or given twice", point.ToString());
        }
        for (const SpecialCreateCellData& special : pBoard.SpecialCreateCellDatas) {
            Require(Contains(pBoard.NewPoints, special.Position), "{0} has a refill table and is no spawn point",
                    special.Position.ToString());
            ValidateTable(special.CreateCellDatas, "the refill table of a spawn point");
        }
        for (GridPosition exit : pBoard.BirdExits) {
            Require(FindGrid(pBoard, exit), "the exit {0} has no grid", exit.ToString());
        }
        for (const SlideItem& end : pBoard.Slides) {
            Require(FindGrid(pBoard, end.Position), "the portal {0} has no grid", end.Position.ToString());
            // The other end has the opposite IsEnter and the same index, and is sought in the
            // level, not on this board alone.
            Require(mLevel.FindSlide(!end.IsEnter, end.Index).second, "portal {0} has only one end", end.Index);
        }
    }

    void ValidateClouds() const {
        std::map<int, int> centres;  // by index
        for (const BoardData& board : mLevel.BoardDatas) {
            for (const auto& [position, grid] : board.GridDatas) {
                if (grid.IsValid && !grid.IsHideGrid && KindOf(grid.Top) == CellType::Cloud) {
                    const auto [part, index] = UnpackageParams(grid.TopParams);
                    // Adds 1 for part 2 and 0 for another part. The entry is made either way, so a
                    // cloud without a centre is refused too: parts 1 and 3 give 0, while parts 1,
                    // 2 and 3 give 1.
                    centres[index] += part == 2;
                }
            }
        }
        for (const auto& [index, count] : centres) {
            Require(count == 1, "cloud {0} has {1} centres", index, count);
        }
    }

    /// A piece that came back to where it was would fall for ever.
    void ValidatePortals() const {
        const Field field(mLevel);
        for (const auto& [entrance, exit] : field.Portals) {
            GridPosition place = exit;
            // Follows a piece from the exit until it leaves the grids or is back at the entrance.
            // The number of grids bounds the walk, as it may run into a circle that does not hold
            // this entrance. Such a circle is found from a portal of its own, since a way straight
            // down cannot return without one.
            for (size_t i = 0; i < field.Grids.size() && place != entrance && field.Grids.contains(place); ++i) {
                place = field.Below(place);
            }
            Require(place != entrance, "pieces fall in a circle through the portal at {0}", entrance.ToString());
        }
    }

    /// True when the level names the kind: as a goal, on a board, or coming in.
    bool Has(CellType pKind) const {
        const auto names = [&](const auto& pItems) {
            return std::ranges::any_of(pItems, [&](const auto& pItem) { return KindOf(pItem.CellId) == pKind; });
        };
        bool has = names(mLevel.GoalDatas) || names(mLevel.CreateCellDatas);
        for (const BoardData& board : mLevel.BoardDatas) {
            for (const auto& [place, grid] : board.GridDatas) {
                // Hidden grids count as well, and so do table entries of weight 0.
                has |= grid.IsValid && (KindOf(grid.Mid) == pKind || KindOf(grid.Bottom) == pKind);
            }
            for (const SpecialCreateCellData& own : board.SpecialCreateCellDatas) {
                has |= names(own.CreateCellDatas);
            }
        }
        return has;
    }

    void ValidateGrid(GridPosition pPosition, const GridDataItem& pGrid) const {
        const std::string where = pPosition.ToString();
        // A middle piece of random colour is replaced by 0, and ids of 0 or less are not looked
        // up.
        for (int cell :
             {pGrid.Widget, pGrid.Top, pGrid.MidIsRandomColor ? 0 : pGrid.Mid, pGrid.Bottom, pGrid.BottomCollection}) {
            if (cell > 0) {
                RequireCell(cell, where);
            }
        }
        if (pGrid.TopIsBigCell && KindOf(pGrid.Top) == CellType::Persiennes) {
            // For this kind IntArg1 must be a known cell, and IntArg2 a number above 0.
            RequireCell(pGrid.TopBigCellParam.IntArg1, where);
            Require(pGrid.TopBigCellParam.IntArg2 > 0, "the blind at {0} collects nothing", where);
        }
    }

    // Both are references, so a Validator must not outlive what it was given; ValidateLevel makes
    // and uses it within one expression.
    const LevelData& mLevel;
    const EliminateConfigs& mConfigs;
};

}  // namespace

void ValidateLevel(const LevelData& pLevel, const EliminateConfigs& pConfigs) {
    Validator(pLevel, pConfigs).Run();
}

// Finds visible places where a falling piece would stay for good: no bird exit, no grid below and
// no way to slide aside. The list is empty if no goal is a bird. The places are those of Field,
// with the boards stacked, and not positions on a single board.
std::vector<GridPosition> FindBirdTraps(const LevelData& pLevel) {
    const Field field(pLevel);
    const auto isBird = [](const GoalItem& pGoal) { return KindOf(pGoal.CellId) == CellType::Bird; };
    std::vector<GridPosition> traps;
    for (const auto& [place, isHidden] : field.Grids) {
        // A hidden grid below is still a way on, and below an entrance means at its exit.
        if (isHidden || field.BirdExits.contains(place) || field.Grids.contains(field.Below(place))) {
            continue;
        }
        // Pieces slide aside only into places that nothing fills from above.
        const bool slides = std::ranges::any_of(
            std::array{GridPosition::DownLeft, GridPosition::DownRight}, [&, here = place](GridPosition pStep) {
                const auto aside = field.Grids.find(here + pStep);
                // The place aside must exist, be visible and be fed by nothing. If a grid that is
                // no entrance stands straight above it, that grid feeds it, and the piece cannot
                // slide there.
                return aside != field.Grids.end() && !aside->second && !field.Fed.contains(aside->first);
            });
        if (!slides && std::ranges::any_of(pLevel.GoalDatas, isBird)) {
            traps.push_back(place);
        }
    }
    return traps;
}

}  // namespace Tolvar::Eliminate
