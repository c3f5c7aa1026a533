#include "board/view/kinds/KindView.h"
#include "board/view/kinds/LeveledView.h"
#include "ids/SoundIds.h"

namespace Tolvar::Eliminate {
namespace {

/// It rattles when it is touched, and loses its lock, then a chain, then the other.
class ChainView final : public LeveledView {
public:
    ChainView(EliminatePool& pPool, const EliPool& pKind) : LeveledView(pPool, pKind, "skeletal") {}

protected:
    void OnClick() override { PlayInTurn(mSkeleton, {Level() + "_click", Level() + "_idle"}); }
    void OnHit() override { PlaySound(Scheme().Hp == 3 ? Sound::Chainunlockmul : Sound::Chainbreakmul); }
};

}  // namespace

const KindView ChainKindView = {
    .Sounds = {.Click = Sound::Chainswingmul, .Hit = Sound::Chainswingmul, .Break = Sound::Chainbreakmul},
    .Create = Make<ChainView>};

}  // namespace Tolvar::Eliminate
