#include "board/view/JoinedView.h"
#include "board/view/kinds/KindView.h"
#include "config/tables/Board.h"
#include "ids/SoundIds.h"

namespace Tolvar::Eliminate {
namespace {

const JoinedLook& PurpleGrassJoints() {
    using P = GridPosition;
    static const JoinedLook sLook =
        RoundJoints("sprite_elicell_sand#", "sprite_elicell_sand#c",
                    {{"skinCL", "sprite_elicell_sand#j", 47, {P::UpLeft}, {P::Up, P::Left}},
                     {"skinCR", "sprite_elicell_sand#j", 47, {P::UpRight}, {P::Up, P::Right}}});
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

const KindView PurpleGrassKindView = {.Sounds = {.Hit = PurpleGrassView::HitSound, .Break = Sound::ParterreGrass1_01},
                                      .Create = Make<PurpleGrassView>};

}  // namespace Tolvar::Eliminate
