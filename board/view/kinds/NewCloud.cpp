/*
 * Leaves the joined picture to JoinedView and adds an effect, chosen by hit points, when a piece
 * passes through.
 */
#include "board/view/EliminatePool.h"
#include "board/view/JoinedView.h"
#include "board/view/kinds/KindView.h"
#include "config/tables/Board.h"
#include "ids/SoundIds.h"

namespace Tolvar::Eliminate {
namespace {

const JoinedLook& NewCloudJoints() {
    // Built on the first call and kept, so that all clouds can share one set.
    static const JoinedLook sLook = RoundJoints("sprite_elicell_newcloud#", "sprite_elicell_newcloudcorner#");
    return sLook;
}

/// Pieces that fall under it touch it.
class NewCloudView final : public JoinedView {
public:
    NewCloudView(EliminatePool& pPool, const EliPool& pKind) : JoinedView(pPool, pKind, NewCloudJoints()) {}

    void ProcessViewCmd(const ViewCmd& pCmd) override {
        JoinedView::ProcessViewCmd(pCmd);
        if (pCmd.Cmd == ViewCmdType::ThroughTopCell) {
            // Hit points 1 give the first effect and 2 the next id, so the ids must follow each
            // other and hit points must be at least 1.
            mPool.PlayEffect(EliPoolEnum::NewCloud1TouchEffectView + Scheme().Hp - 1, GetPos());
        }
    }
};

}  // namespace

const KindView NewCloudKindView = {.Sounds = {.Hit = Sound::NewCloud2Destroy, .Break = Sound::NewCloud1Destroy},
                                   .Create = Make<NewCloudView>};

}  // namespace Tolvar::Eliminate
