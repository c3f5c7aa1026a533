#pragma once

#include <vector>

namespace Engine {

/// A value over time: cubic Hermite between keys, the first and last value outside them.
class Curve {
public:
    struct Key {
        float Time = 0;
        float Value = 0;
        float InTangent = 0;
        float OutTangent = 0;
        /// How far the tangents reach, as parts of the segment; they count only where Weighted is set.
        float InWeight = 0;
        float OutWeight = 0;
        bool Weighted = false;
    };

    /// The keys in the order of their times. An infinite tangent holds the earlier key's value up to the later one.
    std::vector<Key> Keys;

    bool Empty() const { return Keys.empty(); }

    /// pDefault when there are no keys.
    float Evaluate(float pTime, float pDefault = 0) const;

    static Curve Constant(float pValue);
    static Curve Linear(float pTimeA, float pValueA, float pTimeB, float pValueB);
    /// Flat at both ends.
    static Curve EaseInOut(float pTimeA, float pValueA, float pTimeB, float pValueB);
};

}  // namespace Engine
