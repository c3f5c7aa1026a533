/*
 * A fixed table says what two special pieces do together: the skill, the statistics item, the
 * input effect, the hint, the event and the vibration. Its rows hold each combination of the five
 * kinds once, so a lookup has to try both orders of the pair. The table is constant data that
 * lives as long as the program, so the span and the pointers handed out need no owner.
 */
#include "board/rules/PropPair.h"

#include "board/rules/LogicApi.h"

#include <algorithm>

namespace Tolvar::Eliminate {

using enum CellType;
using enum EliDataItemType;
using enum HintType;
using enum EVibrationType;
using Effect = InputEffectType;
using Event = ZelFramework::EliminateEvent;

// The order matters: of several with the same InputEffect, DDAController::StripProp prefers the first.
// clang-format off
static constexpr PropPair Pairs[] = {
    {Row, Col, SkillName::Line2, TriggerProp2_Line2, Effect::Trigger_Line2, Trigger_Line2, Event::Eli_SwapLine2, VibrateCombineShort},
    {Row, Row, SkillName::Line2, TriggerProp2_Line2, Effect::Trigger_Line2, Trigger_Line2, Event::Eli_SwapLine2, VibrateCombineShort},
    {Col, Col, SkillName::Line2, TriggerProp2_Line2, Effect::Trigger_Line2, Trigger_Line2, Event::Eli_SwapLine2, VibrateCombineShort},
    {Row, Fly, SkillName::FlyRow, TriggerProp2_FlyRow, Effect::Trigger_FlyRow, Trigger_FlyLine, Event::Eli_SwapLineFly},
    {Col, Fly, SkillName::FlyCol, TriggerProp2_FlyCol, Effect::Trigger_FlyCol, Trigger_FlyLine, Event::Eli_SwapLineFly},
    {Fly, Fly, SkillName::Fly2, TriggerProp2_Fly2, Effect::Trigger_Fly2, Trigger_Fly2, Event::Eli_SwapFly2},
    {Row, Bomb, SkillName::BombRow, TriggerProp2_BombRow, Effect::Trigger_BombRow, Trigger_LineBomb, Event::Eli_SwapLineBomb, VibrateCombine},
    {Col, Bomb, SkillName::BombCol, TriggerProp2_BombCol, Effect::Trigger_BombCol, Trigger_LineBomb, Event::Eli_SwapLineBomb, VibrateCombine},
    {Fly, Bomb, SkillName::FlyBomb, TriggerProp2_BombFly, Effect::Trigger_BombFly, Trigger_FlyBomb, Event::Eli_SwapFlyBomb},
    {Bomb, Bomb, SkillName::Bomb2, TriggerProp2_Bomb2, Effect::Trigger_Bomb2, Trigger_Bomb2, Event::Eli_SwapBomb2, VibrateCombine},
    {Row, Rainbow, SkillName::RainbowLine, TriggerProp2_RainbowLine, Effect::Trigger_RainbowLine, Trigger_RainbowLine, Event::Eli_SwapLineRainbow},
    {Col, Rainbow, SkillName::RainbowLine, TriggerProp2_RainbowLine, Effect::Trigger_RainbowLine, Trigger_RainbowLine, Event::Eli_SwapLineRainbow},
    {Fly, Rainbow, SkillName::RainbowFly, TriggerProp2_RainbowFly, Effect::Trigger_RainbowFly, Trigger_RainbowFly, Event::Eli_SwapFlyRainbow},
    {Bomb, Rainbow, SkillName::RainbowBomb, TriggerProp2_RainbowBomb, Effect::Trigger_RainbowBomb, Trigger_RainbowBomb, Event::Eli_SwapBombRainbow},
    {Rainbow, Rainbow, SkillName::Rainbow2, TriggerProp2_Rainbow2, Effect::Trigger_Rainbow2, Trigger_Rainbow2, Event::Eli_SwapRainbow2, VibrateDiscoCombine},
};
// clang-format on

std::span<const PropPair> PropPair::All() {
    // A view of the table itself, in its own order, which callers that take the first match depend
    // on.
    return Pairs;
}

const PropPair* PropPair::Find(CellType a, CellType b) {
    // A row matches either way round: Find(Bomb, Row) reaches the row written as Row, Bomb. At
    // most one row can match, since no combination is listed twice.
    const auto found = std::ranges::find_if(Pairs, [&](const PropPair& pPair) {
        return (pPair.First == a && pPair.Second == b) || (pPair.First == b && pPair.Second == a);
    });
    // Searching an array yields a plain pointer into it, so a hit can be returned as it is. The
    // end pointer must become null, because it points at no row.
    return found == std::end(Pairs) ? nullptr : found;
}

}  // namespace Tolvar::Eliminate
