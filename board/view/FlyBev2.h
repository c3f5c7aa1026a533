#pragma once

#include "board/view/ThrowBev.h"

namespace Tolvar::Eliminate {

struct FlyBev2Config : FlyBev1Config {
    int Velocity = 1000;                       ///< thousandths of a unit a second
    std::array<int, 2> TimeRange = {0, 1000};  ///< in milliseconds, whatever the way is
    float CtrlPointYOffset = 0;                ///< how far above its beginning the way bends
    float CtrlPointXRatio = 0.5f;              ///< and after which share of its width

    void Describe(Engine::Fields& pFields);
};

/// A flight that finds its way itself, and takes as long as that asks for.
class FlyBev2 : public ThrowBev {
public:
    void Fly(const FlyBev2Config& pConfig, const glm::vec3& pBegin, const glm::vec3& pEnd, float pDelayBegin = 0,
             float pDelayEnd = 0);
};

}  // namespace Tolvar::Eliminate
