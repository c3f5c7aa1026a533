#pragma once

#include "board/model/EcsEnv.h"

#include <functional>
#include <optional>

namespace Tolvar::Eliminate {

/// Special pieces that the player is given: boosters chosen for the level, extra ones that come with bought moves, and
/// those of a win streak. They take the place of ordinary pieces where they spoil the fewest good moves. Which place
/// that was is recorded, like a move. It also clears the board when a level is won.
class RewardApi {
public:
    explicit RewardApi(EcsEnv& pEnv) : mEnv(pEnv) {}

    struct {
        bool EnableGiveReward = false;  ///< from the level's booster stage on
    } State;

    // ---- What is waiting
    bool CheckHasBoosterReward();
    bool CheckHasAddStepReward();
    bool CheckHasWinStreakReward();
    void EnableToGiveWinStreakReward();
    /// There is room for them, or they are on their way: the player waits.
    bool CheckIsGivingReward();
    static int GetRewardCellCount(const std::vector<int>& pItemIds);
    int GetWinStreakRewardCount();

    // ---- Where there is room

    /// Lists all ordinary pieces that nothing is after. True when there are enough.
    bool TryFindValidPos(int pCount, std::vector<GridPosition>& pPlaces);
    bool CheckHasEnoughGrid(const std::vector<int>& pItemIds);
    bool CheckHasGridToGiveWinStreakReward();
    /// Chooses pCount of these places: first those that no move needs, last those that could make a rainbow.
    std::vector<GridPosition> GetOptimalPosLst(const std::vector<GridPosition>& pPlaces, int pCount);

    // ---- Giving

    /// False when there is no room yet.
    bool TryGiveRewards(const std::vector<int>& pItemIds);
    bool TryGiveWinStreakReward(std::function<void()> pCompleted);
    /// One reward at any of the places, which takes that one out of the list.
    void GiveReward(int pItemId, std::vector<GridPosition>& pPlaces);

    void GiveBoosterProp(GridPosition pPosition, CellType pProp);
    void GiveAddStepProp(GridPosition pPosition, CellType pProp);
    void GiveWinStreakProp(GridPosition pPosition, CellType pProp);

    struct Arrival {
        std::optional<glm::vec3> FlyFrom;
        bool IsShown = true;
        int DelayFrame = -1;  ///< below 0: as long as the shown flight takes
    };
    /// Unrecorded.
    void ReleasePropCell(GridPosition pPosition, CellType pProp, const Arrival& pArrival);
    /// Gives a special piece wherever there is room.
    void GiveProp(CellType pProp);

    /// The level is won: special pieces go off, all others fly away. Milliseconds.
    void ProcessSuccess(int pLockTime, int pAnimTime);

private:
    struct Reward {
        CellType Prop;
        bool IsForSteps;
    };
    void Give(GridPosition pPosition, const Reward& pReward);
    static std::optional<Reward> RewardOf(int pItemId, ZelFramework::Utility::HRandom& pRandom);
    std::vector<CellType> GetWinStreakReward();
    void Record(GridPosition pPosition, CellType pProp, const RecordableOperationDataType (&pTypes)[5]);

    EcsEnv& mEnv;
};

}  // namespace Tolvar::Eliminate
