#pragma once

#include <string_view>

/// An enumeration whose values know their names, for logs, data files and scripts. framework/NamedEnum.h reads them.
#define NAMED_ENUM(pName, ...)                               \
    enum class pName : int { __VA_ARGS__ };                  \
    inline constexpr std::string_view EnumeratorsOf(pName) { \
        return #__VA_ARGS__;                                 \
    }                                                        \
    static_assert(true)

/// The same for numbers that tables and scripts know, too: they count as int wherever one is wanted. In a namespace of
/// their own, where they are called `Sound::Hammer`.
#define NAMED_NUMBERS(pName, ...)                            \
    enum pName : int { __VA_ARGS__ };                        \
    inline constexpr std::string_view EnumeratorsOf(pName) { \
        return #__VA_ARGS__;                                 \
    }                                                        \
    static_assert(true)
