#pragma once

#include "framework/HInt.h"

#include <glm/vec3.hpp>

#include <array>
#include <string>

namespace HMath {

/// A whole-number angle: Value / Multipler radians.
struct HArgs {
    int32_t Value = 0;
    uint32_t Multipler = 10'000;

    static const HArgs zero, half_pi, pi, two_pi, one_sixth_pi, one_third_pi, two_thirds_pi, five_sixth_pi;

    float ConvertToFloat() const { return static_cast<float>(Value) / static_cast<float>(Multipler); }
    int ConvertViewAngle() const;  ///< whole degrees
    std::string ToString() const {
        return "Value:" + std::to_string(Value) + " Multipler:" + std::to_string(Multipler);
    }

    // Comparing throws for different multiplers.
    std::strong_ordering operator<=>(const HArgs& pOther) const;
    bool operator==(const HArgs& pOther) const { return (*this <=> pOther) == 0; }
    /// Compares without throwing: angles with different multiplers are different.
    bool Equals(const HArgs& pOther) const { return Value == pOther.Value && Multipler == pOther.Multipler; }
};

inline constexpr HArgs HArgs::zero{0};
inline constexpr HArgs HArgs::half_pi{15'708};
inline constexpr HArgs HArgs::pi{31'416};
inline constexpr HArgs HArgs::two_pi{62'832};
inline constexpr HArgs HArgs::one_sixth_pi{5'236};
inline constexpr HArgs HArgs::one_third_pi{10'472};
inline constexpr HArgs HArgs::two_thirds_pi{20'944};
inline constexpr HArgs HArgs::five_sixth_pi{26'180};

/// The functions of deterministic logic; recorded levels depend on their exact results.
namespace HMathUtil {

/// Newton's steps from the value itself, one more than allowed: right up to about 3,600 with 8, too large above.
/// Throws for a negative value.
HInt Sqrt(HInt pValue, int pMaxInteratorCount);
HArgs Acos(HInt pCosValue);

constexpr HInt Clamp(HInt pValue, HInt pMin, HInt pMax) {
    return pValue < pMin ? pMin : pValue > pMax ? pMax : pValue;
}
constexpr HInt Lerp(HInt pFrom, HInt pTo, HInt pShare) {
    return pFrom + (pTo - pFrom) * pShare;
}
constexpr HInt Max(HInt pLeft, HInt pRight) {
    return pLeft > pRight ? pLeft : pRight;
}
constexpr HInt Min(HInt pLeft, HInt pRight) {
    return pLeft > pRight ? pRight : pLeft;
}
constexpr HInt Abs(HInt pValue) {
    return pValue < 0 ? -pValue : pValue;
}

}  // namespace HMathUtil

/// A point or a direction in the space of deterministic logic.
struct HVector3 {
    HInt x, y, z;

    constexpr HVector3() = default;
    constexpr HVector3(HInt pX, HInt pY, HInt pZ) : x(pX), y(pY), z(pZ) {}
    explicit HVector3(const glm::vec3& pVector) : x(pVector.x), y(pVector.y), z(pVector.z) {}

    static const HVector3 zero, one, right, left, up, down, front, back;

    friend constexpr HVector3 operator+(const HVector3& a, const HVector3& b) {
        return {a.x + b.x, a.y + b.y, a.z + b.z};
    }
    friend constexpr HVector3 operator-(const HVector3& a, const HVector3& b) {
        return {a.x - b.x, a.y - b.y, a.z - b.z};
    }
    constexpr HVector3 operator-() const { return {-x, -y, -z}; }
    friend constexpr HVector3 operator*(const HVector3& a, HInt b) { return {a.x * b, a.y * b, a.z * b}; }
    friend constexpr HVector3 operator*(HInt a, const HVector3& b) { return b * a; }
    friend constexpr HVector3 operator/(const HVector3& a, HInt b) { return {a.x / b, a.y / b, a.z / b}; }
    constexpr bool operator==(const HVector3&) const = default;
    /// x, y, z, and zero beyond them.
    constexpr HInt operator[](int pIndex) const {
        return pIndex == 0 ? x : pIndex == 1 ? y : pIndex == 2 ? z : HInt::zero;
    }

    static constexpr HInt Dot(const HVector3& a, const HVector3& b) { return a.x * b.x + a.y * b.y + a.z * b.z; }
    static constexpr HVector3 Cross(const HVector3& a, const HVector3& b) {
        return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x};
    }
    static HArgs Angle(const HVector3& pFrom, const HVector3& pTo);
    static constexpr HVector3 Lerp(const HVector3& a, const HVector3& b, HInt pShare) { return a + (b - a) * pShare; }
    static HInt Distance(const HVector3& a, const HVector3& b) { return (a - b).magnitude(); }

    constexpr HInt sqrtMagnitude() const { return Dot(*this, *this); }  ///< the square of the length, whatever it says
    HInt magnitude() const { return HMathUtil::Sqrt(sqrtMagnitude(), 8); }
    HVector3 normalized() const;  ///< zero for what is too short to have a length

    glm::vec3 ConvertViewVector3() const { return {x.RawFloat(), y.RawFloat(), z.RawFloat()}; }
    std::array<int64_t, 3> ConvertLongArray() const { return {x.ScaleValue(), y.ScaleValue(), z.ScaleValue()}; }
    std::string ToString() const { return "(" + x.ToString() + ", " + y.ToString() + ", " + z.ToString() + ")"; }
};

inline constexpr HVector3 HVector3::zero{0, 0, 0};
inline constexpr HVector3 HVector3::one{1, 1, 1};
inline constexpr HVector3 HVector3::right{1, 0, 0};
inline constexpr HVector3 HVector3::left{-1, 0, 0};
inline constexpr HVector3 HVector3::up{0, 1, 0};
inline constexpr HVector3 HVector3::down{0, -1, 0};
inline constexpr HVector3 HVector3::front{0, 0, 1};
inline constexpr HVector3 HVector3::back{0, 0, -1};

}  // namespace HMath

template <>
struct std::hash<HMath::HVector3> {
    size_t operator()(const HMath::HVector3& pVector) const noexcept { return std::hash<HMath::HInt>()(pVector.x); }
};
template <>
struct std::hash<HMath::HArgs> {
    size_t operator()(const HMath::HArgs& pAngle) const noexcept { return static_cast<uint32_t>(pAngle.Value); }
};
