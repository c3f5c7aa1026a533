/*
 * Turns a level drawn as text into a Files::LevelData message. ParseLevelText reads the base and
 * then the text into one LevelText, mirrors the drawings if asked, and hands the result to a
 * Writer. Write checks the basic numbers, then fills goals, refill table and boards: a row is
 * split into signs, a sign into words through the legend, and a word becomes a cell on one layer
 * or a feature of the board. The anchors of big cells are marked last, when the grids are
 * complete. Problems that the Writer finds are thrown as Engine::DataError and get the level's
 * name on the way out.
 */
#include "board/pipeline/LevelText.h"

#include "board/model/BigCellShape.h"
#include "board/model/CellId.h"
#include "board/model/LevelData.h"
#include "engine/core/Data.h"
#include "engine/core/ReadNumber.h"
#include "framework/util/Format.h"

#include <set>
#include <sstream>

using ZelFramework::Scheme::CellItem;

namespace Tolvar::Eliminate {

namespace {

using Texts = std::vector<std::string>;

struct BoardText {
    Texts Goals;
    Texts Board;

    void Describe(Engine::Fields& pFields) {
        pFields("goals", Goals);
        pFields("board", Board);
    }
};

// The level as written, before any cell name is looked up. Moves and colours that neither text
// gives stay 0, which Writer::Write refuses.
struct LevelText {
    int Version = 1;
    int Moves = 0;
    // Added to Moves, so 20 moves in the base and -3 here give 17.
    int MoreMoves = 0;
    int Colors = 0;
    bool Mirrored = false;
    Texts Goals;
    Texts Refill;
    std::map<std::string, Texts> Tables;
    // Looked up by a single character, so a longer key is never found.
    std::map<std::string, std::string> Legend;
    Texts Board;
    std::vector<BoardText> Boards;

    void Describe(Engine::Fields& pFields) {
        pFields("version", Version);
        pFields("moves", Moves);
        pFields("moreMoves", MoreMoves);
        pFields("colors", Colors);
        pFields("mirrored", Mirrored);
        pFields("goals", Goals);
        pFields("refill", Refill);
        pFields("tables", Tables);
        pFields("legend", Legend);
        pFields("board", Board);
        pFields("boards", Boards);
    }

    // Turns all boards within one common width, so that they keep their place relative to one
    // another. Signs only move; a cell whose numbers name a side must be turned where it is
    // written, as WriteCell does.
    void Mirror() {
        std::vector<Texts*> boards = {&Board};
        for (BoardText& text : Boards) {
            boards.push_back(&text.Board);
        }
        size_t width = 0;
        for (const Texts* board : boards) {
            for (const std::string& row : *board) {
                width = std::max(width, row.size());
            }
        }
        for (Texts* board : boards) {
            for (std::string& row : *board) {
                // Filling up with holes comes first: at a width of 4, "*#" becomes "*#.." and then
                // "..#*". Without it the row would end up at the left edge.
                row.resize(width, '.');
                std::ranges::reverse(row);
            }
        }
    }
};

/// "puffer5(1,2)": a name and what stands in brackets after it.
struct Word {
    std::string Name;
    Texts Arguments;

    // In "puffer5(1,2)" the name takes 7 of 12 characters, so the arguments start at 8 and are 12
    // - 7 - 2 = 3 long: "1,2". Without a bracket the name is the whole text and Arguments stays
    // empty.
    explicit Word(const std::string& pText) : Name(pText.substr(0, pText.find('('))) {
        if (Name.size() < pText.size()) {
            std::istringstream arguments(pText.substr(Name.size() + 1, pText.size() - Name.size() - 2));
            for (std::string argument; std::getline(arguments, argument, ',');) {
                Arguments.push_back(argument);
            }
        }
    }
};

// Builds one level from one LevelText. It refers to both constructor arguments instead of copying
// them, so they must outlive it.
class Writer {
public:
    Writer(const LevelText& pText, const ZelFramework::Scheme::CellScheme& pCells) : mText(pText) {
        for (const CellItem& cell : pCells.CellList) {
            mCells.emplace(cell.Name, &cell);
        }
    }

