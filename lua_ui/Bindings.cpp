/*
 * Connects scripts to the window system: opening and closing windows, listening to controls,
 * layers, sizes, taps and localization. RegisterLuaUi registers the component types and offers
 * Bind to LuaMgr; Bind then fills the Script it is given. What needs the window manager is wrapped
 * by Of, which looks up LuaUIMgr::Instance() at each call, so binding may come before the manager
 * exists. LuaHelper and LuaUIMgr names lead to the same manager, but LuaHelper.CloseAllWindow
 * takes no completion callback.
 */
#include "lua_ui/Bindings.h"

#include "engine/input/Input.h"
#include "engine/ui/Controls.h"
#include "ids/Layers.h"
#include "lua/LuaEnum.h"
#include "lua_ui/localization/Localize.h"
#include "lua_ui/localization/QsLanguageSourceRuntimeLoader.h"
#include "lua_ui/windows/LevelGoalCompleteCheckAnim.h"
#include "lua_ui/windows/LuaUIMgr.h"
#include "lua_ui/windows/LuaUISpriteAtlasComps.h"
#include "lua_ui/windows/SafeAreaAdapter.h"
#include "lua_ui/windows/UIWindowEffect.h"
#include "lua_ui/windows/WindowShade.h"
#include "ui/Bindings.h"

#include <functional>
#include <glm/vec2.hpp>

using Engine::Script;

