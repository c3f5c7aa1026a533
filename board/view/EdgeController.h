#pragma once

#include "board/model/EntityRef.h"
#include "board/model/GridPosition.h"

#include <array>
#include <vector>

namespace Tolvar::Eliminate {

struct Board;
class Entity;
class EliminatePool;

/// What lies around a cell in its own layer: hit points of those that belong together with it, by the step there, and 0
/// for all others.
struct Neighbours {
    std::array<int, 9> Hp = {};  ///< row by row, from the lower left; the cell itself in the middle

    int& operator[](GridPosition pStep) { return Hp[static_cast<size_t>(3 * pStep.Row + pStep.Column + 4)]; }
    int operator[](GridPosition pStep) const { return const_cast<Neighbours&>(*this)[pStep]; }
};

/// Tells views that are drawn together with those beside them (see IEliminateView::IsJoined) what is beside them: once
/// they are there, and in each frame after which that has changed.
class EdgeController {
public:
    explicit EdgeController(EliminatePool& pPool) : mPool(pPool) {}
    void OnLateUpdate();
    /// When all views have gone.
    void Reset() { mLayers = {}; }

private:
    /// A grid's cell, if its view is joined to others.
    struct Joint {
        EntityRef Cell;
        size_t Area = 0;  ///< the same number for those that belong together
        int Hp = 0;
        bool operator==(const Joint&) const = default;
    };
    using Layer = std::vector<Joint>;  // by grid
    Joint JointOf(const Entity* pCell) const;
    void Tell(const Board& pBoard, const Layer& pJoints, GridPosition pPlace) const;

    EliminatePool& mPool;
    std::array<Layer, 3> mLayers;  // as of the last frame
    Layer mNow;
    std::vector<bool> mChanged;
};

}  // namespace Tolvar::Eliminate
