/*
 * Turns drawn rows into a ColorGrid and a match into one line of text, so that tests can state
 * both in readable form.
 */
#pragma once

#include "board/rules/MatchUtil.h"

#include <gmock/gmock.h>

/// Colours and matches as text, for tests.
namespace Tolvar::Eliminate {

using Rows = std::vector<std::string>;

inline ColorGrid Draw(const Rows& pRows) {
    ColorGrid colors(static_cast<int>(pRows.size()), static_cast<int>(pRows[0].size()));
    for (int row = 0; row < colors.Rows(); ++row) {
        for (int column = 0; column < colors.Columns(); ++column) {
            // The last string is row 0: Draw({"12", "3."}) puts 3 at (0, 0), 0 at (0, 1) and 1 at
            // (1, 0).
            const char sign = pRows[pRows.size() - 1 - static_cast<size_t>(row)][static_cast<size_t>(column)];
            colors.At(row, column) = sign == '.' ? 0 : sign - '0';
        }
    }
    return colors;
}

/// "Bomb 1 at 0,0 of 5"
inline std::string Tell(const MatchResult& pMatch) {
    // Indexed by the value of MatchType, so the order must follow that enum.
    const char* names[] = {"None", "Normal", "Row", "Col", "Fly", "Bomb", "Rainbow"};
    return std::string(names[static_cast<int>(pMatch.MatchType)]) + " " +
           std::to_string(static_cast<int>(pMatch.Color)) + " at " + std::to_string(pMatch.CombinePoint.Row) + "," +
           std::to_string(pMatch.CombinePoint.Column) + " of " + std::to_string(pMatch.MatchedPoints.size());
}

}  // namespace Tolvar::Eliminate
