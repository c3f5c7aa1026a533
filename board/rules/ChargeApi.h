#pragma once

#include "board/model/EcsEnv.h"
#include "board/model/components/Managers.h"

namespace Tolvar::Eliminate {

/// The charge bar: what is eliminated fills it, and a full bar turns some pieces into ones of any colour, each where it
/// completes a match. The settings say whether levels have one; without it nothing here does anything.
class ChargeApi {
public:
    explicit ChargeApi(EcsEnv& pEnv);

    struct {
        bool Enable = false;
    } State;

    int GetChargeScore(EliDataItemType pType, CellType pCell, ColorType pColor) const;
    void ApplyToChargeSys(const EliDataItem& pItem);
    void AddChargeScore(HMath::HInt pScore);

    bool CheckIsChargeFull() const;
    /// Full to the eye, too, and about to be released: the level waits for it.
    bool CheckChargeIsReady() const;
    /// Full, but the board has had no room for so long that hints need not wait.
    bool CheckChargeReadyOverTime() const;

    /// The groups that a full bar completes; none while it may not or the board has too few.
    std::vector<MatchResult> CheckCanReleaseCharge();
    /// Holds the groups; what has been more than full stays in the bar.
    void ReleaseCharge(std::vector<MatchResult> pGroups);
    /// The next group gets its piece.
    void ApplyChargeEffect();
    /// The piece has appeared, and the group is a match.
    void OnCellCharged(Entity& pGrid);
    /// The goals are reached: what is still to come of a release does not.
    void CallOff();

private:
    bool IsInPlay() const;
    int CalculateChargeLv() const;
    int Ticks(int pMilliseconds) const { return mEnv.Clock.Ticks(pMilliseconds); }

    EcsEnv& mEnv;
};

}  // namespace Tolvar::Eliminate
