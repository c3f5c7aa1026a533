#pragma once

#include "engine/async/Task.h"
#include "presentation/level_success/LevelSuccessConfig.h"

namespace Tolvar::LevelSuccess {

class LSAgent;

/// How the girl takes the coins of a bonus: the first one pleases her, her jar swallows each, and it is refilled when
/// it has enough for a larger look.
class GirlCollects {
public:
    explicit GirlCollects(LSAgent& pAgent);

    /// The coin is counted already.
    void OnCoin();
    /// pIsNextNear: another coin is about to come, so the jar stays ready.
    void OnEngineUpdate(float pDeltaTime, bool pIsNextNear);

private:
    const CoinCollectAnimConfig& Anim() const;
    /// Plays a clip on one of her skeletons; returns how long it is.
    float Play(const char* pPart, const std::string& pClip, bool pLoop, bool pReset = false) const;
    Engine::Task<> FirstCollect(CoinCollectAnimConfig pAnim);

    LSAgent& mAgent;
    bool mIsFirstCollectCoin = true;
    int mLastCoinLevel;
    float mCoinUpTime = 0;           // for which the jar still changes
    float mCoinCollectAnimTime = 0;  // for which it still swallows
    Engine::Routines mRoutines;
};

}  // namespace Tolvar::LevelSuccess
