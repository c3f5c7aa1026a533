/*
 * Shows wooden boxes, plain and colourful, with one view class for both. Only the reaction to a
 * hit depends on the kind.
 */
#include "board/view/CellViewBase.h"
#include "board/view/kinds/KindView.h"
#include "ids/SoundIds.h"

namespace Tolvar::Eliminate {
namespace {

class WoodboxView final : public CellViewBase {
public:
    using CellViewBase::CellViewBase;

    void OnHit() override {
        // Leaves out just the base's reaction to a hit; the rest of the view works as for the
        // other boxes.
        if (Kind().Id != EliPoolEnum::WoodboxBlueView) {  // that one stands fast
            CellViewBase::OnHit();
        }
    }
};

}  // namespace

const KindView WoodboxKindView = {.Sounds = {.Click = Sound::WoodboxClick,
                                             .Hit = Sound::WoodboxEli2_4,
                                             .Break = Sound::WoodboxEli1,
                                             .Goal = Sound::GoalCollected},
                                  .Create = Make<WoodboxView>};
// Differs from the plain box only in the sounds for hit and break.
const KindView WoodboxColorfulKindView = {.Sounds = {.Click = Sound::WoodboxClick,
                                                     .Hit = Sound::WoodboxColorfulEli2_3,
                                                     .Break = Sound::WoodboxColorfulEli1,
                                                     .Goal = Sound::GoalCollected},
                                          .Create = Make<WoodboxView>};

}  // namespace Tolvar::Eliminate
