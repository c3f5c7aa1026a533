#include "board/model/components/Props.h"
#include "board/rules/LogicApi.h"

#include <algorithm>
#include <cstdlib>

namespace Tolvar::Eliminate {

// ---- Areas

template <class Visit>
void LogicApi::EachInArea(GridPosition pCenter, SkillAreaSelector pArea, int pRange, Visit&& pVisit) {
    const Board& board = GetBoard();
    if (pArea == SkillAreaSelector::Row) {
        for (int column = 0; column < board.Columns; ++column) {
            pVisit({pCenter.Row, column});
        }
        return;
    }
    if (pArea == SkillAreaSelector::Col) {
        for (int row = 0; row < board.Rows; ++row) {
            pVisit({row, pCenter.Column});
        }
        return;
    }
    constexpr int MostRings = 9;
    const bool isCircle = pArea == SkillAreaSelector::Circle;
    if (isCircle && pRange == 1) {
        return;  // a circle begins with the four neighbours
    }
    const bool isBounded = pRange >= 1 && pRange <= MostRings;
    const int reach = (isBounded || isCircle ? (isBounded ? pRange : MostRings) : std::clamp(pRange, 1, MostRings)) - 1;
    const bool hasCorners = !isCircle || !isBounded;
    const int lastRow = std::min(pCenter.Row + reach, board.Rows - 1);
    const int lastColumn = std::min(pCenter.Column + reach, board.Columns - 1);
    for (int row = std::max(pCenter.Row - reach, 0); row <= lastRow; ++row) {
        for (int column = std::max(pCenter.Column - reach, 0); column <= lastColumn; ++column) {
            if (hasCorners || std::abs(row - pCenter.Row) < reach || std::abs(column - pCenter.Column) < reach) {
                pVisit({row, column});
            }
        }
    }
}

int LogicApi::CalculateAreaScore(const Entity& pCenter, SkillAreaSelector pArea, int pRange, const Scores& pScores,
                                 bool pFlyHasFootcloth) {
    const auto brings = [&] {
        if (pFlyHasFootcloth) {
            return true;
        }
        const CellType mid = MidType(pCenter);
        return CheckHasFootcloth(pCenter) &&
               (pArea != SkillAreaSelector::Circle ||
                (!pCenter.CellIn<Top>() && (mid == CellType::None || mid == CellType::Normal)));
    };
    const int layScore = CheckIsFootclothLevel() && brings() ? Cfg().Logic.FlyHitFootclothScore : 0;
    int sum = 0;
    EachInArea(pCenter.Get<GridPos>().Value, pArea, pRange, [&, &board = GetBoard()](GridPosition pPlace) {
        sum += pScores[board.IndexOf(pPlace)];
        sum += layScore != 0 && CheckIsCanGenerateNewFootclothAfterEliminate(GetGrid(pPlace)) ? layScore : 0;
    });
    return sum;
}

// ---- Footcloth

bool LogicApi::CheckHasFootcloth(const Entity& pGrid) {
    const Entity* bottom = pGrid.CellIn<Bottom>();
    return pGrid.Has<NeedGenerateFootcloth>() || (bottom && bottom->Get<Cell>().CellType == CellType::Footcloth);
}

void LogicApi::CreateFootcloth(Entity& pGrid, int pGenerateType, bool pIsCollectGoal) {
    if (!CheckHasFootcloth(pGrid)) {
        pGrid.Add<NeedGenerateFootcloth>({pGenerateType, pIsCollectGoal});
    }
}

bool LogicApi::CheckIsCanGenerateNewFootclothAfterEliminate(const Entity* pGrid) {
    return pGrid && !pGrid->Is<IsHideGrid>() && !pGrid->CellIn<Bottom>() && !pGrid->CellIn<Top>() &&
           (!pGrid->CellIn<Mid>() || CheckIsPiece(MidType(*pGrid)));
}

namespace {

/// From which side footcloth comes.
enum FootclothSide { Nowhere, Above, FromRight, InPlace, FromLeft, Below, InPlaceByColumn };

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
        const Entity& grid = *Logic.GetGrid(pPlace);
        return !(Ignored && Ignored->Contains(pPlace)) && Logic.CheckHasFootcloth(grid) && !grid.CellIn<Top>() &&
               (!LogicApi::CheckMidIsObstacle(grid) || LogicApi::CheckIsNoEliminateMidCell(grid));
    }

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
    constexpr int Sides[] = {InPlace, FromRight, Below, FromLeft, Above};
    return Sides[pSwapDir >= 1 && pSwapDir <= 4 ? pSwapDir : 0];
}

int LogicApi::CalculateFootclothGenerateType(EliminateReason pReason, GridPosition pSource, GridPosition pPosition) {
    switch (pReason) {
        case EliminateReason::Row: return SideOf({pPosition.Row, pSource.Column}, pPosition);
        case EliminateReason::Col:
            return pSource.Row == pPosition.Row ? InPlaceByColumn : SideOf({pSource.Row, pPosition.Column}, pPosition);
        case EliminateReason::Bomb:
        case EliminateReason::Rainbow2: return SideOf(pSource, pPosition);
        default: return InPlace;
    }
}

}  // namespace Tolvar::Eliminate
