#include "board/view/PieceViews.h"
#include "board/view/kinds/KindView.h"
#include "ids/SoundIds.h"

/// What is no obstacle.
namespace Tolvar::Eliminate {

const KindView NormalRecord = {.Sounds = {.Goal = Sound::GoalCollected}, .Create = Make<NormalView>};
const KindView RowRecord = {.Create = Make<PropView>};
const KindView ColRecord = {.Create = Make<PropView>};
const KindView FlyRecord = {.Create = Make<PropView>};
const KindView BombRecord = {.Create = Make<PropView>};
const KindView RainbowRecord = {.Create = Make<PropView>};

}  // namespace Tolvar::Eliminate
