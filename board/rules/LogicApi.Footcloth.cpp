/*
 * Decides whether footcloth spreads to a grid that is hit, and from which side it comes.
 * SpreadFootcloth is the way in for an elimination: if the source already carries footcloth, the
 * side follows from the positions alone; if not, a search walks from the hit grid back towards the
 * source for footcloth that can spread. The outcome is only a NeedGenerateFootcloth mark on the
 * grid, which counts as footcloth from then on.
 */
#include "board/rules/LogicApi.h"
#include "board/model/components/Props.h"
#include "board/rules/kinds/KindRules.h"

#include <algorithm>
#include <cstdlib>

namespace Tolvar::Eliminate {

bool LogicApi::CheckHasFootcloth(const Entity& pGrid) {
    const Entity* bottom = pGrid.CellIn<Bottom>();
    // A grid that is merely marked counts too. CreateFootcloth therefore adds no second mark, and
    // the side that was set first stays.
    return pGrid.Has<NeedGenerateFootcloth>() || (bottom && bottom->Get<Cell>().CellType == CellType::Footcloth);
}

bool LogicApi::CheckIsGenerateFootclothAfter(CellType pType) {
    return KindRules::Of(pType).LeavesFootcloth;
}

void LogicApi::CreateFootcloth(Entity& pGrid, FootclothSide pSide, bool pIsCollectGoal) {
    if (!CheckHasFootcloth(pGrid)) {
        pGrid.Add<NeedGenerateFootcloth>({pSide, pIsCollectGoal});
    }
}

bool LogicApi::CheckIsCanGenerateNewFootclothAfterEliminate(const Entity* pGrid) {
    // Both Bottom and Top must be empty and Mid may hold nothing but a piece. A missing or hidden
    // grid never qualifies.
    return pGrid && !pGrid->Is<IsHideGrid>() && !pGrid->CellIn<Bottom>() && !pGrid->CellIn<Top>() &&
           (!pGrid->CellIn<Mid>() || CheckIsPiece(MidType(*pGrid)));
}

namespace {

using enum FootclothSide;

FootclothSide SideOf(GridPosition pSource, GridPosition pPlace) {
    // The column decides before the row, so anything diagonal comes from the left or right. A
    // source at row 2, column 3 and a place at row 5, column 6 give FromLeft.
    if (pSource.Column != pPlace.Column) {
        return pSource.Column < pPlace.Column ? FromLeft : FromRight;
    }
    return pSource.Row < pPlace.Row ? Below : pSource.Row > pPlace.Row ? Above : InPlace;
}

/// Looks for footcloth that can spread, on the way from a grid that is hit back to what hits it.
struct FootclothSearch {
    LogicApi& Logic;
    // May be null, which means that no place is left out.
    const ZelFramework::SlotSet<GridPosition>* Ignored;
    GridPosition Source;

    static GridPosition StepTo(GridPosition pWay) {
        const auto sign = [](int pValue) { return (pValue > 0) - (pValue < 0); };
        // Reduces a way to a single step in its direction: {-3, 0} becomes {-1, 0} and {4, -2}
        // becomes {1, -1}.
        return {sign(pWay.Row), sign(pWay.Column)};
    }
    /// Nothing there, or something that leaves footcloth when it goes.
    bool IsPassed(GridPosition pPlace) const {
        // When this returns false the grid is sure to exist, which Spreads relies on.
        const Entity* grid = Logic.GetGrid(pPlace);
        return !grid || LogicApi::CheckIsGenerateFootclothAfter(LogicApi::MidType(*grid));
    }
    bool Spreads(GridPosition pPlace) const {
        // Call this only after IsPassed has returned false for the place, because the grid is used
        // without a null check.
        const Entity& grid = *Logic.GetGrid(pPlace);
        return !(Ignored && Ignored->Contains(pPlace)) && Logic.CheckHasFootcloth(grid) && !grid.CellIn<Top>() &&
               (!LogicApi::CheckMidIsObstacle(grid) || LogicApi::CheckIsNoEliminateMidCell(grid));
    }

    FootclothSide Along(GridPosition pPlace, GridPosition pEnd) const {
        // pEnd must lie in the same row, the same column or on an exact diagonal, otherwise the
        // steps miss it and the loop does not end. The start itself is not tested but pEnd is; if
        // both are the same, the result is Nowhere.
        const GridPosition step = StepTo(pEnd - pPlace);
        for (GridPosition place = pPlace; place != pEnd;) {
            place = place + step;
            if (!IsPassed(place) && Spreads(place)) {
                return SideOf(pEnd, pPlace);
            }
        }
        return Nowhere;
    }

