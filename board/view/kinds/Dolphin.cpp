#include "board/view/BigCellViewBase.h"
#include "board/view/EliminatePool.h"
#include "board/view/kinds/KindView.h"

namespace Tolvar::Eliminate {
namespace {

/// The ice breaks along the dolphin.
class DolphinView final : public BigCellViewBase {
public:
    using BigCellViewBase::BigCellViewBase;

    void PlayDestroyEffect(int pHp) override {
        const bool isUpright = Go() && std::abs(Go()->LocalAngles().z) > 1;
        mPool.PlayEffect((isUpright ? 21800 : 21804) + pHp, GetPos());
    }
};

}  // namespace

const KindView kDolphinView = {.Create = Make<DolphinView>};

}  // namespace Tolvar::Eliminate
