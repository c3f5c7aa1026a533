#include "board/view/CellViewBase.h"
#include "board/view/kinds/KindView.h"

namespace Tolvar::Eliminate {
namespace {

class WoodboxView final : public CellViewBase {
public:
    using CellViewBase::CellViewBase;

    void OnHit() override {
        if (Kind().Id != EliPoolEnum::WoodboxBlueView) {  // that one stands fast
            CellViewBase::OnHit();
        }
    }
};

}  // namespace

const KindView kWoodboxView = {.Sounds = {.Click = 2473, .Hit = 2025, .Break = 2024, .Goal = 2019},
                               .Create = Make<WoodboxView>};
const KindView kWoodboxColorfulView = {.Sounds = {.Click = 2473, .Hit = 2131, .Break = 2130, .Goal = 2019},
                                       .Create = Make<WoodboxView>};

}  // namespace Tolvar::Eliminate
