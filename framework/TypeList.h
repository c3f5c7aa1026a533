#pragma once

#include <cstddef>
#include <type_traits>

namespace ZelFramework {

/// Types in a fixed order; their positions serve as their numbers.
template <class... Types>
struct TypeList {
    static constexpr size_t Size = sizeof...(Types);

    template <class T>
    static constexpr bool Contains = (std::is_same_v<T, Types> || ...);

    template <class T>
    static constexpr size_t IndexOf = [] {
        static_assert(Contains<T>, "the type is not in the list");
        size_t index = 0;
        (void)((std::is_same_v<T, Types> || (++index, false)) || ...);
        return index;
    }();
};

}  // namespace ZelFramework
