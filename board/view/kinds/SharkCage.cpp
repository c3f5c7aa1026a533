/*
 * Draws a caged shark through its hits and its escape. Once the entity is known, the view settles
 * on which side of the board's middle it lies, then loops through idle clips that fit its hit
 * points. A hit clip interrupts that loop and leads back into it, while the final destruction
 * leaves it for good and plays the escape above the board, turned by the side chosen at the start.
 */
#include "board/model/components/Cells.h"
#include "board/rules/RuntimeEliLogicCfg.h"
#include "board/view/BigCellViewBase.h"
#include "board/view/kinds/Clips.h"
#include "board/view/kinds/KindView.h"
#include "config/tables/Board.h"
#include "engine/core/Random.h"
#include "ids/SoundIds.h"

#include <array>

using Engine::Random;

namespace Tolvar::Eliminate {
namespace {

/// A bar breaks with each hit. Then the shark jumps out, towards the middle of the board.
class SharkCageView final : public BigCellViewBase {
public:
    SharkCageView(EliminatePool& pPool, const EliPool& pKind)
        : BigCellViewBase(pPool, pKind), mSkeleton(UseSkeleton("skeletal")) {
        mSkinScale = 1;
    }

    void OnInitCompleted(const Entity& pEntity) override {
        const GridPosition place = pEntity.Get<BigCell>().GPosLst.front();
        // Twice the distance from the middle, so that halves stay whole numbers; the 1 puts the
        // cage's own middle half a column right of its first grid. With valid columns 0 to 8,
        // column 3 gives -1, left, and column 4 gives 1, right. With 0 to 7, column 3 gives 0, and
        // chance decides.
        const int fromMiddle = 2 * place.Column + 1 - Env().MinValidCol - Env().MaxValidCol;
        mIsLeft = fromMiddle < 0 || (fromMiddle == 0 && Random::Range(0, 2) == 0);
        Idle();
    }

    void ProcessViewCmd(const ViewCmd& pCmd) override {
        BigCellViewBase::ProcessViewCmd(pCmd);
        if (pCmd.Cmd == ViewCmdType::OnHpChanged) {
            Play("hit" + std::to_string(pCmd.CurHp));
        } else if (pCmd.Cmd == ViewCmdType::CellDestroy && mSkeleton) {
            Start({});  // it does not shrink
            SetScreenLayer(EliminateConst::MinPropFlyingLayer);
            LeaveBoard();
            SetRotation({0, mIsLeft ? 180 : 0, 0});
            // Played directly and not through Play(), whose completion would go back to an idle
            // clip.
            mSkeleton->Play("hit0");
            StayFor(mSkeleton->Length("hit0"));
        }
    }

protected:
    void OnClick() override {
        BigCellViewBase::OnClick();
        PlaySound(Scheme().Hp == MaxHp ? Sound::SharkCageLockClick : Sound::SharkCageShellClick);
    }

    void PlayDestroyEffect(int pHp) override {
        static const std::array<int, MaxHp> sSounds = {Sound::SharkCageCollect_01, Sound::SharkCageInternal_01,
                                                       Sound::SharkCageInternal_01, Sound::SharkCageShell_01,
                                                       Sound::SharkCageLock_01};
        BigCellViewBase::PlayDestroyEffect(pHp);
        // Indexed by hit points less one: 5 gives the lock sound, 1 the collect sound. Values
        // outside 1 to 5 make at() throw.
        PlaySound(sSounds.at(static_cast<size_t>(pHp - 1)));
    }

private:
    static constexpr int MaxHp = 5;

    void Play(const std::string& pClip) {
        if (mSkeleton) {
            // Each clip that ends asks Idle for the next one, which keeps the loop going. Idle
            // reads the hit points at that moment, so the clip after a hit fits the new state.
            mSkeleton->Play(pClip, {.OnComplete = InThisLife([this] { Idle(); })});
        }
    }
    /// Now and then it snaps.
    void Idle() { Play((Random::Range(0, 4) == 0 ? "snap" : "idle") + std::to_string(Scheme().Hp)); }

    Engine::Skeleton* const mSkeleton;
    bool mIsLeft = false;  // of the board's middle
};

}  // namespace

const KindView SharkCageKindView = {.Create = Make<SharkCageView>};

}  // namespace Tolvar::Eliminate
