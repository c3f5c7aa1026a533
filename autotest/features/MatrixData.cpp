/*
 * Turns a recorded board into the bytes and embedding ids that a model reads, and a recorded move
 * into a FeatureData around them. A Getter first scans the whole board for what no single cell can
 * tell: what is collected, and down which columns goals will fall. Only then does it walk the
 * window row by row and write each place from its layers, its neighbours and its portal. Errors
 * gather in the Getter while it goes on; GetData logs them together and returns false if there was
 * one. A throw on the way is caught in GetFeatureData.
 */
#include "autotest/features/MatrixData.h"

#include "board/rules/EliminateConfigs.h"
#include "board/rules/LogicApi.h"
#include "engine/core/NamedEnum.h"
#include "framework/util/Format.h"
#include "replay/ATLog.h"

#include <bitset>
#include <cmath>
#include <set>

using Engine::NameOf;
using ZelFramework::Format;

namespace Tolvar::AutoTestNew::Feature {

using namespace Eliminate;
using ReshowLevel::VirtualContext;
using Grid = VirtualContext::Grid;
using Cell = VirtualContext::Cell;

namespace {

constexpr int BirdId = CellIdOf(CellType::Bird, ColorType::None, 0),
              BunnyId = CellIdOf(CellType::Bunny, ColorType::None, 0),
              FootclothId = CellIdOf(CellType::Footcloth, ColorType::None, 0);

// ---- What kinds have in common

class Kinds {
public:
    // Each kind is the bit of its enum value. The lists below are constants, so a kind with a
    // value of 64 or more would fail to compile instead of being lost.
    constexpr Kinds(std::initializer_list<CellType> pTypes) {
        for (CellType type : pTypes) {
            mBits |= uint64_t{1} << static_cast<int>(type);
        }
    }
    // Takes in both ends, then strikes out the exceptions. What lies between follows the order of
    // the enum, so a kind inserted there joins the set without being named here.
    static constexpr Kinds Between(CellType pFirst, CellType pLast, Kinds pWithout) {
        Kinds kinds = {};
        for (int type = static_cast<int>(pFirst); type <= static_cast<int>(pLast); ++type) {
            kinds.mBits |= uint64_t{1} << type;
        }
        kinds.mBits &= ~pWithout.mBits;
        return kinds;
    }
    constexpr bool Contains(CellType pType) const {
        // The bounds keep the shift inside the 64 bits, as the type in a recorded board can be any
        // number.
        return pType > CellType::None && pType <= CellType::PunchStrengthTester && mBits >> static_cast<int>(pType) & 1;
    }

private:
    uint64_t mBits = 0;
};

using enum CellType;
constexpr Kinds Throwers = {Suitcase, Nest, Sandwich, PopcornMachine, Mole};
/// What normal pieces beside them hit.
constexpr Kinds HitByColorRound = {Coin,           Woodbox,   Cabinet, Camera,          Bottle,    Sunflower,
                                   Jelly,          Suitcase,  Nest,    Puffer,          Sandwich,  LightBox,
                                   Crab,           Tortoise,  Rocket,  WoodboxColorful, Parterre,  DivingHelmet,
                                   PopcornMachine, Popcorn,   Jewelry, NewCloud,        Sushi,     BarrelBomb,
                                   Stamp,          JellyFish, Mole,    Cloud,           MagicDove, PunchStrengthTester};
constexpr Kinds HitByProp =
    Kinds::Between(Normal, PunchStrengthTester, {BombSpecial, Bird, Mermaid, StampAlbum, Bunny});
constexpr Kinds HitByPropRound = {Jelly, NewCloud, Cloud, MagicDove, PunchStrengthTester};
// CheckIsInvincibleForAll is true for these, so FillSlot leaves their color, Prop and SlotHp bytes
// at 0 even where a list above names them.
constexpr Kinds NeverHit = {Footcloth, StampAlbum, Bunny, Bird, Mermaid, Persiennes};
constexpr Kinds HitUnlessLocked = {Camera, Suitcase, PopcornMachine, Mole};

// ---- Scales

uint8_t ToByte(float pShare) {
    // Cuts off instead of rounding: 0.5 gives 127. Anything above 1 gives 255, and 0, negative
    // shares and NaN give 0.
    return pShare > 0 ? static_cast<uint8_t>(std::min(pShare, 1.0f) * 255) : 0;
}
uint8_t ToByte(bool pFlag) {
    return pFlag ? 255 : 0;
}
uint8_t RowScale(int pRow) {
    // Counts from 1, so that the first row differs from the 0 of a place without a portal. Rows
    // are those of the board and not of the window; from HEIGHT - 1 on, all give 255.
    return ToByte(static_cast<float>(pRow + 1) / HEIGHT);
}
uint8_t ColumnScale(int pColumn) {
    return ToByte(static_cast<float>(pColumn + 1) / WIDTH);
}
/// The model was taught with a scale that is applied twice, so all that counts is whether anything is left.
uint8_t HpScale(int pHp) {
    return ToByte(pHp > 0);
}
uint8_t MovesScale(int pMoves) {
    constexpr int Many = 20;
    // 5 moves give 5 / 20 * 255 = 63; 20 or more all look the same.
    return ToByte(static_cast<float>(std::min(pMoves, Many)) / Many);
}
uint8_t GoalScale(int pLayers) {
    constexpr int Many = 1000;
    constexpr float Power = 0.6f;
    static const float sMost = std::pow(float{Many}, Power);
    // The power spreads out the small numbers: 1 layer gives 1 / 63.1 * 255 = 4 and 100 layers
    // give 64, where a straight share of 1000 would give 0 and 25.
    return pLayers < 1 ? 0 : pLayers >= Many ? 255 : ToByte(std::pow(static_cast<float>(pLayers), Power) / sMost);
}

// ---- A board

class Getter {
public:
    // Keeps references, so board and config must outlive it. FindCollected has to come first: the
    // other two ask CheckIsGoal, which reads mCollected.
    Getter(const VirtualContext& pBoard, const EliminateConfigs& pConfig) : mBoard(pBoard), mConfig(pConfig) {
        FindCollected();
        FindDropColumns();
        FindCollectColumns();
    }

