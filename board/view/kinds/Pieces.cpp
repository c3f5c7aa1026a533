#include "board/view/PieceViews.h"
#include "board/view/kinds/KindView.h"
#include "ids/SoundIds.h"

/// What is no obstacle.
namespace Tolvar::Eliminate {

const KindView NormalKindView = {.Sounds = {.Goal = Sound::GoalCollected}, .Create = Make<NormalView>};
const KindView RowKindView = {.Create = Make<PropView>};
const KindView ColKindView = {.Create = Make<PropView>};
const KindView FlyKindView = {.Create = Make<PropView>};
const KindView BombKindView = {.Create = Make<PropView>};
const KindView RainbowKindView = {.Create = Make<PropView>};

}  // namespace Tolvar::Eliminate
