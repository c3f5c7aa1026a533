#pragma once

#include "board/model/EcsEnv.h"
#include "board/model/components/Records.h"

namespace Tolvar::Eliminate {

/// Swaps two neighbours. Ordinary pieces change places only when that makes a match; special pieces always do, and go
/// off; two special pieces combine. What the swap has started ends in SwappingSystem.
class SwapApi {
public:
    explicit SwapApi(EcsEnv& pEnv) : mEnv(pEnv) {}

    void Swap(GridPosition pBegin, GridPosition pEnd);

    /// The swap of pieces that move by themselves: no move, no match needed. False when something holds the other one.
    bool TrySwapToEnd(Entity& pBegin, Entity& pEnd);

private:
    void SwapPieces(Entity& pBegin, Entity& pEnd);
    void SwapProp(Entity& pBegin, Entity& pEnd);
    void CombineProps(Entity& pBegin, Entity& pEnd);

    float BeginSwapping(Entity& pBegin, Entity& pEnd, int pMilliseconds);
    void Exchange(Entity& pBegin, Entity& pEnd);
    void ExchangePieces(Entity& pBegin, Entity& pEnd);
    void Bounce(Entity& pBegin, Entity& pEnd);
    void TakeFootclothAlong(const Entity& pBegin, const Entity& pEnd);
    void OnSwapSucceeded(Entity& pBegin, Entity& pEnd);
    void OnMatchBySwap(const Entity& pGrid, const MatchResult& pMatch);

    EcsEnv& mEnv;
};

}  // namespace Tolvar::Eliminate
