#pragma once

#include "board/model/BoardEvents.h"
#include "board/model/ViewApi.h"

namespace Tolvar::Eliminate {

/// What comes of two special pieces, whichever is dragged onto the other.
struct PropPair {
    CellType First;
    CellType Second;
    SkillName Skill;
    EliDataItemType Item;  ///< for statistics
    int InputEffect;       ///< what such a move did, an InputEffectType
    HintType Hint;         ///< to such a move
    ZelFramework::EliminateEvent::Id OnSwapped;
    EVibrationType Vibration = EVibrationType::VibrateMediumShort;

    static std::span<const PropPair> All();
    /// Null when one of them is no special piece.
    static const PropPair* Find(CellType a, CellType b);
};

}  // namespace Tolvar::Eliminate
