#include "board/view/CellViewBase.h"
#include "board/view/EliminatePool.h"
#include "board/view/kinds/Clips.h"
#include "board/view/kinds/Closing.h"
#include "board/view/kinds/KindView.h"
#include "config/tables/Board.h"
#include "ids/SoundIds.h"

namespace Tolvar::Eliminate {
namespace {

struct PopcornMachineLook : KindLook {
    float CloseSelfDelayTime = 0;
    OVERRIDE_FIELDS_AND(KindLook, CloseSelfDelayTime)
};

/// Full at level 4. Each hit takes a level; from the last one it throws popcorn and fills up again, until no more is
/// needed.
class PopcornMachineView final : public CellViewBase {
public:
    PopcornMachineView(EliminatePool& pPool, const EliPool& pKind)
        : CellViewBase(pPool, pKind),
          mSkeleton(UseSkeleton("skeletal")),
          mClosing(Look<PopcornMachineLook>().CloseSelfDelayTime) {}

    void OnSpawn() override {
        CellViewBase::OnSpawn();
        mClosing.Reset();
        mThrowing.Stop();
    }

    void OnInitCompleted(const Entity&) override { PlayInTurn(mSkeleton, {Level(Scheme().Hp + 1, "idle")}); }

    void ProcessViewCmd(const ViewCmd& pCmd) override {
        if (pCmd.Cmd == ViewCmdType::ToClose) {
            mClosing.StartForGood(pCmd.Delay);
        } else if (pCmd.Cmd != ViewCmdType::OnHpChanged) {
            CellViewBase::ProcessViewCmd(pCmd);
        } else if (mClosing.IsNeeded()) {
            PlaySound(Sound::PopcornMachineHit_01);
            OnHit();
            if (pCmd.CurHp >= FullHp) {
                SetScreenLayer(OwnScreenLayer() + AboveNeighbours);
                PlayInTurn(mSkeleton, {"lv2_hit", "lv1_to_lv4", "lv4_idle"}, [this] { ResetScreenLayer(); });
            } else if (!mThrowing.IsRunning) {
                ResetScreenLayer();
                PlayInTurn(mSkeleton, {Level(pCmd.CurHp + 2, "hit"), Level(pCmd.CurHp + 1, "idle")});
            }
        }
    }

protected:
    void OnThrow(const ViewCmd& pCmd) override {
        CellViewBase::OnThrow(pCmd);
        const float landing = pCmd.Delay + pCmd.Duration;
        mThrowing.Start(landing);
        mPool.After(pCmd.Delay, InThisLife([this] { PlaySound(Sound::PopcornFly_01); }));
        mPool.After(landing, InThisLife([this] { PlaySound(Sound::PopcornSettle_01); }));
    }

    void AddTo(SkinPose&, float pDeltaTime) override {
        if (mThrowing.IsRunning) {
            mThrowing.Step(pDeltaTime);
        }
        if (mClosing.IsDue(pDeltaTime)) {
            PlaySound(Sound::PopcornMachineClose);
            ResetScreenLayer();
            PlayInTurn(mSkeleton, {"close", "closed"});
        }
    }

private:
    static constexpr int FullHp = 3;
    static constexpr int AboveNeighbours = 60;  // order while it fills up: above neighbours and falling pieces
    static std::string Level(int pLevel, const char* pAction) { return "lv" + std::to_string(pLevel) + "_" + pAction; }

    Engine::Skeleton* const mSkeleton;
    Closing mClosing;
    ViewTimer mThrowing;
};

/// Popcorn comes in a bag.
class PopcornView final : public CellViewBase {
public:
    PopcornView(EliminatePool& pPool, const EliPool& pKind)
        : CellViewBase(pPool, pKind), mSkeleton(Find<Engine::Skeleton>("skeletal1")) {}

    void SetHp(int pHp) override {
        CellViewBase::SetHp(pHp);
        PlayInTurn(mSkeleton, {Clip("popcorn_lv", "_idle")});
    }

    void ProcessViewCmd(const ViewCmd& pCmd) override {
        const std::string hit = Clip("popcorn_lv", "_hit");  // of what it loses
        CellViewBase::ProcessViewCmd(pCmd);
        if (pCmd.Cmd == ViewCmdType::OnHpChanged) {
            PlayInTurn(mSkeleton, {hit, Clip("popcorn_lv", "_idle")});
        } else if (pCmd.Cmd == ViewCmdType::CellDestroy && mSkeleton) {
            mSkeleton->Play(hit);
        } else if (pCmd.Cmd == ViewCmdType::CellFallCompleted) {
            PlayInTurn(mSkeleton, {Clip("popcorn_down_lv", ""), Clip("popcorn_lv", "_idle")});
        }
    }

private:
    std::string Clip(const char* pBegin, const char* pEnd) const { return pBegin + std::to_string(Scheme().Hp) + pEnd; }

    Engine::Skeleton* const mSkeleton;
};

}  // namespace

const KindView PopcornMachineKindView = {.Sounds = {.Click = Sound::PopcornMachineClick},
                                         .Create = Make<PopcornMachineView>,
                                         .Look = Make<PopcornMachineLook>};
const KindView PopcornKindView = {
    .Sounds = {.Hit = Sound::PopcornHit_01, .Break = Sound::PopcornDestroy_01, .Goal = Sound::GoalCollected},
    .Create = Make<PopcornView>};

}  // namespace Tolvar::Eliminate
