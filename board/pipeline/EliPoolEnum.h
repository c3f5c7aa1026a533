#pragma once

#include <span>
#include <string_view>

namespace Tolvar::Eliminate {

/// A pool of one class of board views or effects. Its id is 10,000 * group + 100 * block + slot: group 0 is the board's
/// surface, 1 pieces and what belongs to no element, 2 obstacles with a block for each kind.
struct EliPool {
    int Id;
    std::string_view Name;
    int CellId = 0;  ///< the row of the Cell table that the class is made for
    /// Of an effect: its template, or the setting in CellConfigs that names it. Empty: what the cell's row says.
    std::string_view Source = {};

    int Block() const { return Id / 100; }
};

extern const std::span<const EliPool> kViewPools;
extern const std::span<const EliPool> kEffectPools;

}  // namespace Tolvar::Eliminate
