#pragma once

#include "engine/animation/Skeleton.h"
#include "engine/core/Signal.h"
#include "engine/ui/Graphics.h"
#include "guide/dialogue/RoleScreenplay.h"

#include <functional>
#include <optional>

namespace Tolvar::Guide {

/// How a role moves and fades when something changes about it. Curves count the time from 0 to 1; what has none stays
/// as it is.
struct EffectConfig {
    float duration = 1;
    Engine::Curve alphaChangeCurve, horizontalScaleChangeCurve, verticalScaleChangeCurve;
    Engine::Curve horizontalMoveCurve;     ///< 0 where the role comes from, 1 where it goes
    float expressionChangeTimeNode = 0.5;  ///< seconds until a new expression is seen
    float typeWriteSpeed = 150;            ///< characters a second while the role speaks
    float typeWriteDuration = 3;           ///< seconds; a longer text is typed faster
    FIELDS(duration, alphaChangeCurve, horizontalScaleChangeCurve, verticalScaleChangeCurve, horizontalMoveCurve,
           expressionChangeTimeNode, typeWriteSpeed, typeWriteDuration)
};

enum class SpeakState { None = 1, Speaking, SpeakFinished };

/// Somebody in a story dialogue. It is handed each line of the dialogue, finds out what that changes for it, and acts
/// one change after the other:
///
///     role:Init(left1, left2, right1, right2, leftOut, rightOut, "Mara")
///     role:SetSpeakText(label)
///     role:ReadScreenplayAndAct({curSpeakerName = "Mara", pos1SpeakerName = "Mara", speakContent = "Ahoy!"}, story,
///     done) … role:WholeScreenOver(done)
///
/// Expressions are clips of its skeleton. One called "laughStart" goes on to "laughLoop", that to "laughEnd" unless it
/// is listed in loops, and that to "idle". A role that is only a picture has none.
class GuidePlotDialogueRoleComponent : public Engine::Component {
public:
    using Callback = std::function<void()>;
    /// Places within the parent of the role.
    void Init(const glm::vec3& pLeft1, const glm::vec3& pLeft2, const glm::vec3& pRight1, const glm::vec3& pRight2,
              const glm::vec3& pLeftOut, const glm::vec3& pRightOut, const std::string& pRoleName);
    /// Where it writes what it says.
    void SetSpeakText(Engine::Label* pText) { mSpeakText = pText; }
    /// Something of the window that belongs to what the role says; it is kept for whoever asks.
    void AddSpeakingStateTagUI(Engine::SceneObject* pTag) { RoleSpeakingTagUIList.emplace_back(pTag); }
    std::vector<Engine::Handle<Engine::SceneObject>> RoleSpeakingTagUIList;
    void SetCanBeGrey(bool pCanBeGrey) { mCanBeGrey = pCanBeGrey; }
    /// Loads the picture of a role that is one.
    void LoadRoleImage(const std::string& pAddress);
    /// Hears of each new text.
    int AddStartSpeakListener(Callback pCallback) { return mStartSpeak.Add(std::move(pCallback)); }
    void RemoveStartSpeakListener(int pId) { mStartSpeak.Remove(pId); }

    // ---- A dialogue

    void ReadScreenplayAndAct(const ScreenplayLine& pLine, int pStoryId, Callback pDone);
    bool IsStartedSpeak() const { return mSpeakState != SpeakState::None; }
    /// Shows all of a text that is being typed; false when there is none.
    bool TrySkipRoleTypeWriteSpeak();
    /// The player has read the line: what the face does ends.
    void CurrentSingleScreenOver();
    /// The role leaves.
    void WholeScreenOver(Callback pDone);
    /// Stands and looks as another one does, which ends whatever either was doing.
    void SynchronizeRuntimeStateFrom(GuidePlotDialogueRoleComponent& pSource);

    // ---- Single changes

    /// Without a configuration, as the template says.
    void PlayRoleEnter(PositionPointType pTarget, Callback pDone, const std::optional<EffectConfig>& pConfig = {});
    void PlayRoleExit(PositionPointType pFrom, Callback pDone, const std::optional<EffectConfig>& pConfig = {});
    void PlayRolePositionChangeInSameEdge(PositionPointType pTarget, Callback pDone);
    void PlayRolePositionChangeInDiffEdge(PositionPointType pStart, PositionPointType pTarget, Callback pDone);
    void PlayerRoleSpeakerStateChange(bool pIsSpeaker, Callback pDone);
    void PlayRoleExpressionChange(const std::string& pExpression, Callback pDone);

    void Describe(Engine::Fields& pFields) override;

private:
    using Task = Engine::Task<>;
    Task Act(int pStoryId, Callback pDone);
    Task ChangePosition(PositionPointType pFrom, PositionPointType pTo);
    Task Enter(PositionPointType pTarget, EffectConfig pConfig);
    Task Exit(PositionPointType pFrom, EffectConfig pConfig);
    Task ChangeSpeakerState(int pStoryId);
    Task ChangeExpression(std::string pExpression);
    Task PlayEffect(const EffectConfig& pConfig, glm::vec3 pFrom = glm::vec3(0), glm::vec3 pTo = glm::vec3(0));
    Task PlayExpression(std::string pExpression);
    void Run(Task pTask, Callback pDone);

    void SetRoleExpression(const std::string& pExpression);
    void Speak(int pStoryId);
    void TypeText(int pStoryId);

    const glm::vec3& GetPosition(PositionPointType pPoint) const { return mPlaces[static_cast<size_t>(pPoint)]; }
    /// The skeleton or the picture.
    Engine::SceneObject& Display() const { return *role; }
    /// The point decides in front of whom the role is, and where it looks.
    void StandAt(PositionPointType pPoint);
    void SetTint(const glm::vec4& pTint);
    glm::vec4 GetTint() const;
    void UpdateGrey();

    // Set in its template
    Engine::Handle<Engine::SceneObject> role;
    std::vector<std::string> loops;
    EffectConfig roleEnterConfig, roleExitConfig, roleSpeakConfig, roleStopSpeakConfig, rolePosChangeInSameEdgeConfig,
        rolePosChangeExitInDiffEdgeConfig, rolePosChangeEnterInDiffEdgeConfig, roleExpressionChangeConfig;

    std::array<glm::vec3, 7> mPlaces{};
    RoleScreenplay mScreenplay;
    SpeakState mSpeakState = SpeakState::None;
    std::string mExpression;  // that is seen, with its ending
    int mExpressionRoutine = 0;
    Engine::Handle<Engine::Label> mSpeakText;
    int mTyping = 0;
    bool mCanBeGrey = true;
    Engine::Signal<> mStartSpeak;
    /// The latest effect that changes the opacity, the size and the place: an earlier one leaves it alone.
    std::array<int, 3> mEffects{};
    int mLastEffect = 0;
};

}  // namespace Tolvar::Guide
