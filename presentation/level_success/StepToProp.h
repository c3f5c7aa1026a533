#pragma once

#include "presentation/level_success/LevelSuccessConfig.h"

namespace Tolvar::LevelSuccess {

class LSAgent;

/// One of the special pieces, by their weights.
CellType GetRandomProp(const LSAgent& pAgent);

/// Each remaining move flies from the counter onto a normal piece and becomes the special piece that was drawn for it.
class StepToProp {
public:
    explicit StepToProp(LSAgent& pAgent);
    ~StepToProp();
    StepToProp(const StepToProp&) = delete;
    bool IsOver(float pSeconds);

private:
    struct ItemView;

    void StepToPropOne();
    void FlyToBoard(Eliminate::GridPosition pTarget, CellType pProp);
    void Convert(ItemView& pItem);
    void Unlock(Eliminate::GridPosition pTarget) const;

    LSAgent& mAgent;
    const StepToPropConfig& mConfig;
    std::vector<Eliminate::GridPosition> mTargets;  // locked until their piece is there
    std::vector<std::unique_ptr<ItemView>> mItemViews;
    size_t mIndex = 0;           // of the next launch
    float mAcceleratorTime = 0;  // towards it
    float mCheckTime = 0;        // for which the board has been at rest
};

}  // namespace Tolvar::LevelSuccess
