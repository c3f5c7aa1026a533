/*
 * Shows a digger by clips for its hit points, and the sand it throws. LeveledView plays the way
 * down from level to level; a rise in hit points means a new round and gets its clips here.
 * ToClose ends the rounds after a delay, and AddTo() moves the sand that is in the air.
 */
#include "board/model/components/Cells.h"
#include "board/view/EliminatePool.h"
#include "board/view/FlyingPart.h"
#include "board/view/kinds/KindView.h"
#include "board/view/kinds/LeveledView.h"
#include "ids/SoundIds.h"

namespace Tolvar::Eliminate {
namespace {

struct MoleLook : KindLook {
    float IncreaseFlyFrameInView = 0;  ///< ticks that its sand is seen to fly longer
    OVERRIDE_FIELDS_AND(KindLook, IncreaseFlyFrameInView)
};

/// Loses its hat and its glasses, then throws what it has dug out, dives and comes up again as before. Once nothing
/// more is needed it stays below.
class MoleView final : public LeveledView {
public:
    MoleView(EliminatePool& pPool, const EliPool& pKind)
        : LeveledView(pPool, pKind, "skeletal"), mSand(*this, Find("sand")) {}

    void OnSpawn() override {
        LeveledView::OnSpawn();
        mSand.Reset();
    }

    void ProcessViewCmd(const ViewCmd& pCmd) override {
        if (pCmd.Cmd == ViewCmdType::ToClose) {
            mPool.After(pCmd.Delay, InThisLife([this] { Close(); }));
        } else if (pCmd.Cmd == ViewCmdType::OnHpChanged) {
            const int before = Scheme().Hp;
            // Goes by the hit points before the hit: 3 gives MoleHit1 and 1 gives the id two after
            // it, so the three ids must be consecutive. SetHp() below would overwrite that number.
            PlaySound(Sound::MoleHit1 + MaxHp - before);
            PlayDestroyEffect(before);
            OnHit();
            SetHp(pCmd.CurHp);
            // LeveledView::SetHp() plays nothing when hit points rise.
            if (pCmd.CurHp > before) {
                PlayInTurn(mSkeleton, {"lv1_throw_to_disappear", "disappear_to_lv3", "lv3_idle"});
            }
        } else {
            LeveledView::ProcessViewCmd(pCmd);
        }
    }

protected:
    void OnRecovered(const Entity& pEntity) override {
        SetHp(pEntity.Get<Hp>().Value);
        // Comes after SetHp(), so that the idle clip is that of the restored level and replaces
        // any transition.
        OnInitCompleted(pEntity);
    }

    void OnThrow(const ViewCmd& pCmd) override {
        ViewCmd flight = pCmd;
        // Affects the view alone: 5 ticks of 0.02 seconds let the sand fly 0.1 seconds longer.
        flight.Duration += Look<MoleLook>().IncreaseFlyFrameInView * Env().Clock.TickTime().RawFloat();
        PlaySound(Sound::MoleSandThrow);
        // The place is copied, because the callback runs on landing, long after pCmd.
        mSand.Throw(Cfg().GetThrow(CellType::Mole), flight, [this, place = pCmd.TargetPos] {
            mPool.PlayEffect(EliPoolEnum::MoleSandAppearEffectView, place);
            PlaySound(Sound::MoleSandFalling);
        });
    }

    void AddTo(SkinPose&, float pDeltaTime) override { mSand.OnEngineUpdate(pDeltaTime); }

private:
    static constexpr int MaxHp = 3;

    void Close() {
        PlaySound(Sound::MoleHide);
        mPool.PlayEffect(EliPoolEnum::MoleSandAppearEffectView, GetPos());
        // The level is read after the delay, so the first clip fits what is seen by then.
        PlayInTurn(mSkeleton, {Level() + "_to_disappear", "disappear_to_finish", "finish_idle"});
    }

    FlyingParts mSand;
};

}  // namespace

const KindView MoleKindView = {.Sounds = {.Click = Sound::MoleClick}, .Create = Make<MoleView>, .Look = Make<MoleLook>};

}  // namespace Tolvar::Eliminate
