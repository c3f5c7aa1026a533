#pragma once

#include "board/view/CellViewBase.h"
#include "board/view/CombineView.h"
#include "board/view/EdgeController.h"

namespace Tolvar::Eliminate {

/// One of several cells that have a border around them all. Where four of them meet, a picture lies between them.
class OutlinedView : public CellViewBase {
public:
    OutlinedView(EliminatePool& pPool, const EliPool& pKind, const glm::vec3& pColor,
                 const CombineViewConfig& pConfig = {});

    void OnSpawn() override;
    bool IsJoined() const override { return true; }
    void OnNeighboursChanged(const Neighbours& pAround) override;

protected:
    std::optional<CombineView> mOutline;  // missing without its template
};

}  // namespace Tolvar::Eliminate
