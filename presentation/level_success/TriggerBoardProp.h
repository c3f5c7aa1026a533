#pragma once

#include "presentation/level_success/GirlCollects.h"
#include "presentation/rewards/FrameAnim.h"

namespace ZelFramework {
class Value;
}

namespace Tolvar::LevelSuccess {

/// The special pieces on the board go off one after the other, and their coins fly to the girl.
class TriggerBoardProp {
public:
    explicit TriggerBoardProp(LSAgent& pAgent);
    ~TriggerBoardProp();
    TriggerBoardProp(const TriggerBoardProp&) = delete;
    bool IsOver(float pSeconds);

private:
    class CoinView;

    void TriggerAllProp();
    void OnAutoTriggerProp(int, const ZelFramework::Value& pProp, const ZelFramework::Value& pPlace);
    void OnEliminateCoin(int, const ZelFramework::Value&, const ZelFramework::Value&);
    void FlyCoin(Eliminate::GridPosition pFrom, float pDelay);
    void OnSingleCoinArrivedGirl();
    void OnAllCompleted();

    LSAgent& mAgent;
    const TriggerBoardPropConfig& mConfig;
    std::vector<FrameLoop::Frames> mAtlas;  // the turns of a coin
    std::vector<std::unique_ptr<CoinView>> mCoinViews;
    GirlCollects mGirl;
    float mCheckTime = 0;  // for which everything has been at rest
};

}  // namespace Tolvar::LevelSuccess
