#include "board/model/components/Cells.h"
#include "board/view/BigCellViewBase.h"
#include "board/view/EliminatePool.h"
#include "board/view/kinds/KindView.h"

namespace Tolvar::Eliminate {
namespace {

/// The ice breaks along the dolphin.
class DolphinView final : public BigCellViewBase {
public:
    using BigCellViewBase::BigCellViewBase;

    void OnInitCompleted(const Entity& pEntity) override {
        BigCellViewBase::OnInitCompleted(pEntity);
        mIsUpright = pEntity.Get<BigCellSize>().Value2 == 0;
    }

protected:
    void PlayDestroyEffect(int pHp) override {
        using namespace EliPoolEnum;
        mPool.PlayEffect((mIsUpright ? Dolphin1DestroyVEffectView : Dolphin1DestroyHEffectView) + pHp - 1, GetPos());
    }

private:
    bool mIsUpright = false;
};

}  // namespace

const KindView kDolphinView = {
    .Sounds = {.Click = Sound::DolphinClick, .Hit = Sound::DolphinHit_01, .Break = Sound::DolphinDestroy_01},
    .Create = Make<DolphinView>};

}  // namespace Tolvar::Eliminate
