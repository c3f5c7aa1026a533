/*
 * Translates the protobuf form of a level file into the game's own LevelData. ReadLevel parses the
 * bytes, copies the level's fields, converts each board through BoardOf, and validates the result
 * before returning it. The small helpers convert positions, goals and cell tables, which occur
 * both on the level and on its boards. Nothing here keeps state between calls, so a level depends
 * only on its bytes and is judged against the configs passed in.
 */
#include "board/pipeline/LevelFile.h"

#include "board/pipeline/LevelData.pb.h"
#include "framework/util/RuntimeUtil.h"

#include <algorithm>

using ZelFramework::Utility::RuntimeUtil::DeserializePB;

namespace Tolvar::Eliminate {

namespace {

template <class Item>
GridPosition PositionOf(const Item& pItem) {
    return {pItem.row(), pItem.col()};
}

// A key packs a place as 10000 + row * 100 + column. Key 10307 leaves 307, which is row 3, column
// 7. Keys below 10000 hold no place and become None.
GridPosition PositionOfKey(int pKey) {
    return pKey < 10000 ? GridPosition::None : GridPosition{(pKey - 10000) / 100, (pKey - 10000) % 100};
}

template <class Items>
std::vector<GoalItem> GoalsOf(const Items& pItems) {
    std::vector<GoalItem> goals;
    for (const Files::GoalItem& item : pItems) {
        goals.push_back({item.cellid(), item.count()});
    }
    return goals;
}

template <class Items>
std::vector<CreateCellDataItem> CreateCellDatasOf(const Items& pItems) {
    std::vector<CreateCellDataItem> table;
    for (const Files::CreateCellDataItem& item : pItems) {
        // A parameter missing from the file stays nullopt, so it can be told apart from one that
        // is present but holds a default value.
        table.push_back(
            {item.cellid(), item.weight(), item.has_cellparams() ? std::optional(item.cellparams()) : std::nullopt});
    }
    return table;
}

GridDataItem GridOf(const Files::GridDataItem& pItem) {
    GridDataItem grid;
    grid.IsValid = pItem.isvalid();
    grid.IsHideGrid = pItem.ishidegrid();
    grid.Widget = pItem.widget();
    grid.Top = pItem.top();
    grid.Mid = pItem.mid();
    grid.Bottom = pItem.bottom();
    grid.BottomCollection = pItem.bottomcollection();
    grid.MidIsRandomColor = pItem.midisrandomcolor();
    grid.TopIsBigCell = pItem.topisbigcell();
    grid.MidIsBigCell = pItem.midisbigcell();
    grid.BottomCollectionIsBigCell = pItem.bottomcollectionisbigcell();
    grid.TopBigCellSize = pItem.topbigcellsize();
    grid.MidBigCellSize = pItem.midbigcellsize();
    grid.BottomCollectionBigCellSize = pItem.bottomcollectionbigcellsize();
    grid.TopParams = pItem.topparams();
    grid.MidParams = pItem.midparams();
    // When the file leaves this message out, protobuf returns its default instance, so the three
    // arguments can be read without a check.
    const Files::TopBigCellParam& param = pItem.topbigcellparam();
    grid.TopBigCellParam = {param.intarg1(), param.intarg2(), param.intarg3()};
    return grid;
}

/// They follow from the grids, whatever the file says.
void SetBounds(BoardData& pBoard) {
    // The minima start one past the last index, so that the first valid grid lowers them. With
    // valid grids only in rows 2 and 5, RowMinIndex goes from BoardRows to 2 and ends there.
    // Without a valid grid, the minima stay at the board's full size.
    pBoard.RowMinIndex = LevelData::BoardRows;
    pBoard.ColMinIndex = LevelData::BoardColumns;
    for (const auto& [place, grid] : pBoard.GridDatas) {
        if (grid.IsValid) {
            pBoard.RowMinIndex = std::min(pBoard.RowMinIndex, place.Row);
            pBoard.RowMaxIndex = std::max(pBoard.RowMaxIndex, place.Row);
            pBoard.ColMinIndex = std::min(pBoard.ColMinIndex, place.Column);
            pBoard.ColMaxIndex = std::max(pBoard.ColMaxIndex, place.Column);
        }
    }
}

BoardData BoardOf(const Files::BoardData& pItem) {
    BoardData board;
    board.Row = pItem.row();
    board.Col = pItem.col();
    for (const auto& entry : pItem.griddatas()) {
        board.GridDatas.Set(PositionOfKey(entry.key()), GridOf(entry.value()));
    }
    // The file may leave places out. Each one without an entry gets a default grid, so later code
    // finds a grid at every row and column; TryAdd leaves those from the file alone.
    for (int row = 0; row < LevelData::BoardRows; ++row) {
        for (int column = 0; column < LevelData::BoardColumns; ++column) {
            board.GridDatas.TryAdd({row, column}, {});
        }
    }
    for (const Files::NewPointItem& point : pItem.newpoints()) {
        board.NewPoints.push_back(PositionOf(point));
    }
    for (const Files::SpecialCreateCellData& special : pItem.specialcreatecelldatas()) {
        board.SpecialCreateCellDatas.push_back({PositionOf(special), CreateCellDatasOf(special.createcelldatas())});
    }
    board.GoalDatas = GoalsOf(pItem.goaldatas());
    board.HasBirdExit = pItem.hasbirdexit();
    for (const Files::BirdExitItem& exit : pItem.birdexitdata().points()) {
        board.BirdExits.push_back(PositionOf(exit));
    }
    board.HasSlide = pItem.hasslide();
    for (const Files::SlideItem& end : pItem.slidedata().datas()) {
        board.Slides.push_back({end.isenter(), end.index(), PositionOf(end)});
    }
    // This must come after all grids are set, since the bounds are taken from them.
    SetBounds(board);
    return board;
}

}  // namespace

LevelData ReadLevel(std::string_view pBytes, const EliminateConfigs& pConfigs) {
    const auto file = DeserializePB<Files::LevelData>(pBytes, true);
    LevelData level;
    level.Level = file.level();
    level.ColorCount = file.colorcount();
    level.TotalStep = file.totalstep();
    // This is the seed stored in the file; LevelDataMgr replaces it in the copy it hands out for a
    // play.
    level.RandSeed = file.randseed();
    level.Version = file.version();
    level.SingleBoardWidth = file.singleboardwidth();
    level.SingleBoardHeight = file.singleboardheight();
    level.GoalDatas = GoalsOf(file.goaldatas());
    for (const Files::BoardData& board : file.boarddatas()) {
        level.BoardDatas.push_back(BoardOf(board));
    }
    level.CreateCellDatas = CreateCellDatasOf(file.createcelldatas());
    // Validation comes last because it needs the complete level. It throws on a bad one, so no
    // unchecked level is returned from here.
    ValidateLevel(level, pConfigs);
    return level;
}

}  // namespace Tolvar::Eliminate
