/*
 * Picks the sound for coins, cash and cups that appear or are collected. A small count of coins or
 * cash gets one of three single sounds at random, meant for each thing; a larger one gets one
 * sound for the whole flight, chosen by thresholds. Coin and Cash hold these rules, and the public
 * functions hand them the sounds of their kind.
 */
#include "ids/SoundIds.h"

#include "engine/core/Random.h"

namespace Tolvar::Sound {
namespace {

constexpr int COIN_THRESHOLD1 = 10, COIN_THRESHOLD2 = 20, COIN_THRESHOLD3 = 100;
constexpr int CASH_THRESHOLD1 = 15, CASH_THRESHOLD2 = 500;

/// The first three of a kind are for single things.
int OneOfThree(Id pFirst) {
    // Needs the three numbers to follow each other: from CoinAppear_01, which is 2109, the pick is
    // 2109, 2110 or 2111. The upper end, 2112, is already NormalMatch_01.
    return Engine::Random::Range(pFirst, pFirst + 3);
}

FlightSound Coin(int pCount, Id pSingle, Id pSmall, Id pMid, Id pBig) {
    if (pCount < COIN_THRESHOLD1) {
        return {OneOfThree(pSingle), false};
    }
    // 9 coins still sound one by one; 10 to 19 are small, 20 to 99 mid, and 100 or more big.
    return {pCount < COIN_THRESHOLD2 ? pSmall : pCount < COIN_THRESHOLD3 ? pMid : pBig, true};
}

FlightSound Cash(int pCount, Id pSingle, Id pSmall, Id pBig) {
    if (pCount < CASH_THRESHOLD1) {
        return {OneOfThree(pSingle), false};
    }
    // 15 to 499 are small, 500 or more big; cash has no sound in between.
    return {pCount < CASH_THRESHOLD2 ? pSmall : pBig, true};
}

}  // namespace

FlightSound GetCoinAppear(int pCount) {
    return Coin(pCount, CoinAppear_01, CoinAppearSmall, CoinAppearMid, CoinAppearBig);
}
FlightSound GetCoinCollected(int pCount) {
    return Coin(pCount, CoinCollected_01, CoinCollectedSmall, CoinCollectedMid, CoinCollectedBig);
}
FlightSound GetCashAppear(int pCount) {
    return Cash(pCount, CashAppear01, CashAppearSmall, CashAppearBig);
}
FlightSound GetCashCollected(int pCount) {
    return Cash(pCount, CashCollected01, CashCollectedSmall, CashCollectedBig);
}
FlightSound GetCupAppear(int) {
    // The count is left unused: one cup and fifty get the same sound, each cup its own.
    return {TopmatchCupappear, false};
}
FlightSound GetCupCollected(int) {
    return {TopmatchCupcollect, false};
}

int GetRandomCoinAppear() {
    return OneOfThree(CoinAppear_01);
}
int GetRandomCoinCollected() {
    return OneOfThree(CoinCollected_01);
}
int GetRandomCashAppear() {
    return OneOfThree(CashAppear01);
}
int GetRandomCashCollected() {
    return OneOfThree(CashCollected01);
}

}  // namespace Tolvar::Sound
