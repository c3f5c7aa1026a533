/*
 * Holds the angle and length functions that are too long for the header. Angle divides the dot
 * product by both lengths and looks the cosine up in the table of Acos, while normalized scales by
 * the inverse length. Both get their lengths from Sqrt, so a change there alters their results
 * too.
 */
#include "framework/HVector3.h"

#include <cmath>
#include <numbers>

namespace HMath {

int HArgs::ConvertViewAngle() const {
    // Rounds instead of cutting: 7853 is about 44.99 degrees and gives 45.
    return static_cast<int>(std::nearbyint(static_cast<double>(ConvertToFloat()) / std::numbers::pi * 180.0));
}

std::strong_ordering HArgs::operator<=>(const HArgs& pOther) const {
    if (Multipler != pOther.Multipler) {
        throw std::invalid_argument("HArgs Multipler is different!");
    }
    return Value <=> pOther.Value;
}

namespace HMathUtil {

HInt Sqrt(HInt pValue, int pMaxInteratorCount) {
    if (pValue < 0) {
        throw std::domain_error("square root of a negative number");
    }
    if (pValue == 0) {
        return 0;
    }
    HInt root = pValue;
    for (int i = 1;; ++i) {
        const HInt next = (root + pValue / root) >> 1;
        if (i > pMaxInteratorCount || next == root) {
            return next;
        }
        root = next;
    }
}

HArgs Acos(HInt pCosValue) {
    constexpr int Half = 512;
    static const auto sTable = [] {
        std::array<int32_t, 2 * Half + 1> table;
        for (size_t i = 0; i < table.size(); ++i) {
            table[i] = static_cast<int32_t>(std::lround(std::acos(static_cast<double>(i) / Half - 1) * 10'000));
        }
        return table;
    }();
    // Cosines from -1 to 1 map to entries 0 to 1024: 0.5 gives 768, which holds 10472. Clamping
    // catches quotients that rounding pushed past 1.
    const HInt place = Clamp(HInt(Half) * pCosValue + Half, 0, 2 * Half);
    return {sTable[static_cast<size_t>(place.RawInt())]};
}

}  // namespace HMathUtil

HArgs HVector3::Angle(const HVector3& pFrom, const HVector3& pTo) {
    const HInt lengths = pFrom.magnitude() * pTo.magnitude();
    return lengths == 0 ? HArgs::zero : HMathUtil::Acos(Dot(pFrom, pTo) / lengths);
}

HVector3 HVector3::normalized() const {
    const HInt length = magnitude();
    // One cut inverse serves all three parts, so results can fall a bit short: 3 * (1 / 3) is
    // 262143 raw, not 262144.
    return length <= 0 ? zero : *this * (HInt::one / length);
}

}  // namespace HMath
