#pragma once

#include "board/model/components/Cells.h"
#include "board/rules/LogicApi.h"
#include "board/view/CellViewBase.h"
#include "board/view/kinds/KindView.h"
#include "config/tables/Board.h"
#include "engine/animation/Skeleton.h"

namespace Tolvar::Eliminate {

struct IdlingLook : KindLook {
    std::vector<int> AnimWeight_Idle;  ///< how often it does what
    void Describe(Engine::Fields& pFields) override {
        KindLook::Describe(pFields);
        LIST_FIELDS(AnimWeight_Idle);
    }
};

/// Something alive: it does one little thing after another, until something happens to it.
class IdlingView : public CellViewBase {
public:
    IdlingView(EliminatePool& pPool, const EliPool& pKind, std::string_view pSkeleton)
        : CellViewBase(pPool, pKind), mSkeleton(UseSkeleton(pSkeleton)) {}

protected:
    /// The clip that comes next. It is calm at the beginning and while it is chained.
    virtual const char* ChooseIdle(bool pIsCalm) = 0;

    void Idle(bool pIsFirst = false) {
        const Entity* grid = Env().LogicApi->GetGrid(GetGridPos());
        Do(ChooseIdle(pIsFirst || !grid || LogicApi::CheckHasChain(*grid)));
    }
    /// Something else, before it goes on.
    void Do(std::string_view pClip) {
        if (mSkeleton) {
            mSkeleton->Play(pClip, {.ResetPose = true, .OnComplete = [this] { Idle(); }});
        }
    }
    /// Plays the clip again and again while nothing else happens.
    void Loop(std::string_view pClip) {
        if (mSkeleton) {
            mSkeleton->Play(pClip, {.Loop = true, .ResetPose = true});
        }
    }

    Engine::Skeleton* const mSkeleton;  // null without one
};

}  // namespace Tolvar::Eliminate
