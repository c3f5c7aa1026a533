#pragma once

#include "board/view/CellViewBase.h"

namespace Tolvar::Eliminate {

/// What a cell gives away for a goal: it comes out of the cell, and then flies there.
class GiftView : public CellViewBase {
public:
    GiftView(EliminatePool& pPool, const EliPool& pKind, std::string_view pSkin)
        : CellViewBase(pPool, pKind, Shows::Gift) {
        UseSkin(Find(pSkin));
    }

protected:
    /// pFlight is the command that its cell has got.
    void ComeOut(Motion pMotion, const ViewCmd& pFlight) {
        SetPos(pMotion.Begin);
        pMotion.Completed = [this, flight = pFlight]() mutable {
            flight.SelfPos = GetPos();
            ProcessViewCmd(flight);
        };
        Start(std::move(pMotion));
    }
};

}  // namespace Tolvar::Eliminate
