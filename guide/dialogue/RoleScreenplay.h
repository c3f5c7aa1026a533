#pragma once

#include <array>
#include <string>

namespace Tolvar::Guide {

/// Where a role of a dialogue stands.
enum class PositionPointType { None, Left1, Left2, LeftOutOfScreen, Right1, Right2, RightOutOfScreen };

inline bool IsOnLeft(PositionPointType pPoint) {
    return pPoint <= PositionPointType::LeftOutOfScreen;
}
inline bool IsOnScreen(PositionPointType pPoint) {
    return pPoint != PositionPointType::LeftOutOfScreen && pPoint != PositionPointType::RightOutOfScreen;
}
inline PositionPointType OutsideOf(PositionPointType pPoint) {
    return IsOnLeft(pPoint) ? PositionPointType::LeftOutOfScreen : PositionPointType::RightOutOfScreen;
}

/// One line of a dialogue, the same for all roles.
struct ScreenplayLine {
    struct Slot {
        std::string SpeakerName, Expression;
    };
    std::string CurSpeakerName;
    std::array<Slot, 4> Slots;  ///< Left2, Right1, Left1 and Right2
    std::string SpeakContent;
    bool UseTypeWrite = false;
};

/// How one role stands in its dialogue, and what the line that was read last changes about it. Whoever acts a change
/// takes it over.
struct RoleScreenplay {
    std::string RoleName;  ///< as lines call it

    bool IsSpeaker = false;
    std::string Expression;
    PositionPointType CurPosition = PositionPointType::LeftOutOfScreen;
    std::string Content;

    bool NeedChangeExpression = false;
    std::string NextExpression;
    bool NeedChangePosition = false;
    PositionPointType NextPosition = PositionPointType::LeftOutOfScreen;
    bool NeedChangeSpeakContent = false;
    std::string NextSpeakContent;
    bool NextSpeakUseTypeWriteEffect = false;
    bool NeedChangeSpeakerState = false;
    bool NextSpeakerState = false;

    void ReadScreenplay(const ScreenplayLine& pLine);
};

}  // namespace Tolvar::Guide
