#include "board/view/JoinedView.h"
#include "board/view/kinds/KindView.h"
#include "config/tables/Board.h"
#include "ids/SoundIds.h"

namespace Tolvar::Eliminate {
namespace {

const JoinedLook& PurpleGrassJoints() {
    using P = GridPosition;
    static const JoinedLook sLook = {
        .Shadow = "sprite_elicell_sand#_shadow",
        .BodyOrders = {42, 50},
        .ShadowOrders = {41, 49},
        .Levels = 2,
        .IsStaggered = true,
        .Pieces = {{"skinL", "sprite_elicell_sand#lr", 44, {P::Left}},
                   {"skinD", "sprite_elicell_sand#ud", 44, {P::Down}},
                   {"skinLD", "sprite_elicell_sand#ld", 46, {P::Left, P::Down}, {P::DownLeft}},
                   {"skinRD", "sprite_elicell_sand#rd", 46, {P::Right, P::Down}, {P::DownRight}},
                   {"skinLU", "sprite_elicell_sand#lu", 46, {P::Left, P::Up}, {P::UpLeft}},
                   {"skinRU", "sprite_elicell_sand#ru", 46, {P::Right, P::Up}, {P::UpRight}},
                   {"skinCenter", "sprite_elicell_sand#c", 47, {P::Right, P::Up, P::UpRight}},
                   {"skinCL", "sprite_elicell_sand#j", 47, {P::UpLeft}, {P::Up, P::Left}},
                   {"skinCR", "sprite_elicell_sand#j", 47, {P::UpRight}, {P::Up, P::Right}}}};
    return sLook;
}

/// Patches that touch with a corner hang together, too.
class PurpleGrassView final : public JoinedView {
public:
    PurpleGrassView(EliminatePool& pPool, const EliPool& pKind) : JoinedView(pPool, pKind, PurpleGrassJoints()) {}

    void ProcessViewCmd(const ViewCmd& pCmd) override {
        if (pCmd.Cmd == ViewCmdType::OnHpChanged && pCmd.CurHp > Scheme().Hp) {  // it grows
            PlaySound(HitSound);
        }
        JoinedView::ProcessViewCmd(pCmd);
    }

    static constexpr int HitSound = Sound::ParterreGrass2_01;
};

}  // namespace

const KindView kPurpleGrassView = {.Sounds = {.Hit = PurpleGrassView::HitSound, .Break = Sound::ParterreGrass1_01},
                                   .Create = Make<PurpleGrassView>};

}  // namespace Tolvar::Eliminate