    // Both pointers step on by one place at a time, so bytes and ints hold the places in the same
    // order, beginning at the lowest valid row and column.
    void Fill(MatrixData& pData) {
        uint8_t* bytes = pData.Bytes.data();
        int32_t* ints = pData.Ints.data();
        for (int row = 0; row < HEIGHT; ++row) {
            for (int column = 0; column < WIDTH; ++column) {
                FillCell({row + mBoard.minvalidrow(), column + mBoard.minvalidcol()}, bytes, ints);
                bytes += ByteMatrixCount;
                ints += IntMatrixCount;
            }
        }
    }
    const std::vector<std::string>& Errors() const { return mErrors; }

private:
    template <class... Arguments>
    void LogError(std::string_view pText, const Arguments&... pArguments) {
        // One bad pointer can be met again for each color of a cell. The limit loses nothing but
        // text, as a single message already makes the board invalid.
        constexpr size_t Most = 21;
        if (mErrors.size() < Most) {
            mErrors.push_back(Format(pText, pArguments...));
        }
    }

    // ---- Finding things. What is not there is no error; a pointer that leads nowhere is.

    /// Places beyond the last column are those of the next row.
    const Grid* GridAt(GridPosition pPlace) const {
        const int index = pPlace.Column + pPlace.Row * LevelData::BoardColumns;
        return index >= 0 && index < mBoard.board_size() && mBoard.board(index).isvalid() ? &mBoard.board(index)
                                                                                          : nullptr;
    }
    const Cell* CellAt(bool pHasPointer, int pPointer) {
        if (!pHasPointer) {
            return nullptr;
        }
        if (pPointer < 0 || pPointer >= mBoard.celllst_size()) {
            LogError("TryGetCell error! cellPointer 指针越界! pointer: {0}, cellCount: {1}", pPointer,
                     mBoard.celllst_size());
            return nullptr;
        }
        return &mBoard.celllst(pPointer);
    }
    const Cell* TopCellAt(GridPosition pPlace) {
        const Grid* grid = GridAt(pPlace);
        return grid ? CellAt(grid->has_topcellpointer(), grid->topcellpointer()) : nullptr;
    }
    const VirtualContext::BigCell* BigCellOf(const Cell& pCell) {
        if (!pCell.has_bigcellpointer()) {
            return nullptr;
        }
        const int pointer = pCell.bigcellpointer();
        if (pointer < 0 || pointer >= mBoard.bigcelllst_size()) {
            LogError("TryGetBigCell error! BigCellPointer 指针越界! pointer: {0}, bigCellCount: {1}", pointer,
                     mBoard.bigcelllst_size());
            return nullptr;
        }
        return &mBoard.bigcelllst(pointer);
    }
    static CellType TypeOf(const Cell& pCell) { return static_cast<CellType>(pCell.celltype()); }

