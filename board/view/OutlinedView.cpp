#include "board/view/OutlinedView.h"

#include "board/view/EliminatePool.h"
#include "engine/scene/Templates.h"
#include "resources/AssetNames.h"

namespace Tolvar::Eliminate {

OutlinedView::OutlinedView(EliminatePool& pPool, const EliPool& pKind, const glm::vec3& pColor,
                           const CombineViewConfig& pConfig)
    : CellViewBase(pPool, pKind) {
    Engine::SceneObject* root =
        Go() ? Engine::Templates::Instantiate(assetpack::GetAssetPathByName("template_elienv_area"), Go()) : nullptr;
    if (root) {
        root->Name = "outline";
        mOutline.emplace(*root, pConfig);
        mOutline->SetColor(glm::vec4(pColor, 1));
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
        mOutline->SetSortingOrder(OwnScreenLayer() + 4);
        mOutline->DrawBorder(BorderOf([&](P pStep) { return pAround[pStep] > 0; }, false));
        mOutline->ShowTile(pAround[P::Right] && pAround[P::UpRight] && pAround[P::Up]);
    }
}

}  // namespace Tolvar::Eliminate
