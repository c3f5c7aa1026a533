#include "board/view/CellViewBase.h"
#include "board/view/kinds/KindView.h"
#include "ids/SoundIds.h"

namespace Tolvar::Eliminate {
namespace {

/// A walrus in a block of ice that breaks from the top.
class WalrusView final : public CellViewBase {
public:
    using CellViewBase::CellViewBase;

protected:
    void PlayDestroyEffect(int pHp) override {
        CellViewBase::PlayDestroyEffect(pHp);
        PlaySound(Sound::WalrusEli1 + pHp - 1);
    }
};

}  // namespace

const KindView WalrusKindView = {.Sounds = {.Click = Sound::WalrusClick, .Goal = Sound::GoalCollected},
                                 .Create = Make<WalrusView>,
                                 .Look = Make<KindLook>};

}  // namespace Tolvar::Eliminate
