#pragma once

namespace Engine {

// clang-format off
/// How a change goes from 0 to 1. In starts slowly, Out ends slowly.
enum class Ease {
    Linear, InSine, OutSine, InOutSine, InQuad, OutQuad, InOutQuad, InCubic, OutCubic, InOutCubic, InQuart, OutQuart,
    InOutQuart, InQuint, OutQuint, InOutQuint, InExpo, OutExpo, InOutExpo, InCirc, OutCirc, InOutCirc, InBack, OutBack,
    InOutBack, InElastic, OutElastic, InOutElastic, InBounce, OutBounce, InOutBounce
};
// clang-format on

/// pTime from 0 to 1. pOvershoot is how far the Back family goes too far.
float Evaluate(Ease pEase, float pTime, float pOvershoot = 1.70158f);

}  // namespace Engine
