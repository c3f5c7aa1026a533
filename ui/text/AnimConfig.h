#pragma once

#include "engine/core/Curve.h"
#include "engine/scene/Vectors.h"
#include "ui/ConfigAsset.h"

namespace TextAnimationLib {

/// The order in which the characters begin.
enum class EScheduleType { LeftToRight, RightToLeft, CenterToEdges, EdgesToCenter };

/// What all characters of a text do, one after another: they move, turn and grow from a beginning to an end, each
/// within a time of its own. As an asset it is a JSON file.
struct AnimConfig : Tolvar::ConfigAsset<AnimConfig> {
    float SingleCharAnimTime = 0.3f;
    /// Either all of it takes TotalTime, or each character begins IntervalTime after the last one.
    enum class TextAnimType { FixedTotalTime, FixedInterval } AnimType = TextAnimType::FixedInterval;
    float TotalTime = 1;
    float IntervalTime = 0.05f;
    bool EnableMaxExpectedDuration = false;  ///< long texts begin faster, so as to be done by then
    float MaxExpectedDuration = 1;
    EScheduleType ScheduleType = EScheduleType::LeftToRight;

    // Characters come from a circle's centre so far above the line, or from a part of the way; or they go there.
    float CircleYOffset = 0;
    float BeginYRatio = 1;

    bool IsHideCharBeforeAnimBegin = false;
    bool IsHideCharAfterAnimEnd = false;
    bool IsHideCharAfterAllAnimEnd = false;
    bool IsJumpEmptyCharAnim = false;  ///< spaces have no turn

    /// A value at the beginning and one at the end. The first may be another for each character: times a random number,
    /// or times a curve over the characters' order.
    struct Change {
        bool Enable = false;
        glm::vec3 Begin = glm::vec3(0);
        glm::vec3 End = glm::vec3(0);
        bool EnableRandom = false;
        glm::vec2 RandomRange = glm::vec2(1);
        bool EnableSequence = false;
        float SequenceMultiplier = 1;
        Engine::Curve SequenceCurve;
        Engine::Curve Way = Engine::Curve::Linear(0, 0, 1, 1);  ///< may go too far
        FIELDS(Enable, Begin, End, EnableRandom, RandomRange, EnableSequence, SequenceMultiplier, SequenceCurve, Way)

        float BeginRatio(int pPlace, int pCount) const;
    };
    Change Move;    ///< offsets from the character's place
    Change Rotate;  ///< degrees
    Change Scale = {.Begin = glm::vec3(1), .End = glm::vec3(1)};
    bool SwapBeginEndPos = false;

    bool EnableWholeScaleAnim = false;
    Engine::Curve WholeScaleAnimCurve;  ///< of the text as a whole

    /// The characters lie on an arc, seen under this angle; 180 is a line. They tilt along when they may turn.
    bool EnableCamber = false;
    float CamberAngleBegin = 180;
    float CamberAngleEnd = 180;

    /// The time between two characters.
    float GetEffectiveIntervalTime(int pCharacterCount) const;
    void Describe(Engine::Fields& pFields);
};

}  // namespace TextAnimationLib
