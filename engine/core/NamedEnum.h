#pragma once

#include "engine/core/Strings.h"

#include <charconv>
#include <optional>
#include <string>
#include <string_view>
#include <type_traits>
#include <utility>

/// An enumeration with numbers of its own, or more than 60 of them: its values know their names, too.
#define NAMED_ENUM(pName, ...)                               \
    enum class pName : int { __VA_ARGS__ };                  \
    inline constexpr std::string_view EnumeratorsOf(pName) { \
        return #__VA_ARGS__;                                 \
    }                                                        \
    static_assert(true)

/// An enumeration like NAMED_ENUM, for numbers that tables and scripts know, too: its values count as int wherever one
/// is wanted. In a namespace of their own, where they are called `Sound::Hammer`.
#define NAMED_NUMBERS(pName, ...)                            \
    enum pName : int { __VA_ARGS__ };                        \
    inline constexpr std::string_view EnumeratorsOf(pName) { \
        return #__VA_ARGS__;                                 \
    }                                                        \
    static_assert(true)

/// Names of enumerators, for logs, data files and scripts. Every enumeration has them that counts from 0:
///
///     enum class Mode { Once, Loop };
///     NameOf(Mode::Loop) == "Loop"
namespace Engine {

/// Only for EnumeratorsOf.
template <class T, T... Values>
constexpr std::string_view EnumeratorsAmong() {
    std::string_view text = __PRETTY_FUNCTION__;  // "… T ...Values = {Mode::Once, Mode::Loop, (Mode)2, …}; …"
    text.remove_prefix(text.find("Values = {") + 10);
    return text.substr(0, text.find(", ("));
}

/// "Once, Loop"; names may stand behind that of their enumeration.
template <class T>
requires std::is_enum_v<T>
constexpr std::string_view EnumeratorsOf(T) {
    constexpr std::string_view names = []<int... Numbers>(std::integer_sequence<int, Numbers...>) {
        return EnumeratorsAmong<T, static_cast<T>(Numbers)...>();
    }
    (std::make_integer_sequence<int, 64>());
    static_assert(names.find('}') == names.npos && names.front() != '(', "make this one a NAMED_ENUM");
    return names;
}

/// Calls pVisit(name, value) for each, or until it returns true.
template <class T, class Visit>
void VisitEnumerators(Visit&& pVisit) {
    std::string_view rest = EnumeratorsOf(T{});
    for (int value = 0; !rest.empty(); ++value) {
        const size_t end = rest.find(',');
        std::string_view name = rest.substr(0, end);
        rest.remove_prefix(end == std::string_view::npos ? rest.size() : end + 1);
        const size_t equals = name.find('=');
        if (equals != std::string_view::npos) {
            const std::string_view number = Trimmed(name.substr(equals + 1));
            std::from_chars(number.data(), number.data() + number.size(), value);
        }
        name = Trimmed(name.substr(0, equals));
        name.remove_prefix(name.rfind(':') + 1);
        if constexpr (std::is_void_v<std::invoke_result_t<Visit, std::string_view, T>>) {
            pVisit(name, static_cast<T>(value));
        } else if (pVisit(name, static_cast<T>(value))) {
            return;
        }
    }
}

/// The name of a value, or its number when it has no name.
template <class T>
requires std::is_enum_v<T> std::string NameOf(T pValue) {
    std::string found = std::to_string(static_cast<int>(pValue));
    VisitEnumerators<T>([&](std::string_view pName, T pOther) { return pOther == pValue && !(found = pName).empty(); });
    return found;
}

/// Finds an enumerator by its name, in capitals or not.
template <class T>
std::optional<T> ParseEnum(std::string_view pName) {
    std::optional<T> found;
    VisitEnumerators<T>([&](std::string_view pOther, T pValue) {
        if (EqualIgnoringCase(pOther, pName)) {
            found = pValue;
        }
        return found.has_value();
    });
    return found;
}

}  // namespace Engine
