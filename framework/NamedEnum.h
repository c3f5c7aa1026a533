/*
 * Turns enum values into names and back by parsing the text that EnumeratorsOf returns for the
 * type. VisitEnumerators walks that text from left to right on every call and keeps no table.
 * NameOf and ParseEnum are visitors on top of it that stop at their first match.
 */
#pragma once

#include "engine/core/NamedEnum.h"

#include <charconv>
#include <concepts>
#include <optional>
#include <string>

namespace ZelFramework {

template <class T>
concept NamedEnum = requires {
    { EnumeratorsOf(T{}) } -> std::same_as<std::string_view>;
};

/// Calls pVisit(name, value) for each, or until it returns true.
template <NamedEnum T, class Visit>
void VisitEnumerators(Visit&& pVisit) {
    // The value counts on from the last one, as in C++: "A, B = 4, C" yields 0, 4 and 5.
    std::string_view rest = EnumeratorsOf(T{});
    for (int value = 0; !rest.empty(); ++value) {
        const size_t end = rest.find(',');
        std::string_view name = rest.substr(0, end);
        // The last name has no comma after it, so the whole rest goes and the loop ends.
        rest.remove_prefix(end == std::string_view::npos ? rest.size() : end + 1);
        name.remove_prefix(name.find_first_not_of(' '));
        const size_t equals = name.find('=');
        if (equals != std::string_view::npos) {
            const std::string_view number = name.substr(name.find_first_not_of(' ', equals + 1));
            std::from_chars(number.data(), number.data() + number.size(), value);
        }
        name = name.substr(0, name.find_first_of(" ="));
        // A visitor without a result sees every enumerator; one with a result ends the walk by
        // returning true.
        if constexpr (std::is_void_v<std::invoke_result_t<Visit, std::string_view, T>>) {
            pVisit(name, static_cast<T>(value));
        } else if (pVisit(name, static_cast<T>(value))) {
            return;
        }
    }
}

/// Its number when it has no name.
template <NamedEnum T>
std::string NameOf(T pValue) {
    std::string found = std::to_string(static_cast<int>(pValue));
    VisitEnumerators<T>([&](std::string_view pName, T pOther) {
        // Assigns and tests at once: a name that is not empty ends the walk, so of several names
        // for one value the first wins.
        return pOther == pValue && !(found = pName).empty();
    });
    return found;
}

// Needs the exact spelling, case included; a number as text finds nothing, so what NameOf gives
// for a nameless value does not parse back.
template <NamedEnum T>
std::optional<T> ParseEnum(std::string_view pName) {
    std::optional<T> found;
    VisitEnumerators<T>([&](std::string_view pOther, T pValue) {
        if (pOther == pName) {
            found = pValue;
        }
        return found.has_value();
    });
    return found;
}

}  // namespace ZelFramework
