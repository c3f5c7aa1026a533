#pragma once

#include <span>
#include <string_view>

namespace Tolvar::Eliminate {

/// What the pictures of a pool are to the board.
enum class PoolRole {
    Ground,
    Cell,       ///< the view of one kind and colour
    Companion,  ///< what such a cell has besides
    Debris,     ///< what a cell in this state leaves behind when it is hit
    Effect
};

/// A pool of one class of board views or effects. Its id is 10,000 * group + 100 * block + slot: group 0 is the board's
/// surface, 1 pieces and what belongs to no element, 2 obstacles with a block for each kind.
struct EliPool {
    int Id;
    std::string_view Name;
    PoolRole Role;
    /// The row of the Cell table that the class is made for; of an effect, the state of the cell that it belongs to.
    int CellId = 0;
    /// An effect's template, or what it adds to the name in the cell's row when it begins with "_".
    std::string_view Source = {};
    int AddLayer = 3500;  ///< how far an effect lies above its cell; usually above all cells

    int Block() const { return Id / 100; }
    bool IsEffect() const { return Role >= PoolRole::Debris; }
};

/// The ids of all pools.
namespace EliPoolEnum {
enum : int {
#define VIEW(ROLE, ID, NAME, ...) NAME = ID,
#define EFFECT VIEW
#include "board/pipeline/EliPools.def"
#undef VIEW
#undef EFFECT
};
}  // namespace EliPoolEnum

extern const std::span<const EliPool> ViewPools;
extern const std::span<const EliPool> EffectPools;
/// Null for an unknown id.
const EliPool* FindPool(int pPoolId);
/// "Invalid Pool", with a line in the log, for an unknown one.
std::string_view GetPoolName(int pPoolId);

}  // namespace Tolvar::Eliminate
