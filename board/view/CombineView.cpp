/*
 * Draws a group of grids as one outlined shape. For each active grid that has a piece, Draw asks
 * BorderOf which border parts its eight neighbours call for, and the grid's CombineView switches
 * its sprites on or off to match. SetPiece and SetActive just store their value, so the screen
 * changes with the next Draw. Node names, picture names, BorderPlaces and BorderOf share the same
 * family and index, so their order must stay the same in all of them.
 */
#include "board/view/CombineView.h"

#include "board/rules/RuntimeEliLogicCfg.h"
#include "engine/render/Sprite.h"
#include "engine/scene/SceneObject.h"
#include "framework/core/ZelDriver.h"
#include "resources/IResService.h"

using ZelFramework::Core::ZelDriver;

namespace Tolvar::Eliminate {

namespace {

constexpr float Overlap = 1.001f;  // no gap shows between tiles

// Null if the template lacks the node. The views keep that null and test for it at each use, so a
// template may leave parts out.
Engine::SpriteRenderer* Part(const Engine::SceneObject& pRoot, const std::string& pName, const glm::vec2& pPlace) {
    Engine::SceneObject* node = pRoot.Find(pName);
    if (!node) {
        return nullptr;
    }
    node->SetLocalPosition({pPlace, 0});
    node->SetLocalScale(Overlap);
    return node->Get<Engine::SpriteRenderer>();
}

void Show(Engine::SpriteRenderer* pPart, bool pShown) {
    if (pPart) {
        pPart->SetEnabled(pShown);
    }
}

}  // namespace

CombineView::CombineView(const Engine::SceneObject& pRoot) : mTile(Part(pRoot, "skin1", {})) {
    for (size_t family = 0; family < mBorder.size(); ++family) {
        for (size_t i = 0; i < 4; ++i) {
            mBorder[family][i] = Part(pRoot, std::string("skin_") + BorderFamilies[family] + std::to_string(i),
                                      BorderPlaces[family][i] * (EliminateConst::GridSize / 2));
        }
    }
}

// With pBorder "b_" and pEnd "_x", the first inward corner gets "b_in0_x".
void CombineView::Load(const std::string& pTile, const std::string& pBorder, const std::string& pEnd) {
    const auto load = [](Engine::SpriteRenderer* pPart, const std::string& pName) {
        if (pPart) {
            pPart->Sprite = ZelDriver::GlobalResSvc->LoadAsset<Engine::Sprite>(pName);
        }
    };
    load(mTile, pTile);
    for (size_t family = 0; family < mBorder.size(); ++family) {
        for (size_t i = 0; i < 4; ++i) {
            load(mBorder[family][i], pBorder + BorderFamilies[family] + std::to_string(i) + pEnd);
        }
    }
}

template <class Visit>
void CombineView::EachBorderPart(Visit&& pVisit) {
    for (const auto& family : mBorder) {
        for (Engine::SpriteRenderer* part : family) {
            if (part) {
                pVisit(*part);
            }
        }
    }
}

void CombineView::SetColor(const glm::vec4& pColor) {
    if (mTile) {
        mTile->Color = pColor;
    }
    EachBorderPart([&](Engine::SpriteRenderer& pPart) { pPart.Color = pColor; });
}

void CombineView::SetSortingOrder(int pOrder) {
    if (mTile) {
        mTile->Order = pOrder - 3;
    }
    EachBorderPart([&](Engine::SpriteRenderer& pPart) { pPart.Order = pOrder; });
}

void CombineView::Hide() {
    Show(mTile, false);
    EachBorderPart([](Engine::SpriteRenderer& pPart) { Show(&pPart, false); });
}

void CombineView::ShowTile(bool pShown) {
    Show(mTile, pShown);
}

// Sets all twelve parts, so those left on by an earlier drawing go off when they are no longer
// needed.
void CombineView::DrawBorder(const BorderParts<bool>& pParts) {
    for (size_t family = 0; family < mBorder.size(); ++family) {
        for (size_t i = 0; i < 4; ++i) {
            Show(mBorder[family][i], pParts[family][i]);
        }
    }
}

// A part that the template lacks counts as not shown, even if DrawBorder was asked for it.
BorderParts<bool> CombineView::Border() const {
    BorderParts<bool> shown = {};
    for (size_t family = 0; family < mBorder.size(); ++family) {
        for (size_t i = 0; i < 4; ++i) {
            shown[family][i] = mBorder[family][i] && mBorder[family][i]->Enabled();
        }
    }
    return shown;
}

BorderParts<bool> BorderOf(const HasNeighbour& pHas, bool pIsJoined) {
    using P = GridPosition;
    const bool up = pHas(P::Up), down = pHas(P::Down), left = pHas(P::Left), right = pHas(P::Right);
    const bool upLeft = pHas(P::UpLeft), upRight = pHas(P::UpRight), downLeft = pHas(P::DownLeft),
               downRight = pHas(P::DownRight);
    // pBeside and pBeyond meet in pCorner.
    const auto in = [&](bool pBeside, bool pCorner, bool pBeyond) {
        // Three grids around a notch would otherwise draw it more than once. With left and
        // downLeft filled and down empty, this grid shows in0, while the one at downLeft finds its
        // own up filled and leaves it out. Joined grids that touch with a corner only both draw
        // here.
        return pCorner && !pBeyond && (pIsJoined || pBeside);
    };
    // An outward corner needs both sides empty. A lone grid therefore gets all four and no sides.
    const auto out = [&](bool pBeside, bool pCorner, bool pBeyond) {
        return !pBeside && !pBeyond && !(pIsJoined && pCorner);
    };
    // A side lies across the seam of two grids, and the left or lower one draws it for both. If
    // the grid diagonally beyond is filled, the edge turns there and an inward corner takes its
    // place.
    return {
        {{in(left, downLeft, down), in(right, downRight, down), in(right, upRight, up), in(left, upLeft, up)},
         {out(left, upLeft, up), out(right, upRight, up), out(right, downRight, down), out(left, downLeft, down)},
         {right && !up && !upRight, up && !right && !upRight, right && !down && !downRight, up && !left && !upLeft}}};
}

// ---- The board

CombineViewController::CombineViewController(int pRows, int pColumns)
    : mRows(pRows), mColumns(pColumns), mGrids(static_cast<size_t>(pRows * pColumns)) {}

CombineViewController::Grid* CombineViewController::At(GridPosition pPosition) {
    // Positions off the board give null, so setters ignore them and Draw takes them for empty
    // neighbours. With 9 columns, row 2 and column 3 give index 21.
    const bool isInside =
        pPosition.Row >= 0 && pPosition.Row < mRows && pPosition.Column >= 0 && pPosition.Column < mColumns;
    return isInside ? &mGrids[static_cast<size_t>(pPosition.Row * mColumns + pPosition.Column)] : nullptr;
}

void CombineViewController::SetPiece(GridPosition pPosition, CombineView* pPiece) {
    if (Grid* grid = At(pPosition)) {
        grid->Piece = pPiece;
    }
}

void CombineViewController::SetActive(GridPosition pPosition, bool pActive) {
    if (Grid* grid = At(pPosition)) {
        grid->IsActive = pActive;
    }
}

void CombineViewController::Draw() {
    for (int row = 0; row < mRows; ++row) {
        for (int column = 0; column < mColumns; ++column) {
            const Grid& grid = *At({row, column});
            if (!grid.Piece) {
                continue;
            }
            // Comes before the test, so that a grid that is no longer active loses its picture.
            grid.Piece->Hide();
            if (grid.IsActive) {
                const auto has = [&](GridPosition pStep) {
                    const Grid* near = At(GridPosition(row, column) + pStep);
                    return near && near->IsActive;
                };
                grid.Piece->ShowTile(true);
                grid.Piece->DrawBorder(BorderOf(has, true));
            }
        }
    }
}

}  // namespace Tolvar::Eliminate