    Files::LevelData Write() {
        const int moves = mText.Moves + mText.MoreMoves;
        // Equal emptiness means that both kinds of drawing are given, or neither.
        if (moves <= 0 || mText.Colors <= 0 || mText.Board.empty() == mText.Boards.empty()) {
            Fail("a level needs moves, colors, and a board or boards");
        }
        mLevel.set_level(0);
        mLevel.set_leveltype(Files::UseStep);
        mLevel.set_version(mText.Version);
        mLevel.set_totalstep(moves);
        mLevel.set_colorcount(mText.Colors);
        WriteGoals(mText.Goals, *mLevel.mutable_goaldatas());
        WriteTable(mText.Refill, *mLevel.mutable_createcelldatas());
        // Without a refill table the colours are equally likely: 4 colours give normal1 to normal4
        // with weight 1 each.
        if (mText.Refill.empty()) {
            for (int color = 1; color <= mText.Colors; ++color) {
                Files::CreateCellDataItem& item = *mLevel.add_createcelldatas();
                item.set_cellid(CellNamed("normal" + std::to_string(color)).Id);
                item.set_weight(1);
            }
        }

        if (mText.Boards.empty()) {
            WriteField(mText.Board);
        }
        for (const BoardText& text : mText.Boards) {
            Files::BoardData& board = AddBoard();
            WriteGoals(text.Goals, *board.mutable_goaldatas());
            WriteRows(text.Board, board);
        }
        // The largest board decides the size, counted from index 0 and not from the first used
        // column: a colmaxindex of 8 gives a width of 9.
        int width = 0;
        int height = 0;
        for (Files::BoardData& board : *mLevel.mutable_boarddatas()) {
            WriteBigCells(board);
            width = std::max(width, board.colmaxindex() + 1);
            height = std::max(height, board.rowmaxindex() + 1);
        }
        mLevel.set_singleboardwidth(width);
        mLevel.set_singleboardheight(height);
        // Empties mLevel, so Write serves for one call only.
        return std::move(mLevel);
    }

private:
    template <class... Arguments>
    [[noreturn]] static void Fail(std::string_view pProblem, const Arguments&... pArguments) {
        throw Engine::DataError(ZelFramework::Format(pProblem, pArguments...));
    }

    static int Number(const std::string& pText) {
        const std::optional<int> number = Engine::ReadNumber<int>(pText);
        if (!number) {
            Fail("\"{0}\" is no number", pText);
        }
        return *number;
    }

    // A missing argument counts as 0, while one that is there but unreadable fails in Number.
    static int Argument(const Word& pWord, size_t pIndex) {
        return pIndex < pWord.Arguments.size() ? Number(pWord.Arguments[pIndex]) : 0;
    }

    const CellItem& CellNamed(const std::string& pName) const {
        const auto found = mCells.find(pName);
        if (found == mCells.end()) {
            Fail("there is no cell \"{0}\"", pName);
        }
        return *found->second;
    }

    // Splits at white space, so brackets must hold no blanks: "puffer5(1, 2)" would fall apart
    // into "puffer5(1," and "2)".
    static Texts Words(const std::string& pText) {
        std::istringstream words(pText);
        return {std::istream_iterator<std::string>(words), {}};
    }

    // Goals go by the cell's GoalId, not its Id. Without a number the count is 0.
    template <class Items>
    void WriteGoals(const Texts& pTexts, Items& pItems) const {
        for (const std::string& text : pTexts) {
            const Texts words = Words(text);
            Files::GoalItem& goal = *pItems.Add();
            goal.set_cellid(CellNamed(words.at(0)).GoalId);
            goal.set_count(words.size() > 1 ? Number(words[1]) : 0);
        }
    }

    // Serves the level's refill as well as the tables of "spawn". A cell without a number gets
    // weight 0, and cellparams are set only if there are brackets.
    template <class Items>
    void WriteTable(const Texts& pTexts, Items& pItems) const {
        for (const std::string& text : pTexts) {
            const Texts words = Words(text);
            const Word cell(words.at(0));
            Files::CreateCellDataItem& item = *pItems.Add();
            item.set_cellid(CellNamed(cell.Name).Id);
            item.set_weight(words.size() > 1 ? Number(words[1]) : 0);
            if (!cell.Arguments.empty()) {
                item.set_cellparams(PackageParams(Argument(cell, 0), Argument(cell, 1)));
            }
        }
    }