    // ---- Goals

    bool CheckIsGoal(int pCellId) const {
        // There are two sources: the level's goals, found by the GoalId of the cell and open while
        // at least 1 is left, and mCollected, which holds the plain cell ids that Persiennes ask
        // for.
        const auto goal = mBoard.goals().find(mConfig.GetCell(pCellId).GoalId);
        return (goal != mBoard.goals().end() && goal->second >= 1) || mCollected.contains(pCellId);
    }

    void FindCollected() {
        for (const Cell& cell : mBoard.celllst()) {
            // p1 is the id of the cell to collect; p3, which GetPersiennesHp reads later, only has
            // to be present here. Persiennes without a big cell are passed over. The cells of one
            // big cell insert the same id, which the set keeps once.
            const auto* whole = TypeOf(cell) == Persiennes ? BigCellOf(cell) : nullptr;
            if (whole && whole->extraparams().has_p1() && whole->extraparams().has_p3()) {
                mCollected.insert(whole->extraparams().p1());
            } else if (whole) {
                LogError("RecalculateGlobalGoal error! cell.ExtraParams is null, CellType: {0}", NameOf(Persiennes));
            }
        }
        mIsFootclothLevel = mBoard.goals().contains(FootclothId);
    }

    // ---- Columns. Pieces fall down them, and through portals.

    using Places = std::bitset<LevelData::BoardRows * LevelData::BoardColumns>;
    static void Add(GridPosition pPlace, Places& pPlaces) {
        // set throws std::out_of_range for a number outside the bitset, which ends the whole
        // conversion.
        pPlaces.set(static_cast<size_t>(pPlace.Column + pPlace.Row * LevelData::BoardColumns));
    }
    static bool Contains(const Places& pPlaces, GridPosition pPlace) {
        // Tests row and column apart, unlike GridAt: a column past the last would otherwise name a
        // place in the next row, and operator[] of the bitset checks no bounds.
        return pPlace.Row >= 0 && pPlace.Row < LevelData::BoardRows && pPlace.Column >= 0 &&
               pPlace.Column < LevelData::BoardColumns &&
               pPlaces[static_cast<size_t>(pPlace.Column + pPlace.Row * LevelData::BoardColumns)];
    }

    // Finds where a piece falls to next: through a portal to its exit, else to the row below. Null
    // means that the fall ends; below row 0 the index turns negative, so GridAt gives null there.
    const Grid* GridBelow(const Grid& pGrid) {
        if (!pGrid.has_slideenterpointer()) {
            return GridAt({pGrid.gpos().row() - 1, pGrid.gpos().col()});
        }
        if (pGrid.slideenterpointer() < 0 || pGrid.slideenterpointer() >= mBoard.slidelst_size()) {
            // Unlike other bad pointers this one is thrown and not gathered: it leaves the
            // constructor, so no matrix is filled, and GetFeatureData catches it.
            throw std::out_of_range("a portal leads nowhere");
        }
        const VirtualContext::Slide& slide = mBoard.slidelst(pGrid.slideenterpointer());
        const Grid* exit = GridAt({slide.othergpos().row(), slide.othergpos().col()});
        if (!exit) {
            LogError("[MatrixDataApi] TryGetDownGrid error! 获取传送门出口坐标失败! enterGPos: {0}, exitGPos: {1}",
                     pGrid.gpos().ShortDebugString(), slide.othergpos().ShortDebugString());
        }
        return exit;
    }

