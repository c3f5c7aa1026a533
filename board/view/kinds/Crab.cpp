/*
 * Shows a bubble that may have a crab in it. SetHp picks the shell's clip, CrabMove lets the crab
 * appear or disappear, and a collected crab flies off as a separate view without its bubble.
 * mHasCrab decides whether a destroyed cell vanishes at once, and the crab's idle clips follow one
 * another until another clip is played.
 */
#include "board/model/components/Obstacles.h"
#include "board/view/CellViewBase.h"
#include "board/view/kinds/KindView.h"
#include "engine/animation/Skeleton.h"
#include "engine/core/Random.h"
#include "ids/SoundIds.h"

#include <array>

namespace Tolvar::Eliminate {
namespace {

struct CrabLook : KindLook {
    int AnimWeight_Idle1 = 1, AnimWeight_Idle2 = 1;  ///< how often it does what
    void Describe(Engine::Fields& pFields) override {
        KindLook::Describe(pFields);
        LIST_FIELDS(AnimWeight_Idle1, AnimWeight_Idle2);
        // Idle draws between the two clips by these weights, and a sum of 0 would leave it nothing
        // to draw. One of them alone may be 0, which rules that clip out.
        pFields.Check(AnimWeight_Idle1 + AnimWeight_Idle2 > 0, "needs an AnimWeight");
    }
};

/// A bubble, with a smaller one for each further hit. A crab may sit in it, and moves on to another one.
class CrabView final : public CellViewBase {
public:
    CrabView(EliminatePool& pPool, const EliPool& pKind)
        : CellViewBase(pPool, pKind),
          mCrab(Find<Engine::Skeleton>("skin1/crab")),
          mShell(Find<Engine::Skeleton>("skin1/shell")),
          mFoam(Find("skin1/foam")) {}

    void OnSpawn() override {
        CellViewBase::OnSpawn();
        // The copy that flew to a goal hid its shell, and a reused view may still be in that
        // state.
        Show(mShell, true);
        ShowCrab(false);
    }

    /// One that flies to its goal has left its bubble, which bursts.
    void OnInitCompleted(const Entity& pEntity) override {
        ShowCrab(pEntity.Is<IsHasCrab>());
        Show(mShell, true);
        // True for the copy that flies. The crab vanishes from the original, which keeps the
        // bubble, while the copy hides its own shell and foam and shows the crab alone.
        if (auto* original = Original<CrabView>(pEntity)) {
            original->ShowCrab(false);
            Show(mShell, false);
            if (mFoam) {
                mFoam->SetActive(false);
            }
        }
    }

    void SetHp(int pHp) override {
        CellViewBase::SetHp(pHp);
        // Each number of hits left has a clip of its own, such as "idle_shell3" for 3. The foam
        // below belongs to 4 alone.
        if (mShell) {
            mShell->Play("idle_shell" + std::to_string(pHp), true);
        }
        if (mFoam) {
            mFoam->SetActive(pHp == 4);
        }
    }

    void ProcessViewCmd(const ViewCmd& pCmd) override {
        CellViewBase::ProcessViewCmd(pCmd);
        if (pCmd.Cmd == ViewCmdType::CrabMove && mCrab) {
            // Needed for leaving too, since the skeleton must be active for "disappear" to be
            // seen. The idle clip that this starts gives way at once to the one played below.
            ShowCrab(true);
            if (pCmd.BoolArg) {
                PlaySound(Sound::CrabMove);
                mCrab->Play("appear", {.ResetPose = true, .OnComplete = [this] { Idle(); }});
            } else {
                // mHasCrab stays true until the clip ends, so a bubble destroyed in the meantime
                // isn't hidden at once.
                mCrab->Play("disappear", {.ResetPose = true, .OnComplete = [this] { ShowCrab(false); }});
            }
        } else if (pCmd.Cmd == ViewCmdType::CellDestroy && !mHasCrab) {
            SetVisible(false);  // an empty one bursts at once
        }
    }

protected:
    void OnCollectGoalBegin() override {
        if (mCrab) {
            PlaySound(Sound::CrabCollect);
            // Replaces the idle clip and so ends its chain; from then on "fly_idle" loops.
            mCrab->Play("eliminate", {.ResetPose = true, .OnComplete = [this] { mCrab->Play("fly_idle", true); }});
        }
    }

private:
    static void Show(Engine::Skeleton* pSkeleton, bool pShown) {
        if (pSkeleton) {
            pSkeleton->Owner().SetActive(pShown);
        }
    }
    // Keeps the flag and the picture in step. The flag is set even when there is no skeleton to
    // show.
    void ShowCrab(bool pShown) {
        mHasCrab = pShown;
        Show(mCrab, pShown);
        if (pShown) {
            Idle();
        }
    }
    /// One thing after another.
    void Idle() {
        if (mCrab) {
            const CrabLook& look = Look<CrabLook>();
            const std::array weights = {look.AnimWeight_Idle1, look.AnimWeight_Idle2};
            // Index 0 is the first weight, so the order in the array must match the clips here.
            // Each clip calls Idle again at its end, which draws anew.
            mCrab->Play(Engine::Random::Weighted(weights) == 0 ? "idle1" : "idle2",
                        {.ResetPose = true, .OnComplete = [this] { Idle(); }});
        }
    }

    Engine::Skeleton* const mCrab;
    Engine::Skeleton* const mShell;
    Engine::SceneObject* const mFoam;
    bool mHasCrab = false;
};

}  // namespace

const KindView CrabKindView = {
    .Sounds = {.Click = Sound::CombatGenClick, .Hit = Sound::CrabBroken, .Break = Sound::CrabBroken},
    .Create = Make<CrabView>,
    .Look = Make<CrabLook>};

}  // namespace Tolvar::Eliminate