    // Adds a board full of holes for WriteSign to fill. The grids are added row by row, and GridAt
    // relies on that order to find them by index.
    Files::BoardData& AddBoard() {
        Files::BoardData& board = *mLevel.add_boarddatas();
        // The size counts the new board already, so the boards get the rows 0, -1, -2 and so on.
        board.set_row(1 - mLevel.boarddatas_size());
        board.set_col(0);
        board.set_hasbirdexit(false);
        board.set_hasslide(false);
        for (int row = 0; row < LevelData::BoardRows; ++row) {
            for (int column = 0; column < LevelData::BoardColumns; ++column) {
                auto& entry = *board.add_griddatas();
                // Row 3, column 5 gets the key 10305.
                entry.set_key(10000 + row * 100 + column);
                Files::GridDataItem& grid = *entry.mutable_value();
                grid.set_row(row);
                grid.set_col(column);
                grid.set_isvalid(false);
                grid.set_widget(0);
                grid.set_top(0);
                // An empty mid is -1, where the other layers use 0.
                grid.set_mid(-1);
                grid.set_bottom(0);
                grid.set_bottomcollection(0);
                grid.set_midisrandomcolor(false);
                grid.set_midisbigcell(false);
                grid.set_bottomcollectionisbigcell(false);
                grid.set_topisbigcell(false);
                grid.set_ishidegrid(false);
            }
        }
        return board;
    }

    static Files::GridDataItem& GridAt(Files::BoardData& pBoard, int pRow, int pColumn) {
        return *pBoard.mutable_griddatas(pRow * LevelData::BoardColumns + pColumn)->mutable_value();
    }

    /// One drawing over as many boards as it takes. All are seen in parts as high as the first one.
    void WriteField(const Texts& pRows) {
        const auto most = static_cast<std::ptrdiff_t>(LevelData::BoardRows);
        // The first board takes the remainder: 26 rows give 25 % 17 + 1 = 9, and a board of 17
        // follows. Taking 1 off before the division makes 34 rows begin with a full board of 17,
        // not an empty one.
        const std::ptrdiff_t first = (std::ssize(pRows) - 1) % most + 1;
        for (std::ptrdiff_t begin = 0, end = first; begin < std::ssize(pRows); begin = end, end += most) {
            Files::BoardData& board = AddBoard();
            // Only the topmost part gets entry points at the heads of its columns; in the parts
            // below, only "spawn" makes one.
            WriteRows({pRows.begin() + begin, pRows.begin() + end}, board, begin == 0);
            // Replaces the value from WriteRows. With 26 rows the second board holds 17 but says 8
            // here, so the level's height comes out as 9.
            board.set_rowmaxindex(static_cast<int>(first) - 1);
        }
    }

    // Writes a drawing into a board fresh from AddBoard and notes its extent. The text runs
    // downwards while row 0 is the lowest: of 9 lines the first is row 8.
    void WriteRows(const Texts& pRows, Files::BoardData& pBoard, bool pIsTop = true) {
        if (pRows.size() > LevelData::BoardRows) {
            Fail("a board has {0} rows", pRows.size());
        }
        std::set<int> isFed;  // columns where pieces come from above
        int left = LevelData::BoardColumns;
        int right = 0;
        for (size_t i = 0; i < pRows.size(); ++i) {
            const int row = static_cast<int>(pRows.size() - i) - 1;
            if (pRows[i].size() > LevelData::BoardColumns) {
                Fail("\"{0}\" is too wide", pRows[i]);
            }
            for (int column = 0; column < static_cast<int>(pRows[i].size()); ++column) {
                const char sign = pRows[i][static_cast<size_t>(column)];
                // Holes are settled before the legend is asked, so a legend cannot give the dot
                // another meaning.
                if (sign == '.') {
                    continue;
                }
                left = std::min(left, column);
                right = std::max(right, column);
                GridAt(pBoard, row, column).set_isvalid(true);
                // True for the highest sign of a column. The column counts as seen even if that
                // grid is fed in another way, so no grid below it gets the entry point in its
                // place.
                const bool isFirst = isFed.insert(column).second && pIsTop;
                if (WriteSign(sign, pBoard, row, column) && isFirst) {
                    AddNewPoint(pBoard, row, column);
                }
            }
        }
        pBoard.set_rowminindex(0);
        pBoard.set_rowmaxindex(static_cast<int>(pRows.size()) - 1);
        pBoard.set_colminindex(left);
        pBoard.set_colmaxindex(right);
    }

