#include "board/model/components/Records.h"

#include "engine/core/NamedEnum.h"
#include "framework/util/Format.h"

#include <array>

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

int HintData::CalculateHintWeight(Eliminate::HintType pType) {
    constexpr std::array Weights{100, 110, 120, 150, 125, 1,   20,  30,  50,  70,  80,  220, 240,
                                 260, 280, 225, 230, 270, 285, 290, 295, 105, 115, 125, 155, 130};
    const auto type = static_cast<size_t>(pType);
    return type < Weights.size() ? Weights[type] : 0;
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
