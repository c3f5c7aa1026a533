#pragma once

#include "board/view/CellViewBase.h"

namespace Tolvar::Eliminate {

/// The picture of something that covers several grids, at their middle. This class alone stretches one picture over all
/// of them.
class BigCellViewBase : public CellViewBase {
public:
    using CellViewBase::CellViewBase;
    /// In grids.
    void SetSize(int pWidth, int pHeight);
};

}  // namespace Tolvar::Eliminate
