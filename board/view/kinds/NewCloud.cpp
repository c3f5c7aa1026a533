#include "board/view/EliminatePool.h"
#include "board/view/JoinedView.h"
#include "board/view/kinds/KindView.h"
#include "config/tables/Board.h"
#include "ids/SoundIds.h"

namespace Tolvar::Eliminate {
namespace {

const JoinedLook& NewCloudJoints() {
    using P = GridPosition;
    static const JoinedLook sLook = {
        .Shadow = "sprite_elicell_newcloud#_shadow",
        .BodyOrders = {42, 50},
        .ShadowOrders = {41, 49},
        .Levels = 2,
        .IsStaggered = true,
        .Pieces = {{"skinL", "sprite_elicell_newcloud#lr", 44, {P::Left}},
                   {"skinD", "sprite_elicell_newcloud#ud", 44, {P::Down}},
                   {"skinLD", "sprite_elicell_newcloud#ld", 46, {P::Left, P::Down}, {P::DownLeft}},
                   {"skinRD", "sprite_elicell_newcloud#rd", 46, {P::Right, P::Down}, {P::DownRight}},
                   {"skinLU", "sprite_elicell_newcloud#lu", 46, {P::Left, P::Up}, {P::UpLeft}},
                   {"skinRU", "sprite_elicell_newcloud#ru", 46, {P::Right, P::Up}, {P::UpRight}},
                   {"skinCenter", "sprite_elicell_newcloudcorner#", 47, {P::Right, P::Up, P::UpRight}}}};
    return sLook;
}

/// Pieces that fall under it touch it.
class NewCloudView final : public JoinedView {
public:
    NewCloudView(EliminatePool& pPool, const EliPool& pKind) : JoinedView(pPool, pKind, NewCloudJoints()) {}

    void ProcessViewCmd(const ViewCmd& pCmd) override {
        JoinedView::ProcessViewCmd(pCmd);
        if (pCmd.Cmd == ViewCmdType::ThroughTopCell) {
            mPool.PlayEffect(EliPoolEnum::NewCloud1TouchEffectView + Scheme().Hp - 1, GetPos());
        }
    }
};

}  // namespace

const KindView kNewCloudView = {.Sounds = {.Hit = Sound::NewCloud2Destroy, .Break = Sound::NewCloud1Destroy},
                                .Create = Make<NewCloudView>};

}  // namespace Tolvar::Eliminate
