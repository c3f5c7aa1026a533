#include "board/model/components/Cells.h"
#include "board/model/components/Obstacles.h"
#include "board/view/BigCellViewBase.h"
#include "board/view/EliminatePool.h"
#include "board/view/kinds/Clips.h"
#include "board/view/kinds/KindView.h"
#include "ids/SoundIds.h"

#include <array>

namespace Tolvar::Eliminate {
namespace {

/// A machine with three targets behind a cover. One that is hit goes down and shows the prize in its place, until all
/// of them are down, or a turn without a hit brings them up again.
class PunchStrengthTesterView final : public BigCellViewBase {
public:
    PunchStrengthTesterView(EliminatePool& pPool, const EliPool& pKind)
        : BigCellViewBase(pPool, pKind), mScene(Find<Engine::Skeleton>("root/scene")), mCover(Find("root/cover")) {
        mSkinScale = 1;
        for (size_t i = 0; i < mTargets.size(); ++i) {
            const std::string node = "root/target" + std::to_string(i + 1);
            mTargets[i] = {Find<Engine::Skeleton>(node + "/scene"), Find<Engine::Skeleton>(node + "/target")};
        }
        UseSkin(Find("root"));
    }

    void OnInitCompleted(const Entity& pEntity) override {
        if (!Go()) {
            return;
        }
        const int hp = pEntity.Get<Hp>().Value;
        mCover->SetActive(hp > HpWithoutCover);
        PlayInTurn(mScene, {hp < HpWithoutCover ? "show_idle" : "close_idle"});
        for (size_t i = 0; i < mTargets.size(); ++i) {
            Target& target = mTargets[i];
            target.IsDown = IsDownAt(i, hp);
            target.Prize->ResetPose();
            target.Prize->Owner().SetActive(target.IsDown);
            target.Prize->SetSkin(Prize());
            PlayInTurn(target.Prize, {"idle"});
            PlayInTurn(target.Shape, {target.IsDown ? "down_idle" : "up_idle"});
        }
    }

    void ProcessViewCmd(const ViewCmd& pCmd) override {
        switch (pCmd.Cmd) {
            case ViewCmdType::OnHpChanged:
                if (pCmd.CurHp < pCmd.PreHp) {
                    Hit(pCmd.CurHp);
                } else if (pCmd.CurHp > pCmd.PreHp) {
                    PlaySound(Sound::PunchRecoverMul);
                }
                Show(pCmd.CurHp);
                break;
            case ViewCmdType::PunchStrengthTesterDeathTwinkle:
                mPool.After(pCmd.Delay, InThisLife([this] { Twinkle(); }));
                break;
            case ViewCmdType::CellDestroy:
                PlaySound(Sound::PunchDestroyMul);
                mPool.PlayEffect(EliPoolEnum::PunchMachineDestroy1EffectView, GetPos());
                SetVisible(false);
                break;
            case ViewCmdType::CollectGoal: Env().ViewApi->RefreshGoal(pCmd.GoalId, -1); break;
            default: BigCellViewBase::ProcessViewCmd(pCmd);
        }
    }

protected:
    void OnClick() override {
        BigCellViewBase::OnClick();
        PlaySound(mCover && mCover->ActiveSelf() ? Sound::PunchCloseClick : Sound::PunchOpenClick);
    }

private:
    static constexpr int HpWithoutCover = 3;

    struct Target {
        Engine::Skeleton* Prize = nullptr;
        Engine::Skeleton* Shape = nullptr;
        bool IsDown = false;
    };
    static bool IsDownAt(size_t pTarget, int pHp) { return static_cast<int>(pTarget) < HpWithoutCover - pHp; }

    const char* Prize() const {
        const auto* prize = Shown() ? Shown()->TryGet<PunchStrengthTesterPropData>() : nullptr;
        switch (prize ? prize->PropType : CellType::None) {
            case CellType::Row:
            case CellType::Col: return "rowncol";
            case CellType::Fly: return "fly";
            case CellType::Rainbow: return Env().IsSuperRainbowActive ? "superrainbow" : "rainbow";
            default: return "bomb";
        }
    }

    void Hit(int pHp) {
        if (pHp == HpWithoutCover) {
            PlaySound(Sound::PunchOpenMul);
            mPool.PlayEffect(EliPoolEnum::PunchMachineDestroy2EffectView, GetPos());
            return;
        }
        mAnims.Play(pHp > 0 ? ECellAnimType::Hit : ECellAnimType::QuickShaking);
        if (pHp < HpWithoutCover) {
            PlaySound(Sound::PunchDownMul);
            PlaySound(Sound::PunchSpinMul);
        }
    }

    void Show(int pHp) {
        if (!Go()) {
            return;
        }
        mCover->SetActive(pHp > HpWithoutCover);
        const bool wasHit = mTargets.front().IsDown, isHit = pHp < HpWithoutCover;
        if (wasHit != isHit) {
            PlayInTurn(mScene, isHit ? std::vector<std::string>{"appear", "show_idle"}
                                     : std::vector<std::string>{"disappear", "close_idle"});
        }
        for (size_t i = 0; i < mTargets.size(); ++i) {
            if (const bool isDown = IsDownAt(i, pHp); isDown != mTargets[i].IsDown) {
                Move(mTargets[i], isDown);
            }
        }
    }

    void Twinkle() {
        PlaySound(Sound::PunchWarningMul);
        for (const Target& target : mTargets) {
            PlayInTurn(target.Prize, {"twinkle"});
        }
    }

    void Move(Target& pTarget, bool pDown) {
        pTarget.IsDown = pDown;
        if (pDown) {
            pTarget.Prize->Owner().SetActive(true);
            pTarget.Prize->SetSkin(Prize());
            PlayInTurn(pTarget.Prize, {"appear", "idle"});
            PlayInTurn(pTarget.Shape, {"down", "down_idle"});
        } else {
            pTarget.Prize->Play("disappear");
            PlayInTurn(pTarget.Shape, {"up", "up_idle"});
        }
    }

    Engine::Skeleton* const mScene;
    Engine::SceneObject* const mCover;
    std::array<Target, 3> mTargets;
};

}  // namespace

const KindView PunchStrengthTesterKindView = {.IsCollected = Collected::ByView,
                                              .Create = Make<PunchStrengthTesterView>};

}  // namespace Tolvar::Eliminate
