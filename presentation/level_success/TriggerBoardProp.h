#pragma once

#include "presentation/behaviour_tree/Node.h"
#include "presentation/level_success/LevelSuccessConfig.h"

namespace ZelFramework {
class Value;
}

namespace Tolvar::LevelSuccess {

class LSAgent;

/// The special pieces on the board go off one after the other, and their coins fly to the girl.
class TriggerBoardProp final : public BT::Cloneable<TriggerBoardProp, BT::ActionNode> {
public:
    explicit TriggerBoardProp(LSAgent& pAgent);
    ~TriggerBoardProp() override;
    TriggerBoardProp(const TriggerBoardProp& pOther) : TriggerBoardProp(pOther.mAgent) {}

private:
    struct Coin;

    void OnInitialize(BT::IContext&, BT::IAgent&) override;
    BT::NodeState OnUpdate(BT::IContext&, BT::IAgent&) override;
    void OnTerminate(BT::IContext&, BT::IAgent&) override;

    void TriggerAllProp();
    void OnAutoTriggerProp(int, const ZelFramework::Value& pProp, const ZelFramework::Value& pPlace);
    void OnEliminateCoin(int, const ZelFramework::Value&, const ZelFramework::Value&);
    void LaunchCoin(Eliminate::GridPosition pFrom, float pDelay);
    void OnCoinArrived();
    void PlayGirlAnim(const std::string& pClip, bool pLoop) const;

    LSAgent& mAgent;
    const TriggerBoardPropConfig& mConfig;
    std::vector<std::unique_ptr<Coin>> mCoins;
    float mCollectTime = 0;  // for which the girl is still glad
    float mCheckTime = 0;    // for which everything has been at rest
};

}  // namespace Tolvar::LevelSuccess
