#pragma once

#include "board/view/CellViewBase.h"
#include "board/view/kinds/Clips.h"
#include "config/tables/Board.h"

namespace Tolvar::Eliminate {

/// Clips show how much of it is left: "lv2_idle", and "lv3_to_lv2" on the way there.
class LeveledView : public CellViewBase {
public:
    LeveledView(EliminatePool& pPool, const EliPool& pKind, std::string_view pSkeleton)
        : CellViewBase(pPool, pKind), mSkeleton(UseSkeleton(pSkeleton)) {}

    void OnInitCompleted(const Entity&) override { PlayInTurn(mSkeleton, {Level() + "_idle"}); }

    void SetHp(int pHp) override {
        const bool isHit = pHp < Scheme().Hp;
        const std::string before = Level();
        CellViewBase::SetHp(pHp);
        if (isHit) {
            PlayInTurn(mSkeleton, {before + "_to_" + Level(), Level() + "_idle"});
        }
    }

protected:
    std::string Level() const { return "lv" + std::to_string(Scheme().Hp); }

    Engine::Skeleton* const mSkeleton;  // null without one
};

}  // namespace Tolvar::Eliminate
