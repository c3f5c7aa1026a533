#pragma once

#include "board/model/ComponentList.h"

#include <array>
#include <bit>
#include <cstdint>
#include <string>
#include <string_view>

namespace Tolvar::Eliminate {

template <class T>
inline constexpr size_t ComponentIndex = ComponentTypes::IndexOf<T>;

/// The component's name as it is written in the code.
std::string_view ComponentName(size_t pIndex);

/// A set of component types: what an entity carries, or what a group asks for.
class Matcher {
public:
    constexpr bool Has(size_t pIndex) const { return mWords[pIndex / 64] >> pIndex % 64 & 1; }
    constexpr void Add(size_t pIndex) { mWords[pIndex / 64] |= uint64_t(1) << pIndex % 64; }
    constexpr void Remove(size_t pIndex) { mWords[pIndex / 64] &= ~(uint64_t(1) << pIndex % 64); }

    /// Whether something that carries pCarried has all that this asks for.
    constexpr bool Matches(const Matcher& pCarried) const {
        uint64_t missing = 0;
        for (size_t i = 0; i < mWords.size(); ++i) {
            missing |= mWords[i] & ~pCarried.mWords[i];
        }
        return missing == 0;
    }

    /// Calls pVisit with every number, in ascending order.
    template <class Visit>
    constexpr void ForEach(Visit&& pVisit) const {
        for (size_t i = 0; i < mWords.size(); ++i) {
            for (uint64_t rest = mWords[i]; rest; rest &= rest - 1) {
                pVisit(i * 64 + static_cast<size_t>(std::countr_zero(rest)));
            }
        }
    }

    constexpr bool operator==(const Matcher&) const = default;
    std::string ToString() const;  ///< the names

private:
    std::array<uint64_t, (ComponentTypes::Size + 63) / 64> mWords{};
};

/// Entities that carry all of these: AllOf<Cell, IsMovable>.
template <class... Types>
inline constexpr Matcher AllOf = [] {
    Matcher matcher;
    (matcher.Add(ComponentIndex<Types>), ...);
    return matcher;
}();

}  // namespace Tolvar::Eliminate
