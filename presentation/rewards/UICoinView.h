#pragma once

#include "presentation/rewards/FrameAnim.h"
#include "presentation/rewards/RewardItemViewBase.h"

namespace Tolvar {

/// A coin of the interface that turns.
class UICoinView : public RewardItemViewBase {
public:
    /// Makes a coin as large as those on the board.
    UICoinView();

    void Play_RotateAnim(float pDuration);
    /// Straight on; the curve gives units a second, by the part of the way that it has gone.
    void Play_LineAnim(const glm::vec3& pBegin, const glm::vec3& pEnd, const Engine::Curve& pVelocity,
                       std::function<void()> pCompleted);
    void OnEngineUpdate(float pDeltaTime) override;

private:
    struct Line {
        glm::vec3 Begin, End;
        Engine::Curve Velocity;
        std::function<void()> Completed;
        float Way = 0;  // that it has gone
    };
    void MoveOn(float pDeltaTime);

    FrameLoop mFrames;
    std::optional<Line> mLine;
};

}  // namespace Tolvar
