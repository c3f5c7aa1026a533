#pragma once

#include "board/model/Vocabulary.h"

#include <algorithm>

namespace Tolvar::Eliminate {

/// What the player buys and uses in a level. Boards, windows and scripts call a booster by its number, which is its row
/// here, from 1 on.
struct Booster {
    SkillName Skill;
    RecordableOperationDataType Record;  ///< how its use is written down
    bool NeedsPlace = true;              ///< the player taps one
};
inline constexpr Booster AllBoosters[] = {
    {SkillName::Hammer, RecordableOperationDataType::UsePropEffectHammer},
    {SkillName::RandomPropBox, RecordableOperationDataType::UsePropEffectRandomPropBox},
    {SkillName::ShuffleDice, RecordableOperationDataType::UsePropEffectShuffleDice, false},
    {SkillName::MagicRow, RecordableOperationDataType::UsePropEffectMagicRow},
    {SkillName::MagicCol, RecordableOperationDataType::UsePropEffectMagicCol}};

/// Any other number means the last one, too.
constexpr const Booster& BoosterOf(int pNumber) {
    constexpr int Count = std::size(AllBoosters);
    return AllBoosters[(pNumber >= 1 && pNumber <= Count ? pNumber : Count) - 1];
}
/// The number of the one with this skill or record; 0 when there is none.
template <class T>
constexpr int BoosterNumber(T pValue, T Booster::*pField) {
    const auto* found = std::ranges::find(AllBoosters, pValue, pField);
    return found == std::end(AllBoosters) ? 0 : static_cast<int>(found - AllBoosters) + 1;
}

}  // namespace Tolvar::Eliminate
