/*
 * Turns a match and a hint into readable text, and ranks hints by their type. CalculateHintWeight
 * is the one source of that rank: HintData::operator< compares two hints by it and ToString prints
 * it, so a changed number shifts both the order and the text. The two methods that write text
 * leave their object as it was.
 */
#include "board/model/components/Records.h"

#include "engine/core/NamedEnum.h"
#include "framework/util/Format.h"

using Engine::NameOf;
using ZelFramework::Format;

namespace Tolvar::Eliminate {

std::string MatchResult::ToString() const {
    std::string text = Format("{0} ({1}): ", NameOf(MatchType), static_cast<int>(Color));
    for (GridPosition point : MatchedPoints) {
        text += "--" + point.ToString() + "--";
    }
    return text + "  CombinePoint : " + CombinePoint.ToString();
}

// For operator< just the order of the numbers counts: Swap_Bomb at 155 goes before Trigger_Bomb at
// 150, and Trigger_Line2 at 220 before both.
int HintData::CalculateHintWeight(Eliminate::HintType pType) {
    using enum Eliminate::HintType;
    switch (pType) {
        case Synthetise_Normal: return 1;
        case Synthetise_Row: return 20;
        case Synthetise_Col: return 30;
        case Synthetise_Fly: return 50;
        case Synthetise_Bomb: return 70;
        case Synthetise_Rainbow: return 80;
        case Trigger_Row: return 100;
        case Swap_Row: return 105;
        case Trigger_Col: return 110;
        case Swap_Col: return 115;
        case Trigger_Fly: return 120;
        // Both weigh 125, so operator< puts neither before the other.
        case Swap_Fly:
        case Trigger_Rainbow: return 125;
        case Swap_Rainbow: return 130;
        case Trigger_Bomb: return 150;
        case Swap_Bomb: return 155;
        case Trigger_Line2: return 220;
        case Trigger_FlyLine: return 225;
        case Trigger_FlyBomb: return 230;
        case Trigger_Fly2: return 240;
        case Trigger_Bomb2: return 260;
        case Trigger_LineBomb: return 270;
        case Trigger_Rainbow2: return 280;
        case Trigger_RainbowLine: return 285;
        case Trigger_RainbowFly: return 290;
        case Trigger_RainbowBomb: return 295;
    }
    // Reached by a value that has no case above; it sorts behind the listed types, which weigh at
    // least 1.
    return 0;
}

std::string HintData::ToString() const {
    std::string text = Format("提示类型：{0} ({1})\n可操作棋子：{2}   操作方向：{3}\n所有提示棋子：", NameOf(HintType),
                              CalculateHintWeight(HintType), CurPos.ToString(), Dir.ToString());
    for (GridPosition point : Points) {
        text += point.ToString() + ", ";
    }
    return text;
}

}  // namespace Tolvar::Eliminate
