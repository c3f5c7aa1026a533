#pragma once

#include "board/model/GridPosition.h"
#include "framework/OrderedMap.h"

#include <optional>
#include <tuple>
#include <vector>

/// A level as it was designed, in the words of its file. Cell ids are 1,000,000 + kind * 10,000 + colour * 100 + hit
/// points; below 1 there is no cell. Places are those on their board.
namespace Tolvar::Eliminate {

struct GoalItem {
    int CellId = 0;
    int Count = 0;  ///< 0: open-ended
};

/// What a blind collects.
struct TopBigCellParam {
    int IntArg1 = 0;  ///< cell id
    int IntArg2 = 0;  ///< how many
    int IntArg3 = 0;  ///< priority
};

/// One place of a board.
struct GridDataItem {
    bool IsValid = false;     ///< a hole otherwise
    bool IsHideGrid = false;  ///< pieces pass unseen
    int Widget = 0;
    int Top = 0;
    int Mid = 0;
    int Bottom = 0;
    int BottomCollection = 0;

    bool MidIsRandomColor = false;
    bool TopIsBigCell = false;  ///< anchored here; the same for the other two
    bool MidIsBigCell = false;
    bool BottomCollectionIsBigCell = false;
    int TopBigCellSize = 0;  ///< packed, see UnpackSize
    int MidBigCellSize = 0;
    int BottomCollectionBigCellSize = 0;
    int TopParams = 0;
    int MidParams = 0;
    Eliminate::TopBigCellParam TopBigCellParam;

    /// Whether two grids have the same cells in every layer.
    static bool CheckIsSameGrid(const GridDataItem& pLeft, const GridDataItem& pRight) {
        const auto cells = [](const GridDataItem& pGrid) {
            return std::tie(pGrid.IsValid, pGrid.Widget, pGrid.Top, pGrid.Mid, pGrid.Bottom, pGrid.BottomCollection);
        };
        return cells(pLeft) == cells(pRight);
    }
};

/// An entry of the table that new cells are drawn from.
struct CreateCellDataItem {
    int CellId = 0;
    int Weight = 0;  ///< 0: a step of a fixed sequence
    std::optional<int> CellParams;
};
struct SpecialCreateCellData {
    GridPosition Position;
    std::vector<CreateCellDataItem> CreateCellDatas;
};

/// One end of a portal; an entrance and an exit of the same index belong together.
struct SlideItem {
    bool IsEnter = false;
    int Index = 0;
    GridPosition Position;
};

struct BoardData {
    int Row = 0;  ///< in the column of boards: 0, -1, -2 and so on, downwards
    int Col = 0;
    ZelFramework::OrderedMap<GridPosition, GridDataItem> GridDatas;  ///< all 17 x 13, in the order of their creation
    std::vector<GridPosition> NewPoints;
    std::vector<SpecialCreateCellData> SpecialCreateCellDatas;  ///< spawn points with a table of their own
    std::vector<GoalItem> GoalDatas;
    bool HasBirdExit = false;  ///< played step by step, even without exits
    std::vector<GridPosition> BirdExits;
    bool HasSlide = false;  ///< its ends are built; without it they only complete those of other boards
    std::vector<SlideItem> Slides;
    int RowMinIndex = 0;
    int RowMaxIndex = 0;
    int ColMinIndex = 0;
    int ColMaxIndex = 0;
};

struct LevelData {
    static constexpr int BoardRows = 17;
    static constexpr int BoardColumns = 13;

    int Level = 0;
    int ColorCount = 0;
    int TotalStep = 0;
    int RandSeed = 0;
    int Version = 0;
    int SingleBoardWidth = 0;
    int SingleBoardHeight = 0;
    std::vector<GoalItem> GoalDatas;    ///< at least one
    std::vector<BoardData> BoardDatas;  ///< the first is the highest
    std::vector<CreateCellDataItem> CreateCellDatas;

    /// One end of a portal and its board, which need not be that of the other end; null when there is none.
    std::pair<const BoardData*, const SlideItem*> FindSlide(bool pIsEnter, int pIndex) const {
        for (const BoardData& board : BoardDatas) {
            for (const SlideItem& end : board.Slides) {
                if (end.IsEnter == pIsEnter && end.Index == pIndex) {
                    return {&board, &end};
                }
            }
        }
        return {};
    }

    static bool CheckIsSameBoard(const LevelData& pLeft, const LevelData& pRight) {
        return pLeft.Level == pRight.Level;
    }
};

}  // namespace Tolvar::Eliminate
