/*
 * Makes the widgets known by name, to scripts that call into them and to the registry of
 * components. RegisterWidgets is the entry point: it sets the hook for text conversion, registers
 * the component types and offers the binders to LuaMgr. BindWidgets, one of these binders, passes
 * its Script through the helpers above it, which cover one group of widgets each. Lambdas stand
 * where the arguments of a script differ from those of the C++ method: they fill in optional
 * values, reorder or drop arguments, or reach through to an inner label.
 */
#include "widgets/Bindings.h"

#include "lua/LuaEnum.h"
#include "lua/LuaMgr.h"
#include "lua/LuaValues.h"
#include "ui/text/TextExtension.h"
#include "widgets/dialogs/TipsUtil.h"
#include "widgets/effects/ClickEffectMgr.h"
#include "widgets/effects/Helpers.h"
#include "widgets/effects/ScreenEffects.h"
#include "widgets/images/AddressedImages.h"
#include "widgets/images/ImageEffects.h"
#include "widgets/lists/CustomScrollViewItem.h"
#include "widgets/lists/InfiniteList.h"
#include "widgets/lists/ListExtraEffects.h"
#include "widgets/lists/QsLuaGridScrollView.h"
#include "widgets/lists/QsLuaListScrollSubView.h"
#include "widgets/lists/QsScrollTable.h"
#include "widgets/lists/ZLoopScrollView.h"
#include "widgets/progress/CustomProgress.h"
#include "widgets/progress/MultiStageCustomProgress.h"
#include "widgets/progress/SegmentCustomProgress.h"
#include "widgets/text/CompositeEmojiConverter.h"
#include "widgets/text/TextEffects.h"
#include "widgets/toggles/Toggles.h"
#include "widgets/video/VideoLRawImage.h"

using namespace Engine;