    /// Adds all places below one, without that itself.
    void AddAllBelow(GridPosition pPlace, Places& pPlaces) {
        const Grid* grid = GridAt(pPlace);
        // Stops at the first place without a valid grid, so from row 5 above a gap in row 2 it
        // adds rows 4 and 3. The limit ends a circle of portals, where places met again just set
        // the same bit.
        for (int step = 0; grid && step < 199 && (grid = GridBelow(*grid)); ++step) {  // portals may go round
            Add({grid->gpos().row(), grid->gpos().col()}, pPlaces);
        }
    }

    void FindDropColumns() {
        const auto isGoal = [this](int pCellId) { return CheckIsGoal(pCellId); };
        for (const VirtualContext::NewPoint& point : mBoard.newpointlst()) {
            // The sequence counts only when the point uses it, the random list always. New pieces
            // appear at the point itself, so its own place is marked along with those below.
            if ((point.issequence() && std::ranges::any_of(point.sequencelst(), isGoal)) ||
                std::ranges::any_of(point.randomlst(), isGoal)) {
                const GridPosition place = {point.gpos().row(), point.gpos().col()};
                Add(place, mColDropHint);
                AddAllBelow(place, mColDropHint);
            }
        }
    }

    void FindCollectColumns() {
        for (int id : {BirdId, BunnyId}) {
            for (const Cell& cell : mBoard.celllst()) {
                // A bird or bunny marks its way down only while it is a goal. Its own place stays
                // unmarked, unless another way leads over it.
                if (cell.cellid() == id && CheckIsGoal(id)) {
                    AddAllBelow({cell.gpos().row(), cell.gpos().col()}, mColCollectHint);
                }
            }
        }
    }

    // ---- A place

    void FillCell(GridPosition pPlace, uint8_t* pBytes, int32_t* pInts) {
        const Grid* grid = GridAt(pPlace);
        pBytes[GlobalMoves] = MovesScale(mBoard.remainstep());
        pBytes[GlobalGoal] = GoalScale(mBoard.currentgoallayers());
        pBytes[GlobalOperationSpace] = ToByte(grid && grid->isoperationvalid());
        pBytes[GlobalBoardShape] = ToByte(grid != nullptr);
        pBytes[ColDropHint] = ToByte(Contains(mColDropHint, pPlace));
        pBytes[ColCollectHint] = ToByte(Contains(mColCollectHint, pPlace));
        // Clears what the slots, the piece and the portal may leave unwritten, so it must come
        // before them. It relies on the order of the indices: everything from SlotTop up to
        // CoordRowNorm is cleared, CoordRowNorm itself is not.
        std::fill(pBytes + SlotTop, pBytes + CoordRowNorm, uint8_t{0});
        pBytes[CoordRowNorm] = RowScale(pPlace.Row);
        pBytes[CoordColNorm] = ColumnScale(pPlace.Column);
        std::fill(pInts, pInts + IntMatrixCount, 0);
        if (!grid) {
            return;
        }
        const Cell* top = CellAt(grid->has_topcellpointer(), grid->topcellpointer());
        const Cell* mid = CellAt(grid->has_midcellpointer(), grid->midcellpointer());
        const Cell* bottom = CellAt(grid->has_bottomcellpointer(), grid->bottomcellpointer());
        const Cell* collection = CellAt(grid->has_bottomcollectioncellpointer(), grid->bottomcollectioncellpointer());
        FillSlot(pPlace, top, pBytes + SlotTop);
        FillSlot(pPlace, mid, pBytes + SlotMid);
        FillSlot(pPlace, bottom, pBytes + SlotBottom);
        // FillSlot has just written 0 here, because Persiennes are in NeverHit, so this has to
        // come after it.
        if (top && TypeOf(*top) == Persiennes) {
            (pBytes + SlotTop)[SlotHp] = GetPersiennesHp(pPlace, *top);
        }
        // Replaces the IsGoal of FillSlot, so it must follow it: in such a level an empty bottom
        // layer gives 255 and a Footcloth gives 0.
        if (mIsFootclothLevel) {  // what is not covered yet
            (pBytes + SlotBottom)[IsGoal] = ToByte(!bottom || TypeOf(*bottom) != Footcloth);
        }
        if (mid) {
            FillPiece(*mid, pBytes);
        }
        FillPortal(pPlace, *grid, pBytes);
        const Cell* layers[] = {top, mid, bottom, collection};
        for (const Cell* cell : layers) {
            *pInts++ = cell ? GetEmbedding(*cell) : 0;
        }
    }

