/*
 * Plays clips numbered by hit points on one skeleton and spreads grass effects at the end. Each
 * command goes to BigCellViewBase first, and the clips here then add to its reaction or replace
 * it.
 */
#include "board/rules/LogicApi.h"
#include "board/view/BigCellViewBase.h"
#include "board/view/EliminatePool.h"
#include "board/view/kinds/Clips.h"
#include "board/view/kinds/KindView.h"
#include "config/tables/Board.h"
#include "ids/SoundIds.h"

namespace Tolvar::Eliminate {
namespace {

/// Each hit picks flowers. When none are left, the bushes spread, and grass grows in their place.
class ParterreView final : public BigCellViewBase {
public:
    ParterreView(EliminatePool& pPool, const EliPool& pKind)
        : BigCellViewBase(pPool, pKind), mSkeleton(UseSkeleton("skeletal")) {
        mSkinScale = 1;
    }

    void OnInitCompleted(const Entity&) override { PlayInTurn(mSkeleton, {Clip("idle", Scheme().Hp)}); }

    void ProcessViewCmd(const ViewCmd& pCmd) override {
        BigCellViewBase::ProcessViewCmd(pCmd);
        if (pCmd.Cmd == ViewCmdType::OnHpChanged) {
            // Both clips are named after what is left: a hit from 3 to 2 plays "eliminate2", then
            // "idle2".
            PlayInTurn(mSkeleton, {Clip("eliminate", pCmd.CurHp), Clip("idle", pCmd.CurHp)});
        } else if (pCmd.Cmd == ViewCmdType::CellDestroy && mSkeleton) {
            // Has to follow the base call, whose animation it replaces. Without a skeleton that
            // animation remains as the ending.
            Start({});  // it does not shrink
            mSkeleton->Play("eliminate0", {.OnComplete = InThisLife([this] { SetVisible(false); })});
            StayFor(mSkeleton->Length("eliminate0"));
            GrowGrass();
        }
    }

private:
    static std::string Clip(const char* pAction, int pHp) { return pAction + std::to_string(pHp); }

    /// Grass comes on all grids below it and around it.
    void GrowGrass() {
        for (int i = 0; i < 16; ++i) {
            // The offsets run from -1 to 2 both ways, a field of 2 by 2 with a ring round it: i =
            // 0 gives (-1, -1), 6 gives (0, 1) and 15 gives (2, 2).
            const GridPosition place = GetGridPos() + GridPosition(i / 4 - 1, i % 4 - 1);
            const Entity* grid = Env().LogicApi->GetGrid(place);
            // Places off the board have no grid, and hidden grids get no grass.
            if (grid && grid->Is<IsShowing>()) {
                mPool.PlayEffect(EliPoolEnum::PurpleGrassGenEffectView,
                                 Env().LogicApi->TransformGPos2HVec3(place).ConvertViewVector3());
            }
        }
    }

    Engine::Skeleton* const mSkeleton;
};

}  // namespace

const KindView ParterreKindView = {
    .Sounds = {.Click = Sound::ParterreClick, .Hit = Sound::ParterreHit_01, .Break = Sound::ParterreDestroy_01},
    .Create = Make<ParterreView>};

}  // namespace Tolvar::Eliminate
