#pragma once

#include "board/model/EcsEnv.h"
#include "board/model/components/Records.h"
#include "board/rules/MatchUtil.h"

namespace Tolvar::Eliminate {

/// Finds the matches that lie on the board and turns them into hits and new special pieces. Rules that change the board
/// ask for a search; the match system runs it once in a tick.
class MatchApi {
public:
    explicit MatchApi(EcsEnv& pEnv) : mEnv(pEnv) {}

    // ---- Asking for a search of the whole board
    void TryMatchInCurFrame();
    void TryMatchInDelayFrame(int pTicks);

    /// No matches for so long; a longer lock stays.
    void LockMatch(int pTicks);
    void UnlockMatch();

    // ---- Searching
    std::vector<MatchResult> FindMatch();
    /// What a piece that was swapped to a place makes there.
    std::optional<MatchResult> TryGetMatchResultAtPointAfterSwap(GridPosition pPosition);
    std::optional<MatchResult> TryFindMatchInPosByAllMatch(GridPosition pPosition);

    // ---- Applying what was found, in this order
    /// Matches that a swap made meet where the player moved a piece.
    void SetSwapData(std::vector<MatchResult>& pResults);
    /// Others meet where a piece came to rest last, and none of them under a cover.
    void ChangeCombinePoint(MatchResult& pResult);
    void ApplyMatch(std::vector<MatchResult>& pResults);
    void ApplyMatch(const MatchResult& pResult);

private:
    const ColorGrid& InitColorMap();
    bool CheckNeedFilter(const MatchResult& pResult);
    bool HasSameColorFallingDown(GridPosition pPosition, ColorType pColor);

    /// True when one of them stands on a footcloth.
    bool EliminatePieces(const MatchResult& pResult, CellType pProp);
    void CombinePieces(const MatchResult& pResult, CellType pProp);
    void EliminateNeighbours(const MatchResult& pResult);

    EcsEnv& mEnv;
    ColorGrid mColorMap;
};

}  // namespace Tolvar::Eliminate
