#include "board/view/EliminatePool.h"
#include "board/view/OutlinedView.h"
#include "board/view/kinds/KindView.h"
#include "config/tables/Board.h"
#include "engine/animation/Skeleton.h"
#include "engine/core/Random.h"
#include "ids/SoundIds.h"

#include <array>

namespace Tolvar::Eliminate {
namespace {

struct PufferLook : KindLook {
    /// The speed of the last clip, for those that a neighbour sets off.
    float PufferDieAnimSpeed_Adjacent = 1;
    float DelayDestroyIceTime = 0, DelayDestroyIceTime_Adjacent = 0;  ///< after it has blown up
    OVERRIDE_FIELDS_AND(KindLook, PufferDieAnimSpeed_Adjacent, DelayDestroyIceTime, DelayDestroyIceTime_Adjacent)
};

/// Sleeps in the ice that it shares with its shoal. Each hit wakes it up and makes it larger, until it blows up; then
/// the ice breaks.
class PufferView final : public OutlinedView {
public:
    PufferView(EliminatePool& pPool, const EliPool& pKind)
        : OutlinedView(pPool, pKind, "outline", Tiles::BetweenGrids), mSkeleton(UseSkeleton("skeletal")) {
        UseParts(Go());
    }

    void OnSpawn() override {
        OutlinedView::OnSpawn();
        mIsInIce = true;
    }

    int JointHp(int) const override { return mIsInIce; }

    void SetHp(int pHp) override {
        OutlinedView::SetHp(pHp);
        mIdle = -1;
        if (mSkeleton) {
            mSkeleton->SetVisible(pHp < MaxHp);
            Idle();
        }
    }

    void ProcessViewCmd(const ViewCmd& pCmd) override {
        if (pCmd.Cmd == ViewCmdType::OnHpChanged) {
            SetHp(pCmd.CurHp);
            mPool.PlayEffect(EliPoolEnum::Puffer5DestroyEffectView, GetPos());
            PlaySound(Sound::Puffer2Destroy);
        } else if (pCmd.Cmd == ViewCmdType::CellDestroy_Puffer) {
            BlowUp(pCmd.BoolArg);
        } else {
            OutlinedView::ProcessViewCmd(pCmd);
        }
    }

private:
    static constexpr int MaxHp = 5;

    /// Never the same twice, where it has more than one.
    void Idle() {
        static constexpr std::array IdleClips = {3, 3, 2, 1};  // by hit points
        const int hp = Scheme().Hp;
        if (hp < MaxHp) {
            const int count = IdleClips.at(static_cast<size_t>(hp - 1));
            const bool isRepeated = mIdle < 0 || count == 1;
            const int next = Engine::Random::Range(0, isRepeated ? count : count - 1);
            mIdle = next + (!isRepeated && next >= mIdle);
            mSkeleton->Play("lv" + std::to_string(MaxHp - hp) + "_idle" + std::to_string(mIdle + 1),
                            {.OnComplete = [this] { Idle(); }});
        }
    }

    void BlowUp(bool pIsByNeighbour) {
        const PufferLook& look = Look<PufferLook>();
        if (mSkeleton) {
            mSkeleton->SetVisible(true);
            mSkeleton->Play("die", {.Speed = pIsByNeighbour ? look.PufferDieAnimSpeed_Adjacent : 1,
                                    .OnComplete = [this] { mSkeleton->SetVisible(false); }});
        }
        mPool.PlayEffect(EliPoolEnum::PufferDestroyEffectView, GetPos());
        mPool.After(pIsByNeighbour ? look.DelayDestroyIceTime_Adjacent : look.DelayDestroyIceTime,
                    InThisLife([this] { BreakIce(); }));
    }

    void BreakIce() {
        mIsInIce = false;
        mPool.PlayEffect(EliPoolEnum::Puffer1DestroyEffectView, GetPos());
        PlaySound(Sound::Puffer1Destroy);
        Env().ViewApi->Env_Shake(ShakeType::Puffer);
    }

    Engine::Skeleton* const mSkeleton;
    int mIdle = -1;
    bool mIsInIce = true;
};

}  // namespace

const KindView PufferKindView = {
    .IsCollected = Collected::ByView, .Create = Make<PufferView>, .Look = Make<PufferLook>};

}  // namespace Tolvar::Eliminate
