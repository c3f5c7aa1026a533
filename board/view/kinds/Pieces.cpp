#include "board/view/PieceViews.h"
#include "board/view/kinds/KindView.h"
#include "ids/SoundIds.h"

/// What is no obstacle.
namespace Tolvar::Eliminate {

const KindView kNormalView = {.Sounds = {.Goal = Sound::GoalCollected}, .Create = Make<NormalView>};
const KindView kRowView = {.Create = Make<PropView>};
const KindView kColView = {.Create = Make<PropView>};
const KindView kFlyView = {.Create = Make<PropView>};
const KindView kBombView = {.Create = Make<PropView>};
const KindView kRainbowView = {.Create = Make<PropView>};

}  // namespace Tolvar::Eliminate