    int GetEmbedding(const Cell& pCell) {
        const int id = GetEmbeddingId(TypeOf(pCell), static_cast<ColorType>(pCell.colortype()));
        // An unknown pair of type and color gives the same 0 as an empty layer, so only the error
        // keeps such a board from counting as valid.
        if (id == 0) {
            LogError("EmbeddingSlotTop error! EmbeddingId.GetIdByCell({0}, {1}) = None", pCell.celltype(),
                     pCell.colortype());
        }
        return id;
    }

    void FillSlot(GridPosition pPlace, const Cell* pCell, uint8_t* pSlot) {
        if (!pCell) {
            return;
        }
        // Gates the colors, Prop and SlotHp, but not PropRound, which comes from its list or the
        // config alone. For example, a Rocket whose p1 is 3 gets 255 at AffinityColor1 + 2 and 0
        // at the other four colors.
        const bool isHit = !CheckIsInvincibleForAll(*pCell);
        for (int color = 1; color <= 5; ++color) {
            const bool isHitByRound = IsHitBy(EliminateReason::ColorRound, *pCell, HitByColorRound);
            pSlot[AffinityColor1 + color - 1] =
                ToByte(isHitByRound && isHit && !CheckIsInvincibleForColorRound(*pCell, color));
        }
        pSlot[Prop] = ToByte(IsHitBy(EliminateReason::Bomb, *pCell, HitByProp) && isHit);
        pSlot[PropRound] = ToByte(IsHitBy(EliminateReason::PropRound, *pCell, HitByPropRound));
        pSlot[SlotHp] = isHit ? HpScale(pCell->hp()) : uint8_t{0};
        pSlot[IsGoal] = ToByte(CheckIsGoal(pCell->cellid()));
        pSlot[LinkRight] = ToByte(IsLinked(*pCell, TopCellAt(pPlace + GridPosition::Right)));
        pSlot[LinkUp] = ToByte(IsLinked(*pCell, TopCellAt(pPlace + GridPosition::Up)));
    }

    /// The model was taught with lists of kinds; what hits a later one stands in its row.
    bool IsHitBy(EliminateReason pReason, const Cell& pCell, const Kinds& pTaught) const {
        // Kinds up to PunchStrengthTester are judged by the lists alone, so a change of their
        // reasons in the config does not reach the model. A later kind without a config entry
        // counts as not hit.
        if (TypeOf(pCell) <= PunchStrengthTester) {
            return pTaught.Contains(TypeOf(pCell));
        }
        const EliminateReasonSet* reasons = mConfig.GetEliminateReasonCfg(pCell.cellid());
        return reasons && reasons->Contains(pReason);
    }

    /// True when it is linked to the top cell beside it, whatever layer this one lies in.
    static bool IsLinked(const Cell& pCell, const Cell* pOther) {
        if (pCell.has_bigcellpointer()) {
            return pOther && pOther->has_bigcellpointer() && pOther->bigcellpointer() == pCell.bigcellpointer();
        }
        return pCell.has_combinecellpointer() && pOther && pOther->has_combinecellpointer() &&
               pOther->combinecellpointer() == pCell.combinecellpointer();
    }

    bool CheckIsInvincibleForAll(const Cell& pCell) {
        const CellType type = TypeOf(pCell);
        if (HitUnlessLocked.Contains(type) && !pCell.extraparams().has_p1()) {
            LogError(
                "CheckIsInvincibleForAll error! cell.ExtraParams == null || !cell.ExtraParams.HasP1, cellType = {0}",
                NameOf(type));
        }
        // What is invincible also loses its hit points in FillSlot: a Sushi with 1 or a Tortoise
        // with 2 gets a SlotHp of 0.
        return NeverHit.Contains(type) || (HitUnlessLocked.Contains(type) && pCell.extraparams().p1() == 1) ||
               (type == Sushi && pCell.hp() == 1) || ((type == Tortoise || type == MagicDove) && pCell.hp() == 2);
    }