    static void AddNewPoint(Files::BoardData& pBoard, int pRow, int pColumn) {
        Files::NewPointItem& point = *pBoard.add_newpoints();
        point.set_row(pRow);
        point.set_col(pColumn);
    }

    /// False when the grid is fed in another way than by new pieces from above.
    bool WriteSign(char pSign, Files::BoardData& pBoard, int pRow, int pColumn) {
        // The "o" has no words, so its grid becomes valid and stays without cells. The level's own
        // legend is preferred below and can redefine these three.
        static const std::map<char, std::string> signs = {{'*', "any"}, {'o', ""}, {'~', "hidden"}};
        const auto own = mText.Legend.find({pSign});
        const auto common = signs.find(pSign);
        if (own == mText.Legend.end() && common == signs.end()) {
            Fail("the legend lacks \"{0}\"", std::string_view(&pSign, 1));
        }
        bool isFedFromAbove = true;
        for (const std::string& text : Words(own != mText.Legend.end() ? own->second : common->second)) {
            const Word word(text);
            Files::GridDataItem& grid = GridAt(pBoard, pRow, pColumn);
            if (word.Name == "any") {
                grid.set_midisrandomcolor(true);
                grid.set_mid(0);
                grid.set_midparams(Argument(word, 0));
            } else if (word.Name == "hidden") {
                grid.set_ishidegrid(true);
            } else if (word.Name == "exit") {
                pBoard.set_hasbirdexit(true);
                Files::BirdExitItem& exit = *pBoard.mutable_birdexitdata()->add_points();
                exit.set_row(pRow);
                exit.set_col(pColumn);
            } else if (word.Name == "in" || word.Name == "out") {
                pBoard.set_hasslide(true);
                Files::SlideItem& end = *pBoard.mutable_slidedata()->add_datas();
                end.set_isenter(word.Name == "in");
                end.set_index(Argument(word, 0));
                end.set_row(pRow);
                end.set_col(pColumn);
                // Pieces reach an "out" through the portal, while an "in" still needs them from
                // above. An earlier false is kept.
                isFedFromAbove = isFedFromAbove && word.Name == "in";
            } else if (word.Name == "spawn") {
                // The point is added here, whether or not the grid heads its column; the false
                // keeps WriteRows from adding a second one.
                AddNewPoint(pBoard, pRow, pColumn);
                isFedFromAbove = false;
                if (!word.Arguments.empty()) {
                    const auto table = mText.Tables.find(word.Arguments[0]);
                    if (table == mText.Tables.end()) {
                        Fail("there is no table \"{0}\"", word.Arguments[0]);
                    }
                    Files::SpecialCreateCellData& special = *pBoard.add_specialcreatecelldatas();
                    special.set_row(pRow);
                    special.set_col(pColumn);
                    WriteTable(table->second, *special.mutable_createcelldatas());
                }
            } else {
                WriteCell(word, grid);
            }
        }
        return isFedFromAbove;
    }

    // Puts the cell on the layer that the Cell table gives it. Numbers in brackets are parameters
    // for a small cell and a size for a big one. A later word for the same layer replaces the
    // earlier id.
    void WriteCell(const Word& pWord, Files::GridDataItem& pGrid) const {
        const CellItem& cell = CellNamed(pWord.Name);
        const int params = cell.IsBigCell ? 0 : PackageParams(Argument(pWord, 0), Argument(pWord, 1));
        // Sunflowers alone tell left, their side 3, from right, side 1.
        const int second = Argument(pWord, 1);
        // Only the odd sides change, by 4 - second: 1 becomes 3 and 3 becomes 1.
        const bool isTurned = mText.Mirrored && KindOf(cell.Id) == CellType::Sunflower && second % 2 == 1;
        // A rocket's first number has four digits and stands before the last one in every case.
        const int size = !cell.IsBigCell ? 0
                         : cell.CellType == static_cast<int>(CellType::Rocket)
                             ? Argument(pWord, 0) * 10 + Argument(pWord, 1)
                             : PackageParams(isTurned ? 4 - second : second, Argument(pWord, 0));
        // For a rocket, the arguments 1203 and 2 give the size 12032. Other big cells pack the
        // second number first, so "dolphin2(0,1)" passes 1 and then 0.
        switch (cell.LogicLayer) {
            case 0:
                pGrid.set_bottomcollection(cell.Id);
                pGrid.set_bottomcollectionbigcellsize(size);
                break;
            case 1: pGrid.set_bottom(cell.Id); break;
            case 2:
                pGrid.set_mid(cell.Id);
                pGrid.set_midparams(params);
                pGrid.set_midbigcellsize(size);
                break;
            case 3:
                pGrid.set_top(cell.Id);
                pGrid.set_topparams(params);
                pGrid.set_topbigcellsize(size);
                // In "persiennes(2,3,normal1,12,1)" the size comes from 2 and 3, intarg1 is the id
                // of normal1, and 12 and 1 are the other two.
                if (pWord.Arguments.size() > 2) {
                    Files::TopBigCellParam& param = *pGrid.mutable_topbigcellparam();
                    param.set_intarg1(CellNamed(pWord.Arguments[2]).Id);
                    param.set_intarg2(Argument(pWord, 3));
                    param.set_intarg3(Argument(pWord, 4));
                }
                break;
            default: pGrid.set_widget(cell.Id);
        }
    }

