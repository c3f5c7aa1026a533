#pragma once

#include "board/view/CellViewBase.h"
#include "board/view/CombineView.h"
#include "board/view/EdgeController.h"

namespace Tolvar::Eliminate {

/// One of several cells that are drawn as one shape. Its template has that, as CombineView wants it, below a node
/// "outline".
class OutlinedView : public CellViewBase {
public:
    /// The tiles that fill the shape lie in each of its grids, or where four of them meet.
    enum class Tiles { InGrids, BetweenGrids };
    OutlinedView(EliminatePool& pPool, const EliPool& pKind, std::string_view pOutline, Tiles pTiles);

    void OnSpawn() override;
    bool IsJoined() const override { return true; }
    void OnNeighboursChanged(const Neighbours& pAround) override;

protected:
    std::optional<CombineView> mOutline;  // missing without its template

private:
    const Tiles mTiles;
};

}  // namespace Tolvar::Eliminate
