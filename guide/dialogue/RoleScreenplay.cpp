/*
 * Works out what one line of the dialogue changes for one role, by comparing the line with how the
 * role stands now. It fills only the Next and Need fields; the current ones stay until the change
 * is acted, so a second line read before that is still compared with the old state. Speaking is
 * settled first, because the choice of the place depends on it.
 */
#include "guide/dialogue/RoleScreenplay.h"

#include <algorithm>

namespace Tolvar::Guide {

void RoleScreenplay::ReadScreenplay(const ScreenplayLine& pLine) {
    using enum PositionPointType;
    NextSpeakerState = pLine.CurSpeakerName == RoleName;
    const bool isOther = NextSpeakerState != IsSpeaker;
    if (isOther || (IsSpeaker && Content != pLine.SpeakContent)) {
        // Or-ed in, so that a change that was not acted yet survives a line that finds nothing
        // new.
        NeedChangeSpeakerState |= isOther;
        NeedChangeSpeakContent = NextSpeakerState;
        NextSpeakContent = pLine.SpeakContent;
        NextSpeakUseTypeWriteEffect = pLine.UseTypeWrite;
    }

    struct Place {
        size_t Slot;
        PositionPointType Point;
    };
    // Slots are not in the order of the screen: Left1 is Slots[2]. A name that is in two slots
    // gets the place that comes first here.
    constexpr Place Places[] = {{2, Left1}, {0, Left2}, {1, Right1}, {3, Right2}};
    const auto placeOf = [&](const std::string& pName) {
        return std::ranges::find_if(Places,
                                    [&](const Place& pPlace) { return pLine.Slots[pPlace.Slot].SpeakerName == pName; });
    };
    const Place* own = placeOf(RoleName);
    const bool isThere = own != std::end(Places);
    NextPosition = isThere ? own->Point : OutsideOf(CurPosition);
    NextExpression = isThere ? pLine.Slots[own->Slot].Expression : Expression;
    NeedChangeExpression = Expression != NextExpression;

    // Who only makes room on one side does so for a speaker who stands there.
    const bool isShuffle = IsOnScreen(NextPosition) && IsOnScreen(CurPosition) &&
                           IsOnLeft(NextPosition) == IsOnLeft(CurPosition) && !NextSpeakerState;
    const Place* speaker = placeOf(pLine.CurSpeakerName);
    // A silent role sent from Left1 to Left2 stays at Left1 if the speaker is on the right or in
    // no slot, and moves if the speaker is on the left.
    if (isShuffle && (speaker == std::end(Places) || IsOnLeft(speaker->Point) != IsOnLeft(CurPosition))) {
        NextPosition = CurPosition;
    }
    NeedChangePosition = NextPosition != CurPosition;
}

}  // namespace Tolvar::Guide
