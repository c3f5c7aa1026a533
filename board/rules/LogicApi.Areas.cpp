/*
 * Scores areas of the board and works out where footcloth lies, may be laid and spreads from. Area
 * scores come from rectangle sums over GridSums, with a bonus when the centre brings footcloth
 * along. For spreading, TryGetFootclothGenerateType searches the grids between a hit place and its
 * source, whereas the CalculateFootclothGenerateType overloads derive a side from direction or
 * positions alone. Sides leave this code as plain int values of FootclothSide, with Nowhere as
 * zero.
 */
#include "board/rules/LogicApi.h"
#include "board/model/components/Props.h"
#include "board/rules/GridSums.h"
#include "board/rules/kinds/KindRules.h"

#include <algorithm>
#include <cstdlib>

namespace Tolvar::Eliminate {

// ---- Areas

int LogicApi::SumInArea(GridPosition pCenter, SkillAreaSelector pArea, int pRange, const GridSums& pValues) {
    constexpr int Widest = 1000, MostRings = 9;
    if (pArea == SkillAreaSelector::Row) {
        // The far corner may lie well beyond the board, so Sum has to accept places outside it, as
        // it must for the squares below.
        return pValues.Sum({pCenter.Row, 0}, {pCenter.Row, Widest});
    }
    if (pArea == SkillAreaSelector::Col) {
        return pValues.Sum({0, pCenter.Column}, {Widest, pCenter.Column});
    }
    const bool isCircle = pArea == SkillAreaSelector::Circle;
    if (isCircle && pRange == 1) {
        return 0;  // a circle begins with the four neighbours
    }
    // The centre counts as the first ring, so rings of 3 reach two grids outward. A circle with a
    // range below 1 takes the widest reach, and other ranges are clamped to 1 through 9.
    const int rings = isCircle && pRange < 1 ? MostRings : std::clamp(pRange, 1, MostRings);
    const auto square = [&](int pReach) {
        return pValues.Sum(pCenter - GridPosition{pReach, pReach}, pCenter + GridPosition{pReach, pReach});
    };
    int sum = square(rings - 1);
    // A circle is a square without its four corners: range 2 gives 9 - 4 = 5 grids, range 3 gives
    // 25 - 4 = 21. When the range was replaced or clamped, rings differs from pRange and the full
    // square stays.
    if (isCircle && rings == pRange) {
        for (const GridPosition corner :
             {GridPosition::UpLeft, GridPosition::UpRight, GridPosition::DownLeft, GridPosition::DownRight}) {
            const GridPosition place = pCenter + corner * (rings - 1);
            sum -= pValues.Sum(place, place);
        }
    }
    return sum;
}

int LogicApi::CalculateAreaScore(const Entity& pCenter, SkillAreaSelector pArea, int pRange, const AreaScores& pScores,
                                 bool pFlyHasFootcloth) {
    const GridPosition place = pCenter.Get<GridPos>().Value;
    // A circle needs more than footcloth under its centre: no Top cell, and a Mid that is empty or
    // Normal. Rows and columns need only the footcloth, and pFlyHasFootcloth overrides all of
    // this.
    const auto brings = [&] {
        const CellType mid = MidType(pCenter);
        return pFlyHasFootcloth || (CheckHasFootcloth(pCenter) &&
                                    (pArea != SkillAreaSelector::Circle ||
                                     (!pCenter.CellIn<Top>() && (mid == CellType::None || mid == CellType::Normal))));
    };
    const int laid = pScores.ToLay && brings() ? SumInArea(place, pArea, pRange, *pScores.ToLay) : 0;
    // With scores of 12 in the area, 3 from ToLay and a FlyHitFootclothScore of 5, the result is
    // 12 + 3 * 5 = 27.
    return SumInArea(place, pArea, pRange, pScores.Scores) + laid * Cfg().Logic.FlyHitFootclothScore;
}

// ---- Footcloth

bool LogicApi::CheckHasFootcloth(const Entity& pGrid) {
    const Entity* bottom = pGrid.CellIn<Bottom>();
    // Footcloth that is still waiting to be generated counts as present, which keeps
    // CreateFootcloth from adding a second request to the same grid.
    return pGrid.Has<NeedGenerateFootcloth>() || (bottom && bottom->Get<Cell>().CellType == CellType::Footcloth);
}

bool LogicApi::CheckIsGenerateFootclothAfter(CellType pType) {
    return KindRules::Of(pType).LeavesFootcloth;
}

void LogicApi::CreateFootcloth(Entity& pGrid, int pGenerateType, bool pIsCollectGoal) {
    if (!CheckHasFootcloth(pGrid)) {
        pGrid.Add<NeedGenerateFootcloth>({pGenerateType, pIsCollectGoal});
    }
}

bool LogicApi::CheckIsCanGenerateNewFootclothAfterEliminate(const Entity* pGrid) {
    // Any Bottom cell rules the grid out, not just footcloth.
    return pGrid && !pGrid->Is<IsHideGrid>() && !pGrid->CellIn<Bottom>() && !pGrid->CellIn<Top>() &&
           (!pGrid->CellIn<Mid>() || CheckIsPiece(MidType(*pGrid)));
}

namespace {

/// The side from which footcloth comes.
enum FootclothSide { Nowhere, Above, FromRight, InPlace, FromLeft, Below, InPlaceByColumn };

// Columns are compared first, so a diagonal source counts as left or right: from (4,5) to (2,3)
// gives FromRight. Above and Below arise only within one column, where a higher row number lies
// above.
FootclothSide SideOf(GridPosition pSource, GridPosition pPlace) {
    if (pSource.Column != pPlace.Column) {
        return pSource.Column < pPlace.Column ? FromLeft : FromRight;
    }
    return pSource.Row < pPlace.Row ? Below : pSource.Row > pPlace.Row ? Above : InPlace;
}

/// Looks for footcloth that can spread, on the way from a grid that is hit back to what hits it.
struct FootclothSearch {
    LogicApi& Logic;
    const ZelFramework::SlotSet<GridPosition>* Ignored;
    GridPosition Source;

