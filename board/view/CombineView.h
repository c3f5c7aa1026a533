#pragma once

#include "board/model/GridPosition.h"

#include <array>
#include <functional>
#include <string>

namespace Engine {
class SceneObject;
class SpriteRenderer;
}  // namespace Engine

namespace Tolvar::Eliminate {

/// One grid's piece of a shape that several grids draw together: a tile, and the parts of the border that it needs, by
/// its neighbours. The template has the nodes "skin1", and "skin_in0", "skin_out0" and "skin_side0" to 3.
class CombineView {
public:
    explicit CombineView(const Engine::SceneObject& pRoot);

    /// The pictures are called pTile, and pBorder with "in0" and so on and pEnd.
    void Load(const std::string& pTile, const std::string& pBorder, const std::string& pEnd = "");
    /// The tile lies below the border.
    void SetSortingOrder(int pOrder);
    void Hide();

    /// Whether the shape goes on at a step from this grid. Where two grids touch with a corner only, joined ones hang
    /// together, others keep their distance.
    using HasNeighbour = std::function<bool(GridPosition pStep)>;
    void Draw(const HasNeighbour& pHas, bool pIsJoined);

    Engine::SpriteRenderer* Tile() const { return mTile; }

private:
    using Corners = std::array<Engine::SpriteRenderer*, 4>;

    Engine::SpriteRenderer* mTile;
    Corners mIns;    // clockwise against the others: lower left, lower right, upper right, upper left
    Corners mOuts;   // upper left, upper right, lower right, lower left
    Corners mSides;  // along the top, right, bottom and left
};

}  // namespace Tolvar::Eliminate
