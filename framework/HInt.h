#pragma once

#include <cmath>
#include <compare>
#include <concepts>
#include <cstdint>
#include <functional>
#include <limits>
#include <stdexcept>
#include <string>

namespace HMath {

/// The number of all deterministic game logic: 64 bits, 18 of them behind the point. The same operations give the same
/// bits on every machine, whatever overflows wraps, and products, quotients and right shifts lose their last digits
/// towards zero. Floats are for the edges only: settings coming in, places on the screen going out.
class HInt {
public:
    static constexpr int BIT_MOVE_COUNT = 18;
    static constexpr int64_t SCALE_FACTOR = int64_t{1} << BIT_MOVE_COUNT;

    constexpr HInt() = default;
    constexpr HInt(int pValue) : mScaleValue(pValue * SCALE_FACTOR) {}
    /// Ties go to the even neighbour; what no HInt can hold becomes the nearest one, and what is no number zero.
    explicit HInt(float pValue) {
        const double scaled = std::nearbyint(static_cast<double>(pValue * static_cast<float>(SCALE_FACTOR)));
        if (scaled >= 0x1p63) {
            mScaleValue = std::numeric_limits<int64_t>::max();
        } else if (scaled < -0x1p63) {
            mScaleValue = std::numeric_limits<int64_t>::min();
        } else if (!std::isnan(scaled)) {
            mScaleValue = static_cast<int64_t>(scaled);
        }
    }
    /// No other number says whether it is a value or raw bits.
    template <std::integral T>
    HInt(T) = delete;
    HInt(double) = delete;

    static constexpr HInt FromRaw(int64_t pRaw) {
        HInt result;
        result.mScaleValue = pRaw;
        return result;
    }
    constexpr int64_t ScaleValue() const { return mScaleValue; }

    constexpr int RawInt() const { return static_cast<int>(mScaleValue / SCALE_FACTOR); }
    constexpr float RawFloat() const {
        return static_cast<float>(mScaleValue) * (1.0f / static_cast<float>(SCALE_FACTOR));
    }

    static const HInt zero;
    static const HInt one;

    friend constexpr HInt operator+(HInt pLeft, HInt pRight) { return Wrap(pLeft.Bits() + pRight.Bits()); }
    friend constexpr HInt operator-(HInt pLeft, HInt pRight) { return Wrap(pLeft.Bits() - pRight.Bits()); }
    constexpr HInt operator-() const { return Wrap(0 - Bits()); }
    friend constexpr HInt operator*(HInt pLeft, HInt pRight) {
        return Wrap(pLeft.Bits() * pRight.Bits()) >> BIT_MOVE_COUNT;
    }
    /// Throws for a divisor of zero.
    friend constexpr HInt operator/(HInt pLeft, HInt pRight) {
        if (pRight.mScaleValue == 0) {
            throw std::domain_error("division by zero");
        }
        const HInt dividend = pLeft << BIT_MOVE_COUNT;
        return pRight.mScaleValue == -1 ? -dividend : FromRaw(dividend.mScaleValue / pRight.mScaleValue);
    }
    constexpr HInt operator<<(int pCount) const { return Wrap(Bits() << (pCount & 63)); }
    constexpr HInt operator>>(int pCount) const {
        return mScaleValue >= 0 ? FromRaw(mScaleValue >> (pCount & 63))
                                : -FromRaw((-*this).mScaleValue >> (pCount & 63));
    }

    constexpr HInt& operator+=(HInt pOther) { return *this = *this + pOther; }
    constexpr HInt& operator-=(HInt pOther) { return *this = *this - pOther; }
    constexpr HInt& operator*=(HInt pOther) { return *this = *this * pOther; }
    constexpr HInt& operator/=(HInt pOther) { return *this = *this / pOther; }

    constexpr auto operator<=>(const HInt&) const = default;

    std::string ToString() const { return std::to_string(RawFloat()); }

private:
    constexpr uint64_t Bits() const { return static_cast<uint64_t>(mScaleValue); }
    static constexpr HInt Wrap(uint64_t pBits) { return FromRaw(static_cast<int64_t>(pBits)); }

    int64_t mScaleValue = 0;
};

inline constexpr HInt HInt::zero = 0;
inline constexpr HInt HInt::one = 1;

}  // namespace HMath

template <>
struct std::hash<HMath::HInt> {
    size_t operator()(HMath::HInt pValue) const noexcept {
        const auto bits = static_cast<uint64_t>(pValue.ScaleValue());
        return static_cast<uint32_t>(bits ^ bits >> 32);
    }
};