    static GridPosition StepTo(GridPosition pWay) {
        const auto sign = [](int pValue) { return (pValue > 0) - (pValue < 0); };
        return {sign(pWay.Row), sign(pWay.Column)};
    }
    /// Nothing there, or something that leaves footcloth when it goes.
    bool IsPassed(GridPosition pPlace) const {
        const Entity* grid = Logic.GetGrid(pPlace);
        return !grid || LogicApi::CheckIsGenerateFootclothAfter(LogicApi::MidType(*grid));
    }
    bool Spreads(GridPosition pPlace) const {
        // The grid is dereferenced unchecked. Callers ask IsPassed first, and its false answer
        // guarantees that the grid exists.
        const Entity& grid = *Logic.GetGrid(pPlace);
        return !(Ignored && Ignored->Contains(pPlace)) && Logic.CheckHasFootcloth(grid) && !grid.CellIn<Top>() &&
               (!LogicApi::CheckMidIsObstacle(grid) || LogicApi::CheckIsNoEliminateMidCell(grid));
    }

    // Both ends must share a row, a column or an exact diagonal, or the walk would step past pEnd
    // and never stop. The starting place is not tested but pEnd is, and a grid that cannot spread
    // does not block the way.
    FootclothSide Along(GridPosition pPlace, GridPosition pEnd) const {
        const GridPosition step = StepTo(pEnd - pPlace);
        for (GridPosition place = pPlace; place != pEnd;) {
            place = place + step;
            if (!IsPassed(place) && Spreads(place)) {
                return SideOf(pEnd, pPlace);
            }
        }
        return Nowhere;
    }

    // Off a straight line, this tries a step along the longer axis, then a diagonal one. Each step
    // shortens the longer distance by one, so the recursion ends on a line: from a way of (1,3),
    // straight leaves (1,2) and diagonal leaves (0,2). Here a grid that is neither passed nor
    // spreading closes its branch.
    FootclothSide Around(GridPosition pPlace) const {
        const GridPosition way = Source - pPlace;
        const int rows = std::abs(way.Row);
        const int columns = std::abs(way.Column);
        if (rows == 0 || columns == 0 || rows == columns) {
            return Along(pPlace, Source);
        }
        const GridPosition diagonal = StepTo(way);
        const GridPosition straight = columns > rows ? GridPosition{0, diagonal.Column} : GridPosition{diagonal.Row, 0};
        if (!IsPassed(pPlace + straight)) {
            if (Spreads(pPlace + straight)) {
                return SideOf(Source, pPlace);
            }
        } else if (const FootclothSide side = Around(pPlace + straight)) {
            return side;
        }
        if (IsPassed(pPlace + diagonal)) {
            return Around(pPlace + diagonal);
        }
        return Spreads(pPlace + diagonal) ? SideOf(Source, pPlace) : Nowhere;
    }
};

}  // namespace

int LogicApi::TryGetFootclothGenerateType(EliminateReason pReason, Entity& pSource, GridPosition pPosition) {
    if (!pSource.Has<GridPos>()) {
        return Nowhere;
    }
    const GridPosition source = pSource.Get<GridPos>().Value;
    const auto* extra = pSource.TryGet<ExtraInfoInProp>();
    const FootclothSearch search{*this, extra ? &extra->FilterPosSet : nullptr, source};
    switch (pReason) {
        case EliminateReason::Row:
            // A row hit also reaches the rows next to the source. The search stays in the hit
            // grid's own row: with the source at (4,2) and the hit at (5,6), it walks to (5,2).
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

int LogicApi::CalculateFootclothGenerateType(int pSwapDir) {
    // Directions 1 to 4 index the table, so 2 gives Below; any other value falls back to InPlace.
    constexpr int Sides[] = {InPlace, FromRight, Below, FromLeft, Above};
    return Sides[pSwapDir >= 1 && pSwapDir <= 4 ? pSwapDir : 0];
}

int LogicApi::CalculateFootclothGenerateType(EliminateReason pReason, GridPosition pSource, GridPosition pPosition) {
    switch (pReason) {
        // The source is projected onto the hit row, so the answer is left, right or InPlace, never
        // Above or Below.
        case EliminateReason::Row: return SideOf({pPosition.Row, pSource.Column}, pPosition);
        case EliminateReason::Col:
            return pSource.Row == pPosition.Row ? InPlaceByColumn : SideOf({pSource.Row, pPosition.Column}, pPosition);
        case EliminateReason::Bomb:
        case EliminateReason::Rainbow2: return SideOf(pSource, pPosition);
        default: return InPlace;
    }
}

}  // namespace Tolvar::Eliminate
