#pragma once

#include "board/model/GridPosition.h"

#include <glm/vec2.hpp>
#include <glm/vec3.hpp>
#include <glm/vec4.hpp>

#include <array>
#include <functional>
#include <string>
#include <vector>

namespace Engine {
class SceneObject;
class SpriteRenderer;
}  // namespace Engine

namespace Tolvar::Eliminate {

/// Something for each part of a grid's border: its corners inwards and outwards, and its sides.
template <class T>
using BorderParts = std::array<std::array<T, 4>, 3>;
inline constexpr std::array BorderFamilies = {"in", "out", "side"};
/// The parts' places, from the grid's middle, in halves of a grid.
inline constexpr BorderParts<glm::vec2> BorderPlaces = {{{{{-1, -1}, {1, -1}, {1, 1}, {-1, 1}}},
                                                         {{{-1, 1}, {1, 1}, {1, -1}, {-1, -1}}},
                                                         {{{1, 1}, {1, 1}, {1, -1}, {-1, 1}}}}};
/// Whether the shape goes on at a step from a grid.
using HasNeighbour = std::function<bool(GridPosition pStep)>;
/// Which parts a grid of a shape has. Where two grids touch with a corner only, joined ones hang together, others keep
/// their distance.
BorderParts<bool> BorderOf(const HasNeighbour& pHas, bool pIsJoined);

/// One grid's piece of a shape that several grids draw together: a tile, and the parts of the border that it needs, by
/// its neighbours. The template has the nodes "skin1", and "skin_in0", "skin_out0" and "skin_side0" to 3.
class CombineView {
public:
    explicit CombineView(const Engine::SceneObject& pRoot);

    /// The pictures are called pTile, and pBorder with "in0" and so on and pEnd.
    void Load(const std::string& pTile, const std::string& pBorder, const std::string& pEnd = "");
    /// Colours pictures that are white.
    void SetColor(const glm::vec4& pColor);
    /// The tile lies below the border.
    void SetSortingOrder(int pOrder);
    void Hide();

    void DrawBorder(const BorderParts<bool>& pParts);
    void ShowTile(bool pShown);
    /// The parts of the border that are seen.
    BorderParts<bool> Border() const;

    Engine::SpriteRenderer* Tile() const { return mTile; }

private:
    template <class Visit>
    void EachBorderPart(Visit&& pVisit);

    Engine::SpriteRenderer* mTile;
    BorderParts<Engine::SpriteRenderer*> mBorder;
};

/// The board's outline: which grids belong to it.
///
///     CombineViewController outline(rows, columns);
///     outline.SetPiece({0, 0}, view);
///     outline.SetActive({0, 0}, true);
///     outline.Draw();  // and again after changes
class CombineViewController {
public:
    CombineViewController() = default;
    CombineViewController(int pRows, int pColumns);

    /// What draws a grid. It must stay until it is replaced; without one a grid still shapes its neighbours.
    void SetPiece(GridPosition pPosition, CombineView* pPiece);
    void SetActive(GridPosition pPosition, bool pActive);
    void Draw();

private:
    struct Grid {
        CombineView* Piece = nullptr;
        bool IsActive = false;
    };
    Grid* At(GridPosition pPosition);

    int mRows = 0, mColumns = 0;
    std::vector<Grid> mGrids;  // row by row
};

}  // namespace Tolvar::Eliminate
