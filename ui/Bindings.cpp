/*
 * Opens the UI's C++ side to Lua scripts and to the engine's register of components. BindUi is the
 * way in: it registers component types by name and hands Bind to LuaMgr, and Bind fills a Script
 * group by group. Many bindings pass straight to a method; the others are small lambdas that fit a
 * C++ signature to a script's call, putting defaults in place of omitted arguments, turning
 * references into pointers and handling objects or callbacks that are absent. The lambdas outlive
 * the functions that register them, so what they need is captured by value.
 */
#include "ui/Bindings.h"

#include "engine/core/Call.h"
#include "engine/core/NamedEnum.h"
#include "framework/core/ZelDriver.h"
#include "lua/LuaEnum.h"
#include "lua/LuaMgr.h"
#include "resources/IResService.h"
#include "ui/UIEvent.h"
#include "ui/anim/AdvanceQsAnimController.h"
#include "ui/anim/AnimatorExtension.h"
#include "ui/anim/QsAnimItemController.h"
#include "ui/events/NonModelClickCheckHandler.h"
#include "ui/images/ImageExtension.h"
#include "ui/layout/LayoutHelpers.h"
#include "ui/layout/NodeAutoScale.h"
#include "ui/layout/QsCanvasScalerAdpter.h"
#include "ui/layout/RectTransformExtension.h"
#include "ui/layout/SafeAreaRect.h"
#include "ui/layout/ScreenSizeAdapter.h"
#include "ui/layout/TopBottomAdapter.h"
#include "ui/layout/UIDepth.h"
#include "ui/text/TextAnimation.h"
#include "ui/text/TextAroundImage.h"
#include "ui/text/TextExtension.h"
#include "ui/widgets/ActivityConfigs.h"
#include "ui/widgets/BalloonStringController.h"
#include "ui/widgets/CustomScaleAnimComp.h"
#include "ui/widgets/EffectScale.h"
#include "ui/widgets/GuideMasker.h"
#include "ui/widgets/LifeComponents.h"
#include "ui/widgets/MaterialManager.h"
#include "ui/widgets/MutiplyTextTitle.h"

#include <algorithm>

using Engine::Component;
using Engine::Label;
using Engine::SceneObject;
using Engine::Script;
using ZelFramework::Core::ZelDriver;

