/*
 * Draws the border and filling tile of a cell that merges with its neighbours; each neighbour
 * change hides the outline and builds it anew, so a count of zero at the cell's own place leaves
 * nothing drawn.
 */
#include "board/view/OutlinedView.h"

namespace Tolvar::Eliminate {

OutlinedView::OutlinedView(EliminatePool& pPool, const EliPool& pKind, std::string_view pOutline, Tiles pTiles)
    : CellViewBase(pPool, pKind), mTiles(pTiles) {
    if (const Engine::SceneObject* root = Find(pOutline)) {
        mOutline.emplace(*root);
    }
}

void OutlinedView::OnSpawn() {
    CellViewBase::OnSpawn();
    if (mOutline) {
        mOutline->Hide();
    }
}

void OutlinedView::OnNeighboursChanged(const Neighbours& pAround) {
    using P = GridPosition;
    if (!mOutline) {
        return;
    }
    mOutline->Hide();
    if (pAround[P::Zero] > 0) {
        mOutline->DrawBorder(BorderOf([&](P pStep) { return pAround[pStep] > 0; }, false));
        // Between grids, only the cell with neighbours right, up-right and up draws the tile, so a
        // square of four shows it once.
        mOutline->ShowTile(mTiles == Tiles::InGrids || (pAround[P::Right] && pAround[P::UpRight] && pAround[P::Up]));
    }
}

}  // namespace Tolvar::Eliminate
