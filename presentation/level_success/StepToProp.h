#pragma once

#include "presentation/behaviour_tree/Node.h"
#include "presentation/level_success/LevelSuccessConfig.h"

namespace Tolvar {
class RewardItemView;
}

namespace Tolvar::LevelSuccess {

class LSAgent;

/// One of the special pieces, by their weights.
CellType GetRandomProp(const StepToPropConfig& pConfig);

/// Each remaining move flies from the counter onto a normal piece and becomes the special piece that was drawn for it.
class StepToProp final : public BT::Cloneable<StepToProp, BT::ActionNode> {
public:
    explicit StepToProp(LSAgent& pAgent);
    ~StepToProp() override;
    StepToProp(const StepToProp& pOther) : StepToProp(pOther.mAgent) {}

private:
    struct Flying;

    void OnInitialize(BT::IContext&, BT::IAgent&) override;
    BT::NodeState OnUpdate(BT::IContext&, BT::IAgent&) override;
    void OnTerminate(BT::IContext&, BT::IAgent&) override;
    void Launch(size_t pIndex);
    void Convert(const Flying& pFlying);

    LSAgent& mAgent;
    const StepToPropConfig& mConfig;
    std::vector<Eliminate::GridPosition> mTargets;  // locked until their piece is there
    std::vector<Flying> mFlying;
    size_t mLaunched = 0;
    float mAcceleratorTime = 0;  // towards the next launch
    float mCheckTime = 0;        // for which the board has been at rest
};

}  // namespace Tolvar::LevelSuccess
