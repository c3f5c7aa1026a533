#pragma once

#include "framework/HVector3.h"

namespace Tolvar::Eliminate::BezierCurveUtil {

/// The length of a quadratic curve, in so many straight steps.
inline HMath::HInt CalculateBezier2Distance(const HMath::HVector3& pBegin, const HMath::HVector3& pCtrl,
                                            const HMath::HVector3& pEnd, int pIterations) {
    using HMath::HVector3;
    const HMath::HInt step = HMath::HInt(1) / pIterations;
    HMath::HInt share, length;
    HVector3 last = pBegin;
    for (int i = 0; i < pIterations; ++i) {
        share += step;
        const HVector3 next =
            HVector3::Lerp(HVector3::Lerp(pBegin, pCtrl, share), HVector3::Lerp(pCtrl, pEnd, share), share);
        length += HVector3::Distance(last, next);
        last = next;
    }
    return length;
}

}  // namespace Tolvar::Eliminate::BezierCurveUtil
