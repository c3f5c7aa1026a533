#pragma once

#include "board/view/ActivityViews.h"

namespace Tolvar {

/// The head start of players who win again and again: a box above the board opens, and the special pieces of their
/// stage fly out of it.
struct WinStreakConfig {
    struct Slot {
        int DelayGenerateInBoxTime = 0;  ///< milliseconds from the beginning until a piece shows in the box, …
        int DelayFlyToBoardTime = 0;     ///< … and until it leaves it
        FIELDS(DelayGenerateInBoxTime, DelayFlyToBoardTime)
    };
    struct Stage {
        std::string BoxAnimName;
        std::vector<Slot> Slots;
        FIELDS(BoxAnimName, Slots)
    };
    std::string BoxTemplateName;
    int OffsetYGridCount = 0;  ///< of the box, from the middle of the board
    float BoxScale = 1;
    float FlyTime = 0.6f;                   ///< of a piece, in seconds
    float GenerateInBoardTimeRatio = 0.9f;  ///< the share of that after which the board has it
    std::vector<Stage> Stages;
    FIELDS(BoxTemplateName, OffsetYGridCount, BoxScale, FlyTime, GenerateInBoardTimeRatio, Stages)
};

/// What is seen in levels of the events that take part in them.
struct ActivitySettings {
    Eliminate::ActivityCollectItemConfig CollectItem;
    Eliminate::FivePersonCompetitionItemViewConfig FivePersonCompetition;
    WinStreakConfig WinStreak;
    int PVP50LevelTipTime = 0;  ///< seconds for which the level waits for the tip
    FIELDS(CollectItem, FivePersonCompetition, WinStreak, PVP50LevelTipTime)
};

}  // namespace Tolvar