namespace Tolvar {
namespace {

// Binds the progress bars, and ClickEffectMgr ahead of them. The methods are given as member
// pointers, which carry no default arguments, so a parameter added to one of them changes the
// signature that scripts meet.
void BindProgress(Script& pScript) {
    using namespace Eliminate;
    // Reading needScale takes the field, while writing goes through SetNeedScale, so an assignment
    // does the same as the method bound above. needSound works alike.
    pScript.Class<ClickEffectMgr, Component>("ClickEffectMgr")
        .Method("SetNeedScale", &ClickEffectMgr::SetNeedScale)
        .Method("SetNeedSound", &ClickEffectMgr::SetNeedSound)
        .Property(
            "needScale", [](ClickEffectMgr& pEffects) { return pEffects.needScale; }, &ClickEffectMgr::SetNeedScale)
        .Property(
            "needSound", [](ClickEffectMgr& pEffects) { return pEffects.needSound; }, &ClickEffectMgr::SetNeedSound);
    // Named as the base by the three bar classes that follow. RegisterWidgets registers those
    // three but not this one.
    pScript.Class<ProgressBar, Component>("ProgressBar").Fields();
    pScript.Class<CustomProgress, ProgressBar>("CustomProgress")
        .Method("Init", &CustomProgress::Init)
        .Method("CanStart", &CustomProgress::CanStart)
        .Method("Continue", &CustomProgress::Continue)
        .Method("SetNextStageAndPause", &CustomProgress::SetNextStageAndPause)
        .Method("SkipAni", &CustomProgress::SkipAni)
        .Method("SetAniMagnification", &CustomProgress::SetAniMagnification)
        .Method("SetTextText", &CustomProgress::SetTextText)
        .Method("IsInit", &CustomProgress::IsInit)
        .Method("IsFinish", &CustomProgress::IsFinish)
        .Fields();
    using Multi = MultiStageCustomProgress;
    pScript.Class<Multi, ProgressBar>("MultiStageCustomProgress")
        .Method("InitProgress", &Multi::InitProgress)
        .Method("EnableLastStageLoop", &Multi::EnableLastStageLoop)
        .Method("PlayProgressAnim", &Multi::PlayProgressAnim)
        .Method("PlayAndPause", &Multi::PlayAndPause)
        .Method("InterruptAndJumpToEnd", &Multi::InterruptAndJumpToEnd)
        .Method("GetCurrentAbsoluteValue", &Multi::GetCurrentAbsoluteValue)
        .Method("ClearProgressAnim", &Multi::ClearProgressAnim)
        .Fields();
    using Segments = SegmentCustomProgress;
    pScript.Class<Segments, ProgressBar>("SegmentCustomProgress")
        .Method("InitProgress", &Segments::InitProgress)
        .Method("PlayProgressAnim", &Segments::PlayProgressAnim)
        .Method("StopProgressAnim", &Segments::StopProgressAnim)
        .Method("ForceCompleteProgressAnim", &Segments::ForceCompleteProgressAnim)
        .Method("ForceCompleteProgressAnimWithStageAction", &Segments::ForceCompleteProgressAnimWithStageAction)
        .Fields();
}

// Binds the toggles. UITogglePanel passes an assigned SelectedIndex to SetSelectedIndex, while
// QsToggleUI has a getter alone, so scripts can read its index but not assign it.
void BindToggles(Script& pScript) {
    using namespace Eliminate;
    pScript.Class<UIToggleActive, Component>("UIToggleActive")
        .Method("ForbidListener", &UIToggleActive::ForbidListener)
        .Method("RecoverListener", &UIToggleActive::RecoverListener)
        .Fields();
    pScript.Class<UITogglePanel, Component>("UITogglePanel")
        .Property("SelectedIndex", &UITogglePanel::SelectedIndex, &UITogglePanel::SetSelectedIndex)
        .Field("OnChange", &UITogglePanel::OnChange)
        .Fields();
    pScript.Class<QsToggleUI, Component>("QsToggleUI")
        .Property("SelectedIndex", &QsToggleUI::SelectedIndex)
        .Field("OnChange", &QsToggleUI::OnChange)
        .Fields();
}

// Binds pictures and the effects on them. Flags that a script may leave out arrive as
// std::optional and get their value here, so a default changed at the C++ method doesn't reach the
// calls that go through value_or.
void BindImages(Script& pScript) {
    using namespace Eliminate;
    // Assigning address is Load with the name alone. It needs a lambda because a setter has one
    // value to give; the second parameter of Load then takes its C++ default.
    pScript.Class<LImage, Picture>("LImage")
        .Method("Load", [](LImage& pImage, const std::string& pAddress,
                           std::optional<bool> pIsNative) { pImage.Load(pAddress, pIsNative.value_or(false)); })
        .Method("SetSprite",
                [](LImage& pImage, std::shared_ptr<Sprite> pSprite, std::optional<bool> pIsNative) {
                    pImage.SetSprite(std::move(pSprite), pIsNative.value_or(false));
                })
        .Method("DoFadeAnim", &LImage::DoFadeAnim)
        .Method("PlayAmountAnim", &LImage::PlayAmountAnim)
        .Property("address", &LImage::Address, [](LImage& pImage, const std::string& pName) { pImage.Load(pName); })
        .Fields();
    using Complete = std::optional<bool>;  // whether the address is a whole path; both kinds are found
    // LoadTexture and LoadAsyncTexture accept the Complete flag and ignore it. The setter of
    // address is Load itself, so assigning and calling are the same; AutoLoadAddress can only be
    // read.
    pScript.Class<LRawImage, RawPicture>("LRawImage")
        .Method("Load", &LRawImage::Load)
        .Method("LoadTexture",
                [](LRawImage& pImage, const std::string& pAddress, Complete) { pImage.LoadTexture(pAddress); })
        .Method("LoadAsyncTexture",
                [](LRawImage& pImage, const std::string& pAddress, Complete,
                   std::function<void(std::shared_ptr<Texture>)> pDone) {
                    pImage.LoadAsyncTexture(pAddress, std::move(pDone));
                })
        .Method("SetTexture", &LRawImage::SetTexture)
        .Method("SetNativeSizeCall", &LRawImage::SetNativeSizeCall)
        .Property("address", &LRawImage::Address, &LRawImage::Load)
        .Property("AutoLoadAddress", [](LRawImage& pImage) { return pImage.m_autoLoadAddress; })
        .Fields();
    pScript.Class<UIEffectGrey, Component>("UIEffectGrey")
        .Method("SetUIGrey", &UIEffectGrey::SetUIGrey)
        .Method("SetUIGreyContainChildren",
                [](UIEffectGrey& pGrey, bool pIsGrey, std::optional<bool>, std::optional<bool> pForbidBelow) {
                    // The second argument of the script is accepted and dropped. The third decides
                    // about the objects below and counts as true when left out, so (true) and
                    // (true, false) both arrive as (true, true).
                    pGrey.SetUIGreyContainChildren(pIsGrey, pForbidBelow.value_or(true));
                })
        .Property("_isGrey", &UIEffectGrey::IsGrey)
        .Property(
            "_ForbidUIResponseOnGrey", [](UIEffectGrey& pGrey) { return pGrey.forbidUIResponseOnGrey; },
            &UIEffectGrey::SetForbidUIResponseOnGrey)
        .Fields();
    // Both methods reset unless the script passes false: Play() becomes Play(true), and
    // Stop(false) stays Stop(false).
    pScript.Class<UIEffectGleam, Component>("UIEffectGleam")
        .Method("Play", [](UIEffectGleam& pGleam, std::optional<bool> pReset) { pGleam.Play(pReset.value_or(true)); })
        .Method("Stop", [](UIEffectGleam& pGleam, std::optional<bool> pReset) { pGleam.Stop(pReset.value_or(true)); })
        .Field("EffectColor", &UIEffectGleam::effectColor)
        .Fields();
    pScript.Class<UIImgFlashEffect, Component>("UIImgFlashEffect")
        .Method("StartFlashing", &UIImgFlashEffect::StartFlashing)
        .Method("StopFlashing", &UIImgFlashEffect::StopFlashing)
        .Fields();
}

// Binds ColorfulText largely as if it were its current label. The accessors ask CurTextText() anew
// at each call, so text, color and style go to the label that is current at that moment, and
// nothing here carries a value over to another one. Size and position go to the owner instead.
void BindColorfulText(Script& pScript) {
    // Kept in a variable because the style lambda further down goes on adding properties to the
    // same class.
    auto text = pScript.Class<ColorfulText, Component>("ColorfulText");
    text.Field("curTextMaterialName", &ColorfulText::curTextMaterialName)
        .Method("ShowTargetTextNode", &ColorfulText::ShowTargetTextNode)
        .Property("CurTextText", [](ColorfulText& pText) { return &pText.CurTextText(); })
        .Property("CurRectTransform", [](ColorfulText& pText) { return &pText.Owner(); })
        .Method("SetSize",
                [](ColorfulText& pText, float pWidth, float pHeight) {
                    pText.Owner().AddRect().SetSize({pWidth, pHeight});
                })
        .Method("SetLocalPosition",
                [](ColorfulText& pText, float pX, float pY, float pZ) {
                    pText.Owner().SetLocalPosition({pX, pY, pZ});
                })
        .Method("SetAlignment",
                [](ColorfulText& pText, const std::string& pHorizontal, const std::string& pVertical) {
                    TextExtension::SetAlignment(pText.CurTextText(), pHorizontal, pVertical);
                })
        .Property(
            "text", [](ColorfulText& pText) { return pText.CurTextText().Text(); },
            [](ColorfulText& pText, const std::string& pValue) { pText.CurTextText().SetText(pValue); })
        .Property(
            "color", [](ColorfulText& pText) { return pText.CurTextText().Color; },
            [](ColorfulText& pText, const glm::vec4& pValue) { pText.CurTextText().Color = pValue; })
        .Property(
            "raycastTarget", [](ColorfulText& pText) { return pText.CurTextText().RaycastTarget; },
            [](ColorfulText& pText, bool pValue) { pText.CurTextText().RaycastTarget = pValue; });
    text.Method("SetModifyEffectDistance",
                [](ColorfulText& pText, float pX, float pY, float pZ, float pW) {
                    TextExtension::SetModifyEffectDistance(pText.CurTextText(), pX, pY, pZ, pW);
                })
        .Method("GetModifyEffectDistance",
                [](ColorfulText& pText) { return TextExtension::GetModifyEffectDistance(pText.CurTextText()); });
    // Adds a property for one member of TextStyle. The member pointer tells both the field and its
    // type, so Value is deduced: style("fontSize", &TextStyle::Size) reads and writes Style.Size
    // of the current label. The accessors capture the pointer by value, since they are used after
    // this call has ended.
    const auto style = [&]<class Value>(const char* pName, Value TextStyle::*pField) {
        text.Property(
            pName, [pField](ColorfulText& pText) { return pText.CurTextText().Style.*pField; },
            [pField](ColorfulText& pText, Value pValue) {
                pText.CurTextText().Style.*pField = pValue;
                // The write above goes straight into the struct, past any method of the label, so
                // Changed has to follow it.
                pText.CurTextText().Changed();
            });
    };
    style("m_modifyValueEffectDistance", &TextStyle::EffectDistance);
    style("fontSize", &TextStyle::Size);
    style("enableAutoSizing", &TextStyle::AutoSize);
    style("fontSizeMin", &TextStyle::MinSize);
    // The same field as fontSize: once a script sets fontSizeMax to 40, fontSize reads 40 as well,
    // and the later of two writes counts for both.
    style("fontSizeMax", &TextStyle::Size);
    style("characterSpacing", &TextStyle::CharacterSpacing);
    style("wordSpacing", &TextStyle::WordSpacing);
    style("lineSpacing", &TextStyle::LineSpacing);
    style("paragraphSpacing", &TextStyle::ParagraphSpacing);
}

// Binds small effect components, then two free functions: one types a text into a label, the other
// runs a value from one end to the other.
void BindHelpers(Script& pScript) {
    pScript.Class<Effect::DelayedSelfDestroy, Component>("DelayedSelfDestroy")
        .Method("OnReleaseRes", &Effect::DelayedSelfDestroy::OnReleaseRes)
        .Fields();
    pScript.Class<ClickScale, Component>("ClickScale")
        .Method("OnPointerDown", &ClickScale::OnPointerDown)
        .Method("OnPointerUp", &ClickScale::OnPointerUp)
        .Method("OnPointerExit", &ClickScale::OnPointerExit)
        .Method("OnBeginDrag", &ClickScale::OnBeginDrag)
        .Fields();
    pScript.Class<PopInfoAnim, Component>("PopInfoAnim").Method("Process_Anim", &PopInfoAnim::Process_Anim).Fields();
    pScript.Class<UIParticleAnimation, Component>("UIParticleAnimation")
        .Method("Play", &UIParticleAnimation::Play)
        .Fields();
    // Bound without Fields(), so scripts get these six methods and none of its fields.
    pScript.Class<UI::TextTypeTextWithFade, Component>("TextTypeTextWithFade")
        .Method("Play", &UI::TextTypeTextWithFade::Play)
        .Method("Pause", &UI::TextTypeTextWithFade::Pause)
        .Method("Resume", &UI::TextTypeTextWithFade::Resume)
        .Method("CompleteNow", &UI::TextTypeTextWithFade::CompleteNow)
        .Method("Stop", &UI::TextTypeTextWithFade::Stop)
        .Method("SkipTypingEffectKeepDuration", &UI::TextTypeTextWithFade::SkipTypingEffectKeepDuration);
    pScript.Function("TextExtension.TypeTextByAlpha",
                     [](Label& pText, const std::string& pFullText, float pTotalDuration, std::optional<float> pSpeed,
                        std::function<void()> pCallback) {
                         // The order changes on the way: scripts give the duration before the
                         // speed, while Play takes the speed first, which is 140 when left out.
                         // GetOrAdd lets a second call on the same label find the component that
                         // the first one added.
                         pText.Owner().GetOrAdd<UI::TextTypeTextWithFade>().Play(pText, pFullText, pSpeed.value_or(140),
                                                                                 pTotalDuration, pCallback);
                     });
    // Calls with every value on the way from one to the other.
    const auto to = [&]<class Value>(Value) {
        // Done once for each type handed to the lambda, so the name is registered four times with
        // signatures that differ in Value alone.
        pScript.Function("TweenUtil.To", [](Value pFrom, Value pTo, float pSeconds, std::function<void(Value)> pSet) {
            // Captures by value, because the parameters are gone once this function has returned
            // to the script.
            return Tweens::Run(pSeconds, [=](float pShare) {
                if constexpr (std::is_same_v<Value, int>) {
                    // Rounds to the nearest whole number where a bare cast would cut: from 10 to
                    // 20 at a share of 0.26 the way is 2.6, which gives 13 instead of 12. The
                    // branch has to be constexpr, since a vector can't be cast to float.
                    pSet(pFrom + static_cast<int>(std::nearbyint(static_cast<float>(pTo - pFrom) * pShare)));
                } else {
                    pSet(pFrom + (pTo - pFrom) * pShare);
                }
            });
        });
    };
    // These arguments count for their types; their values are never read. A further type needs a
    // line here, and must support addition, subtraction and multiplication by a float.
    to(int());
    to(float());
    to(glm::vec3());
    to(glm::vec4());
}

// Binds the toasts with their two enums. TipsUtil.Show uses white when the script names no color.
void BindToasts(Script& pScript) {
    BindEnum<TipsType>(pScript, "TipsType");
    BindEnum<TipsColor>(pScript, "TipsColor");
    pScript.Function("TipsUtil.Show", [](const std::string& pText, std::optional<TipsColor> pColor) {
        TipsUtil::Show(pText, pColor.value_or(TipsColor::White));
    });
    pScript.Function("TipsUtil.TakeBack", &TipsUtil::TakeBack);
    // Serves the call with a text alone. The function pointer bound next under the same name has
    // no default arguments, so it stands for the full signature.
    pScript.Function("LuaHelper.ShowTips", [](const std::string& pText) { TipsUtil::ShowImmediate(pText); });
    pScript.Function("LuaHelper.ShowTips", &TipsUtil::ShowImmediate);
    // Sets a static member, so the switch holds for the whole program and not for a single toast.
    pScript.Function("LuaHelper.SetTipsState", [](bool pIsOpen) { TipsUtil::isOpenHint = pIsOpen; });
}

}  // namespace

// Fills pScript with all the groups above, then with the emoji converter and its mapping asset. It
// keeps nothing between calls, so it can fill one Script after another.
void BindWidgets(Script& pScript) {
    BindToasts(pScript);
    BindProgress(pScript);
    BindToggles(pScript);
    BindImages(pScript);
    BindColorfulText(pScript);
    BindHelpers(pScript);
    pScript.Function("LuaHelper.ConvertCompositeEmoji", &CompositeEmojiConverter::ConvertString);
    pScript.Function("CompositeEmojiConverter.ConvertString", [](const Label* pText, const std::string& pInput) {
        // The input comes back untouched only when a label is given whose IsConverted is false.
        // With that flag set, or without a label, the text is converted.
        return pText && !pText->IsConverted ? pInput : CompositeEmojiConverter::ConvertString(pInput);
    });
    pScript.Class<CompositeEmojiMappingSO::Entry>("CompositeEmojiEntry").Constructor<>().Fields();
    // New returns a shared_ptr, the form in which Init below takes the mapping, so a script can
    // build one itself.
    pScript.Class<CompositeEmojiMappingSO, Asset>("CompositeEmojiMappingSO")
        .Function("New", [] { return std::make_shared<CompositeEmojiMappingSO>(); })
        .Fields();
    pScript.Function("CompositeEmojiConverter.Init", [](const std::shared_ptr<CompositeEmojiMappingSO>& pMapping) {
        // Null becomes an empty mapping, so Init is called either way. The temporary lives until
        // Init returns.
        CompositeEmojiConverter::Init(pMapping ? *pMapping : CompositeEmojiMappingSO());
    });
    pScript.Function("CompositeEmojiConverter.EnsureInitialized", &CompositeEmojiConverter::EnsureInitialized);
    pScript.Function("CompositeEmojiConverter.ResetCache", &CompositeEmojiConverter::ResetCache);
}

// Registers the component types under their names. This list is separate from the binders: a new
// widget needs a line here to be known by name, and an entry in a binder if scripts are to call
// its methods. ClickSound and SwipeRotate, for example, have no entry in the binders above.
void RegisterWidgets() {
    using namespace Orvale::UI;
    // The same function that scripts reach as LuaHelper.ConvertCompositeEmoji, so both ways
    // convert alike.
    TextElement::Convert = &CompositeEmojiConverter::ConvertString;
    RegisterComponent<ContentDecorator>("ContentDecorator");
    RegisterComponent<QsLuaListScrollView>("QsLuaListScrollView");
    RegisterComponent<QsLuaListScrollSubView>("QsLuaListScrollSubView");
    RegisterComponent<QsLuaGridScrollView>("QsLuaGridScrollView");
    RegisterComponent<ScrollEdgeButtonEffectComponent>("ScrollEdgeButtonEffectComponent");
    RegisterComponent<QsScrollTable>("QsScrollTable");
    RegisterComponent<UIChildNodeViewPosMgr>("UIChildNodeViewPosMgr");
    // The name leaves out the namespace, as it does for the other UI and Effect types below, so
    // two types that differ by namespace alone would claim the same name.
    RegisterComponent<UI::ZLoopScrollView>("ZLoopScrollView");
    using namespace ZelFW::UIComponent::InfiniteList;
    RegisterComponent<InfiniteList_Horizontal>("InfiniteList_Horizontal");
    RegisterComponent<InfiniteList_Vertical>("InfiniteList_Vertical");

    using namespace Eliminate;
    RegisterComponent<CustomProgress>("CustomProgress");
    RegisterComponent<MultiStageCustomProgress>("MultiStageCustomProgress");
    RegisterComponent<CustomScrollViewItem>("CustomScrollViewItem");
    RegisterComponent<SegmentCustomProgress>("SegmentCustomProgress");
    RegisterComponent<UIToggleActive>("UIToggleActive");
    RegisterComponent<UIToggleAnimation>("UIToggleAnimation");
    RegisterComponent<UIToggleExtension>("UIToggleExtension");
    RegisterComponent<UITogglePanel>("UITogglePanel");
    RegisterComponent<QsToggleUI>("QsToggleUI");
    RegisterComponent<LImage>("LImage");
    RegisterComponent<LRawImage>("LRawImage");
    RegisterComponent<VideoLRawImage>("VideoLRawImage");
    RegisterComponent<ClickSound>("ClickSound");
    RegisterComponent<SwipeRotate>("SwipeRotate");
    RegisterComponent<DestorySceneObject>("DestorySceneObject");
    RegisterComponent<UIEffectGrey>("UIEffectGrey");
    RegisterComponent<UIEffectGleam>("UIEffectGleam");
    RegisterComponent<UIImgFlashEffect>("UIImgFlashEffect");
    RegisterComponent<UI::TextCurvedTextEffect>("TextCurvedTextEffect");
    RegisterComponent<UI::TextTypeTextWithFade>("TextTypeTextWithFade");
    RegisterComponent<Effect::DelayedSelfDestroy>("DelayedSelfDestroy");
    RegisterComponent<Effect::EffectDepth>("EffectDepth");
    // Spelled like the type, as is DestorySceneObject above. Whoever asks for the component by
    // name has to use the same letters.
    RegisterComponent<TextAnimaiton>("TextAnimaiton");
    RegisterComponent<ColorfulText>("ColorfulText");
    RegisterComponent<RadialBlurEffect>("RadialBlurEffect");
    RegisterComponent<PopInfoAnim>("PopInfoAnim");
    RegisterComponent<ClickScale>("ClickScale");
    RegisterComponent<ClickEffectMgr>("ClickEffectMgr");
    RegisterComponent<UIGlintExtraComponent>("UIGlintExtraComponent");
    RegisterComponent<UIParticleAnimation>("UIParticleAnimation");
    // The type of the loop variable makes the compiler check that each of the four fits a Binding.
    // They are handed over as pointers, not called here.
    for (const LuaMgr::Binding binding : {&BindLists, &BindTables, &BindWidgets, &BindVideo}) {
        LuaMgr::Offer(binding);
    }
}

}  // namespace Tolvar
