/*
 * Draws the sandwich cell and the two halves it throws when it is cut. Throw commands take the
 * halves in turn, each of them hides the cell once its delay is over, and AddTo passes the elapsed
 * time on to the halves so that they move while the view itself is hidden. The clip names are
 * built from the hit points in the current scheme, so the base class handles a change before a
 * clip is chosen.
 */
#include "board/view/CellViewBase.h"
#include "board/view/EliminatePool.h"
#include "board/view/FlyingPart.h"
#include "board/view/kinds/Clips.h"
#include "board/view/kinds/KindView.h"
#include "config/tables/Board.h"
#include "ids/SoundIds.h"

#include <array>

namespace Tolvar::Eliminate {
namespace {

struct SandwichLook : KindLook {
    float ThrowCellAddTime = 0;  ///< seconds by which each throw is longer
    OVERRIDE_FIELDS_AND(KindLook, ThrowCellAddTime)
};

/// A big one is cut, and its halves fly off to two other grids: the left one first.
class SandwichView final : public CellViewBase {
public:
    SandwichView(EliminatePool& pPool, const EliPool& pKind)
        : CellViewBase(pPool, pKind), mSkeleton(Find<Engine::Skeleton>("skeletal1")) {
        // If Go() gives nothing, the loop does not run and both pointers stay null, which is why
        // each later use of a half tests it first.
        for (size_t i = 0; Go() && i < mHalves.size(); ++i) {
            mHalves[i] = std::make_unique<FlyingPart>(*this, *Find(i == 0 ? "l" : "r"));
        }
    }

    void OnSpawn() override {
        CellViewBase::OnSpawn();
        mThrown = 0;
        mIsNew = true;
        for (const auto& half : mHalves) {
            if (half) {
                half->Reset();
            }
        }
    }

    void SetHp(int pHp) override {
        CellViewBase::SetHp(pHp);
        // The exchange clears the flag on the first call after a spawn, whatever pHp is. A cell
        // spawned with 1 plays its down clip before idling; one that is spawned with 2 and cut to
        // 1 later finds the flag already false and goes straight to idle.
        if (std::exchange(mIsNew, false) && pHp == 1) {  // a half comes down; one that was cut lies there
            PlayInTurn(mSkeleton, {Size() + "_down", Size() + "_idle"});
        } else {
            PlayInTurn(mSkeleton, {Size() + "_idle"});
        }
    }

    void ProcessViewCmd(const ViewCmd& pCmd) override {
        CellViewBase::ProcessViewCmd(pCmd);
        if (pCmd.Cmd == ViewCmdType::CellFallCompleted) {
            PlayInTurn(mSkeleton, {Size() + "_down", Size() + "_idle"});
        }
    }

protected:
    /// Only what is eaten leaves crumbs; the cut itself makes none.
    void PlayDestroyEffect(int pHp) override {
        if (pHp == 1) {
            CellViewBase::PlayDestroyEffect(pHp);
        }
    }

    void OnThrow(const ViewCmd& pCmd) override {
        // The count goes up even if the half is missing, so left and right keep their order. The
        // index is 0, then 1, and stays 1 for further throws.
        FlyingPart* half = mHalves[std::min(mThrown++, mHalves.size() - 1)].get();
        if (!half) {
            return;
        }
        // A copy, because the longer duration applies to this flight and the caller's command is
        // const.
        ViewCmd flight = pCmd;
        flight.Duration += Look<SandwichLook>().ThrowCellAddTime;
        half->Throw(Cfg().GetThrow(CellType::Sandwich), half->GetPos(), flight);
        mPool.After(pCmd.Delay, InThisLife([this] { SetVisible(false); }));
        // Long enough for the whole flight: a delay of 0.1, a duration of 0.5 and an added 0.2
        // make 0.8 seconds, plus the time for the trail.
        StayFor(flight.Delay + flight.Duration + FlyingPart::TrailTime);
    }

    void AddTo(SkinPose&, float pDeltaTime) override {
        for (const auto& half : mHalves) {
            if (half) {
                half->OnEngineUpdate(pDeltaTime);
            }
        }
    }

private:
    std::string Size() const { return Scheme().Hp > 1 ? "big" : "small"; }

    Engine::Skeleton* const mSkeleton;
    std::array<std::unique_ptr<FlyingPart>, 2> mHalves;
    size_t mThrown = 0;
    bool mIsNew = false;
};

}  // namespace

const KindView SandwichKindView = {.Sounds = {.Click = Sound::SandwichClick,
                                              .Hit = Sound::Sandwich2,
                                              .Break = Sound::Sandwich1,
                                              .Goal = Sound::GoalCollected},
                                   .Create = Make<SandwichView>,
                                   .Look = Make<SandwichLook>};

}  // namespace Tolvar::Eliminate
