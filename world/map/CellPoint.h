#pragma once

#include <string>
#include <string_view>
#include <unordered_map>

namespace Tolvar::Build {

/// A cell of a land of the home world.
struct CellPoint {
    int x = 0;
    int y = 0;

    /// "x_y", by which all collections of cells know it.
    std::string OnKey() const;
    /// Reads "x;y"; an empty text changes nothing. Throws std::invalid_argument for other texts.
    void OnSet(std::string_view pText);
    /// The cell's place in a land's text, whose rows are pScope long.
    int OnIndex(int pScope) const { return x + pScope * y; }
    /// Whatever is built stands on even cells: this one, or the next.
    CellPoint Even() const { return {x + (x % 2 == 1), y + (y % 2 == 1)}; }
    bool OnCompare(const CellPoint& pOther) const { return *this == pOther; }
    bool operator==(const CellPoint&) const = default;
};

using CellDic = std::unordered_map<std::string, CellPoint>;

}  // namespace Tolvar::Build