namespace ZelFramework::Core {
namespace {

// Runs a function on the current manager, looked up anew at each call. Without one it returns
// Result(): false, 0, a null pointer or an empty object, and nothing for void. Result must
// therefore be void or default-constructible; a reference type would not compile.
template <class Result, class... Args>
auto WithInstance(std::function<Result(LuaUIMgr&, Args...)> pFunction) {
    // Parameters are taken by value, without const and references, and then moved on: a const
    // std::string& arrives as a std::string of the wrapper's own.
    return [pFunction](std::decay_t<Args>... pArgs) -> Result {
        LuaUIMgr* windows = LuaUIMgr::Instance();
        return windows ? pFunction(*windows, std::move(pArgs)...) : Result();
    };
}
/// Something about the window manager as a function for scripts. While there is none it does nothing and answers 0.
template <class Function>
auto Of(Function pFunction) {
    // Deduces the signature from the lambda's call operator, so it does not work for a generic
    // lambda with auto parameters.
    return WithInstance(std::function(pFunction));
}
// Preferred for a method pointer because it is more specialised than the form above. std::function
// cannot deduce its signature from such a pointer, so it is written out with the manager in front:
// bool (LuaUIMgr::*)(int) becomes bool(LuaUIMgr&, int).
template <class Result, class... Args>
auto Of(Result (LuaUIMgr::*pMethod)(Args...)) {
    return WithInstance(std::function<Result(LuaUIMgr&, Args...)>(pMethod));
}
// A const method has a pointer type of its own, which the form above does not match.
template <class Result, class... Args>
auto Of(Result (LuaUIMgr::*pMethod)(Args...) const) {
    return WithInstance(std::function<Result(LuaUIMgr&, Args...)>(pMethod));
}

/// LuaHelper.AddListenerButton(window, button, callback) and its like.
template <class Control, class... Args>
auto Listener(Engine::Signal<Args...> Control::*pEvent) {
    // The callback's parameters follow from the signal: for a Signal<float> the script function
    // receives one float.
    return [pEvent](const std::string& pWindow, Control& pControl, std::function<void(std::decay_t<Args>...)> pAction) {
        // There may be no manager, or no view of that name. The listener is then dropped without
        // an error, so a script has to add it once the window has its view.
        LuaUIView* view = LuaUIMgr::Instance() ? LuaUIMgr::Instance()->GetView(pWindow) : nullptr;
        if (view) {
            view->AddListener(pControl, pEvent, pAction);
        }
    };
}

void BindFacade(Script& pScript) {
    using Names = std::vector<std::string>;
    pScript.Function("LuaHelper.GetLayerTrans", Of(&LuaUIMgr::GetLayerTrans));
    pScript.Function("LuaHelper.GetGlobalCanvasScaler", Of([](LuaUIMgr& pWindows) { return pWindows.Canvas.Get(); }));
    pScript.Function("LuaHelper.SetRefScreenSize", Of([](LuaUIMgr& pWindows, float pWidth, float pHeight) {
                         pWindows.RefScreenSize = {pWidth, pHeight};
                     }));
    pScript.Function("LuaHelper.OpenWindowSync", Of(&LuaUIMgr::OpenWindowSync));
    pScript.Function("LuaHelper.CloseWindow",
                     Of([](LuaUIMgr& pWindows, const std::string& pName, std::optional<bool> pIgnoreUiType) {
                         pWindows.CloseWindow(pName, pIgnoreUiType.value_or(false));
                     }));
    // Three forms share this name and are told apart by their arguments: (true), ({"A", "B"},
    // true) and ("A", true). Scripts put the exceptions first while the method takes them second,
    // and a single name becomes a list of one.
    pScript.Function("LuaHelper.CloseAllWindow",
                     Of([](LuaUIMgr& pWindows, bool pIgnoreUiType) { pWindows.CloseAllWindow(pIgnoreUiType); }));
    pScript.Function("LuaHelper.CloseAllWindow", Of([](LuaUIMgr& pWindows, const Names& pExcept, bool pIgnoreUiType) {
                         pWindows.CloseAllWindow(pIgnoreUiType, pExcept);
                     }));
    pScript.Function("LuaHelper.CloseAllWindow",
                     Of([](LuaUIMgr& pWindows, const std::string& pExcept, bool pIgnoreUiType) {
                         pWindows.CloseAllWindow(pIgnoreUiType, {pExcept});
                     }));
    pScript.Function("LuaHelper.UnloadWindow", Of([](LuaUIMgr& pWindows, const std::string& pName, bool pIgnoreUiType) {
                         pWindows.UnloadWindow(pName, pIgnoreUiType);
                     }));
    pScript.Function("LuaHelper.GetUIState", Of(&LuaUIMgr::GetUIState));
    pScript.Function("LuaHelper.SubscribeEvent_UntilBeforeShow", Of(&LuaUIMgr::SubscribeEvent_UntilBeforeShow));
    pScript.Function("LuaHelper.AddListenerButton", Listener(&Engine::Button::Clicked));
    pScript.Function("LuaHelper.AddListenerToggle", Listener(&Engine::Toggle::Changed));
    pScript.Function("LuaHelper.AddListenerSlider", Listener(&Engine::Slider::Changed));
    pScript.Function("LuaHelper.AddListenerInputField", Listener(&Engine::InputField::Ended));
    pScript.Function("LuaHelper.GetSortingOrder", Of(&LuaUIMgr::GetSortingOrder));
    pScript.Function("LuaHelper.ChangeSortingOrder", Of(&LuaUIMgr::ChangeSortingOrder));
    pScript.Function("LuaHelper.GetCurrentPopupCount", Of(&LuaUIMgr::GetCurrentPopupCount));
    // Scripts know HConst::SortingLayer under a different name, BottomLayerType.
    Tolvar::BindEnum<HConst::SortingLayer>(pScript, "BottomLayerType");
    // The load mode set below is static, so that function is not wrapped in Of and works without a
    // manager.
    pScript.Function("LuaHelper.SetCurrentBottomLayer", Of(&LuaUIMgr::SetCurrentBottomLayer));
    pScript.Function("LuaHelper.SetSpriteAtlasLoadMode",
                     [](HEnum::ResLoadMode pMode) { LuaUISpriteAtlasComps::LoadMode = pMode; });
}

void BindManager(Script& pScript) {
    // Scripts can read these members but not change them. The script names partly differ from the
    // C++ ones, as UiAddress does for Address.
    pScript.Class<UIConfigItem>("UIConfigAttribute")
        .ReadOnly("UiAddress", &UIConfigItem::Address)
        .ReadOnly("UiType", &UIConfigItem::UiType)
        .ReadOnly("UiLayer", &UIConfigItem::UiLayer)
        .ReadOnly("IsPopup", &UIConfigItem::IsPopup);
    pScript.Function("LuaUIMgr.GetUIConfigByName", Of(&LuaUIMgr::GetUIConfigByName));
    pScript.Function("LuaUIMgr.OpenWindowAsync", Of(&LuaUIMgr::OpenWindowAsync));
    pScript.Function("LuaUIMgr.OpenWindowSyncSafe", Of(&LuaUIMgr::OpenWindowSyncSafe));
    pScript.Function("LuaUIMgr.OpenWindowAsyncSafe", Of(&LuaUIMgr::OpenWindowAsyncSafe));
    pScript.Table("LuaUIMgr").Function("CutSoftly", &LuaUIMgr::CutSoftly);
    pScript.Function("LuaUIMgr.IgnoreFurtherTaps", &Engine::InputFeed::IgnoreFurtherTaps);
    // A second form, so that a script may give the pause alone. A function pointer carries no
    // default arguments, so the form above takes the function's full parameter list.
    pScript.Function("LuaUIMgr.IgnoreFurtherTaps", [](double pPause) { Engine::InputFeed::IgnoreFurtherTaps(pPause); });
    pScript.Function("LuaUIMgr.GoOnIgnoringTaps", &Engine::InputFeed::GoOnIgnoringTaps);
    pScript.Function("LuaUIMgr.IgnoreFurtherTapsEverywhere", &Engine::InputFeed::IgnoreFurtherTapsEverywhere);
    pScript.Function("LuaUIMgr.TapReach", &Engine::Input::TapReach);
    pScript.Function("LuaUIMgr.TakeTouchesAtOnce", &UIWindowEffect::TakeTouchesAtOnce);
    pScript.Function("LuaUIMgr.PreloadWindow", Of(&LuaUIMgr::PreloadWindow));
    pScript.Function("LuaUIMgr.PreloadWindowSync", Of(&LuaUIMgr::PreloadWindowSync));
    // PreloadWindow with the load mode fixed to Async, so the script passes only the name, the
    // callback and the gate.
    pScript.Function("LuaUIMgr.PreloadWindowAsync",
                     Of([](LuaUIMgr& pWindows, const std::string& pName, LuaUIMgr::Callback pCompleted,
                           LuaUIMgr::Gate pUntilBeforeShow) {
                         pWindows.PreloadWindow(pName, HEnum::ResLoadMode::Async, pCompleted, pUntilBeforeShow);
                     }));
    using Callback = LuaUIMgr::Callback;
    pScript.Function("LuaUIMgr.CloseWindow", Of(&LuaUIMgr::CloseWindow));
    // The {} stands for an empty list of exceptions and is needed to reach the callback behind it;
    // the next form lets the script give that list.
    pScript.Function("LuaUIMgr.CloseAllWindow", Of([](LuaUIMgr& pWindows, bool pIgnoreUiType, Callback pCompleted) {
                         pWindows.CloseAllWindow(pIgnoreUiType, {}, pCompleted);
                     }));
    pScript.Function("LuaUIMgr.CloseAllWindow",
                     Of([](LuaUIMgr& pWindows, const std::vector<std::string>& pExcept, bool pIgnoreUiType,
                           Callback pCompleted) { pWindows.CloseAllWindow(pIgnoreUiType, pExcept, pCompleted); }));
    pScript.Function("LuaUIMgr.UnloadWindow", Of(&LuaUIMgr::UnloadWindow));
    pScript.Function("LuaUIMgr.IsShowing", Of(&LuaUIMgr::IsShowing));
    pScript.Function("LuaUIMgr.IsOnTop", Of(&LuaUIMgr::IsOnTop));
    pScript.Function("LuaUIMgr.SpawnSortingOrder", Of(&LuaUIMgr::SpawnSortingOrder));
    pScript.Function("LuaUIMgr.DespawnSortingOrder", Of(&LuaUIMgr::DespawnSortingOrder));
    pScript.Function("LuaUIMgr.GetGlobalCanvasScale", Of(&LuaUIMgr::GetGlobalCanvasScale));
    pScript.Function("LuaUIMgr.GetCurrentBottomLayer", Of(&LuaUIMgr::GetCurrentBottomLayer));
    // A function and not a value, so that each call asks the current manager. A script that keeps
    // the result may be left with that of an earlier one.
    pScript.Function("LuaUIMgr.UIRoot", Of([](LuaUIMgr& pWindows) { return pWindows.UIRoot.Get(); }));
    pScript.Function("LuaUIMgr.UICamera", Of([](LuaUIMgr& pWindows) { return pWindows.UICamera.Get(); }));
    pScript.Function("LuaUIMgr.Canvas", Of([](LuaUIMgr& pWindows) { return pWindows.Canvas.Get(); }));
    pScript.Function("LuaUIMgr.RefScreenSize", Of([](LuaUIMgr& pWindows) { return pWindows.RefScreenSize; }));
    pScript.Variable("LuaUIMgr.UISize", LuaUIMgr::UISize);
    pScript.Function("LuaUIMgr.AdaptRatio", Of([](LuaUIMgr& pWindows) { return pWindows.AdaptRatio; }));
    pScript.Function("LuaUIMgr.ScreenSize", &SafeAreaAdapter::ScreenSize);
    pScript.Function("LuaUIMgr.ScreenSizeWithoutSafeArea", &SafeAreaAdapter::SafeSize);
    pScript.Function("LuaUIMgr.IsLiuHaiPing", &SafeAreaAdapter::IsNotched);
}

void BindLocalization(Script& pScript) {
    using Tolvar::Localization;
    using Loader = Tolvar::QsLanguageSourceRuntimeLoader;
    pScript.Class<Tolvar::Localize, Engine::Component>("Localize").Method("SetTerm", &Tolvar::Localize::SetTerm);
    pScript.Function("Localization.Translate", &Localization::Translate);
    pScript.Function("Localization.GetLanguage", [] { return Localization::CurrentLanguage; });
    pScript.Function("Localization.SetLanguage", [](const std::string& pLanguage) {
        // Has to be set before the load, which takes no argument and works on the current
        // language. The new value stays whatever the loader answers, and that answer goes back to
        // the script.
        Localization::CurrentLanguage = pLanguage;
        return Loader::LoadCurrentLanguageAllInOneTermPack();
    });
}

// Runs on a Script passed in from outside; RegisterLuaUi only hands over its address. It has to
// stay callable with a Script alone.
void Bind(Script& pScript) {
    pScript.Class<UIWindowEffect, Engine::Component>("UIWindowEffect")
        .Method("PlayEffectOpen", &UIWindowEffect::PlayEffectOpen)
        .Method("PlayEffectClose", &UIWindowEffect::PlayEffectClose)
        .Method("SetAnimatorEnable", &UIWindowEffect::SetAnimatorEnable)
        .Method("OnOpenFinish", &UIWindowEffect::OnOpenFinish)
        .Method("OnCloseFinish", &UIWindowEffect::OnCloseFinish)
        .Property("Animator", &UIWindowEffect::Animator, &UIWindowEffect::SetAnimator)
        .Property("qsAnimController", &UIWindowEffect::Controller, &UIWindowEffect::SetController)
        .Field("openFinish", &UIWindowEffect::openFinish)
        .Field("closeFinish", &UIWindowEffect::closeFinish)
        .Event("OnOpenFinished", &UIWindowEffect::OnOpenFinished)
        .Fields();
    using CheckAnim = Tolvar::LevelGoalCompleteCheckAnim;
    pScript.Class<CheckAnim, Engine::Component>("LevelGoalCompleteCheckAnim")
        .Method("Process_Anim", &CheckAnim::Process_Anim)
        .Fields();
    BindFacade(pScript);
    BindManager(pScript);
    BindLocalization(pScript);
}

}  // namespace

// UIWindowEffect, Localize and LevelGoalCompleteCheckAnim are registered here as components and in
// Bind's groups as script classes, under the same name in both places. SafeAreaAdapter and
// WindowShade get no script class there.
void RegisterLuaUi() {
    Tolvar::BindUi();
    Engine::RegisterComponent<UIWindowEffect>("UIWindowEffect");
    Engine::RegisterComponent<SafeAreaAdapter>("SafeAreaAdapter");
    Engine::RegisterComponent<Tolvar::WindowShade>("WindowShade");
    Engine::RegisterComponent<Tolvar::Localize>("Localize");
    Engine::RegisterComponent<Tolvar::LevelGoalCompleteCheckAnim>("LevelGoalCompleteCheckAnim");
    // Comes last, so the component types that Bind describes to scripts are registered before it
    // is offered.
    Tolvar::LuaMgr::Offer(&Bind);
}

}  // namespace ZelFramework::Core
