#pragma once

#include "framework/HVector3.h"

#include <glm/geometric.hpp>

#include <array>

/// Curves that things fly along, for what is shown and, in fixed point, for the rules. A t beyond 0 to 1 goes on with
/// the curve.
namespace Tolvar::Eliminate::BezierCurveUtil {

/// The products are rounded, and recorded levels depend on each of them: they stay in this order.
template <class Vector, class Number>
Vector GetBezier2Pos(Number t, const Vector& pBegin, const Vector& pCtrl, const Vector& pEnd) {
    const Number rest = Number(1) - t;
    const Number a = rest * rest;
    const Number b = (t + t) * rest;
    const Number c = t * t;
    return (pBegin * a + pCtrl * b) + pEnd * c;
}

inline HMath::HInt Distance(const HMath::HVector3& a, const HMath::HVector3& b) {
    return HMath::HVector3::Distance(a, b);
}
inline float Distance(const glm::vec3& a, const glm::vec3& b) {
    return glm::distance(a, b);
}

/// About the length of a curve, in so many straight steps, at least one.
template <class Vector>
auto CalculateBezier2Distance(const Vector& pBegin, const Vector& pCtrl, const Vector& pEnd, int pIterations) {
    using Number = decltype(Distance(pBegin, pEnd));
    const int steps = pIterations < 2 ? 1 : pIterations;
    const Number step = Number(1) / Number(steps);
    Number t(0), length(0);
    Vector last = pBegin;
    for (int i = 0; i < steps; ++i) {
        t = t + step;
        const Vector next = GetBezier2Pos(t, pBegin, pCtrl, pEnd);
        length = length + Distance(last, next);
        last = next;
    }
    return length;
}

}  // namespace Tolvar::Eliminate::BezierCurveUtil

namespace Tolvar::Eliminate {

/// A curve to fly along: from the first point to the last one, drawn towards those between them.
struct BezierCurve2 {
    std::array<glm::vec3, 3> mCtrlPos{};

    glm::vec3 GetPos(float t) const { return BezierCurveUtil::GetBezier2Pos(t, mCtrlPos[0], mCtrlPos[1], mCtrlPos[2]); }
};
struct BezierCurve3 {
    std::array<glm::vec3, 4> mCtrlPos{};

    glm::vec3 GetPos(float t) const {
        const float rest = 1 - t;
        return mCtrlPos[0] * (rest * (rest * rest)) + mCtrlPos[1] * (rest * (3 * t * rest)) +
               mCtrlPos[2] * (rest * (3 * t * t)) + mCtrlPos[3] * (t * t * t);
    }
};

}  // namespace Tolvar::Eliminate
