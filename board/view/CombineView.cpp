#include "board/view/CombineView.h"

#include "engine/render/Sprite.h"
#include "engine/scene/SceneObject.h"
#include "resources/AssetNames.h"

namespace Tolvar::Eliminate {

namespace {

constexpr float kHalf = 0.64f;  // of a tile

Engine::SpriteRenderer* Part(const Engine::SceneObject& pRoot, const std::string& pName, const glm::vec3& pPlace,
                             float pScale) {
    Engine::SceneObject* node = pRoot.Find(pName);
    if (!node) {
        return nullptr;
    }
    node->SetLocalPosition(pPlace);
    node->SetLocalScale(pScale);
    return node->Get<Engine::SpriteRenderer>();
}

void Show(Engine::SpriteRenderer* pPart, bool pShown) {
    if (pPart) {
        pPart->SetEnabled(pShown);
    }
}

}  // namespace

CombineView::CombineView(const Engine::SceneObject& pRoot, const CombineViewConfig& pConfig)
    : mTile(Part(pRoot, "skin1", pConfig.SkinCenterPosAdjust, CombineViewConfig().SideScale)) {
    // Of each family's parts 0 to 3: right or left, up or down.
    const auto find = [&](Corners& pParts, const std::string& pName, const std::array<glm::vec2, 4>& pPlaces) {
        for (size_t i = 0; i < pParts.size(); ++i) {
            pParts[i] = Part(pRoot, pName + std::to_string(i), glm::vec3(pPlaces[i] * kHalf, 0), pConfig.SideScale);
        }
    };
    find(mIns, "skin_in", {{{-1, -1}, {1, -1}, {1, 1}, {-1, 1}}});
    find(mOuts, "skin_out", {{{-1, 1}, {1, 1}, {1, -1}, {-1, -1}}});
    find(mSides, "skin_side", {{{1, 1}, {1, 1}, {1, -1}, {-1, 1}}});
}

void CombineView::Load(const std::string& pTile, const std::string& pBorder, const std::string& pEnd) {
    const auto load = [](Engine::SpriteRenderer* pPart, const std::string& pName) {
        if (pPart) {
            pPart->Sprite = Engine::Assets::Load<Engine::Sprite>(assetpack::GetAssetPathByName(pName));
        }
    };
    load(mTile, pTile);
    for (size_t i = 0; i < 4; ++i) {
        const std::string end = std::to_string(i) + pEnd;
        load(mIns[i], pBorder + "in" + end);
        load(mOuts[i], pBorder + "out" + end);
        load(mSides[i], pBorder + "side" + end);
    }
}

template <class Visit>
void CombineView::EachBorderPart(Visit&& pVisit) {
    for (const Corners* corners : {&mIns, &mOuts, &mSides}) {
        for (Engine::SpriteRenderer* part : *corners) {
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

void CombineView::DrawBorder(const HasNeighbour& pHas, bool pIsJoined) {
    using P = GridPosition;
    const bool up = pHas(P::Up), down = pHas(P::Down), left = pHas(P::Left), right = pHas(P::Right);
    const bool upLeft = pHas(P::UpLeft), upRight = pHas(P::UpRight), downLeft = pHas(P::DownLeft),
               downRight = pHas(P::DownRight);
    // pBeside and pBeyond meet in pCorner.
    const auto in = [&](bool pBeside, bool pCorner, bool pBeyond) {
        return pCorner && !pBeyond && (pIsJoined || pBeside);
    };
    const auto out = [&](bool pBeside, bool pCorner, bool pBeyond) {
        return !pBeside && !pBeyond && !(pIsJoined && pCorner);
    };
    Show(mIns[0], in(left, downLeft, down));
    Show(mIns[1], in(right, downRight, down));
    Show(mIns[2], in(right, upRight, up));
    Show(mIns[3], in(left, upLeft, up));
    Show(mOuts[0], out(left, upLeft, up));
    Show(mOuts[1], out(right, upRight, up));
    Show(mOuts[2], out(right, downRight, down));
    Show(mOuts[3], out(left, downLeft, down));
    Show(mSides[0], right && !up && !upRight);
    Show(mSides[1], up && !right && !upRight);
    Show(mSides[2], right && !down && !downRight);
    Show(mSides[3], up && !left && !upLeft);
}

// ---- The board

CombineViewController::CombineViewController(int pRows, int pColumns)
    : mRows(pRows), mColumns(pColumns), mGrids(static_cast<size_t>(pRows * pColumns)) {}

CombineViewController::Grid* CombineViewController::At(GridPosition pPosition) {
    const bool isInside =
        pPosition.Row >= 0 && pPosition.Row < mRows && pPosition.Column >= 0 && pPosition.Column < mColumns;
    return isInside ? &mGrids[static_cast<size_t>(pPosition.Row * mColumns + pPosition.Column)] : nullptr;
}

void CombineViewController::SetPiece(GridPosition pPosition, CombineView* pPiece) {
    if (Grid* grid = At(pPosition)) {
        grid->Piece = pPiece;
        grid->HasChanged = mNeedRefreshView = true;
    }
}

void CombineViewController::SetActive(GridPosition pPosition, bool pActive) {
    Grid* grid = At(pPosition);
    if (!grid || grid->IsActive == pActive) {
        return;
    }
    grid->IsActive = pActive;
    mNeedRefreshView = true;
    for (int row = -1; row <= 1; ++row) {
        for (int column = -1; column <= 1; ++column) {
            if (Grid* near = At(pPosition + GridPosition(row, column))) {
                near->HasChanged = true;
            }
        }
    }
}

void CombineViewController::OnLateUpdate() {
    if (!std::exchange(mNeedRefreshView, false)) {
        return;
    }
    for (int row = 0; row < mRows; ++row) {
        for (int column = 0; column < mColumns; ++column) {
            Grid& grid = *At({row, column});
            if (!std::exchange(grid.HasChanged, false) || !grid.Piece) {
                continue;
            }
            grid.Piece->Hide();
            if (grid.IsActive) {
                grid.Piece->ShowTile(true);
                grid.Piece->DrawBorder(
                    [&](GridPosition pStep) {
                        const Grid* near = At(GridPosition(row, column) + pStep);
                        return near && near->IsActive;
                    },
                    true);
            }
        }
    }
}

}  // namespace Tolvar::Eliminate
