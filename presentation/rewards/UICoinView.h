#pragma once

#include "presentation/rewards/FrameAnim.h"
#include "presentation/rewards/RewardItemViewBase.h"

namespace Tolvar {

/// A coin of the interface that turns.
class UICoinView : public RewardItemViewBase {
public:
    /// As large as those on the board.
    UICoinView();

    void Play_RotateAnim(float pDuration);
    void OnEngineUpdate(float pDeltaTime) override;

private:
    FrameLoop mFrames;
};

}  // namespace Tolvar
