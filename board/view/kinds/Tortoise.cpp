/*
 * Shows a tortoise as a skeleton whose clips depend on whether it is open, which IsOpen reads from
 * the hp. Commands from the board pick the clips for hp changes, falls and destruction, while
 * ChooseIdle supplies the waiting ones by weights from TortoiseLook.
 */
#include "board/view/kinds/Clips.h"
#include "board/view/kinds/IdlingView.h"
#include "engine/core/Random.h"
#include "ids/SoundIds.h"

#include <array>

namespace Tolvar::Eliminate {
namespace {

struct TortoiseLook : KindLook {
    // Weight i belongs to clip i of the matching list in ChooseIdle, so both must keep the same
    // order.
    std::vector<int> AnimWeight_OpenIdle, AnimWeight_CloseIdle;  ///< how often it does what
    OVERRIDE_FIELDS_AND(KindLook, AnimWeight_OpenIdle, AnimWeight_CloseIdle)
};

/// Looks out of its shell every other move. Clips of the open one, which can be hit, begin with "lv2".
class TortoiseView final : public IdlingView {
public:
    TortoiseView(EliminatePool& pPool, const EliPool& pKind) : IdlingView(pPool, pKind, "skeletal1") {}

    void OnInitCompleted(const Entity& pEntity) override {
        if (auto* original = Original<TortoiseView>(pEntity)) {
            original->SetVisible(false);
        }
        // Calm, so it starts with the first clip of its state and not a drawn one.
        Idle(true);
    }

    void ProcessViewCmd(const ViewCmd& pCmd) override {
        if (pCmd.Cmd == ViewCmdType::OnHpChanged) {
            // The new hp is set before IsOpen is asked, so sound and clip fit the state it changes
            // to. The base never gets this command.
            SetHp(pCmd.CurHp);
            PlaySound(IsOpen() ? Sound::TortoiseOpen : Sound::TortoiseClose);
            Do(IsOpen() ? "extend" : "retract");
            return;
        }
        IdlingView::ProcessViewCmd(pCmd);
        if (pCmd.Cmd == ViewCmdType::CellFallCompleted) {
            Do(IsOpen() ? "lv2_down" : "lv1_down");
        } else if (pCmd.Cmd == ViewCmdType::CollectGoal && mSkeleton) {
            mSkeleton->Play("lv2_hit", {.ResetPose = true});
        } else if (pCmd.Cmd == ViewCmdType::CellDestroy && !IsOpen()) {
            Do("lv1_hit");
        }
    }

protected:
    const char* ChooseIdle(bool pIsCalm) override {
        static constexpr std::array OpenClips = {"lv2_idle", "lv2_idle2", "lv2_idle3", "lv2_idle4"};
        static constexpr std::array ClosedClips = {"lv1_idle1", "lv1_idle2"};
        const TortoiseLook& look = Look<TortoiseLook>();
        const std::span<const char* const> clips = IsOpen() ? std::span<const char* const>(OpenClips) : ClosedClips;
        const size_t choice = Engine::Random::Weighted(IsOpen() ? look.AnimWeight_OpenIdle : look.AnimWeight_CloseIdle);
        // More weights than clips are harmless: a choice of 2 among the two closed clips becomes
        // 1.
        return clips[pIsCalm ? 0 : std::min(choice, clips.size() - 1)];
    }

    void OnClick() override {
        PlaySound(IsOpen() ? Sound::CombatGenClick : Sound::CombatGenClick2);
        if (IsOpen()) {
            Do("lv2_click");
        } else {
            IdlingView::OnClick();
        }
    }

    void OnCollectGoalBegin() override {
        PlaySound(Sound::TurtleCollect_01);
        // Each flight clip is named after its start, so "collect1" is followed by "collect1_fly".
        const std::string clip = Engine::Random::Range(0, 2) == 0 ? "collect1" : "collect2";
        PlayInTurn(mSkeleton, {clip, clip + "_fly"});
    }

private:
    // Any hp other than 1 counts as closed.
    bool IsOpen() const { return Scheme().Hp == 1; }
};

}  // namespace

const KindView TortoiseKindView = {
    .Sounds = {.Goal = Sound::GoalCollected}, .Create = Make<TortoiseView>, .Look = Make<TortoiseLook>};

}  // namespace Tolvar::Eliminate