    bool CheckIsInvincibleForColorRound(const Cell& pCell, int pColor) {
        const CellType type = TypeOf(pCell);
        const auto isOther = [&](const VirtualContext::ExtraParams& pParams) {
            if (!pParams.has_p1()) {
                LogError(
                    "CheckIsInvincibleForColorRound error! cell.ExtraParams == null || !cell.ExtraParams.HasP1, "
                    "cellType = {0}",
                    NameOf(type));
            }
            return pParams.has_p1() && pParams.p1() != pColor;
        };
        // JellyFish and LightBox keep their color in the big cell; without one they count as hit
        // by all five colors. A WoodboxColorful has it in its own colortype.
        const auto* whole = type == LightBox || type == JellyFish ? BigCellOf(pCell) : nullptr;
        switch (type) {
            case Cabinet: return pCell.hp() == 9;
            case WoodboxColorful: return pCell.colortype() != pColor;
            case Rocket: return isOther(pCell.extraparams());
            case JellyFish: return whole && isOther(whole->extraparams());
            case LightBox: return whole && !HasColor(*whole, pColor);
            default: return false;
        }
    }

    /// True when nobody knows.
    bool HasColor(const VirtualContext::BigCell& pLightBox, int pColor) {
        const VirtualContext::ExtraParams& params = pLightBox.extraparams();
        if (!params.has_intlstpointer()) {
            LogError(
                "TryGetIntListWrapper error! cell.ExtraParams == null || !cell.ExtraParams.HasIntLstPointer, "
                "cellType = {0}",
                NameOf(LightBox));
            return true;
        }
        if (params.intlstpointer() < 0 || params.intlstpointer() >= mBoard.intlsts_size()) {
            LogError("TryGetIntListWrapper error! pointer 越界, pointer = {0}, cellType = {1}", params.intlstpointer(),
                     NameOf(LightBox));
            return true;
        }
        const auto& colors = mBoard.intlsts(params.intlstpointer()).values();
        return std::ranges::find(colors, pColor) != colors.end();
    }

    /// What they still collect.
    uint8_t GetPersiennesHp(GridPosition pPlace, const Cell& pCell) {
        const auto* whole = BigCellOf(pCell);
        // No big cell gives 0. One without p3 is an error, and then the cell's own hit points
        // stand in. HpScale turns either into 0 or 255, so the byte is no count.
        if (whole && !whole->extraparams().has_p3()) {
            LogError("HpSlotTop error! cell.ExtraParams == null || !cell.ExtraParams.HasP3, r={0}, c={1}", pPlace.Row,
                     pPlace.Column);
            return HpScale(pCell.hp());
        }
        return whole ? HpScale(whole->extraparams().p3()) : uint8_t{0};
    }

    static void FillPiece(const Cell& pCell, uint8_t* pBytes) {
        const CellType type = TypeOf(pCell);
        // Only normal pieces show a color in these bytes; a Row or a Rocket is told by its skill
        // byte, whatever its colortype.
        if (type == Normal && pCell.colortype() >= 1 && pCell.colortype() <= 5) {
            pBytes[Color1 + pCell.colortype() - 1] = 255;
        }
        constexpr std::pair<CellType, int> Skills[] = {
            {Row, SkillRow},         {Col, SkillCol},           {Fly, SkillFly},       {Bomb, SkillBomb},
            {Rainbow, SkillRainbow}, {LightBox, SkillLightBox}, {Rocket, SkillRocket}, {BarrelBomb, SkillBarrelBomb}};
        for (const auto& [skill, index] : Skills) {
            pBytes[index] = ToByte(type == skill);
        }
        pBytes[SkillThrow] = ToByte(Throwers.Contains(type));
    }