    /// The first grid of each big cell, from where it begins to grow, is its anchor.
    static void WriteBigCells(Files::BoardData& pBoard) {
        // Kept by layer, so that a big cell does not hide the anchor of another one lying over it.
        std::set<std::pair<int, GridPosition>> covered;
        // Since a big cell is drawn over all its grids, each of them carries its id and size. The
        // flag set here is what tells the anchor from the rest.
        const auto mark = [&](Files::GridDataItem& pGrid, bool pIsBackwards) {
            const GridPosition position = {pGrid.row(), pGrid.col()};
            const auto isAnchor = [&](int pLayer, int pCellId, int pSize) {
                const CellType kind = KindOf(pCellId);
                if (pCellId <= 0 || !IsBigKind(kind) || covered.contains({pLayer, position})) {
                    return false;
                }
                const BigCellShape shape = ShapeOf(kind, UnpackSize(kind, pSize));
                // A part at a negative offset means that the shape grows down or left from its
                // anchor. Each pass takes only the shapes of its own direction.
                const bool isBackwards =
                    std::ranges::any_of(GridsOf(shape, GridPosition::Zero),
                                        [](GridPosition pPart) { return pPart.Row < 0 || pPart.Column < 0; });
                if (isBackwards != pIsBackwards) {
                    return false;
                }
                // Covered grids fail the test above when their turn comes. Of two equal 2 by 2
                // cells side by side in columns 3 to 6, the anchors are thus in columns 3 and 5.
                for (const GridPosition part : GridsOf(shape, position)) {
                    covered.emplace(pLayer, part);
                }
                return true;
            };
            if (isAnchor(0, pGrid.bottomcollection(), pGrid.bottomcollectionbigcellsize())) {
                pGrid.set_bottomcollectionisbigcell(true);
            }
            if (isAnchor(2, pGrid.mid(), pGrid.midbigcellsize())) {
                pGrid.set_midisbigcell(true);
            }
            if (isAnchor(3, pGrid.top(), pGrid.topbigcellsize())) {
                pGrid.set_topisbigcell(true);
            }
        };
        auto& grids = *pBoard.mutable_griddatas();
        // Starts at row 0, column 0, so a shape that grows up and right is met at its lowest left
        // grid first.
        for (int i = 0; i < grids.size(); ++i) {
            mark(*grids[i].mutable_value(), false);
        }
        // Runs from the other end, to meet shapes that grow down or left where they begin.
        for (int i = grids.size() - 1; i >= 0; --i) {
            mark(*grids[i].mutable_value(), true);
        }
    }

    const LevelText& mText;
    std::map<std::string_view, const CellItem*> mCells;
    Files::LevelData mLevel;
};

}  // namespace

Files::LevelData ParseLevelText(std::string_view pText, const std::string& pName,
                                const ZelFramework::Scheme::CellScheme& pCells, std::string_view pBase) {
    try {
        LevelText level;
        // The base comes first, so that the text overwrites it. Errors in either are reported
        // under pName.
        for (const std::string_view text : {pBase, pText}) {
            const Engine::DataFile file(text, pName);
            ReadValue(file.Root(), level);
        }
        // Waits for both texts, since either may bring the flag or the drawing.
        if (level.Mirrored) {
            level.Mirror();
        }
        return Writer(level, pCells).Write();
    } catch (const Engine::DataError& error) {
        throw Engine::DataError(pName + ": " + error.what());
    }
}

}  // namespace Tolvar::Eliminate
