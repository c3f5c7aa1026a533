/*
 * Plays one figure of a plot dialogue: where it stands, whether it speaks, its words and its face.
 * ReadScreenplayAndAct notes what a line changes and starts Act, which works through the changes
 * in a fixed order and then calls back. Movements and changes of look all run through PlayEffect,
 * in which a newer effect takes over only those properties it changes itself. The methods for
 * scripts start the same coroutines singly, without a line. Init has to come first, since the
 * moves depend on the places it stores.
 */
#include "guide/dialogue/GuidePlotDialogueRoleComponent.h"

#include "engine/core/Call.h"
#include "engine/scene/Templates.h"
#include "framework/core/ZelDriver.h"
#include "framework/logging/QsDebug.h"
#include "platform/SDKMgr.h"
#include "resources/IResService.h"
#include "ui/layout/UIDepth.h"
#include "ui/text/TextExtension.h"

#include <algorithm>

using Engine::Component;
using Engine::Label;
using ZelFramework::Core::ZelDriver;

namespace Tolvar::Guide {

using enum PositionPointType;

namespace {

// These numbers are passed on to StoryRecord. The first four run from 1 to 4 and the last is fixed
// at 6, so an entry inserted between them would shift what is recorded.
enum StoryRecord { StoryShow = 1, StoryDialogueStart, StoryDialogueCallBack, StoryExpression, StoryShowCallBack = 6 };

// Endings of expressions
constexpr std::string_view Start = "Start", Loop = "Loop", Ending = "End", Idle = "idle";

}  // namespace

void GuidePlotDialogueRoleComponent::Describe(Engine::Fields& pFields) {
    LIST_FIELDS(role, loops, roleEnterConfig, roleExitConfig, roleSpeakConfig, roleStopSpeakConfig,
                rolePosChangeInSameEdgeConfig, rolePosChangeExitInDiffEdgeConfig, rolePosChangeEnterInDiffEdgeConfig,
                roleExpressionChangeConfig);
}

void GuidePlotDialogueRoleComponent::Init(const glm::vec3& pLeft1, const glm::vec3& pLeft2, const glm::vec3& pRight1,
                                          const glm::vec3& pRight2, const glm::vec3& pLeftOut,
                                          const glm::vec3& pRightOut, const std::string& pRoleName) {
    // The order has to match PositionPointType, as does that of Orders in StandAt. The first entry
    // is the zero vector, which PlayEffect takes for no place at all.
    mPlaces = {glm::vec3(0), pLeft1, pLeft2, pLeftOut, pRight1, pRight2, pRightOut};
    mScreenplay = {.RoleName = pRoleName};
    Owner().SetLocalPosition(pLeftOut);
}

void GuidePlotDialogueRoleComponent::LoadRoleImage(const std::string& pAddress) {
    // Only figures made of a picture are changed; one without a Picture stays as it is.
    if (auto* picture = Display().Get<Engine::Picture>()) {
        picture->Sprite = ZelDriver::GlobalResSvc->LoadAsset<Engine::Sprite>(pAddress);
        picture->SetNativeSize();
    }
}

// ---- A line

void GuidePlotDialogueRoleComponent::ReadScreenplayAndAct(const ScreenplayLine& pLine, int pStoryId, Callback pDone) {
    mScreenplay.ReadScreenplay(pLine);
    // A line without words counts as spoken from the start. With words the state stays None until
    // Speak is reached, so there is nothing to skip while the figure still walks in.
    mSpeakState = mScreenplay.NeedChangeSpeakContent ? SpeakState::None : SpeakState::SpeakFinished;
    StartRoutine(Act(pStoryId, std::move(pDone)));
}

Engine::Task<> GuidePlotDialogueRoleComponent::Act(int pStoryId, Callback pDone) {
    RoleScreenplay& play = mScreenplay;
    // Copied before the first wait because Speak and ChangeSpeakerState clear the flags as they
    // go; the branches below must follow what the line asked for.
    const bool changesSpeaker = play.NeedChangeSpeakerState, speaks = play.NeedChangeSpeakContent,
               changesExpression = play.NeedChangeExpression;
    SDKMgr::StoryRecord(pStoryId, StoryShow);
    // Uses the coming speaker state, so the figure has its new brightness before it moves.
    UpdateGrey();
    if (play.NeedChangePosition) {
        co_await ChangePosition(play.CurPosition, play.NextPosition);
        // Set only after the move has ended; until then CurPosition names the place it came from.
        play.CurPosition = play.NextPosition;
        play.NeedChangePosition = false;
    }
    // ChangeSpeakerState speaks the words itself, at the moment that suits them, so Speak is
    // called directly only when the speaker stays the same.
    if (changesSpeaker) {
        co_await ChangeSpeakerState(pStoryId);
    } else if (speaks) {
        Speak(pStoryId);
    }
    if (changesExpression) {
        SDKMgr::StoryRecord(pStoryId, StoryExpression);
        co_await ChangeExpression(play.NextExpression);
        play.Expression = play.NextExpression;
        play.NeedChangeExpression = false;
    }
    SDKMgr::StoryRecord(pStoryId, StoryShowCallBack);
    Engine::Call(pDone);
}

Engine::Task<> GuidePlotDialogueRoleComponent::ChangePosition(PositionPointType pFrom, PositionPointType pTo) {
    // Four cases: from outside it enters with the idle face, to the outside it leaves, on the same
    // side it slides across, and to the other side it leaves first and then enters over there.
    if (!IsOnScreen(pFrom)) {
        SetRoleExpression(std::string(Idle));
        co_await Enter(pTo, roleEnterConfig);
    } else if (!IsOnScreen(pTo)) {
        co_await Exit(pFrom, roleExitConfig);
    } else if (IsOnLeft(pFrom) == IsOnLeft(pTo)) {
        // Layer and facing are set before the slide. The slide starts from where the figure really
        // is, not from the stored place, so it does not jump if an earlier move was cut short.
        StandAt(pTo);
        co_await PlayEffect(rolePosChangeInSameEdgeConfig, Owner().LocalPosition(), GetPosition(pTo));
    } else {
        co_await Exit(pFrom, rolePosChangeExitInDiffEdgeConfig);
        co_await Enter(pTo, rolePosChangeEnterInDiffEdgeConfig);
    }
}

/// A text that is there at once comes while the role steps forward, one that is typed after that.
Engine::Task<> GuidePlotDialogueRoleComponent::ChangeSpeakerState(int pStoryId) {
    RoleScreenplay& play = mScreenplay;
    if (play.NeedChangeSpeakContent && !play.NextSpeakUseTypeWriteEffect) {
        Speak(pStoryId);
    }
    const auto& effect = play.NextSpeakerState ? roleSpeakConfig : roleStopSpeakConfig;
    co_await PlayEffect(effect);
    play.NeedChangeSpeakerState = false;
    play.IsSpeaker = play.NextSpeakerState;
    // Speak clears this flag, so words that came before the effect are not spoken a second time.
    if (play.NeedChangeSpeakContent) {
        Speak(pStoryId);
    }
}

void GuidePlotDialogueRoleComponent::WholeScreenOver(Callback pDone) {
    const PositionPointType outside = OutsideOf(mScreenplay.CurPosition);
    PlayRoleExit(mScreenplay.CurPosition, [this, outside, pDone] {
        // Noted only when the exit has played to its end. The place outside is worked out
        // beforehand, from the side on which the figure stood when this was called.
        mScreenplay.CurPosition = outside;
        Engine::Call(pDone);
    });
}

void GuidePlotDialogueRoleComponent::SynchronizeRuntimeStateFrom(GuidePlotDialogueRoleComponent& pSource) {
    if (&pSource == this) {
        return;
    }
    // Both figures stop first; otherwise a running effect or expression of either could write over
    // the state that is being copied.
    StopRoutines();
    pSource.StopRoutines();
    // The name is the one part of the screenplay that stays with this figure, so it is saved
    // before the copy and put back after it.
    const std::string name = mScreenplay.RoleName;
    mPlaces = pSource.mPlaces;
    mScreenplay = pSource.mScreenplay;
    mScreenplay.RoleName = name;
    mSpeakState = pSource.mSpeakState;
    mCanBeGrey = pSource.mCanBeGrey;
    mExpression = pSource.mExpression;
    for (const auto& [from, to] : {std::pair(&pSource.Owner(), &Owner()), {&pSource.Display(), &Display()}}) {
        to->SetLocalPosition(from->LocalPosition());
        to->SetLocalRotation(from->LocalRotation());
        to->SetLocalScale(from->LocalScale());
    }
    SetTint(pSource.GetTint());
    // Comes after the copied tint and, where greying is on, replaces it along with its
    // transparency.
    UpdateGrey();
    // Sets the facing again, because the copied rotation may be wrong here: a skeleton and a
    // picture are turned opposite ways for the same side.
    StandAt(mScreenplay.CurPosition);
}

// ---- Words

void GuidePlotDialogueRoleComponent::Speak(int pStoryId) {
    mScreenplay.Content = mScreenplay.NextSpeakContent;
    mScreenplay.NeedChangeSpeakContent = false;
    if (!mSpeakText) {
        mSpeakState = SpeakState::SpeakFinished;
    } else if (!mScreenplay.NextSpeakUseTypeWriteEffect) {
        SDKMgr::StoryRecord(pStoryId, StoryShowCallBack);
        mSpeakText->SetText(mScreenplay.Content);
        mSpeakState = SpeakState::SpeakFinished;
    } else {
        constexpr float FadeTime = 0.1f;
        // Speaking begins before the old text has faded, so a tap during the fade already counts
        // as a skip.
        mSpeakState = SpeakState::Speaking;
        const Engine::Handle<GuidePlotDialogueRoleComponent> self = this;
        const auto type = [self, pStoryId] {
            // The fade may end after the figure is gone; the handle is empty then and nothing is
            // typed.
            if (self) {
                self->TypeText(pStoryId);
            }
        };
        // An empty label has nothing to fade, so typing starts at once. Otherwise the old text
        // fades for 0.1 s first.
        mSpeakText->Text().empty() ? type() : (void)TextExtension::FadeOutText(*mSpeakText, FadeTime, type);
    }
    // Called on all three ways, and for typed words at their beginning, not when they are
    // complete.
    mStartSpeak();
}

void GuidePlotDialogueRoleComponent::TypeText(int pStoryId) {
    SDKMgr::StoryRecord(pStoryId, StoryDialogueStart);
    mSpeakText->SetText(mScreenplay.Content);
    if (mSpeakState != SpeakState::Speaking) {  // skipped while the last text faded
        return;
    }
    const auto characters = static_cast<float>(mSpeakText->Layout().Characters.size());
    // The duration is an upper limit. With a speed of 20 and a duration of 4 s, 120 characters
    // need 30 a second and get it, while 40 characters would need only 10 and are typed at 20,
    // done after 2 s.
    const float speed = std::max(roleSpeakConfig.typeWriteSpeed, characters / roleSpeakConfig.typeWriteDuration);
    const Engine::Handle<GuidePlotDialogueRoleComponent> self = this;
    // The id is kept so that a skip can stop the typing.
    mTyping = TextExtension::OutputCharactersFading(*mSpeakText, speed, [self, pStoryId] {
        if (self) {
            SDKMgr::StoryRecord(pStoryId, StoryDialogueCallBack);
            self->mSpeakState = SpeakState::SpeakFinished;
        }
    });
}

bool GuidePlotDialogueRoleComponent::TrySkipRoleTypeWriteSpeak() {
    // False tells the caller that there was nothing to skip, so the tap can be used for something
    // else.
    if (mSpeakState != SpeakState::Speaking || !mSpeakText) {
        return false;
    }
    TextExtension::StopTypeText(*mSpeakText, std::exchange(mTyping, 0));
    TextExtension::ShowAllText(*mSpeakText);
    // If the old text is still fading, TypeText sees this state afterwards, sets the whole text
    // and does not start typing.
    mSpeakState = SpeakState::SpeakFinished;
    return true;
}

// ---- Faces

Engine::Task<> GuidePlotDialogueRoleComponent::ChangeExpression(std::string pExpression) {
    const float switchTime = roleExpressionChangeConfig.expressionChangeTimeNode;
    if (switchTime > 0) {
        // The effect runs alongside while the face changes in the middle of it. With a duration of
        // 0.5 s and a switch at 0.2 s, the remaining wait is 0.3 s; a switch later than the
        // duration adds no wait.
        StartRoutine(PlayEffect(roleExpressionChangeConfig));
        co_await Engine::Seconds(switchTime);
        SetRoleExpression(pExpression);
        co_await Engine::Seconds(std::max(0.0f, roleExpressionChangeConfig.duration - switchTime));
    } else {
        SetRoleExpression(pExpression);
        co_await PlayEffect(roleExpressionChangeConfig);
    }
}

void GuidePlotDialogueRoleComponent::SetRoleExpression(const std::string& pExpression) {
    const auto* skeleton = Display().Get<Engine::Skeleton>();
    // An expression that the skeleton lacks changes nothing, and the present one goes on.
    if (skeleton && skeleton->Has(pExpression)) {
        // The chain that was playing has to stop, or its next part would later replace the new
        // expression.
        StopRoutine(mExpressionRoutine);
        mExpressionRoutine = StartRoutine(PlayExpression(pExpression));
    }
}

/// Plays an expression with all that follows it.
Engine::Task<> GuidePlotDialogueRoleComponent::PlayExpression(std::string pExpression) {
    auto& skeleton = *Display().Get<Engine::Skeleton>();
    while (skeleton.Has(pExpression)) {
        constexpr float Mix = 0.15f;
        const bool isLooping = pExpression == Idle || std::ranges::count(loops, pExpression) > 0;
        mExpression = pExpression;
        skeleton.Play(pExpression, {.Loop = isLooping, .Mix = Mix});
        const auto follows = [&](std::string_view pEnding, std::string_view pNext) {
            return pExpression.ends_with(pEnding)
                       ? pExpression.substr(0, pExpression.size() - pEnding.size()) + std::string(pNext)
                       : std::string();
        };
        // "smileStart" is followed by "smileLoop". That one goes on to "smileEnd" only if it is
        // not listed in loops, and "smileEnd" leads to "idle". Where nothing follows, the
        // coroutine ends and the skeleton keeps what it plays; it ends too if the skeleton lacks
        // the next part.
        std::string next = follows(Start, Loop);
        if (next.empty() && !isLooping) {
            next = follows(Loop, Ending);
        }
        if (next.empty() && pExpression.ends_with(Ending)) {
            next = Idle;
        }
        if (next.empty()) {
            co_return;
        }
        co_await Engine::UnscaledSeconds(skeleton.Length(pExpression));
        pExpression = next;
    }
}

void GuidePlotDialogueRoleComponent::CurrentSingleScreenOver() {
    // A looping expression does not move on by itself, so the end of the screen takes "smileLoop"
    // to "smileEnd", from where PlayExpression goes back to idle.
    if (mExpression.ends_with(Loop)) {
        SetRoleExpression(mExpression.substr(0, mExpression.size() - Loop.size()) + std::string(Ending));
    }
}

// ---- Moves

Engine::Task<> GuidePlotDialogueRoleComponent::PlayEffect(const EffectConfig& pConfig, glm::vec3 pFrom, glm::vec3 pTo) {
    enum Part { Opacity, Size, Place };
    // Each effect has its own number and writes it into the properties it changes. If effect 7
    // fades and moves and effect 8 only fades, 8 takes the opacity while 7 goes on moving the
    // figure.
    const int self = ++mLastEffect;
    const Engine::Curve &alpha = pConfig.alphaChangeCurve, &width = pConfig.horizontalScaleChangeCurve,
                        &height = pConfig.verticalScaleChangeCurve, &way = pConfig.horizontalMoveCurve;
    // A move needs a curve and two places other than zero, so effects started without places leave
    // the figure where it is.
    const bool changes[] = {!alpha.Empty(), !width.Empty() || !height.Empty(),
                            !way.Empty() && pFrom != glm::vec3(0) && pTo != glm::vec3(0)};
    for (size_t part = 0; part < mEffects.size(); ++part) {
        mEffects[part] = changes[part] ? self : mEffects[part];
    }
    const std::function<bool(float)> step = [&](float pShare) {
        if (mEffects[Opacity] == self) {
            SetTint(glm::vec4(glm::vec3(GetTint()), alpha.Evaluate(pShare)));
        }
        if (mEffects[Size] == self) {
            const glm::vec3& scale = Display().LocalScale();
            Display().SetLocalScale({width.Evaluate(pShare, scale.x), height.Evaluate(pShare, scale.y), scale.z});
        }
        if (mEffects[Place] == self) {
            // Only x follows the curve: from -800 to -200 a value of 0.5 gives -500. At the end
            // the target is set exactly, whatever the last value of the curve.
            Owner().SetLocalPosition(
                pShare < 1 ? glm::vec3(pFrom.x + way.Evaluate(pShare) * (pTo.x - pFrom.x), pFrom.y, pFrom.z) : pTo);
        }
        // Tells Over whether this effect still holds a property or newer ones have taken them all.
        return std::ranges::count(mEffects, self) > 0;
    };
    co_await Engine::Over(pConfig.duration, step);
}

// The configuration is taken by value: the coroutine outlives the call, PlayRoleEnter may pass a
// temporary, and PlayEffect keeps only a reference, which then points into this frame.
Engine::Task<> GuidePlotDialogueRoleComponent::Enter(PositionPointType pTarget, EffectConfig pConfig) {
    const glm::vec3 target = GetPosition(pTarget), outside = GetPosition(OutsideOf(pTarget));
    // Without this curve PlayEffect does not touch the place, so the lack is logged and the other
    // curves still play.
    if (pConfig.horizontalMoveCurve.Empty()) {
        ZelFramework::QsDebug::LogError("剧情引导：" + Owner().Name + "的入场动画水平位移未配置", "Log");
    }
    StandAt(pTarget);
    // Starts beside the screen but at the height of the target, so the way in is purely
    // horizontal. Exit keeps its starting height in the same manner.
    const glm::vec3 from(outside.x, target.y, outside.z);
    co_await PlayEffect(pConfig, from, target);
}

Engine::Task<> GuidePlotDialogueRoleComponent::Exit(PositionPointType pFrom, EffectConfig pConfig) {
    const glm::vec3 start = GetPosition(pFrom), outside = GetPosition(OutsideOf(pFrom));
    if (pConfig.horizontalMoveCurve.Empty()) {
        ZelFramework::QsDebug::LogError("剧情引导：" + Owner().Name + "的出场动画水平位移未配置", "Log");
    }
    const glm::vec3 to(outside.x, start.y, outside.z);
    co_await PlayEffect(pConfig, start, to);
}

void GuidePlotDialogueRoleComponent::StandAt(PositionPointType pPoint) {
    constexpr int Orders[] = {0, 2, 6, 1, 6, 2, 1};
    auto& depth = Display().GetOrAdd<UIDepth>();
    depth.IsUI = true;
    depth.OnSetOrder(Orders[static_cast<size_t>(pPoint)]);
    // Skeletons are drawn for the right side, pictures for the left one.
    const bool isPicture = !Display().Get<Engine::Skeleton>();
    // Turned when exactly one of the two holds: a skeleton is turned on the left and a picture on
    // the right, while the other two cases stay at 0.
    Display().SetLocalAngles({0, IsOnLeft(pPoint) != isPicture ? 180 : 0, 0});
}

void GuidePlotDialogueRoleComponent::SetTint(const glm::vec4& pTint) {
    for (auto* part : Display().GetAllInChildren<Engine::Graphic>(true)) {
        part->Tint = pTint;
    }
}

glm::vec4 GuidePlotDialogueRoleComponent::GetTint() const {
    // One part can speak for the whole figure because SetTint gives them all the same colour. A
    // figure without graphics counts as white.
    const auto* part = Display().GetInChildren<Engine::Graphic>(true);
    return part ? part->Tint : glm::vec4(1);
}

void GuidePlotDialogueRoleComponent::UpdateGrey() {
    constexpr float Grey = 195 / 255.0f;
    if (mCanBeGrey) {
        // Someone who does not speak is darkened to about 0.76 of full brightness. Alpha is set to
        // 1, so a figure that an exit had faded out is visible again.
        SetTint(glm::vec4(glm::vec3(mScreenplay.NextSpeakerState ? 1 : Grey), 1));
    }
}

// ---- For scripts

static Engine::Task<> Then(Engine::Task<> pTask, std::function<void()> pDone) {
    // Task and callback are parameters by value and live in this coroutine until the task is done.
    co_await pTask;
    Engine::Call(pDone);
}

void GuidePlotDialogueRoleComponent::Run(Task pTask, Callback pDone) {
    StartRoutine(Then(std::move(pTask), std::move(pDone)));
}

void GuidePlotDialogueRoleComponent::PlayRoleEnter(PositionPointType pTarget, Callback pDone,
                                                   const std::optional<EffectConfig>& pConfig) {
    Run(Enter(pTarget, pConfig.value_or(roleEnterConfig)), std::move(pDone));
}
void GuidePlotDialogueRoleComponent::PlayRoleExit(PositionPointType pFrom, Callback pDone,
                                                  const std::optional<EffectConfig>& pConfig) {
    // Only plays the movement. CurPosition stays as it was, which is why WholeScreenOver sets it
    // in its callback.
    Run(Exit(pFrom, pConfig.value_or(roleExitConfig)), std::move(pDone));
}
void GuidePlotDialogueRoleComponent::PlayRolePositionChangeInSameEdge(PositionPointType pTarget, Callback pDone) {
    // The target is given twice so that, for a place on the screen, ChangePosition takes its
    // branch for one side; that slides from where the figure stands and does not need the start.
    Run(ChangePosition(pTarget, pTarget), std::move(pDone));
}
void GuidePlotDialogueRoleComponent::PlayRolePositionChangeInDiffEdge(PositionPointType pStart,
                                                                      PositionPointType pTarget, Callback pDone) {
    Run(ChangePosition(pStart, pTarget), std::move(pDone));
}
void GuidePlotDialogueRoleComponent::PlayerRoleSpeakerStateChange(bool pIsSpeaker, Callback pDone) {
    // Plays the effect alone; the speaker state and the words in mScreenplay stay untouched.
    Run(PlayEffect(pIsSpeaker ? roleSpeakConfig : roleStopSpeakConfig), std::move(pDone));
}
void GuidePlotDialogueRoleComponent::PlayRoleExpressionChange(const std::string& pExpression, Callback pDone) {
    Run(ChangeExpression(pExpression), std::move(pDone));
}

}  // namespace Tolvar::Guide