    void FillPortal(GridPosition pPlace, const Grid& pGrid, uint8_t* pBytes) {
        const int pointer = pGrid.slideenterpointer();
        if (!pGrid.has_slideenterpointer()) {
            return;
        }
        if (pointer < 0 || pointer >= mBoard.slidelst_size()) {
            return LogError("DestRowNorm error! pointer: {0} 越界, Slider count: {1}", pointer, mBoard.slidelst_size());
        }
        const VirtualContext::Slide& slide = mBoard.slidelst(pointer);
        const GridPosition exit = {slide.othergpos().row(), slide.othergpos().col()};
        // The portal has to name this very place as its entrance, else nothing is written. The
        // exit is given in board rows and columns, like the coordinates; one with a negative row
        // leaves both bytes at 0 and is no error.
        if (slide.gpos().row() != pPlace.Row || slide.gpos().col() != pPlace.Column) {
            LogError("DestRowNorm error! slider 错误, 坐标不一致, slider: {0}, {1}, grid: {2}, {3}", slide.gpos().row(),
                     slide.gpos().col(), pPlace.Row, pPlace.Column);
        } else if (GridAt(exit)) {
            pBytes[DestRowNorm] = RowScale(exit.Row);
            pBytes[DestColNorm] = ColumnScale(exit.Column);
        } else if (exit.Row >= 0) {
            LogError(
                "DestRowNorm error! slider 错误, slider: {0}, {1}, current grid: {0}, {1}, dest grid 不存在: {2}, {3}",
                pPlace.Row, pPlace.Column, exit.Row, exit.Column);
        }
    }

    const VirtualContext& mBoard;
    const EliminateConfigs& mConfig;
    std::vector<std::string> mErrors;
    std::set<int> mCollected;  // by cell ids: blinds want them
    bool mIsFootclothLevel = false;
    Places mColDropHint;     // where goals will come down
    Places mColCollectHint;  // and where those go that must leave the board
};

}  // namespace

// When this returns false after Fill, pData has been written all the same, with zeros where
// something was not found. All messages go into the log as one entry, headed by the ids of the
// level.
bool GetData(const VirtualContext& pBoard, const EliminateConfigs& pConfig, const LevelIds& pLevel, MatrixData& pData) {
    Getter getter(pBoard, pConfig);
    getter.Fill(pData);
    if (getter.Errors().empty()) {
        return true;
    }
    std::string text = Format("MatrixDataGetter error! level: {0}, editorLevel: {1}, levelVersion: {2}", pLevel.Level,
                              pLevel.EditorLevel, pLevel.LevelVersion);
    for (const std::string& error : getter.Errors()) {
        text += "\n" + error;
    }
    ATLog::Error("MatrixDataGetter error:\n{0}", text);
    return false;
}

FeatureData GetFeatureData(const ReshowLevel::LevelStateDatas& pLevel, const ReshowLevel::LevelStateData& pMove,
                           const EliminateConfigs& pConfig) {
    constexpr size_t LongestKey = 32;
    const VirtualContext& board = pMove.virtualcontext();
    const Operation operation = {static_cast<RecordableOperationDataType>(pMove.operationdatatype()),
                                 {pMove.pos1().row(), pMove.pos1().col()},
                                 {pMove.pos2().row(), pMove.pos2().col()}};
    // A longer key is cut to 32 characters without an error, where FeatureDataMgr2 throws.
    FeatureData data = {.Key = pLevel.key().substr(0, LongestKey),
                        .Level = {pLevel.level(), pLevel.editorlevel(), pLevel.levelversion()},
                        .Step = board.currentstep(),
                        .Frame = board.currentframe(),
                        .OperationType = TransformOperationType(operation, {board.minvalidrow(), board.minvalidcol()})};
    const auto fail = [&](const char* pWhy) {
        data.IsValid = false;
        ATLog::Error(
            "GetFeatureData error! {0} level : {1}, editorLevel: {2}, levelVersion: {3}, operationType : {4}, "
            "pos1 : {5}, pos2 : {6}",
            pWhy, data.Level.Level, data.Level.EditorLevel, data.Level.LevelVersion, pMove.operationdatatype(),
            operation.Pos1.ToString(), operation.Pos2.ToString());
    };
    try {
        data.IsValid = GetData(board, pConfig, data.Level, data.Matrix);
    } catch (const std::exception& error) {
        fail(error.what());
    }
    if (pMove.operationdatatype() < 0 || pMove.operationdatatype() > MAX_OPERATION_INDEX) {
        fail("操作不合法!");
    }
    return data;
}

}  // namespace Tolvar::AutoTestNew::Feature
