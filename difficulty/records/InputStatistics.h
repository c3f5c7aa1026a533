#pragma once

#include "difficulty/records/EliminateUtil.h"
#include "framework/OrderedMap.h"

namespace Tolvar::Eliminate {

/// Two special pieces side by side.
NAMED_ENUM(EProp2, None, Line2, Fly2, LineFly, FlyBomb, LineBomb, Bomb2, FlyRainbow, LineRainbow, BombRainbow,
           Rainbow2);

/// What a move has done to a board, and what is left there after it. Numbers in lists are those of CellType, EProp2 and
/// EliDataItemType.
///
///     InputStatistics input(env);   // before the move
///     …
///     input.GetCombineProps();      // what its matches have made
///     input.BeginNext();
class InputStatistics {
public:
    explicit InputStatistics(EcsEnv& pEnv) : mEnv(pEnv) {}
    ~InputStatistics() { End(); }
    InputStatistics(const InputStatistics&) = delete;
    InputStatistics& operator=(const InputStatistics&) = delete;

    /// What happens from now on counts for the next move.
    void BeginNext();
    /// What has happened stays readable until the board is built anew.
    void End();

    std::vector<int> GetCombineProps() const;
    /// A single piece by its kind, two together by what they did.
    std::vector<int> GetTriggerProps() const;
    std::vector<int> GetMagics() const;
    struct CellCount {
        int Normal = 0, Other = 0;
    };
    CellCount GetEliminateCellCount() const;
    /// The time of the last rest; below 0 while the board has not come to one.
    float LastBoardStableTime() const { return mInput ? static_cast<float>(mInput->LastBoardStableTime) : -1; }

    // ---- What the board looks like now
    const ZelFramework::OrderedMap<int, int>& GetRemainGoals() const;
    int CalculateRemainGoalLayer() const;
    /// The special pieces without a cover, row by row from the bottom, and the pairs of neighbours among them. A piece
    /// is the second of one pair at most.
    struct Props {
        std::vector<int> Single, Pairs;
    };
    Props GetRemainProps();
    static EProp2 GetProp2(CellType pFirst, CellType pSecond);

    float CalculateConnectivityRate() { return mUtil.CalculateConnectivityRate(mEnv); }
    float CalculateMaxConnectivityRate() { return mUtil.CalculateMaxConnectivityRate(mEnv); }
    EliminateUtil::ObstacleFeatures CalculateObstacleFeatures() const { return mUtil.CalculateObstacleFeatures(); }

private:
    template <class Visit>
    void EachItem(Visit&& pVisit) const;
    CellType FreeProp(GridPosition pPlace) const;

    EcsEnv& mEnv;
    std::shared_ptr<EliDataItemRecorder> mInput;
    EliminateUtil mUtil;
    std::vector<GridPosition> mProps, mTaken;  // kept, so that a move allocates little
};

}  // namespace Tolvar::Eliminate
