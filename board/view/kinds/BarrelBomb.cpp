#include "board/model/ViewApi.h"
#include "board/view/EliminatePool.h"
#include "board/view/kinds/KindView.h"
#include "board/view/kinds/LeveledView.h"
#include "ids/SoundIds.h"

namespace Tolvar::Eliminate {
namespace {

struct BarrelBombLook : KindLook {
    float CrushIdleAnimTime = 0;  ///< it smoulders before it is gone
    OVERRIDE_FIELDS_AND(KindLook, CrushIdleAnimTime)
};

/// A lamp goes out with each hit. After the last one it swells, smoulders and bursts; the blast is the rules'.
class BarrelBombView final : public LeveledView {
public:
    BarrelBombView(EliminatePool& pPool, const EliPool& pKind) : LeveledView(pPool, pKind, "skeletal1") {}

    void ProcessViewCmd(const ViewCmd& pCmd) override {
        switch (pCmd.Cmd) {
            case ViewCmdType::CellDestroy:
                PlaySound(Sound::SmallbombDestroy_01);
                if (mSkeleton) {
                    mSkeleton->Play("crush", {.OnComplete = InThisLife([this] { Smoulder(); })});
                }
                break;
            case ViewCmdType::CollectGoal:  // nothing is left that could fly there
                if (pCmd.GoalId) {
                    Env().ViewApi->RefreshGoal(pCmd.GoalId, -1);
                }
                break;
            case ViewCmdType::CellWave:  // too heavy
                break;
            default: LeveledView::ProcessViewCmd(pCmd);
        }
    }

private:
    void Smoulder() {
        mSkeleton->Play("crush_idle", true);
        mPool.After(Look<BarrelBombLook>().CrushIdleAnimTime, InThisLife([this] {
                        PlayDestroyEffect(1);
                        SetVisible(false);
                    }));
    }
};

}  // namespace

const KindView BarrelBombKindView = {.Sounds = {.Click = Sound::SmallBombClick, .Hit = Sound::SmallbombHit_01},
                                     .IsCollected = Collected::ByView,
                                     .Create = Make<BarrelBombView>,
                                     .Look = Make<BarrelBombLook>};

}  // namespace Tolvar::Eliminate