    // Handles a source in any direction. Every call moves one grid closer, so the recursion ends,
    // at the latest once the rest of the way is straight or an exact diagonal and Along takes
    // over.
    FootclothSide Around(GridPosition pPlace) const {
        const GridPosition way = Source - pPlace;
        const int rows = std::abs(way.Row);
        const int columns = std::abs(way.Column);
        if (rows == 0 || columns == 0 || rows == columns) {
            return Along(pPlace, Source);
        }
        const GridPosition diagonal = StepTo(way);
        // Goes along the longer side first. From row 1, column 1 to a source at row 3, column 6
        // the way is 2 by 5, so the first try is column 2 in the same row and the second is row 2,
        // column 2.
        const GridPosition straight = columns > rows ? GridPosition{0, diagonal.Column} : GridPosition{diagonal.Row, 0};
        if (!IsPassed(pPlace + straight)) {
            // A grid that neither lets the search pass nor spreads closes only the straight way;
            // the diagonal is still tried.
            if (Spreads(pPlace + straight)) {
                return SideOf(Source, pPlace);
            }
        } else if (const FootclothSide side = Around(pPlace + straight); side != Nowhere) {
            return side;
        }
        if (IsPassed(pPlace + diagonal)) {
            return Around(pPlace + diagonal);
        }
        // The side is that of the source as seen from this call's own place, not that of the
        // footcloth found.
        return Spreads(pPlace + diagonal) ? SideOf(Source, pPlace) : Nowhere;
    }
};

}  // namespace

FootclothSide LogicApi::TryGetFootclothGenerateType(EliminateReason pReason, Entity& pSource, GridPosition pPosition) {
    if (!pSource.Has<GridPos>()) {
        return Nowhere;
    }
    const GridPosition source = pSource.Get<GridPos>().Value;
    const auto* extra = pSource.TryGet<ExtraInfoInProp>();
    const FootclothSearch search{*this, extra ? &extra->FilterPosSet : nullptr, source};
    switch (pReason) {
        case EliminateReason::Row:
            // A row clear also reaches the rows next to it. With a source at row 4, column 5, a
            // hit at row 5, column 9 searches along row 5 back to column 5; a hit in row 6 is too
            // far off.
            return std::abs(source.Row - pPosition.Row) > 1 ? Nowhere
                                                            : search.Along(pPosition, {pPosition.Row, source.Column});
        case EliminateReason::Col:
            return std::abs(source.Column - pPosition.Column) > 1
                       ? Nowhere
                       : search.Along(pPosition, {source.Row, pPosition.Column});
        case EliminateReason::Bomb:
        case EliminateReason::Rainbow2:
        case EliminateReason::SpecialCellEliminate: return search.Around(pPosition);
        default: return Nowhere;
    }
}

FootclothSide LogicApi::CalculateFootclothGenerateType(SwapDirection pDirection) {
    // Only the direction matters, so the swap is laid out around the default position.
    return SideOf(GetFromPos({}, pDirection), {});
}

FootclothSide LogicApi::CalculateFootclothGenerateType(EliminateReason pReason, GridPosition pSource,
                                                       GridPosition pPosition) {
    switch (pReason) {
        case EliminateReason::Row: return SideOf({pPosition.Row, pSource.Column}, pPosition);
        case EliminateReason::Col:
            // In the source's own row a column clear has its own value, InPlaceByColumn, where the
            // other reasons would give plain InPlace.
            return pSource.Row == pPosition.Row ? InPlaceByColumn : SideOf({pSource.Row, pPosition.Column}, pPosition);
        case EliminateReason::Bomb:
        case EliminateReason::Rainbow2: return SideOf(pSource, pPosition);
        default: return InPlace;
    }
}

// True means that the elimination had a source on a level with footcloth, not that any was laid:
// the result is the same when no side was found.
bool LogicApi::SpreadFootcloth(const EliData& pData, Entity& pGrid, FootclothSide pSide) {
    Entity* source = mEnv.Context.Find(pData.SrcEntity);
    if (!source || !CheckIsFootclothLevel()) {
        return false;
    }
    const GridPosition place = pGrid.Get<GridPos>().Value;
    const bool isCarried = CheckCellHasFootclothTempTag(source);
    // A side given by the caller counts only when the source carries footcloth. Otherwise the
    // search decides and pSide is ignored.
    const FootclothSide side = !isCarried ? TryGetFootclothGenerateType(pData.Reason, *source, place)
                               : pSide != Nowhere
                                   ? pSide
                                   : CalculateFootclothGenerateType(pData.Reason, source->Get<GridPos>().Value, place);
    if (side != Nowhere) {
        CreateFootcloth(pGrid, side, true);
    }
    return true;
}

}  // namespace Tolvar::Eliminate
