#pragma once

#include "board/view/CellViewBase.h"

namespace Tolvar::Eliminate {

/// The picture of something that covers several grids, at their middle. This class alone shows one picture, as large as
/// fits.
class BigCellViewBase : public CellViewBase {
public:
    using CellViewBase::CellViewBase;
    void OnInitCompleted(const Entity& pEntity) override;

private:
    void Cover(const std::vector<GridPosition>& pGrids);
};

}  // namespace Tolvar::Eliminate
