/*
 * Answers questions about a move from two sources: the record of what happened in it, and the
 * board as it stands now. The lists of what was made, triggered and cleared filter the items the
 * recorder points to, and are empty while there is no recorder. Goals and remaining pieces are
 * read from the board at each call. BeginNext changes the recorder, so what a move has done is
 * read before it.
 */
#include "difficulty/records/InputStatistics.h"

#include "board/rules/LogicApi.h"

#include <algorithm>

namespace Tolvar::Eliminate {

void InputStatistics::BeginNext() {
    End();
    mInput = mEnv.CreateEliDataItemRecorder();
}

void InputStatistics::End() {
    mEnv.DestroyEliDataItemRecorder(mInput);
}

template <class Visit>
void InputStatistics::EachItem(Visit&& pVisit) const {
    if (mInput) {
        for (const size_t place : mInput->Items) {
            // The recorder holds places in the list that belongs to mEnv, not the items
            // themselves; a place past the end is passed over.
            if (place < mEnv.EliDataItems.size()) {
                pVisit(mEnv.EliDataItems[place]);
            }
        }
    }
}

std::vector<int> InputStatistics::GetCombineProps() const {
    std::vector<int> props;
    EachItem([&](const EliDataItem& pItem) {
        if (pItem.DataType == EliDataItemType::CombineProp) {
            props.push_back(static_cast<int>(pItem.Cell));
        }
    });
    return props;
}

std::vector<int> InputStatistics::GetTriggerProps() const {
    std::vector<int> props;
    EachItem([&](const EliDataItem& pItem) {
        // The range test below needs the pairs to stand together in EliDataItemType, from
        // TriggerProp2_Line2 to TriggerProp2_Rainbow2.
        if (pItem.DataType == EliDataItemType::TriggerProp) {
            props.push_back(static_cast<int>(pItem.Cell));
        } else if (pItem.DataType >= EliDataItemType::TriggerProp2_Line2 &&
                   pItem.DataType <= EliDataItemType::TriggerProp2_Rainbow2) {
            props.push_back(static_cast<int>(pItem.DataType));
        }
    });
    return props;
}

std::vector<int> InputStatistics::GetMagics() const {
    std::vector<int> magics;
    EachItem([&](const EliDataItem& pItem) {
        // There is no upper end: whatever stands behind TriggerMagic_Hammer in the enum counts as
        // magic.
        if (pItem.DataType >= EliDataItemType::TriggerMagic_Hammer) {
            magics.push_back(static_cast<int>(pItem.DataType));
        }
    });
    return magics;
}

InputStatistics::CellCount InputStatistics::GetEliminateCellCount() const {
    CellCount count;
    EachItem([&](const EliDataItem& pItem) {
        if (pItem.DataType == EliDataItemType::Eliminate) {
            ++(pItem.Cell == CellType::Normal ? count.Normal : count.Other);
        }
    });
    return count;
}

const ZelFramework::OrderedMap<int, int>& InputStatistics::GetRemainGoals() const {
    return mEnv.Context.Get<GoalMgr>().Data;
}

int InputStatistics::CalculateRemainGoalLayer() const {
    return mEnv.LogicApi->GetRemainGoalsLayers();
}

CellType InputStatistics::FreeProp(GridPosition pPlace) const {
    const Entity* grid = mEnv.LogicApi->GetGrid(pPlace);
    const CellType type = grid ? LogicApi::MidType(*grid) : CellType::None;
    // CheckIsProp has to come first: a missing grid has the type None, and refusing that keeps the
    // null pointer from being used.
    return LogicApi::CheckIsProp(type) && grid->Is<IsShowing>() && !grid->CellIn<Top>() ? type : CellType::None;
}

InputStatistics::Props InputStatistics::GetRemainProps() {
    Props props;
    // Both work lists belong to the object, so two calls on one object must not overlap.
    mProps.clear();
    const Board& board = mEnv.LogicApi->GetBoard();
    for (GridPosition place; place.Row < board.Rows; ++place.Row) {
        for (place.Column = 0; place.Column < board.Columns; ++place.Column) {
            const CellType prop = FreeProp(place);
            if (prop != CellType::None) {
                props.Single.push_back(static_cast<int>(prop));
                mProps.push_back(place);
            }
        }
    }
    mTaken.clear();
    // A place joins mTaken once its neighbours are done, and a partner as soon as it is found, so
    // no pair turns up again from its other side. A partner may still find its own: if A, B and C
    // lie in line and all combine, A takes B and B takes C, which makes two pairs.
    for (const GridPosition place : mProps) {
        for (const GridPosition step : GridPosition::FourNeighbours) {
            const GridPosition beside = place + step;
            const EProp2 pair = GetProp2(FreeProp(place), FreeProp(beside));
            if (pair != EProp2::None && std::ranges::find(mTaken, beside) == mTaken.end()) {
                props.Pairs.push_back(static_cast<int>(pair));
                mTaken.push_back(beside);
            }
        }
        mTaken.push_back(place);
    }
    return props;
}

EProp2 InputStatistics::GetProp2(CellType pFirst, CellType pSecond) {
    using enum EProp2;
    static constexpr EProp2 Pairs[5][5] = {// Row, Col, Fly, Bomb, Rainbow
                                           {None, Line2, LineFly, LineBomb, LineRainbow},
                                           {Line2, None, LineFly, LineBomb, LineRainbow},
                                           {LineFly, LineFly, None, FlyBomb, FlyRainbow},
                                           {LineBomb, LineBomb, FlyBomb, Bomb2, BombRainbow},
                                           {LineRainbow, LineRainbow, FlyRainbow, BombRainbow, Rainbow2}};
    // The table follows CellType from Row on, so both orders have to agree: Row with Bomb reads
    // Pairs[0][3], which is LineBomb.
    const auto index = [](CellType pType) { return static_cast<size_t>(pType) - static_cast<size_t>(CellType::Row); };
    return LogicApi::CheckIsProp(pFirst) && LogicApi::CheckIsProp(pSecond) ? Pairs[index(pFirst)][index(pSecond)]
                                                                           : None;
}

}  // namespace Tolvar::Eliminate
