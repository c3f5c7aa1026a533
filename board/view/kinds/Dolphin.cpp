/*
 * Shows a large cell whose ice breaks with each hit, and the dolphin's flight once it is free.
 * CollectGoal stores the flight's length and marks the dolphin as free, OnCollectGoalBegin starts
 * the timer, and AddTo shrinks the dolphin as it goes.
 */
#include "board/model/components/Cells.h"
#include "board/view/BigCellViewBase.h"
#include "board/view/EliminatePool.h"
#include "board/view/kinds/KindView.h"
#include "ids/SoundIds.h"

#include <cmath>

namespace Tolvar::Eliminate {
namespace {

/// The ice breaks along the dolphin, which flies to its goal once it is free.
class DolphinView final : public BigCellViewBase {
public:
    using BigCellViewBase::BigCellViewBase;

    void OnSpawn() override {
        BigCellViewBase::OnSpawn();
        mIsFree = false;
        mFlying = {};
        mWay = 0;
    }
    void OnInitCompleted(const Entity& pEntity) override {
        BigCellViewBase::OnInitCompleted(pEntity);
        // A second size value of 0 means that it stands upright, which chooses between the two
        // sets of destroy effects.
        mIsUpright = pEntity.Get<BigCellSize>().Value2 == 0;
    }

    void ProcessViewCmd(const ViewCmd& pCmd) override {
        if (pCmd.Cmd == ViewCmdType::CollectGoal) {
            ViewCmd flight = pCmd;
            flight.SelfPos = GetPos();
            BigCellViewBase::ProcessViewCmd(flight);
            // Asks to stay two seconds longer than the flight lasts.
            StayFor(pCmd.Duration + 2);
            mIsFree = true;
            mFlying.Total = pCmd.Duration;
        } else if (pCmd.Cmd == ViewCmdType::CellDestroy && mIsFree) {
            // Once free, the cell's end shows only the last effect and sound; the base class
            // doesn't get the command.
            PlayDestroyEffect(1);
            PlaySound(Sound::DolphinDestroy_01);
        } else {
            BigCellViewBase::ProcessViewCmd(pCmd);
        }
    }

protected:
    void PlayDestroyEffect(int pHp) override {
        using namespace EliPoolEnum;
        // Counts on the effects of one direction having consecutive ids: 1 gives the first, 2 the
        // one after it.
        mPool.PlayEffect((mIsUpright ? Dolphin1DestroyVEffectView : Dolphin1DestroyHEffectView) + pHp - 1, GetPos());
    }
    void OnCollectGoalBegin() override { mFlying.Start(mFlying.Total); }
    void OnReadyReach() override {}

    void AddTo(SkinPose& pPose, float pDeltaTime) override {
        constexpr float Whole = 2.37f;  // as large as it was, by the picture that flies
        if (mFlying.IsRunning) {
            mWay = mFlying.Step(pDeltaTime);
        }
        if (mIsFree) {
            // Applies as soon as it is free, even before the timer runs, as mWay is still 0 then.
            // Halfway the factor is (2.37 + 1) / 2 = 1.685, and at the goal it is 1.
            pPose.Scale *= std::lerp(Whole, 1.0f, mWay);
        }
    }

private:
    bool mIsUpright = false;
    bool mIsFree = false;
    ViewTimer mFlying;
    float mWay = 0;  // that it has flown
};

}  // namespace

const KindView DolphinKindView = {
    .Sounds = {.Click = Sound::DolphinClick, .Hit = Sound::DolphinHit_01, .Break = Sound::DolphinDestroy_01},
    .IsCollected = Collected::ByView,
    .Create = Make<DolphinView>};

}  // namespace Tolvar::Eliminate
