/*
 * Gives this kind its sounds for a click, a hit, a break and its goal, and names no view or look.
 */
#include "board/view/kinds/KindView.h"
#include "ids/SoundIds.h"

namespace Tolvar::Eliminate {

const KindView CocoKindView = {.Sounds = {.Click = Sound::CocoClick,
                                          .Hit = Sound::Coco2Destroy,
                                          .Break = Sound::Coco1Destroy,
                                          .Goal = Sound::GoalCollected}};

}  // namespace Tolvar::Eliminate
