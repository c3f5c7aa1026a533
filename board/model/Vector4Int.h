#pragma once

#include <cstdint>
#include <string>

namespace Engine {
class DataNode;
}

namespace Tolvar::Eliminate {

/// The four ratios of the difficulty, in ten-thousandths. What they do to new pieces is told in DDAApi. Arithmetic works
/// on each of them and wraps; files give them as a list of four.
struct Vector4Int {
    static constexpr int MULTIPLIER = 10'000;  ///< stands for 1
    static const Vector4Int Zero;

    int x = 0, y = 0, z = 0, w = 0;

    bool operator==(const Vector4Int&) const = default;
    int GetHashCode() const { return x ^ y ^ z ^ w; }
    std::string ToString() const;

    Vector4Int operator+(const Vector4Int& pOther) const {
        return {Wrap(int64_t{x} + pOther.x), Wrap(int64_t{y} + pOther.y), Wrap(int64_t{z} + pOther.z),
                Wrap(int64_t{w} + pOther.w)};
    }
    Vector4Int operator-(const Vector4Int& pOther) const { return *this + pOther * -1; }
    Vector4Int operator*(int pFactor) const {
        return {Wrap(int64_t{x} * pFactor), Wrap(int64_t{y} * pFactor), Wrap(int64_t{z} * pFactor),
                Wrap(int64_t{w} * pFactor)};
    }
    /// Towards zero; by 0 it gives 0.
    Vector4Int operator/(int pDivisor) const {
        const int64_t by = pDivisor;
        return by == 0 ? Vector4Int() : Vector4Int{Wrap(x / by), Wrap(y / by), Wrap(z / by), Wrap(w / by)};
    }

private:
    static constexpr int Wrap(int64_t pValue) { return static_cast<int>(pValue); }
};

inline constexpr Vector4Int Vector4Int::Zero{};

void ReadValue(const Engine::DataNode& pNode, Vector4Int& pValue);

}  // namespace Tolvar::Eliminate
