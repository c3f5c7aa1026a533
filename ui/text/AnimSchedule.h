#pragma once

#include "engine/core/Signal.h"
#include "engine/render/Text.h"
#include "ui/text/AnimConfig.h"

namespace TextAnimationLib {

enum class StateType { None, Wait, Running, Completed };

/// A character of a text while that is animated: where it begins, where it ends and when.
struct CharObject {
    char32_t Content;
    int Index;  ///< in the text
    StateType AnimState = StateType::Wait;
    bool IsTold = false;  ///< of its end

    bool IsEmpty() const { return Content == U' ' || Content == U'\n' || Content == U'\r'; }

    std::vector<Engine::Vertex> Rest;  ///< as the text was set
    int Mesh = 0;
    int FirstVertex = 0;
    glm::vec3 Center = glm::vec3(0);

    float Delay = 0;
    glm::vec3 BeginPos = glm::vec3(0), EndPos = glm::vec3(0);
    glm::vec3 BeginRotate = glm::vec3(0), EndRotate = glm::vec3(0);
    glm::vec3 BeginScale = glm::vec3(1);
};

/// Moves the characters of a text that has been set, by the time since its start.
class AnimSchedule {
public:
    /// Once for each character.
    Engine::Signal<const CharObject&> SingleCharAnimCompletedEvent;
    /// Once when all are done; its listeners are forgotten before.
    Engine::Signal<> TotalAnimCompletedEvent;

    /// Forgets the last animation. The config must outlive the new one.
    void Init(const AnimConfig& pConfig);
    /// Takes a text that has just been set; its vertices change from now on. An animation goes on with it.
    void Bind(Engine::TextLayout& pLayout);
    void Start();
    void OnUpdate(float pDeltaTime);
    StateType ScheduleState() const { return mState; }

private:
    void InitCharacter(CharObject& pCharacter, int pPlace);
    float CalculateDelayTime(int pPlace) const;
    glm::vec2 GetLineCenter(int pLine) const;
    /// Puts a place and its tilt on the arc.
    void Bend(const CharObject& pCharacter, float pAngle, glm::vec3& pPlace, glm::vec3& pTilt) const;
    void Tell();
    bool IsHidden(const CharObject& pCharacter) const;
    void Apply();

    const AnimConfig* mConfig = nullptr;
    Engine::TextLayout* mLayout = nullptr;
    std::vector<CharObject> mChars;
    StateType mState = StateType::None;
    int mPlays = 0;
    float mTime = 0;
    int mCount = 0;    // characters that have a turn
    int mLetters = 0;  // that are not empty

    // The centres of the letters; the base is where the first one stands.
    glm::vec3 mWholeCenter = glm::vec3(0);
    float mLeft = 0, mRight = 0, mBase = 0;
};

}  // namespace TextAnimationLib
