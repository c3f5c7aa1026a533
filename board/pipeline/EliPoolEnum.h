#pragma once

#include <span>
#include <string_view>

namespace Tolvar::Eliminate {

/// A pool of one class of board views or effects. Its id is 10,000 * group + 100 * block + slot: group 0 is the board's
/// surface, 1 pieces and what belongs to no element, 2 obstacles with a block for each kind.
struct EliPool {
    int Id;
    std::string_view Name;
    /// The row of the Cell table that the class is made for; of an effect, the state of the cell that it belongs to.
    int CellId = 0;
    std::string_view Source = {};  ///< an effect's template; when empty, the one that the cell's row names

    int Block() const { return Id / 100; }
};

extern const std::span<const EliPool> kViewPools;
extern const std::span<const EliPool> kEffectPools;

}  // namespace Tolvar::Eliminate
