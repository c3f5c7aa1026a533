/*
 * Evaluates keyed curves and builds simple ones. Evaluate() looks for the two keys around a time
 * and blends them with the Hermite polynomials, or hands over to Weighted() when either key has
 * weights, since time then no longer runs evenly along the segment and has to be searched for.
 */
#include "engine/core/Curve.h"

#include <algorithm>
#include <cmath>

namespace Engine {
namespace {

float Bezier(float pA, float pB, float pC, float pD, float pT) {
    float rest = 1 - pT;
    return rest * rest * rest * pA + 3 * rest * rest * pT * pB + 3 * rest * pT * pT * pC + pT * pT * pT * pD;
}

// The segment as a Bezier curve in the plane: find where it passes the time, then read its value there.
float Weighted(const Curve::Key& pFrom, const Curve::Key& pTo, float pPart) {
    float span = pTo.Time - pFrom.Time;
    // A side without weights reaches a third, the length at which a Bezier segment equals the
    // Hermite one. Clamping to 0 to 1 keeps time from running backwards along the segment, which
    // the search below relies on.
    float out = pFrom.Weighted ? std::clamp(pFrom.OutWeight, 0.0f, 1.0f) : 1.0f / 3;
    float in = pTo.Weighted ? std::clamp(pTo.InWeight, 0.0f, 1.0f) : 1.0f / 3;
    float low = 0;
    float high = 1;
    // Each round halves the range, so 24 leave about 6e-8, near the precision of a float.
    for (int i = 0; i < 24; ++i) {
        float middle = (low + high) / 2;
        (Bezier(0, out, 1 - in, 1, middle) < pPart ? low : high) = middle;
    }
    // The inner points lie on the tangents: with a reach of 1/3, a span of 3 and a tangent of 2,
    // the second is 2 above the first.
    return Bezier(pFrom.Value, pFrom.Value + out * span * pFrom.OutTangent, pTo.Value - in * span * pTo.InTangent,
                  pTo.Value, low);
}

}  // namespace

float Curve::Evaluate(float pTime, float pDefault) const {
    if (Keys.empty()) {
        return pDefault;
    }
    // Strictly later, so a time that equals a key's starts the segment at that key, and of two
    // keys at one time the latter wins. It also makes the span below greater than 0.
    auto next = std::find_if(Keys.begin(), Keys.end(), [pTime](const Key& pKey) { return pKey.Time > pTime; });
    if (next == Keys.begin()) {
        return Keys.front().Value;
    }
    if (next == Keys.end()) {
        return Keys.back().Value;
    }
    const Key& from = next[-1];
    const Key& to = *next;
    float span = to.Time - from.Time;
    // Must come before the formulas, where infinity times 0 would give NaN.
    if (std::isinf(from.OutTangent) || std::isinf(to.InTangent)) {
        return from.Value;
    }
    float t = (pTime - from.Time) / span;
    if (from.Weighted || to.Weighted) {
        return Weighted(from, to, t);
    }
    float t2 = t * t;
    float t3 = t2 * t;
    // Tangents are per unit of time while t runs from 0 to 1, hence the factor span. From 0 to 10
    // with flat tangents, t = 0.25 gives 0.15625 * 10 = 1.5625.
    return (2 * t3 - 3 * t2 + 1) * from.Value + (t3 - 2 * t2 + t) * span * from.OutTangent +
           (3 * t2 - 2 * t3) * to.Value + (t3 - t2) * span * to.InTangent;
}

Curve Curve::Constant(float pValue) {
    return EaseInOut(0, pValue, 1, pValue);
}

Curve Curve::Linear(float pTimeA, float pValueA, float pTimeB, float pValueB) {
    // Equal times would divide by zero. With slope 0 the curve is a jump: the first value before
    // that time, the second from it on.
    float slope = pTimeB == pTimeA ? 0 : (pValueB - pValueA) / (pTimeB - pTimeA);
    return {{{.Time = pTimeA, .Value = pValueA, .InTangent = slope, .OutTangent = slope},
             {.Time = pTimeB, .Value = pValueB, .InTangent = slope, .OutTangent = slope}}};
}

Curve Curve::EaseInOut(float pTimeA, float pValueA, float pTimeB, float pValueB) {
    return {{{.Time = pTimeA, .Value = pValueA}, {.Time = pTimeB, .Value = pValueB}}};
}

}  // namespace Engine
