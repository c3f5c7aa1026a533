#pragma once

#include "board/model/LevelData.h"
#include "board/model/Vector4Int.h"
#include "framework/HInt.h"
#include "framework/HRandom.h"

#include <array>
#include <functional>
#include <span>
#include <string>

namespace Tolvar::Eliminate {

/// How the difficulty came to let a piece in, for whoever tunes it.
struct GenInfo {
    using Weights = std::vector<std::pair<int, HMath::HInt>>;  ///< by cell id

    Weights AlreadyCells;  ///< how many the board has, for the share that it should have
    Vector4Int Ratio;
    Weights After;
    int Cell = 0;
    int LeftCell = -1;
    int LastCell = -1;
    HMath::HInt MaxWeight;

    std::string ToString() const;
};

/// What a level lets in at one of its spawn points: first a sequence, if it has one, then draws from a table.
///
/// The table's entries divide 1000 by their weights, in the level's order; the first whose threshold reaches the draw
/// is taken. An entry that may come no more stays in the table without a share, since the others keep to what the level
/// gave them.
class SpawnPoint {
public:
    struct Entry {
        int CellId = 0;
        int CellParams = -1;  ///< below 0: none
        int Weight = 0;
        int Threshold = 0;
        bool IsLive = true;
    };
    using Table = std::vector<Entry>;
    /// The table of all items that have a weight.
    static Table MakeTable(std::span<const CreateCellDataItem> pItems);

    explicit SpawnPoint(Table pBasic) : mTable(pBasic), mBasic(std::move(pBasic)) {}

    /// Items with a weight replace the table; those without are the sequence, which goes round if there are no others.
    void SetOwnItems(std::span<const CreateCellDataItem> pItems);
    /// Draws from this from now on.
    void SetTable(Table pTable);

    /// One draw, or none for a step of the sequence. CellId is 0 when there is nothing left.
    Entry GetNewCell(ZelFramework::Utility::HRandom& pRandom, int pTick);
    /// What came last, unless that was a second ago; or -1.
    int GetLastCellId(int pTick) const;
    /// What may come, for whoever tunes a level.
    std::string ToString() const;

    /// Takes a cell out of the table and the sequence. True when the table has changed and wants new thresholds.
    bool Remove(int pCellId);
    void RefreshThresholds();

    /// How much the difficulty changes: 1 is as the level says.
    struct Difficulty {
        HMath::HInt SameAsLast;  ///< for what came last
        HMath::HInt SameAsLeft;  ///< for what came last at the point to the left
        HMath::HInt Scarcity;    ///< for what the board has few of; 0 does not look
        int Last = -1;           ///< cell ids
        int LeftLast = -1;
        std::function<int(int pCellId)> CountOnBoard;
        int Level = 0;  ///< for the log
    };
    /// Normal pieces share among themselves what the level gives them together, and so do all others.
    GenInfo RefreshThresholds(const Difficulty& pDifficulty);

    /// Visits the cells of the sequence while it runs, then those of the table.
    template <class Visit>
    void EachCellId(Visit&& pVisit) const {
        for (const Entry& entry : IsInSequence() ? mSequence : mTable) {
            if (entry.IsLive) {
                pVisit(entry.CellId);
            }
        }
    }

    const Table& GetTable() const { return mTable; }
    const Table& GetSequence() const { return mSequence; }  ///< empty once it is over
    bool IsLoop() const { return mIsLoop; }
    /// The place in the sequence of what came last; -1 before the first.
    int GetSequenceIndex() const { return static_cast<int>(mNextInSequence) - 1; }

private:
    bool IsInSequence() const { return !mSequence.empty(); }
    void Remember(int pCellId, int pTick);
    void FallBackToBasic();
    void SetShares(std::span<const HMath::HInt> pShares, HMath::HInt pSum);

    Table mTable;
    Table mBasic;  // for when nothing is left of the other
    Table mSequence;
    size_t mNextInSequence = 0;
    bool mIsLoop = false;
    bool mHasOwnTable = false;

    int mLastCellId = 0;
    int mLastCellFrame = -1;
    int mMarkCellId = 0;  // what repeats, and how often
    int mSameCellCount = 0;
};

}  // namespace Tolvar::Eliminate
