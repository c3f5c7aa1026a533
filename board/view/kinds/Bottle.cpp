/*
 * Shows a bottle by its level through LeveledView and adds random sounds for hits and destruction,
 * with a closing clip for the latter.
 */
#include "board/view/kinds/KindView.h"
#include "board/view/kinds/LeveledView.h"
#include "engine/core/Random.h"
#include "ids/SoundIds.h"

using Engine::Random;

namespace Tolvar::Eliminate {
namespace {

/// Its ropes come off first.
class BottleView final : public LeveledView {
public:
    BottleView(EliminatePool& pPool, const EliPool& pKind) : LeveledView(pPool, pKind, "skeletal1") {}

    void ProcessViewCmd(const ViewCmd& pCmd) override {
        LeveledView::ProcessViewCmd(pCmd);
        if (pCmd.Cmd == ViewCmdType::CellDestroy) {
            // Draws one of a run of sound ids, which must be consecutive; + 1 includes the last,
            // as the upper end is exclusive.
            PlaySound(Random::Range(Sound::BottleEli1_01, Sound::BottleEli1_03 + 1));
            if (mSkeleton) {
                mSkeleton->Play("crush");
            }
        }
    }

protected:
    // Keeps the usual reaction to a hit and adds the sound to it.
    void OnHit() override {
        LeveledView::OnHit();
        PlaySound(Random::Range(Sound::BottleEli2_01, Sound::BottleEli2_03 + 1));
    }
};

}  // namespace

const KindView BottleKindView = {.Sounds = {.Click = Sound::BottleClick, .Goal = Sound::GoalCollected},
                                 .Create = Make<BottleView>};

}  // namespace Tolvar::Eliminate