namespace Tolvar {
namespace {

// Offers the animation controllers, the Animator helpers and the skeleton functions. The lambdas
// exist mostly for omitted arguments: a lead time becomes 0, a speed 1, and the two skeleton flags
// false.
void BindAnimations(Script& pScript) {
    // The two controllers that follow name this class as their base, so they don't list Play, Stop
    // and IsPlaying again.
    pScript.Class<AnimController, Component>("AnimController")
        .Method("Play", &AnimController::Play)
        .Method("Stop", &AnimController::Stop)
        .Method("IsPlaying", &AnimController::IsPlaying);
    pScript.Class<QsAnimItemController, AnimController>("QsAnimItemController")
        .Method("CheckAnimIsExist", &QsAnimItemController::CheckAnimIsExist)
        .Method("SetNodes2AnimStartState", &QsAnimItemController::SetNodes2AnimStartState)
        .Method("SetNodes2AnimEndState", &QsAnimItemController::SetNodes2AnimEndState)
        .Method("ResetCurrentAnim2Start", &QsAnimItemController::ResetCurrentAnim2Start)
        .Method("RemoveQsAnimConfig", &QsAnimItemController::RemoveQsAnimConfig)
        .Fields();
    // Unlike its sibling above, this one can be paused and asked for its progress. The two share
    // method names but no common declaration of them, so a change to one binding doesn't carry
    // over to the other.
    pScript.Class<AdvanceQsAnimController, AnimController>("AdvanceQsAnimController")
        .Method("Pause", &AdvanceQsAnimController::Pause)
        .Method("Resume", &AdvanceQsAnimController::Resume)
        .Method("CheckAnimIsExist", &AdvanceQsAnimController::CheckAnimIsExist)
        .Method("GetAnimNames", &AdvanceQsAnimController::GetAnimNames)
        .Method("SetNodes2AnimStartState", &AdvanceQsAnimController::SetNodes2AnimStartState)
        .Method("SetNodes2AnimEndState", &AdvanceQsAnimController::SetNodes2AnimEndState)
        .Method("IsPlayingAnim", &AdvanceQsAnimController::IsPlayingAnim)
        .Method("GetCurrentPlayingAnimName",
                [](const AdvanceQsAnimController& pController) {
                    // The controller answers with an empty name when it has none to give. That
                    // becomes an absent value, so a script can test the result directly instead of
                    // comparing it with an empty string; a name such as "Open" goes through
                    // unchanged.
                    const std::string name = pController.PlayingName();
                    return name.empty() ? std::nullopt : std::optional(name);
                })
        .Method("GetPlayProgress", &AdvanceQsAnimController::GetPlayProgress)
        .Fields();
    pScript.Class<CustomScaleAnimComp, Component>("CustomScaleAnimComp")
        .Method("DoAnim", &CustomScaleAnimComp::DoAnim)
        .Fields();

    using Callback = std::function<void()>;
    // A script may leave out the lead time, which then is 0. The result of the C++ helper is
    // passed back, as in the three bindings after this one.
    pScript.Function("Animator.PlayWithCallback", [](Engine::Animator* pAnimator, const std::string& pState,
                                                     Callback pCallback, std::optional<float> pLeadTime) {
        return AnimatorExtension::PlayWithCallback(pAnimator, pState, pCallback, pLeadTime.value_or(0));
    });
    pScript.Function(
        "Animator.WaitForTriggerStateEndWithCallback",
        [](Engine::Animator* pAnimator, const std::string& pState, Callback pCallback, std::optional<float> pLeadTime) {
            return AnimatorExtension::WaitForTriggerStateEndWithCallback(pAnimator, pState, pCallback,
                                                                         pLeadTime.value_or(0));
        });
    // The number after the state is a time in seconds here, while the next binding takes a share
    // in the same place. A script that changes from one to the other has to convert it.
    pScript.Function("Animator.PlayCrossFadeInFixedTimeWithCallback",
                     [](Engine::Animator* pAnimator, const std::string& pState, float pSeconds, Callback pCallback,
                        std::optional<float> pLeadTime) {
                         return AnimatorExtension::PlayCrossFadeInFixedTimeWithCallback(
                             pAnimator, pState, pSeconds, pCallback, pLeadTime.value_or(0));
                     });
    pScript.Function("Animator.PlayCrossFadeWithCallback",
                     [](Engine::Animator* pAnimator, const std::string& pState, float pShare, Callback pCallback,
                        std::optional<float> pLeadTime) {
                         return AnimatorExtension::PlayCrossFadeWithCallback(pAnimator, pState, pShare, pCallback,
                                                                             pLeadTime.value_or(0));
                     });
    pScript.Function("Animator.PlayWithEnterExitCallback", &AnimatorExtension::PlayWithEnterExitCallback);
    pScript.Function("Animator.OverrideFrom", &AnimatorExtension::OverrideFrom);
    pScript.Function("Animator.HasAnimatorState", [](const Engine::Animator* pAnimator, const std::string& pState) {
        // The pointer is tested first, so asking about an absent animator gives false instead of
        // reading through null.
        return pAnimator && pAnimator->HasState(pState);
    });
    pScript.Function("Animator.StopPlayWithCallBack", &AnimatorExtension::StopPlayWithCallBack);
    pScript.Function("Animator.SetEnterExitCallback", &AnimatorExtension::SetEnterExitCallback);
    pScript.Function("Animator.GetAnimationLength", &AnimatorExtension::GetAnimationLength);

    using Engine::Skeleton, std::optional;
    // The shared core of the skeleton bindings: it gathers loose script arguments into the options
    // that SkeletalUtil takes. Omitted ones mean no loop, speed 1 and no clearing. The start time
    // comes right after the animation's name and can't be omitted here.
    const auto playFrom = [](Skeleton& pSkeleton, std::string_view pAnim, float pStart, optional<bool> pIsLoop,
                             Callback pComplete, optional<float> pSpeed, optional<bool> pClearAndReset) {
        return SkeletalUtil::PlayAnim(pSkeleton, pAnim,
                                      {.isLoop = pIsLoop.value_or(false),
                                       .complete = std::move(pComplete),
                                       .animSpeed = pSpeed.value_or(1),
                                       .clearAndReset = pClearAndReset.value_or(false),
                                       .startTime = pStart});
    };
    // This name is bound again in the loop below with another list of parameters. The third
    // argument tells the two apart: a number is a start time here, a boolean there says whether to
    // loop.
    pScript.Function("SkeletalUtil.PlayAnim", playFrom);
    // Two names for one behaviour, both without a start time. A call with "idle" and true ends in
    // playFrom with start 0, loop true, speed 1 and no clearing.
    for (const char* name : {"SkeletalUtil.PlayAnim", "SkeletalUtil.PlayAnimation"}) {
        // playFrom is captured by copy because it is a local of this function, which has returned
        // by the time a script calls. A reference would dangle.
        pScript.Function(name, [playFrom](Skeleton& pSkeleton, std::string_view pAnim, optional<bool> pIsLoop,
                                          Callback pComplete, optional<float> pSpeed, optional<bool> pClearAndReset) {
            return playFrom(pSkeleton, pAnim, 0, pIsLoop, std::move(pComplete), pSpeed, pClearAndReset);
        });
    }
    // Without a mix duration it passes 0.
    pScript.Function("SkeletalUtil.StopAnim", [](Engine::Skeleton& pSkeleton, std::optional<float> pMixDuration) {
        SkeletalUtil::StopAnim(pSkeleton, pMixDuration.value_or(0));
    });
    pScript.Function("SkeletalUtil.ClearCompleteCallback", &SkeletalUtil::ClearCompleteCallback);
    // Goes to the skeleton itself rather than through SkeletalUtil, and returns what SetSkin
    // answers.
    pScript.Function("SkeletalUtil.SetSkeSkin",
                     [](Engine::Skeleton& pSkeleton, std::string_view pSkin) { return pSkeleton.SetSkin(pSkin); });
    pScript.Function("SkeletalUtil.GetSlot", &SkeletalUtil::GetSlot);
    pScript.Function("SkeletalUtil.GetAttachment", &SkeletalUtil::GetAttachment);
    pScript.Function("SkeletalUtil.SetAttachment", &SkeletalUtil::SetAttachment);
    // The same script name as the line above but another C++ function, the one for several
    // attachments. The arguments have to differ between the two for a call to be clear.
    pScript.Function("SkeletalUtil.SetAttachment", &SkeletalUtil::SetAttachments);
    pScript.Function("SkeletalUtil.GetCurrentAnimElapsedTime", &SkeletalUtil::GetCurrentAnimElapsedTime);
}

// Offers animated texts, the functions that type or fade a label, and the switching of materials
// for texts and images. Default speeds and durations are set here in the lambdas, so a script that
// omits them depends on these numbers.
void BindTexts(Script& pScript) {
    pScript.Class<Build::TextAnimation, Component>("TextAnimation")
        .Method("OnPlay", &Build::TextAnimation::OnPlay)
        .Field("mStartDelay", &Build::TextAnimation::mStartDelay)
        .Field("mDelay", &Build::TextAnimation::mDelay);
    pScript.Class<Build::TextAroundImage, Component>("TextAroundImage")
        .Method("SetText", &Build::TextAroundImage::SetText)
        .Method("RecalculateLayout", &Build::TextAroundImage::RecalculateLayout)
        .Fields();
    using Callback = std::function<void()>;
    using TextAnimationLib::AnimConfig, TextAnimationLib::TextAnimComp;
    // Has a constructor without arguments, so scripts can build the parts of an animation's
    // settings themselves.
    pScript.Class<AnimConfig::Change>("AnimConfigChange").Constructor<>().Fields();
    // Made through New rather than a constructor, since it has to live in a shared pointer: the
    // Config property of TextAnimComp takes and keeps one.
    pScript.Class<AnimConfig, Engine::Asset>("AnimConfig")
        .Function("New", [] { return std::make_shared<AnimConfig>(); })
        .Fields();
    // Scripts may look at a character's place and state but not set them; both are bound for
    // reading.
    pScript.Class<TextAnimationLib::CharObject>("CharObject")
        .ReadOnly("Index", &TextAnimationLib::CharObject::Index)
        .ReadOnly("AnimState", &TextAnimationLib::CharObject::AnimState);
    // The component holds its config through a pointer to const, and the getter of Config casts
    // that away so that scripts can work with the object. It is no copy: a field changed through
    // it changes the config for whoever shares it. To alter one text alone, give it a config of
    // its own, made with AnimConfig.New. The setter moves the new pointer in and does nothing
    // further.
    pScript.Class<TextAnimComp, Component>("TextAnimComp")
        .Method("PlayAnim", &TextAnimComp::PlayAnim)
        .Event("SingleCharAnimCompletedEvent", &TextAnimComp::SingleCharAnimCompletedEvent)
        .Event("TotalAnimCompletedEvent", &TextAnimComp::TotalAnimCompletedEvent)
        .Property(
            "Config", [](const TextAnimComp& pText) { return std::const_pointer_cast<AnimConfig>(pText.Config); },
            [](TextAnimComp& pText, std::shared_ptr<AnimConfig> pConfig) { pText.Config = std::move(pConfig); })
        .Fields();
    pScript.Class<MutiplyTextTitle, Component>("MutiplyTextTitle")
        .Method("PlayShowAnim", &MutiplyTextTitle::PlayShowAnim)
        .Method("PlayHideAnim", &MutiplyTextTitle::PlayHideAnim)
        .Method("PlayAnim", &MutiplyTextTitle::PlayAnim)
        .Method("SetText", &MutiplyTextTitle::SetText)
        .Method("SetTextAt", &MutiplyTextTitle::SetTextAt)
        .Fields();

    // The speed is 50 when omitted; the same default serves the two variants with a total duration
    // below.
    pScript.Function("TextExtension.TypeText",
                     [](Label& pText, std::string pFullText, std::optional<float> pSpeed, Callback pCallback) {
                         return TextExtension::TypeText(pText, pFullText, pSpeed.value_or(50), pCallback);
                     });
    // Binds a typing function that also has a total duration. The outer lambda may capture by
    // reference, as it is used up within this function; the inner one stays with the script and so
    // copies the function pointer. A function given to it must accept the label, text, duration,
    // speed and callback in that order.
    const auto typeWithin = [&](const char* pName, auto pType) {
        pScript.Function(pName, [pType](Label& pText, std::string pFullText, float pTotalDuration,
                                        std::optional<float> pSpeed, Callback pCallback) {
            return pType(pText, pFullText, pTotalDuration, pSpeed.value_or(50), pCallback);
        });
    };
    typeWithin("TextExtension.TypeText_TotalDuration", &TextExtension::TypeText_TotalDuration);
    typeWithin("TextExtension.TypeTextByWord_TotalDuration", &TextExtension::TypeTextByWord_TotalDuration);
    pScript.Function("TextExtension.StopTypeText", &TextExtension::StopTypeText);
    pScript.Function("TextExtension.SetCharacterAlpha", &TextExtension::SetCharacterAlpha);
    // The callback runs within this same call, after ShowAllText has returned, and not at some
    // later frame. A script that waits for it must be ready for that.
    pScript.Function("TextExtension.OnOutputEnd", [](Label& pText, Callback pCallback) {
        TextExtension::ShowAllText(pText);
        Engine::Call(pCallback);
    });
    pScript.Function("TextExtension.ReadParamValue", &TextExtension::ReadParamValue);
    pScript.Function("TextExtension.SetModifyEffectDistance", &TextExtension::SetModifyEffectDistance);
    pScript.Function("TextExtension.GetModifyEffectDistance", &TextExtension::GetModifyEffectDistance);
    // Fades over 0.1 seconds unless told otherwise.
    pScript.Function("TextExtension.FadeOutText", [](Label& pText, std::optional<float> pSeconds, Callback pCallback) {
        return TextExtension::FadeOutText(pText, pSeconds.value_or(0.1f), pCallback);
    });
    // The total duration was never regarded.
    pScript.Function("TextExtension.OutputCharactersFading",
                     [](Label& pText, float, std::optional<float> pSpeed, Callback pCallback) {
                         // The nameless number has to stay in the signature so that the speed and
                         // the callback after it keep their places. The default speed is 120 here,
                         // not the 50 of the typing functions.
                         return TextExtension::OutputCharactersFading(pText, pSpeed.value_or(120), pCallback);
                     });
    pScript.Function("TextExtension.ShowAllText", &TextExtension::ShowAllText);
    // The bounds are 64-bit integers, so large counts keep their exact value on the way in. The
    // run takes one second when no time is given.
    pScript.Function("TextExtension.PlayNumberAnimation",
                     [](Label& pText, int64_t pFrom, int64_t pTo, std::optional<float> pSeconds, Callback pCallback) {
                         return TextExtension::PlayNumberAnimation(pText, pFrom, pTo, pSeconds.value_or(1), pCallback);
                     });
    pScript.Function("TextExtension.SetAlignment", &TextExtension::SetAlignment);
    pScript.Function("ImageExtension.SetImageType", &ImageExtension::SetImageType);
    pScript.Function("ImageExtension.SetImageFillMethod", &ImageExtension::SetImageFillMethod);
    pScript.Function("ImageExtension.SetImageFillOrigin", &ImageExtension::SetImageFillOrigin);
    // Each pair of names leads to the same code, so scripts may use either. Texts and images have
    // separate managers, and a material's name is looked up in the one that fits the binding.
    for (const char* name : {"TextMaterialManager.SwitchMaterial", "LuaHelper.SwitchTextMat"}) {
        pScript.Function(
            name, [](Label& pText, const std::string& pName) { MaterialManager::Text().SwitchMaterial(pText, pName); });
    }
    pScript.Function("TextMaterialManager.GetAllTextMaterialNames",
                     [] { return MaterialManager::Text().GetAllNames(); });
    for (const char* name : {"ImageMaterialManager.SwitchMaterial", "LuaHelper.SwitchImageMat"}) {
        pScript.Function(name, [](Engine::Picture& pImage, const std::string& pName) {
            MaterialManager::Image().SwitchMaterial(pImage, pName);
        });
    }
}

// Offers drawing order, adaptation to screen sizes, and margins and paths of nodes. Margins are
// handled as pairs by axis: axis 0 holds left and right, axis 1 bottom and top, the lower side
// first in both.
void BindLayout(Script& pScript) {
    // OnIsAutoCalculateOrder just sets the flag and recalculates nothing by itself. The methods
    // for setting and refreshing are bound beside it for scripts that want the effect at once.
    pScript.Class<UIDepth, Component>("UIDepth")
        .Method("OnSetOrder", &UIDepth::OnSetOrder)
        .Method("OnSetOrderDebug", &UIDepth::OnSetOrderDebug)
        .Method("OnUpdateOrder", &UIDepth::OnUpdateOrder)
        .Method("RefreshRender", &UIDepth::RefreshRender)
        .Method("RefreshChildDepth", &UIDepth::RefreshChildDepth)
        .Method("OnIsAutoCalculateOrder", [](UIDepth& pDepth, bool pIsAuto) { pDepth.autoCalculateOrder = pIsAuto; })
        .Fields();
    // Creates an effect under a parent and settles its drawing order in one step. The caller gets
    // the new object, or null when none could be made.
    pScript.Function("LuaHelper.CreateUIEffect",
                     [](const std::string& pAddress, SceneObject* pParent, bool pIsInWorldSpace, int pOrder) {
                         const auto& resources = ZelDriver::GlobalResSvc;
                         SceneObject* effect = resources->Instantiate(pAddress, {pParent, pIsInWorldSpace});
                         // Without an object there is nothing to give a depth to, so the null goes
                         // straight back to the script, which has to test for it.
                         if (effect) {
                             // A UIDepth that the effect brings along is kept, with its order; one
                             // is added where it is lacking.
                             auto& depth = effect->GetOrAdd<UIDepth>();
                             // An order of 0 means "keep the effect's own". With an own order of
                             // 5, passing 0 sets 5 and passing 12 sets 12. OnSetOrder is called in
                             // both cases, so the order is applied even when the number stays the
                             // same.
                             depth.OnSetOrder(pOrder ? pOrder : depth.Order);
                         }
                         return effect;
                     });
    // Each instance of the template is a type of its own to C++, so the three kinds of vector are
    // bound separately, under names that tell what the vector is for.
    pScript.Class<ScreenSizeAdapter::ByRatio<glm::vec3>>("RatioPositionOffset").Constructor<>().Fields();
    pScript.Class<ScreenSizeAdapter::ByRatio<glm::vec2>>("RatioSizeScale").Constructor<>().Fields();
    pScript.Class<ScreenSizeAdapter::ByRatio<glm::vec4>>("RatioMarginOffset").Constructor<>().Fields();
    pScript.Class<ScreenSizeAdapter::MarginConfig>("MarginConfig").Constructor<>().Fields();
    // SetMarginConfig applies the config at once unless the script passes false. The five named
    // properties hold the adapter's status and ratio tables, whose element types are bound just
    // above.
    pScript.Class<ScreenSizeAdapter, Component>("ScreenSizeAdapter")
        .Method("SetMarginConfig",
                [](ScreenSizeAdapter& pAdapter, int pIndex, std::optional<bool> pApply) {
                    return pAdapter.SetMarginConfig(pIndex, pApply.value_or(true));
                })
        .Property("adaptationStatus", &ScreenSizeAdapter::adaptationStatus)
        .Property("anchorStatus", &ScreenSizeAdapter::anchorStatus)
        .Property("ratioRangeInfo", &ScreenSizeAdapter::ratioRangeInfo)
        .Property("ratioSizeInfo", &ScreenSizeAdapter::ratioSizeInfo)
        .Property("ratioMarginInfo", &ScreenSizeAdapter::ratioMarginInfo)
        .Fields();
    // A script names the target through SetTargetUI; the remaining settings are reached as fields.
    pScript.Class<UIPosAdapter, Component>("UIPosAdapter").Method("SetTargetUI", &UIPosAdapter::SetTargetUI).Fields();
    pScript.Class<TransformExpend, Component>("TransformExpend")
        .Method("AddSyncItem", &TransformExpend::AddSyncItem)
        .Method("RemoveSyncItem", &TransformExpend::RemoveSyncItem)
        .Method("ClearAllSyncItem", &TransformExpend::ClearAllSyncItem)
        .Fields();

    // One edge of a rectangle, told by where its margin stands in the pairs that GetMargins
    // returns and SetMargins takes.
    struct Side {
        const char* Name;
        // 0 for left and right, 1 for bottom and top.
        int Axis;
        // Picks the number within the pair: false is the first, for left and bottom, true the
        // second, for right and top.
        bool High;
    };
    // Makes eight functions from four rows, a getter and a setter for each edge, such as
    // GetMarginLeft and SetMarginLeft. A wrong entry in a row would change both.
    for (const Side& side :
         {Side{"Left", 0, false}, Side{"Right", 0, true}, Side{"Bottom", 1, false}, Side{"Top", 1, true}}) {
        const int axis = side.Axis;
        // The flag becomes an index of 0 or 1. Top, for example, has axis 1 and part 1: the second
        // number of the vertical pair.
        const int part = side.High;
        pScript.Function(std::string("RectTransformExtension.GetMargin") + side.Name, [=](SceneObject& pObject) {
            // Where GetMargins has no answer, both numbers are taken as -1, so the script gets -1
            // and no error.
            return RectTransformExtension::GetMargins(pObject, axis).value_or(glm::vec2(-1))[part];
        });
        pScript.Function(
            std::string("RectTransformExtension.SetMargin") + side.Name, [=](SceneObject& pObject, float pMargin) {
                // Margins are written in pairs, so the opposite one is read first and put back
                // unchanged: with {10, 20} across, SetMarginRight with 5 writes {10, 5}. Where
                // there are none, it starts from 0 and not from the getters' -1, which would
                // otherwise be written as a real margin on the other side.
                glm::vec2 margins = RectTransformExtension::GetMargins(pObject, axis).value_or(glm::vec2(0));
                margins[part] = pMargin;
                RectTransformExtension::SetMargins(pObject, axis, margins);
            });
    }
    // Gives a whole pair, with -1 for both when there is none, as the single getters do.
    const auto margins = [](SceneObject& pObject, int pAxis) {
        return RectTransformExtension::GetMargins(pObject, pAxis).value_or(glm::vec2(-1));
    };
    pScript.Function("RectTransformExtension.GetMargin", [margins](SceneObject& pObject) {  // left, right, top, bottom
        const glm::vec2 across = margins(pObject, 0), along = margins(pObject, 1);
        // The vertical pair has the bottom first, but the list promises the top first, hence y
        // before x. With left 1, right 2, bottom 3 and top 4 the pairs are {1, 2} and {3, 4}, and
        // the script gets {1, 2, 4, 3}.
        return std::vector<float>{across.x, across.y, along.y, along.x};
    });
    // Sets both margins of an axis without reading the old ones. The lower side comes first, so
    // SetMarginBottomAndTop wants the bottom before the top, the reverse of the order in
    // GetMargin's list.
    for (const auto& [name, axis] : {std::pair("SetMarginLeftAndRight", 0), std::pair("SetMarginBottomAndTop", 1)}) {
        pScript.Function(std::string("RectTransformExtension.") + name,
                         [axis = axis](SceneObject& pObject, float pLow, float pHigh) {
                             RectTransformExtension::SetMargins(pObject, axis, {pLow, pHigh});
                         });
    }
    BindEnum<RectTransformExtension::MarginType>(pScript, "MarginType");
    BindEnum<RectTransformExtension::RectEdgeType>(pScript, "RectEdgeType");
    // Not each node has a rectangle. One without it gets None, so the pointer is never followed
    // when null.
    pScript.Function("RectTransformExtension.GetMarginType", [](const SceneObject& pObject) {
        return pObject.Rect() ? RectTransformExtension::GetMarginType(*pObject.Rect())
                              : RectTransformExtension::MarginType::None;
    });
    // A node without a rectangle gets the zero vector, which a script can't tell from a real
    // position at zero.
    pScript.Function("RectTransformExtension.GetCurrentCenterZeroLocalPosition", [](const SceneObject& pObject) {
        return pObject.Rect() ? RectTransformExtension::GetCurrentCenterZeroLocalPosition(*pObject.Rect())
                              : glm::vec2(0);
    });
    // The same name with further arguments: the anchors and the parent come from the script, and
    // the helper gets the node itself instead of its rectangle.
    pScript.Function("RectTransformExtension.GetCurrentCenterZeroLocalPosition",
                     [](const SceneObject& pObject, const glm::vec2& pAnchorMin, const glm::vec2& pAnchorMax,
                        const SceneObject* pParent) {
                         return RectTransformExtension::GetCurrentCenterZeroLocalPosition(pObject, pAnchorMin,
                                                                                          pAnchorMax, pParent);
                     });
    // An omitted count is passed on as 0.
    pScript.Function(
        "RectTransformExtension.GetItemLocalPositionOnParentEdge",
        [](const SceneObject& pObject, RectTransformExtension::RectEdgeType pEdge, std::optional<int> pItemCount) {
            return RectTransformExtension::GetItemLocalPositionOnParentEdge(pObject, pEdge, pItemCount.value_or(0));
        });
    // The parts of the path are joined by a slash unless the script names another splitter.
    pScript.Function("TransformExtension.GetPath",
                     [](const SceneObject& pObject, std::optional<std::string> pSplitter) {
                         return TransformExtension::GetPath(pObject, {}, pSplitter.value_or("/"));
                     });
    // Passes false for inactive children when the script says nothing, so they have to be asked
    // for.
    pScript.Function("TransformExtension.GetChildCount",
                     [](const SceneObject& pObject, std::optional<bool> pIncludeInactive) {
                         return TransformExtension::GetChildCount(pObject, pIncludeInactive.value_or(false));
                     });
    pScript.Function("RectTransformExtension.GetRectTransformConfigStr",
                     &RectTransformExtension::GetRectTransformConfigStr);
    pScript.Function("RectTransformExtension.GetRectTransformConfigStrWithMargin",
                     &RectTransformExtension::GetRectTransformConfigStrWithMargin);
    // The helper lives in RectTransformExtension, but scripts know it by the name of another
    // group. Renaming either side must leave this string as it is, or scripts lose the function.
    pScript.Function("MaskableGraphicExtension.GetGraphicConfigStr", &RectTransformExtension::GetGraphicConfigStr);
    // The lambda fixes the script's signature to the node alone.
    pScript.Function("TransformExtension.GetPathInUIRoot",
                     [](const SceneObject& pObject) { return TransformExtension::GetPathInUIRoot(pObject); });
}

// Offers pointer events, the owner of a node's callbacks, the masks of the guide and the lists of
// functions that animations call. Where a C++ callback gets references, the script's version gets
// a node pointer and a copy of the pointer event.
void BindEvents(Script& pScript) {
    // Scripts see two fields, in lower case, though the C++ members begin with capitals.
    pScript.Class<Engine::PointerEvent>("PointerEvent")
        .Field("position", &Engine::PointerEvent::Position)
        .Field("delta", &Engine::PointerEvent::Delta);
    // A script gives a function for a kind of event: owner.OnClick = function(node, pointer) … end
    using ScriptCallback = std::function<void(SceneObject*, Engine::PointerEvent)>;
    // Kept in a variable because its properties are added one by one in the loop below, which a
    // single chain of calls can't do.
    auto owner = pScript.Class<UIEventOwner, Component>("UIEventOwner");
    // Makes one property for each kind of event from the enumerator's own name: Click becomes
    // OnClick. A new kind thus reaches scripts without a change here, and renaming an enumerator
    // renames the property that scripts use.
    Engine::VisitEnumerators<UIEventOwner::Kind>([&](std::string_view pName, UIEventOwner::Kind kind) {
        // This enumerator marks the number of kinds and is no event, so it must not become a
        // property.
        if (kind == UIEventOwner::KindCount) {
            return;
        }
        // Reading the property tells whether a callback is set and doesn't give the function back.
        // Writing replaces the former one, so an owner has one callback for each kind.
        owner.Property(
            ("On" + std::string(pName)).c_str(), [kind](UIEventOwner& pOwner) { return pOwner.On(kind) != nullptr; },
            [kind](UIEventOwner& pOwner, ScriptCallback pCallback) {
                // An absent callback has to become an empty one here. Wrapped in the lambda it
                // would count as set: the getter would answer true, and the event would call an
                // empty std::function, which throws. The wrapper passes the pointer event by
                // value, so what a script changes in it doesn't reach the caller's event.
                pOwner.On(kind) = !pCallback ? UIEventOwner::Callback()
                                             : [pCallback](SceneObject& pObject, Engine::PointerEvent& pPointer) {
                                                   pCallback(&pObject, pPointer);
                                               };
            });
    });
    owner.Method("Dispose", &UIEventOwner::Dispose);
    using LinkCallback = std::function<void(SceneObject*, std::string)>;
    // Stands apart from the loop because its callback gets the link's text instead of a pointer
    // event. Reading and clearing work as for the other kinds.
    owner.Property(
        "OnClickLink", [](UIEventOwner& pOwner) { return pOwner.OnClickLink != nullptr; },
        [](UIEventOwner& pOwner, LinkCallback pCallback) {
            pOwner.OnClickLink = !pCallback ? decltype(pOwner.OnClickLink)()
                                            : [pCallback](SceneObject& pObject, const std::string& pLink) {
                                                  pCallback(&pObject, pLink);
                                              };
        });
    pScript.Class<GuideSystemPointerClickHandler, Component>("GuideSystemPointerClickHandler")
        .Method("AddClickCallBack2Queue", &GuideSystemPointerClickHandler::AddClickCallBack2Queue)
        .Method("ClearCallFuncQueue", &GuideSystemPointerClickHandler::ClearCallFuncQueue);
    // Some names lead to the same thing: SetCanClickAreaByGo is SetCanClickArea, and
    // SetRectangleMask is ShowRectangleHollowMask with just a target. The two click callbacks can
    // be set through a method or as fields. Both ways write the same member, so the last one
    // written counts.
    pScript.Class<GuideMasker, Component>("GuideMasker")
        .Method("ShowDefaultMask", &GuideMasker::ShowDefaultMask)
        .Method("ShowRectangleHollowMask", &GuideMasker::ShowRectangleHollowMask)
        .Method("ShowCircleHollowMask", &GuideMasker::ShowCircleHollowMask)
        .Method("SetMaskCenterMat", &GuideMasker::SetMaskCenterMat)
        .Method("SetMaskEdgeSlider", &GuideMasker::SetMaskEdgeSlider)
        .Method("SetMaskImageActive", &GuideMasker::SetMaskImageActive)
        .Method("SetCanClickArea", &GuideMasker::SetCanClickArea)
        .Method("ClearCanClickArea", &GuideMasker::ClearCanClickArea)
        .Method("SetRectangleMask",
                [](GuideMasker& pMasker, SceneObject* pTarget) { pMasker.ShowRectangleHollowMask(pTarget); })
        .Method("SetCanClickAreaByGo", &GuideMasker::SetCanClickArea)
        .Method("SetClickCanClickAreaCallBack",
                [](GuideMasker& pMasker, std::function<void()> pCallBack) {
                    // Replaces the former callback; they don't add up. Passing an empty one clears
                    // it.
                    pMasker.clickCanClickAreaCallBack = std::move(pCallBack);
                })
        .Method("SetClickNotCanClickAreaCallBack",
                [](GuideMasker& pMasker, std::function<void()> pCallBack) {
                    pMasker.clickNotCanClickAreaCallBack = std::move(pCallBack);
                })
        .Field("clickCanClickAreaCallBack", &GuideMasker::clickCanClickAreaCallBack)
        .Field("clickNotCanClickAreaCallBack", &GuideMasker::clickNotCanClickAreaCallBack);
    pScript.Class<UIAnimatorCallFuncList, Component>("UIAnimatorCallFuncList")
        .Method("SetCallBack", &UIAnimatorCallFuncList::SetCallBack)
        .Method("ClearCallBack", &UIAnimatorCallFuncList::ClearCallBack);
    pScript.Class<TweenAnimCallLuaComp, Component>("TweenAnimCallLuaComp")
        .Method("AddOnCompleteListener", &TweenAnimCallLuaComp::AddOnCompleteListener)
        .Method("RemoveOnCompleteListener", &TweenAnimCallLuaComp::RemoveOnCompleteListener);
}

/// Takes the touches from what a node shows, or gives them back.
void ForbidUIResponse(SceneObject* pNode, bool pForbid, bool pChildrenToo) {
    // The components are gathered first and changed afterwards. A null node leaves the list empty,
    // so the loop does nothing and a script needn't test the node itself.
    std::vector<Component*> parts;
    if (pNode && pChildrenToo) {
        parts = pNode->GetAllInChildren<Component>(true);
    } else if (pNode) {
        // This branch takes the node's own components and leaves its children alone. The node
        // keeps them in unique pointers; here they are borrowed as plain ones for the length of
        // this call.
        std::ranges::transform(pNode->Components(), std::back_inserter(parts), &std::unique_ptr<Component>::get);
    }
    for (Component* part : parts) {
        if (auto* graphic = dynamic_cast<Engine::Graphic*>(part)) {
            // The graphic stays visible and just stops being a target for touches. Giving them
            // back sets true whatever the value was before: a graphic that was false at first is
            // true after forbidding and allowing again.
            graphic->RaycastTarget = !pForbid;
        } else if (dynamic_cast<UIEventOwner*>(part)) {
            // An event owner is switched off as a component, which also holds for classes derived
            // from it, as the cast accepts them. Components of other kinds are left as they are.
            part->SetEnabled(!pForbid);
        }
    }
}

// Offers ForbidUIResponse and the handler of clicks that go past the UI, whose forbidden areas and
// building numbers are plain lists that scripts edit. The lists may hold the same entry more than
// once, and the removing functions differ in how they treat that.
void BindPanels(Script& pScript) {
    pScript.Function("LuaHelper.ForbidUIResponse", &ForbidUIResponse);
    using Panel = NonModelClickCheckHandler;
    using Areas = std::vector<SceneObject*>;
    using Buildings = std::vector<int>;
    using DragCallback = std::function<void(SceneObject*, Engine::PointerEvent)>;
    // CheckScreenPointIsInForbidBuildingIds takes a point to keep the shape of the checks beside
    // it, but the answer is about where the pointer is, whatever point is passed.
    pScript.Class<Panel, Component>("NonModelClickCheckHandler")
        .Method("AddForbidAreas",
                [](Panel& pPanel, const Areas& pAreas) {
                    // Appends without looking for duplicates, so an area that two callers forbid
                    // stays until both have removed it.
                    pPanel.forbidAreas.insert(pPanel.forbidAreas.end(), pAreas.begin(), pAreas.end());
                })
        .Method("RemoveForbidAreas",
                [](Panel& pPanel, const Areas& pAreas) {  // one that was added twice is still forbidden
                    // Takes out one entry for each area given. From {A, B, A}, removing {A} leaves
                    // {B, A}, and removing {A, A} leaves {B}.
                    for (const SceneObject* area : pAreas) {
                        // Compares addresses, so it is the very same node that counts. The search
                        // begins anew for each area, because erasing makes older iterators
                        // invalid.
                        const auto found = std::ranges::find_if(pPanel.forbidAreas,
                                                                [=](const SceneObject* pOne) { return pOne == area; });
                        // An area that isn't in the list is passed over; erasing at the end
                        // iterator would be undefined.
                        if (found != pPanel.forbidAreas.end()) {
                            pPanel.forbidAreas.erase(found);
                        }
                    }
                })
        .Method("ClearForbidAreas", [](Panel& pPanel) { pPanel.forbidAreas.clear(); })
        .Method("AddForbidBuildingIds",
                [](Panel& pPanel, const Buildings& pIds) {
                    // Adds to what is there, duplicates included, whereas SetForbidBuildingIds
                    // replaces the whole list.
                    pPanel.forbidBuildingIds.insert(pPanel.forbidBuildingIds.end(), pIds.begin(), pIds.end());
                })
        .Method("RemoveForbidBuildingIds",
                [](Panel& pPanel, const Buildings& pIds) {
                    // Removes each occurrence of the given numbers, unlike the removal of areas:
                    // from {3, 5, 3}, removing {3} leaves {5}.
                    std::erase_if(pPanel.forbidBuildingIds,
                                  [&](int pId) { return std::ranges::find(pIds, pId) != pIds.end(); });
                })
        .Method("AddForbidBuildingId", [](Panel& pPanel, int pId) { pPanel.forbidBuildingIds.push_back(pId); })
        .Method("RemoveForbidBuildingId",
                [](Panel& pPanel, int pId) {
                    // The version for one number takes out the first occurrence and no more: from
                    // {3, 5, 3}, removing 3 leaves {5, 3}. It undoes one AddForbidBuildingId.
                    const auto found = std::ranges::find(pPanel.forbidBuildingIds, pId);
                    // A number that isn't there changes nothing.
                    if (found != pPanel.forbidBuildingIds.end()) {
                        pPanel.forbidBuildingIds.erase(found);
                    }
                })
        .Method("SetForbidBuildingIds", [](Panel& pPanel, const Buildings& pIds) { pPanel.forbidBuildingIds = pIds; })
        .Method("ClearForbidBuildingIds", [](Panel& pPanel) { pPanel.forbidBuildingIds.clear(); })
        .Method("CheckScreenPointIsInEnableArea", &Panel::CheckScreenPointIsInEnableArea)
        .Method("CheckScreenPointIsInRectRange", &Panel::CheckScreenPointIsInRectRange)
        .Method("CheckScreenPointIsInForbidAreas", &Panel::CheckScreenPointIsInForbidAreas)
        .Method("CheckScreenPointIsInForbidBuildingIds",
                [](Panel& pPanel, const glm::vec2&) { return pPanel.IsForbidBuildingAtPointer(); })
        .Method("AddDragCallBackListener",
                [](Panel& pPanel, DragCallback pListener) {
                    // Wraps the script's function so that it gets a node pointer and its own copy
                    // of the pointer event. What the panel returns for the listener is handed on
                    // to the script.
                    return pPanel.AddDragCallBackListener(
                        [pListener](SceneObject& pObject, Engine::PointerEvent& pPointer) {
                            pListener(&pObject, pPointer);
                        });
                })
        .Method("RemoveDragCallBackListener", &Panel::RemoveDragCallBackListener)
        .Fields();
}

/// The cards' settings: a table by field, whose curves answer to Evaluate(time).
void BindConfigs(Script& pScript) {
    pScript
        .Class<Engine::Curve>("Curve")
        // Scripts make one from its keys, as files have them: {{0, 0, 0}, {1, 1, 0}}.
        .Function("Of",
                  [](const std::vector<std::vector<float>>& pKeys) {
                      // The keys take the way through DataFile, so the reader that serves curves
                      // in files also reads those from scripts, and both have the same form. The
                      // example gives two keys of three numbers each.
                      return Engine::DataFile::Of(pKeys).Root().As<Engine::Curve>();
                  })
        .Function("Constant", &Engine::Curve::Constant)
        .Function("Linear", &Engine::Curve::Linear)
        .Function("EaseInOut", &Engine::Curve::EaseInOut)
        .Method("Evaluate", [](Engine::Curve& pCurve, float pTime) { return pCurve.Evaluate(pTime); });
    // A second global name for the same class. It looks up Curve among the globals, so it must
    // come after the binding above.
    pScript.Constant("AnimationCurve", pScript.Globals().Find("Curve"));
    using Cards = CardCirculationConfig;
    pScript.Class<Cards>("CardCirculationConfig")
        .Function("Load",
                  [](std::string_view pAddress) {
                      // The script gets a copy of the settings, so assigning to one of its fields
                      // leaves the loaded asset as it was. Each call to Load makes a new copy.
                      const auto config = ZelDriver::GlobalResSvc->LoadAsset<Cards>(pAddress);
                      // An asset that can't be had gives an absent value, which the script has to
                      // test before it reads a field.
                      return config ? std::optional<Cards>(*config) : std::nullopt;
                  })
        .Fields();
}

// The activities that have skins, numbered on their own from 0. These values aren't the activity
// numbers; ToSkinActivityType leads from one to the other.
enum class SkinActivityType { Kestrun, SailBoat };
// A new activity with a skin needs its number here, an enumerator above and a branch in
// ToSkinActivityType.
constexpr int KestrunActivityType = 15, SailBoatRacingActivityType = 22;  // as activities are numbered
// Default comes first and so has the value 0. A further theme also needs its text in
// ToSkinTypeString.
enum class SkinThemeType { Default, Christmas };

/// Activities whose look changes with the season, as SkinConfig.json says.
void BindSkins(Script& pScript) {
    BindEnum<SkinActivityType>(pScript, "SkinActivityType");
    BindEnum<SkinThemeType>(pScript, "SkinThemeType");
    // Translates an activity's number: 15 gives Kestrun, 22 gives SailBoat, and another number,
    // say 16, gives an absent value, by which a script knows that the activity has no skin.
    pScript.Function("SkinConfigUtil.ToSkinActivityType", [](int pActivityType) {
        return pActivityType == KestrunActivityType          ? std::optional(SkinActivityType::Kestrun)
               : pActivityType == SailBoatRacingActivityType ? std::optional(SkinActivityType::SailBoat)
                                                             : std::nullopt;
    });
    // Christmas is the one theme that is tested, so any other value gives "Default", even one that
    // isn't an enumerator.
    pScript.Function("SkinConfigUtil.ToSkinTypeString",
                     [](SkinThemeType pTheme) { return pTheme == SkinThemeType::Christmas ? "Christmas" : "Default"; });
}

// Fills one Script with the groups above. A new group has to be called here, or scripts won't see
// it.
void Bind(Script& pScript) {
    BindAnimations(pScript);
    BindTexts(pScript);
    BindLayout(pScript);
    // Bound here by itself, as the identifiers belong to the framework and not to one of the
    // groups.
    BindEnum<ZelFramework::UIEvent::Id>(pScript, "UIEvent");
    BindEvents(pScript);
    BindPanels(pScript);
    BindConfigs(pScript);
    BindSkins(pScript);
}

}  // namespace

// Registers the components under their names and then offers the script bindings. The two lists
// are kept by hand and differ: SafeAreaRect, for one, is registered without a script class here,
// while AnimController is bound as a base class and not registered.
void BindUi() {
    using Engine::RegisterComponent;
    RegisterComponent<AdvanceQsAnimController>("AdvanceQsAnimController");
    RegisterComponent<BalloonStringController>("BalloonStringController");
    RegisterComponent<CustomScaleAnimComp>("CustomScaleAnimComp");
    RegisterComponent<DestroyListener>("DestroyListener");
    // The name leaves out the namespace, as it does for the types from Build and TextAnimationLib
    // below. The string is the key, so it has to stay the same when a C++ type is moved or
    // renamed.
    RegisterComponent<Effect::EffectScale>("EffectScale");
    RegisterComponent<EnableSetComponent>("EnableSetComponent");
    RegisterComponent<GuideMasker>("GuideMasker");
    RegisterComponent<GuideSystemPointerClickHandler>("GuideSystemPointerClickHandler");
    RegisterComponent<HallActivityColumnAdapter>("HallActivityColumnAdapter");
    RegisterComponent<LockCoordinate>("LockCoordinate");
    RegisterComponent<MutiplyTextTitle>("MutiplyTextTitle");
    RegisterComponent<NodeAutoScale>("NodeAutoScale");
    RegisterComponent<NodeAutoWidth>("NodeAutoWidth");
    RegisterComponent<NodeOverflowScaleOffset>("NodeOverflowScaleOffset");
    RegisterComponent<NonModelClickCheckHandler>("NonModelClickCheckHandler");
    RegisterComponent<NonModelClickResponseItem>("NonModelClickResponseItem");
    RegisterComponent<QsAnimItemController>("QsAnimItemController");
    RegisterComponent<QsCanvasScalerAdpter>("QsCanvasScalerAdpter");
    RegisterComponent<QsSoundPlayComponent>("QsSoundPlayComponent");
    RegisterComponent<Rotate>("Rotate");
    RegisterComponent<SafeAreaRect>("SafeAreaRect");
    RegisterComponent<ScreenSizeAdapter>("ScreenSizeAdapter");
    RegisterComponent<SkeletalEventHandler>("SkeletalEventHandler");
    RegisterComponent<Build::TextAnimation>("TextAnimation");
    RegisterComponent<TextAnimationLib::TextAnimComp>("TextAnimComp");
    RegisterComponent<Build::TextAroundImage>("TextAroundImage");
    RegisterComponent<TopBottomAdapter>("TopBottomAdapter");
    RegisterComponent<TransformExpend>("TransformExpend");
    RegisterComponent<TweenAnimCallLuaComp>("TweenAnimCallLuaComp");
    RegisterComponent<UIAnimatorCallFuncList>("UIAnimatorCallFuncList");
    RegisterComponent<UIComponentEffect>("UIComponentEffect");
    RegisterComponent<UIDepth>("UIDepth");
    RegisterComponent<UIEventInputFieldOwner>("UIEventInputFieldOwner");
    RegisterComponent<UIEventOwner>("UIEventOwner");
    RegisterComponent<UIEventScrollbarOwner>("UIEventScrollbarOwner");
    RegisterComponent<UIEventSliderOwner>("UIEventSliderOwner");
    RegisterComponent<UIEventToggleOwner>("UIEventToggleOwner");
    RegisterComponent<UIPosAdapter>("UIPosAdapter");
    RegisterComponent<UIStateListener>("UIStateListener");
    // Hands over the function itself, since the Script that it fills comes from LuaMgr and isn't
    // at hand here.
    LuaMgr::Offer(&Bind);
}

}  // namespace Tolvar
