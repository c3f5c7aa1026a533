/*
 * Draws a suitcase that opens with hits, throws books and closes again. Changes of hit points
 * drive the opening clips at once, but a refill only starts a countdown in mClosing; AddTo watches
 * it and calls Close when it is due. mStage holds what the player sees rather than the real hit
 * points, so that Close can pick the clip that fits the open state. Once the suitcase is told to
 * close for good, later changes of hit points no longer matter to it.
 */
#include "board/model/components/Cells.h"
#include "board/view/CellViewBase.h"
#include "board/view/FlyingPart.h"
#include "board/view/kinds/Clips.h"
#include "board/view/kinds/Closing.h"
#include "board/view/kinds/KindView.h"
#include "config/tables/Board.h"
#include "ids/SoundIds.h"

#include <array>

namespace Tolvar::Eliminate {
namespace {

struct SuitcaseLook : KindLook {
    float CloseSelfDelayTime = 0;
    // What it throws
    Curve FlyItemScaleCurve;
    float FlyItemScaleAdjust = 1;  ///< how large that has become in the end
    OVERRIDE_FIELDS_AND(KindLook, CloseSelfDelayTime, FlyItemScaleCurve, FlyItemScaleAdjust)
};

/// Two hits open it, the third one lets it throw what is in it; then it closes, full again. Once nothing more is needed
/// it closes for good.
class SuitcaseView final : public CellViewBase {
public:
    SuitcaseView(EliminatePool& pPool, const EliPool& pKind)
        : CellViewBase(pPool, pKind),
          mSkeleton(Find<Engine::Skeleton>("suitcase/skeletal")),
          mBooks(*this, Find("books")),
          mClosing(Look<SuitcaseLook>().CloseSelfDelayTime) {
        UseSkin(Find("suitcase"));
        for (const auto& book : mBooks.Parts) {
            // The book keeps a pointer to the curve, not a copy, so the look has to outlive this
            // view.
            book->Growth = &Look<SuitcaseLook>().FlyItemScaleCurve;
            book->GrownSize = Look<SuitcaseLook>().FlyItemScaleAdjust;
        }
    }

    void OnSpawn() override {
        CellViewBase::OnSpawn();
        mClosing.Reset();
        mBooks.Reset();
    }

    void OnInitCompleted(const Entity&) override {
        static const std::array<const char*, MaxHp> sIdles = {"opne2_idle", "opne1_idle", "idle_close"};
        mStage = Scheme().Hp;
        // Stage 3 is closed and takes the last entry, stage 1 is fully open and takes the first.
        // Outside 1 to 3, at() throws.
        PlayInTurn(mSkeleton, {sIdles.at(static_cast<size_t>(mStage - 1))});
    }

    void ProcessViewCmd(const ViewCmd& pCmd) override {
        if (pCmd.Cmd == ViewCmdType::ToClose) {
            mClosing.StartForGood(pCmd.Delay);
        } else if (pCmd.Cmd != ViewCmdType::OnHpChanged) {
            // Changes of hit points do not reach the base handler. When closing is no longer
            // needed they match no branch at all and are dropped.
            CellViewBase::ProcessViewCmd(pCmd);
        } else if (mClosing.IsNeeded()) {
            OnHit();
            // Full hit points after a hit mean that it has thrown and is filled again. mStage is
            // left as it was, because Close still has to know how far open the suitcase looks.
            if (pCmd.CurHp >= MaxHp) {
                PlaySound(Sound::SuitcaseSingleClose);
                mClosing.Start();
            } else {
                PlaySound(Sound::SuitcaseCharge);
                // A new hit before the countdown ends keeps the suitcase open, so the pending
                // close is dropped.
                mClosing.CallOff();
                mStage = pCmd.CurHp;
                PlayInTurn(mSkeleton, mStage == 2 ? Clips{"opne1", "opne1_idle"} : Clips{"opne2", "opne2_idle"});
            }
        }
    }

protected:
    void OnRecovered(const Entity& pEntity) override {
        if (mClosing.IsNeeded()) {
            // The hit points come first, since OnInitCompleted reads the stage from the scheme.
            SetHp(pEntity.Get<Hp>().Value);
            OnInitCompleted(pEntity);
        }
    }

    void OnThrow(const ViewCmd& pCmd) override {
        mBooks.Throw(Cfg().GetThrow(CellType::Suitcase), pCmd);
        PlaySound(Sound::SuitcaseBookFly);
    }

    void AddTo(SkinPose&, float pDeltaTime) override {
        mBooks.OnEngineUpdate(pDeltaTime);
        if (mClosing.IsDue(pDeltaTime)) {
            Close();
        }
    }

private:
    using Clips = std::vector<std::string>;
    static constexpr int MaxHp = 3;

    void Close() {
        PlaySound(Sound::SuitcaseClose);
        // The clip numbers follow the opening clips, not the stage: opne1 leads to stage 2 and is
        // undone by close1, opne2 leads to stage 1 and is undone by close2. close3 is for a
        // suitcase that is already shut.
        const std::string clip = mStage == 3 ? "close3" : mStage == 2 ? "close1" : "close2";
        if (mClosing.IsForGood()) {
            PlayInTurn(mSkeleton, {clip + "_seal", "idle_close2"});
        } else if (mStage == 1) {
            // Only a fully open suitcase shows its new content before it shuts; one that closes
            // for good took the branch above and skips this.
            PlayInTurn(mSkeleton, {"generate", clip, "idle_close"});
        } else {
            PlayInTurn(mSkeleton, {clip, "idle_close"});
        }
        // From here on it is seen as closed, so another Close without an opening would play
        // close3.
        mStage = MaxHp;
    }

    Engine::Skeleton* const mSkeleton;
    FlyingParts mBooks;
    int mStage = MaxHp;  // that is seen; 1 is open
    Closing mClosing;
};

}  // namespace

const KindView SuitcaseKindView = {
    .Sounds = {.Click = Sound::TrunkChargeClick}, .Create = Make<SuitcaseView>, .Look = Make<SuitcaseLook>};

}  // namespace Tolvar::Eliminate
