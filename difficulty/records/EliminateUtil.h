#pragma once

#include "board/model/EcsEnv.h"

namespace Tolvar::Eliminate {

/// Measures how easily matches are found on a board: how many of its grids are open and line up in threes. It remembers
/// the mask of the last board, so there is one for each board that is followed.
class EliminateUtil {
public:
    /// 3 * open windows of three grids / grids; about 4.7 for 9 x 9 open ones.
    float CalculateConnectivityRate(EcsEnv& pEnv);
    /// The connectivity without covers and all that can be cleared away: what the level may come to.
    float CalculateMaxConnectivityRate(EcsEnv& pEnv);

    struct ObstacleFeatures {
        int Open = 0, Blocked = 0;
    };
    /// How many open and how many blocked grids lie beside blocked ones, on the board whose rate was taken last.
    ObstacleFeatures CalculateObstacleFeatures() const;

private:
    enum Mask : int8_t { Outside = -1, Blocked, Open };

    template <class Judge>
    float Measure(EcsEnv& pEnv, Mask pOutside, Judge pIsOpen);
    Mask At(int pRow, int pColumn) const {
        return pRow >= 0 && pRow < mRows && pColumn >= 0 && pColumn < mColumns
                   ? mBoard[static_cast<size_t>(pRow * mColumns + pColumn)]
                   : Outside;
    }

    std::vector<Mask> mBoard;
    int mRows = 0, mColumns = 0;
};

}  // namespace Tolvar::Eliminate
