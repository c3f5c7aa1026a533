/*
 * Gives places on the board and steps between them as one small value type, with the arithmetic,
 * order and hash that lists and maps need. A neighbour is reached by adding a direction constant
 * to a place, and subtracting two places gives the step between them. Nothing here checks the
 * bounds of a board, so a sum may lie outside it.
 */
#pragma once

#include "framework/HVector3.h"

#include <array>
#include <cmath>
#include <compare>
#include <functional>
#include <string>

namespace Tolvar::Eliminate {

/// A place on the board: rows count upwards from the bottom, columns to the right. Also a step between two places.
struct GridPosition {
    int Row = 0;
    int Column = 0;

    // An ordinary value to the operators: None + Up is {-999, -1000} and no longer equals None, so
    // test for it before stepping.
    static const GridPosition None;  ///< no place at all
    static const GridPosition Zero, Up, Down, Left, Right, UpLeft, UpRight, DownLeft, DownRight;
    static const std::array<GridPosition, 4> FourNeighbours;   ///< up, right, down, left
    static const std::array<GridPosition, 8> EightNeighbours;  ///< clockwise from up

    /// The row and column nearest to a point; halves go to the even one.
    static GridPosition Round(float pRow, float pColumn) {
        // For example 0.5 becomes 0 and 1.5 becomes 2, as long as the floating-point rounding mode
        // is the default one.
        return {static_cast<int>(std::nearbyint(pRow)), static_cast<int>(std::nearbyint(pColumn))};
    }

    friend constexpr GridPosition operator+(GridPosition a, GridPosition b) {
        return {a.Row + b.Row, a.Column + b.Column};
    }
    friend constexpr GridPosition operator-(GridPosition a, GridPosition b) {
        return {a.Row - b.Row, a.Column - b.Column};
    }
    friend constexpr GridPosition operator*(GridPosition a, int b) { return {a.Row * b, a.Column * b}; }

    // Has to be declared itself, because a hand-written <=> does not bring == with it.
    constexpr bool operator==(const GridPosition&) const = default;
    /// Places are sorted by column first.
    constexpr std::strong_ordering operator<=>(const GridPosition& pOther) const {
        // {5, 0} comes before {0, 1}, so sorted places run up one column and then go on with the
        // next.
        return Column != pOther.Column ? Column <=> pOther.Column : Row <=> pOther.Row;
    }

    float GetEuclideanDistance(GridPosition pOther) const {
        const GridPosition difference = *this - pOther;
        return std::sqrt(static_cast<float>(difference.Row * difference.Row + difference.Column * difference.Column));
    }
    static constexpr bool IsNeighbourBetween(GridPosition a, GridPosition b) {
        const GridPosition difference = a - b;
        // The squared distance is 1 only for a step along one row or column; a diagonal gives 2
        // and the same place 0.
        return difference.Row * difference.Row + difference.Column * difference.Column == 1;
    }

    HMath::HVector3 ToVector() const { return {Row, Column, 0}; }
    std::string ToString() const { return "{x:" + std::to_string(Row) + " y:" + std::to_string(Column) + "}"; }
};

// The constants are defined out here because the type is incomplete inside its own body.
inline constexpr GridPosition GridPosition::None{-1000, -1000};
inline constexpr GridPosition GridPosition::Zero{0, 0};
inline constexpr GridPosition GridPosition::Up{1, 0};
inline constexpr GridPosition GridPosition::Down{-1, 0};
inline constexpr GridPosition GridPosition::Left{0, -1};
inline constexpr GridPosition GridPosition::Right{0, 1};
inline constexpr GridPosition GridPosition::UpLeft{1, -1};
inline constexpr GridPosition GridPosition::UpRight{1, 1};
inline constexpr GridPosition GridPosition::DownLeft{-1, -1};
inline constexpr GridPosition GridPosition::DownRight{-1, 1};
// Opposite directions lie half the list apart: entry i faces (i + 2) % 4 here and (i + 4) % 8 in
// the list below.
inline constexpr std::array<GridPosition, 4> GridPosition::FourNeighbours{Up, Right, Down, Left};
inline constexpr std::array<GridPosition, 8> GridPosition::EightNeighbours{Up,   UpRight,  Right, DownRight,
                                                                           Down, DownLeft, Left,  UpLeft};

}  // namespace Tolvar::Eliminate

template <>
struct std::hash<Tolvar::Eliminate::GridPosition> {
    size_t operator()(Tolvar::Eliminate::GridPosition pPosition) const noexcept {
        // {1, 2} gives 65539. Negative numbers wrap around as unsigned ones, which is well
        // defined, and equal places get equal hashes.
        return static_cast<size_t>(pPosition.Row) * 0x10001 + static_cast<size_t>(pPosition.Column);
    }
};
