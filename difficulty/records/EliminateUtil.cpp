/*
 * Turns a board into a flat mask of open, blocked and outside places, then reads from it how many
 * threes in line are open and what lies beside blocked places. Both rates share one template and
 * differ in their judge and in the mask for hidden grids. Each rate overwrites the mask and the
 * size that the obstacle count reads.
 */
#include "difficulty/records/EliminateUtil.h"

#include "board/rules/LogicApi.h"

namespace Tolvar::Eliminate {

template <class Judge>
float EliminateUtil::Measure(EcsEnv& pEnv, Mask pOutside, Judge pIsOpen) {
    const Board& board = pEnv.LogicApi->GetBoard();
    mRows = board.Rows;
    mColumns = board.Columns;
    mBoard.clear();
    int grids = 0;
    for (const EntityRef& place : board.Grids) {
        const Entity* grid = pEnv.Context.Find(place);
        const bool isShown = grid && grid->Is<IsShowing>();
        grids += isShown;
        // Hidden and missing grids need an entry too: At looks up row * mColumns + column, and a
        // gap would shift all that follows.
        mBoard.push_back(!isShown ? pOutside : pIsOpen(*grid) ? Open : Blocked);
    }
    int windows = 0;
    for (int row = 0; row < mRows; ++row) {
        for (int column = 0; column < mColumns; ++column) {
            if (At(row, column) == Open) {
                // Counting from the first place of a window only keeps any from counting twice. 3
                // x 3 open grids have 3 one way and 3 the other: 3 * 6 / 9 = 2.
                windows += At(row, column + 1) == Open && At(row, column + 2) == Open;
                windows += At(row + 1, column) == Open && At(row + 2, column) == Open;
            }
        }
    }
    return grids == 0 ? 0 : static_cast<float>(3 * windows) / static_cast<float>(grids);
}

float EliminateUtil::CalculateConnectivityRate(EcsEnv& pEnv) {
    return Measure(pEnv, Outside, [](const Entity& pGrid) {
        const CellType type = LogicApi::MidType(pGrid);
        const Entity* cover = pGrid.CellIn<Top>();
        return (type == CellType::None || LogicApi::CheckIsPiece(type)) && (!cover || cover->Is<IsSwappable>());
    });
}

float EliminateUtil::CalculateMaxConnectivityRate(EcsEnv& pEnv) {
    // Blocked for hidden grids leaves this rate unchanged, but an obstacle count taken after it
    // sees them as obstacles.
    return Measure(pEnv, Blocked, [](const Entity& pGrid) {
        return !LogicApi::CheckIsGenerateFootclothAfter(LogicApi::MidType(pGrid));
    });
}

EliminateUtil::ObstacleFeatures EliminateUtil::CalculateObstacleFeatures() const {
    ObstacleFeatures found;
    for (int row = 0; row < mRows; ++row) {
        for (int column = 0; column < mColumns; ++column) {
            if (At(row, column) == Blocked) {
                for (const GridPosition step : GridPosition::FourNeighbours) {
                    const Mask beside = At(row + step.Row, column + step.Column);
                    found.Open += beside == Open;
                    found.Blocked += beside == Blocked;
                }
            }
        }
    }
    return found;
}

}  // namespace Tolvar::Eliminate
