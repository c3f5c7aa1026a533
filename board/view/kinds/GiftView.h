#pragma once

#include "board/rules/LogicApi.h"
#include "board/rules/RuntimeEliLogicCfg.h"
#include "board/view/CellViewBase.h"

#include <glm/geometric.hpp>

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
        LeaveBoard();
        pMotion.Completed = [this, flight = pFlight] { FlyOn(flight); };
        Start(std::move(pMotion));
    }

    void FlyOn(ViewCmd pFlight) {
        const CollectGoalConfig& cfg = Env().Settings->View.GetCollectGoalCfg(KindOf(Kind().CellId));
        const auto [shortest, longest] = cfg.CollectTimeRange;
        pFlight.SelfPos = GetPos();
        const float seconds =
            FlyTime(glm::distance(pFlight.SelfPos, pFlight.TargetPos) / static_cast<float>(cfg.CollectGoalVelocity));
        pFlight.Duration = std::clamp(seconds, static_cast<float>(shortest) / 1000, static_cast<float>(longest) / 1000);
        ProcessViewCmd(pFlight);
    }

    /// The time for a way that takes so long at the speed of its goal. The settings have the last word: the shortest
    /// time of theirs, for most.
    virtual float FlyTime(float /*seconds*/) const { return 0; }
};

}  // namespace Tolvar::Eliminate
