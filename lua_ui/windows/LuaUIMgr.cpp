/*
 * Opens, stacks and closes the windows of the interface by name. Init reads the table of windows
 * and builds a root with two cameras, a canvas and one child canvas for each layer. OpenWindow
 * finds or creates the controller, loads it if need be, takes a place in its layer and has it
 * shown; closing gives the place back and may destroy the window. Controllers stay in
 * mControllerDict until Dispose, so pointers to them outlive a closed window. Scripts may open and
 * close windows in the middle of these steps, so states are read again afterwards.
 */
#include "lua_ui/windows/LuaUIMgr.h"

#include "engine/core/Call.h"
#include "engine/core/NamedEnum.h"
#include "engine/input/Input.h"
#include "engine/render/Camera.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Pointer.h"
#include "framework/async/AsyncService.h"
#include "framework/core/HConst.h"
#include "framework/core/ZelDriver.h"
#include "framework/device/PerformanceScaler.h"
#include "framework/events/EventService.h"
#include "framework/logging/HLog.h"
#include "framework/scene/ResolutionScale.h"
#include "ids/GlobalEvent.h"
#include "ids/Layers.h"
#include "lua_ui/Bindings.h"
#include "lua_ui/windows/SafeAreaAdapter.h"
#include "platform/SDKMgr.h"
#include "resources/IResService.h"
#include "telemetry/launch/LaunchTrackerMgr.h"
#include "ui/UIEvent.h"
#include "ui/layout/QsCanvasScalerAdpter.h"
#include "ui/widgets/SoftCut.h"

#include <algorithm>

using Engine::SceneObject;
using ZelFramework::HEnum::ResLoadMode;
using ZelFramework::HEnum::UILayer;
using ZelFramework::HEnum::UIStateType;

namespace ZelFramework::Core {
namespace {

int BaseOrder(UILayer pLayer) {
    return HConst::UIConst::LayerOrders.at(static_cast<size_t>(pLayer));
}

}  // namespace

LuaUIMgr::LuaUIMgr(Game pGame) : mGame(std::move(pGame)), mCurrentBottomLayer(HConst::SortingLayer::UI) {
    RegisterLuaUi();
}

LuaUIMgr::~LuaUIMgr() {
    Dispose();
}

void LuaUIMgr::Init() {
    if (HasInit) {
        return;
    }
    const Tolvar::LaunchTrackerMgr::Stage stage(Tolvar::LaunchTrackerStage::InitLuaUIMgr);
    Tolvar::SDKMgr::EventRecord({"LuaUIMgrInit"});
    // Read before HasInit is set: when it throws, nothing is marked as done and Init can be called
    // again.
    mUIConfig = UIConfigItem::LoadTable();  // throws when it cannot be read
    HasInit = true;
    sInstance = this;
    const glm::vec2 screen = SafeAreaAdapter::ScreenSize();
    // Height over width: a screen of 1080 by 2160 gives 2, one of 1920 by 1080 gives 0.5625.
    AdaptRatio = screen.y / screen.x;
    CreateUIRoot();
    InitDone = true;
}

void LuaUIMgr::CreateUIRoot() {
    UIRoot = SceneObject::Create("[Global_UI_Root]");
    UIRoot->KeepAcrossScenes();

    const Engine::Camera* main = Engine::Camera::Main();
    const auto look = [&](const char* pName, float pDepth) {
        SceneObject* eye = SceneObject::Create(pName, UIRoot);
        eye->SetLocalPosition({0, 0, -20});
        auto& camera = eye->Add<Engine::Camera>();
        camera.Clear = Engine::ClearMode::Depth;
        camera.Depth = pDepth;
        camera.CullingMask.Bits = 1u << HConst::SortingLayer::UI;
        camera.OrthographicSize = main ? main->OrthographicSize : camera.OrthographicSize;
        return &camera;
    };
    UICamera = look("UICamera", 1);
    mPopupCamera = look("PopupCamera", 200);  // other cameras may draw above the bars, but not above popups
    // Both cameras look at the same layer; the popups' first order is the border where one ends
    // and the other begins.
    UICamera->ToOrder = mPopupCamera->FromOrder = BaseOrder(UILayer::Popup);

    SceneObject* global = SceneObject::Create("GlobalCanvas", UIRoot);
    global->Layer = HConst::SortingLayer::UI;
    Canvas = &global->Add<Engine::Canvas>();
    Canvas->Camera = UICamera;
    Canvas->Order = 20;
    Canvas->Match = 1;
    if (mGame.Quality) {
        const PerformanceScaler::CanvasFit fit = mGame.Quality->GetCanvasFit();
        ApplyResolutionScale(mGame.Quality->GetCanvasScale());
        Canvas->ScalingMode =
            fit.WithScreenSize ? Engine::Canvas::Scaling::ScreenSize : Engine::Canvas::Scaling::Pixels;
        Canvas->Match = fit.Match.value_or(Canvas->Match);
    }
    global->Add<Tolvar::QsCanvasScalerAdpter>();
    Canvas->Fit();

    // SpawnSortingOrder and Compact look layers up with at(), which throws for a missing one, so
    // every enumerator needs its entry here.
    Engine::VisitEnumerators<UILayer>([&](std::string_view pName, UILayer pLayer) {
        SceneObject* layer = SceneObject::Create(std::string(pName), global);
        layer->AddRect().SetAnchors({0, 0}, {1, 1});
        layer->Rect()->SetSizeDelta({0, 0});
        auto& canvas = layer->Add<Engine::Canvas>();
        canvas.OverrideSorting = true;
        canvas.Order = BaseOrder(pLayer);
        mLayers[pLayer].mTransform = layer;
    });
    EventSystem = &SceneObject::Create("EventSystem", UIRoot)->Add<Engine::EventSystem>();
    UIRoot->SetLayerOfTree(HConst::SortingLayer::UI);
}

void LuaUIMgr::Dispose() {
    if (!InitDone) {
        return;
    }
    // Cleared first: GetController then creates no controllers for scripts that ask for windows
    // while theirs are going.
    HasInit = InitDone = false;
    // Windows are counted by number: scripts may do anything when theirs goes.
    for (size_t i = 0; i < mControllerDict.Size(); ++i) {
        LuaUIController& controller = *mControllerDict.EntryAt(i).second;
        const bool shown = controller.UiStateType == UIStateType::Show;
        controller.Hide();
        controller.Dispose({}, shown);
    }
    // The list holds plain pointers into the dictionary, so it is emptied first.
    mPopups.clear();
    mControllerDict.Clear();
    if (UIRoot) {
        UIRoot->DestroyNow();
    }
    mLayers.clear();
    mViewRequiredSet.clear();
    sInstance = nullptr;
}

// ---- The windows by name

LuaUIController* LuaUIMgr::FindController(const std::string& pName) const {
    if (pName.empty()) {
        HLog::Error("UI Controller 名称为空");
    }
    const auto* found = mControllerDict.Find(pName);
    return found ? found->get() : nullptr;
}

// Creates the controller at the first request for a configured name and returns the same one from
// then on. Gives null for an empty or unconfigured name, and creates nothing while Init is not
// done.
LuaUIController* LuaUIMgr::GetController(const std::string& pName) {
    LuaUIController* known = FindController(pName);
    if (known || pName.empty() || !InitDone) {
        return known;
    }
    const UIConfigItem* config = GetUIConfigByName(pName);
    if (!config) {
        HLog::Error("尚未缓存的 UI Config：{0}", pName);
        return nullptr;
    }
    return mControllerDict.Set(pName, std::make_unique<LuaUIController>(*this, pName, *config)).get();
}

const UIConfigItem* LuaUIMgr::GetUIConfigByName(const std::string& pName) const {
    // The later one counts of two rows with one name.
    const auto config = std::ranges::find(mUIConfig.rbegin(), mUIConfig.rend(), pName, &UIConfigItem::UiName);
    if (config == mUIConfig.rend()) {
        HLog::Error("获取 UIConfig 失败，{0} 未在 UIConfigSO 中配置!", pName);
        return nullptr;
    }
    return &*config;
}

void LuaUIMgr::EnsureViewRequired(const std::string& pName) {
    // The insertion tells whether the name is new, so the script hears of each window once until
    // Dispose empties the set.
    if (mViewRequiredSet.insert(pName).second) {
        Tolvar::LuaMgr::Call("UIMgr.OnRequireView", pName);
    }
}

bool LuaUIMgr::Knows(std::string_view pName) const {
    return std::ranges::find(mUIConfig, pName, &UIConfigItem::UiName) != mUIConfig.end();
}

// Three answers: what the view says once there is a controller, nothing for a configured window
// not asked for yet, and false for a name the table lacks.
std::optional<bool> LuaUIMgr::HasWorked(const std::string& pName) const {
    const auto* found = mControllerDict.Find(pName);
    return found ? (*found)->View.HasWorked() : Knows(pName) ? std::nullopt : std::optional(false);
}

UIStateType LuaUIMgr::GetUIState(const std::string& pName) const {
    const auto* found = mControllerDict.Find(pName);
    return found ? (*found)->UiStateType : UIStateType::Unload;
}

// Compares across all layers. Hidden windows keep an old order and are therefore left out; one
// with an equal order does not count as higher.
bool LuaUIMgr::IsOnTop(const std::string& pName) const {
    return IsShowing(pName) &&
           std::ranges::none_of(mControllerDict, [order = GetSortingOrder(pName)](const auto& pOther) {
               return pOther.second->UiStateType == UIStateType::Show && pOther.second->GetSortingOrder() > order;
           });
}

SceneObject* LuaUIMgr::GetWindow(const std::string& pName) const {
    const auto* found = mControllerDict.Find(pName);
    return found ? (*found)->View.Transform() : nullptr;
}

LuaUIView* LuaUIMgr::GetView(const std::string& pName) const {
    const auto* found = mControllerDict.Find(pName);
    if (!found) {
        HLog::Error("尚未注册的 UI view：{0}", pName);
    }
    return found ? &(*found)->View : nullptr;
}

// ---- Opening

void LuaUIMgr::OpenWindow(const std::string& pName, ResLoadMode pLoadMode, Callback pCompleted, Gate pUntilBeforeShow,
                          Callback pWindowAnimCompleted) {
    LuaUIController* controller = GetController(pName);
    if (!controller || controller->UiStateType == UIStateType::Unloading || controller->DesiredVisible) {
        return;
    }
    // Set before Init, because a load may finish within the call and the lambda checks this flag.
    controller->DesiredVisible = true;
    const auto show = [this, controller, pCompleted, pWindowAnimCompleted] {
        if (!controller->DesiredVisible) {  // closed while it was loading
            return;
        }
        const UILayer layer = controller->Config.UiLayer;
        // Needs a loaded window, which is why the place is taken here and not before the load. It
        // is taken before Show, so a window waiting for its gate already holds it.
        controller->ChangeSortingOrder(SpawnSortingOrder(layer));
        if (layer == UILayer::Popup) {
            mPopups.push_back(controller);
        }
        controller->Show(pCompleted, pWindowAnimCompleted);
    };
    if (controller->UiStateType == UIStateType::Unload) {
        controller->Init(*GetLayerTrans(controller->Config.UiLayer), pLoadMode, show, std::move(pUntilBeforeShow));
    } else if (controller->UiStateType == UIStateType::Loaded) {
        controller->UntilBeforeShow = std::move(pUntilBeforeShow);
        show();
    }
}

void LuaUIMgr::OpenWindowSync(const std::string& pName) {
    OpenWindow(pName, ResLoadMode::Sync, {}, {}, [this, pName] { PublishOpened(pName); });
}

void LuaUIMgr::OpenWindowAsync(const std::string& pName, Callback pCompleted, Gate pUntilBeforeShow,
                               Callback pWindowAnimCompleted) {
    OpenWindow(pName, ResLoadMode::Async, std::move(pCompleted), std::move(pUntilBeforeShow),
               [this, pName, pWindowAnimCompleted] {
                   Engine::Call(pWindowAnimCompleted);
                   PublishOpened(pName);
               });
}

void LuaUIMgr::PublishOpened(const std::string& pName) {
    ZelDriver::GlobalEventSvc->PublishImmediately(GlobalEvent::Global_OpenUIView, pName);
}

void LuaUIMgr::OpenWindowSyncSafe(const std::string& pName) {
    EnsureViewRequired(pName);
    OpenWindowSync(pName);
}

void LuaUIMgr::OpenWindowAsyncSafe(const std::string& pName, Callback pCompleted, Gate pUntilBeforeShow,
                                   Callback pWindowAnimCompleted) {
    EnsureViewRequired(pName);
    OpenWindowAsync(pName, std::move(pCompleted), std::move(pUntilBeforeShow), std::move(pWindowAnimCompleted));
}

// DesiredVisible stays false, so the window comes to rest hidden as Loaded, and a later OpenWindow
// can show it without loading. Does nothing in other states than Unload.
void LuaUIMgr::PreloadWindow(const std::string& pName, ResLoadMode pLoadMode, Callback pCompleted,
                             Gate pUntilBeforeShow) {
    EnsureViewRequired(pName);
    LuaUIController* controller = GetController(pName);
    if (controller && controller->UiStateType == UIStateType::Unload) {
        controller->Init(*GetLayerTrans(controller->Config.UiLayer), pLoadMode, std::move(pCompleted),
                         std::move(pUntilBeforeShow));
    }
}

void LuaUIMgr::SubscribeEvent_UntilBeforeShow(const std::string& pName, Gate pGate) {
    LuaUIController* controller = FindController(pName);
    if (controller &&
        (controller->UiStateType == UIStateType::Loading || controller->UiStateType == UIStateType::Loaded)) {
        // Show asks this member anew in each frame, so the new gate also counts for a window
        // already waiting.
        controller->UntilBeforeShow = std::move(pGate);
    }
}

// ---- Closing

void LuaUIMgr::ListPopups() {
    // Built anew from the states, because closing and Compact may have changed both the members
    // and their orders. After sorting, the back is the topmost popup.
    mPopups.clear();
    for (const auto& [name, controller] : mControllerDict) {
        if (controller->Config.UiLayer == UILayer::Popup && controller->UiStateType == UIStateType::Show) {
            mPopups.push_back(controller.get());
        }
    }
    std::ranges::stable_sort(mPopups, {}, &LuaUIController::GetSortingOrder);
}

// Hides the window and destroys it if its type is Once or pIgnoreUiType is set. With pIsCloseAll
// no popup beneath is resumed. pCompleted is not called for an unknown name or a window that is
// neither loaded nor loading.
void LuaUIMgr::CloseWindow(const std::string& pName, bool pIgnoreUiType, bool pIsCloseAll, const Callback& pCompleted,
                           bool pExitGame) {
    LuaUIController* controller = FindController(pName);
    if (!controller) {
        return;
    }
    controller->DesiredVisible = false;
    const UIStateType state = controller->UiStateType;
    if (state == UIStateType::Loading) {
        StopLoadingWindow(*controller, pIgnoreUiType, pCompleted);
        return;
    }
    if (!controller->IsLoaded()) {
        return;
    }
    const bool shown = state == UIStateType::Show;
    const bool isPopup = controller->Config.UiLayer == UILayer::Popup;
    // Read now, because GetSortingOrder gives 0 after the window has been destroyed.
    const int order = controller->GetSortingOrder();
    shown ? controller->Hide() : controller->CancelPendingShow();
    // Its script may have opened it again as it was hidden, or closed it once more.
    const bool ends = controller->UiStateType == UIStateType::Loaded && !controller->DesiredVisible &&
                      controller->EndsWhenClosed(pIgnoreUiType);
    // Dispose calls pCompleted itself; the end of this function does so for windows that stay.
    if (ends) {
        controller->Dispose(pCompleted, shown && pExitGame);
    }
    if (isPopup || pIsCloseAll) {
        ListPopups();
    }
    // Closing a popup resumes the topmost one left, but only if that lay beneath it. With popups
    // at orders 1000 and 1020, closing 1020 resumes the other, while closing 1000 leaves 1020
    // alone, as 1020 is not below 1000. With none left, the hall is told by an event.
    if (isPopup && shown && !pIsCloseAll) {
        if (mPopups.empty()) {
            if (mGame.IsInHall()) {
                ZelDriver::GlobalEventSvc->Publish(GlobalEvent::Global_ViewResume);
            }
        } else if (mPopups.back()->GetSortingOrder() < order) {
            mPopups.back()->Resume();
        }
    }
    if (!ends && pCompleted) {
        pCompleted();
    }
}

// Lets the load run on and waits until it is over or somebody wants the window again. A loaded
// window that nobody wants is then closed in the usual way; otherwise pCompleted is called
// straight away.
void LuaUIMgr::StopLoadingWindow(LuaUIController& pController, bool pIgnoreUiType, const Callback& pCompleted) {
    const auto close = [this, &pController, pIgnoreUiType, pCompleted] {
        if (!pController.DesiredVisible && pController.IsLoaded()) {
            // Passes true for pIsCloseAll: the window was not on show, so no popup beneath it
            // needs resuming.
            CloseWindow(pController.Name, pIgnoreUiType, true, pCompleted);
        } else {
            Engine::Call(pCompleted);
        }
    };
    ZelDriver::GlobalAsyncSvc->CreateAsyncOperatorOnUpdate()
        .Until([&pController] { return pController.DesiredVisible || pController.UiStateType != UIStateType::Loading; })
        .Do(close)
        .Execute(true);
}

void LuaUIMgr::CloseAllWindow(bool pIgnoreUiType, const std::vector<std::string>& pExceptWndNames, Callback pCompleted,
                              bool pExitGame) {
    // Names are gathered first, because closing runs scripts that may change the dictionary or the
    // states under a running loop.
    std::vector<std::string> names;
    for (const auto& [name, controller] : mControllerDict) {
        const bool open = controller->IsLoaded() || controller->UiStateType == UIStateType::Loading;
        if (open && std::ranges::find(pExceptWndNames, name) == pExceptWndNames.end()) {
            names.push_back(name);
        }
    }
    // Called by each window, and by this function at the end.
    const auto one = [left = std::make_shared<size_t>(names.size() + 1), pCompleted] {
        // With two windows the count starts at 3: each window takes one and the call at the end
        // the third, so pCompleted runs once. Without windows it starts at 1 and that last call
        // reaches 0. The count is shared, as a loading window reports later.
        if (--*left == 0 && pCompleted) {
            pCompleted();
        }
    };
    for (const std::string& name : names) {
        const UIStateType state = GetUIState(name);
        // CloseWindow would return without calling back in these states, and the count would never
        // reach 0.
        if (state == UIStateType::Unload || state == UIStateType::Unloading) {  // another's script has closed it
            one();
        } else {
            CloseWindow(name, pIgnoreUiType, true, one, pExitGame);
        }
    }
    one();
}

// Destroys a window that is loaded but not shown; in other states it does nothing, not even call
// pCompleted. A window kept by its type merely reports.
void LuaUIMgr::UnloadWindow(const std::string& pName, bool pIgnoreUiType, const Callback& pCompleted) {
    LuaUIController* controller = FindController(pName);
    if (!controller || controller->UiStateType != UIStateType::Loaded) {
        return;
    }
    if (controller->EndsWhenClosed(pIgnoreUiType)) {
        controller->Dispose(pCompleted);
    } else {
        Engine::Call(pCompleted);
    }
}

// ---- Places

void LuaUIMgr::GoBack() const {
    // One answer to a question may lose something: its script names the one that does not.
    const std::string harmless =
        IsShowing("Message") ? Tolvar::LuaMgr::Call<std::string>("MessageView.HarmlessAnswer") : "";
    for (Engine::Button* button : UIRoot->GetAllInChildren<Engine::Button>()) {
        const SceneObject& object = button->Owner();
        // Where a tap anywhere goes on, this does, too. In a level the settings have the way out.
        static constexpr std::string_view ways[] = {"Btn_Close", "Btn_Back", "Btn_Next", "Btn_continue"};
        const bool leaves = std::ranges::find(ways, object.Name) != std::end(ways) || object.Name == harmless ||
                            (object.Name == "Btn_Setting" && !mGame.IsInHall());
        if (!leaves || !button->Interactable) {  // also while its window opens
            continue;
        }
        // Tries what a tap on the button's middle would hit. The button counts only if the front
        // hit belongs to it, so one covered by another window is passed over. The hit may be a
        // child such as a label, hence the search through the parents.
        const glm::vec3 middle = object.ToWorld(glm::vec3(object.Rect()->Rect().Center(), 0));
        const auto hits = Engine::EventSystem::Raycast(glm::vec2(UICamera->WorldToScreen(middle)));
        if (!hits.empty() && hits.front().Graphic->Owner().GetInParents<Engine::Button>() == button) {
            return button->Clicked();
        }
    }
    // While a booster is selected, the settings lie in the dark: the way back is to give it up.
    if (IsShowing("Level")) {
        Tolvar::LuaMgr::Call("LevelView.CancelMagic");
    }
}

void LuaUIMgr::CutSoftly() const {
    Engine::InputFeed::GoOnIgnoringTaps();
    Tolvar::SoftCut::Begin(*GetLayerTrans(UILayer::Notice));
}

// Puts a window on top of its layer: the place after the highest taken one, without filling gaps.
// With places 0 and 2 taken it gives 3; if the layer's first order were 1000 and the gap 20, the
// order would be 1060. When the places reach mShowCount, Compact closes the gaps first.
int LuaUIMgr::SpawnSortingOrder(UILayer pLayer) {
    std::set<int>& slots = mLayers.at(pLayer).mSlots;
    int slot = slots.empty() ? 0 : *slots.rbegin() + 1;
    if (slot >= mShowCount) {
        slot = Compact(pLayer);
    }
    slots.insert(slot);
    ZelDriver::GlobalEventSvc->Publish(UIEvent::UI_Refresh_Canvas_SortingOrder);
    return BaseOrder(pLayer) + mLayerGap * slot;
}

/// Closes the gaps between the layer's windows. Returns the first free place.
int LuaUIMgr::Compact(UILayer pLayer) {
    std::set<int>& slots = mLayers.at(pLayer).mSlots;
    std::array<LuaUIController*, mShowCount> places = {};
    for (const auto& [name, controller] : mControllerDict) {
        if (controller->IgnoreAutoManageOrder || !controller->IsLoaded() || controller->Config.UiLayer != pLayer) {
            continue;
        }
        const int order = controller->GetSortingOrder();
        const int slot = std::max(0, (order - BaseOrder(pLayer)) / mLayerGap);
        if (slot >= mShowCount) {
            HLog::Warning("SpawnSortingOrder error! UI {0} SortingOrder error! SortingOrder : {1}",
                          controller->Config.Address, order);
            continue;
        }
        // A hidden window still has its last order and must not push out one that is shown.
        LuaUIController*& place = places[static_cast<size_t>(slot)];
        // The newcomer gets the place if it is free, if its holder is hidden, or if the newcomer
        // itself is shown.
        if (!place || place->UiStateType != UIStateType::Show || controller->UiStateType == UIStateType::Show) {
            place = controller.get();
        }
    }
    if (std::ranges::find(places, nullptr) == places.end()) {
        HLog::Error("SpawnSortingOrder error! {0} 层的窗口满了", Engine::NameOf(pLayer));
        // There is no gap to close, so the new window goes above the highest, even beyond the
        // usual range.
        return *slots.rbegin() + 1;
    }
    // Windows at places 0, 3 and 7 move to 0, 1 and 2, and 3 is returned as the next free one.
    slots.clear();
    int next = 0;
    for (LuaUIController* controller : places) {
        if (controller) {
            slots.insert(next);
            controller->ChangeSortingOrder(BaseOrder(pLayer) + mLayerGap * next++);
        }
    }
    return next;
}

// The reverse of SpawnSortingOrder: with a first order of 1000 and a gap of 20, 1060 frees place
// 3. The division drops the remainder, so 1050 frees place 2. A place nobody holds is ignored.
void LuaUIMgr::DespawnSortingOrder(UILayer pLayer, int pSortingOrder) {
    mLayers.at(pLayer).mSlots.erase((pSortingOrder - BaseOrder(pLayer)) / mLayerGap);
}

int LuaUIMgr::GetSortingOrder(const std::string& pName) const {
    const LuaUIController* controller = FindController(pName);
    return controller ? controller->GetSortingOrder() : -1;
}

void LuaUIMgr::ChangeSortingOrder(const std::string& pName, int pSortingOrder, bool pIgnoreAutoManage) {
    if (LuaUIController* controller = FindController(pName)) {
        controller->ChangeSortingOrder(pSortingOrder, pIgnoreAutoManage);
    }
}

SceneObject* LuaUIMgr::GetLayerTrans(UILayer pLayer) const {
    const auto layer = mLayers.find(pLayer);
    if (layer == mLayers.end()) {
        HLog::Error("尚未缓存的 LayerTrans：{0}", Engine::NameOf(pLayer));
        return nullptr;
    }
    return layer->second.mTransform;
}

SceneObject* LuaUIMgr::CreateIn(UILayer pLayer, std::string_view pTemplate) {
    return IResService::Create(pTemplate, sInstance ? sInstance->GetLayerTrans(pLayer) : nullptr);
}

void LuaUIMgr::SetCurrentBottomLayer(int pLayer) {
    if (UICamera) {
        mCurrentBottomLayer = pLayer;
        // Replaces the mask, so besides the interface one further layer is seen and an earlier one
        // is dropped. The & 31 keeps the shift within 32 bits: 33 gives bit 1.
        UICamera->CullingMask.Bits = 1u << HConst::SortingLayer::UI | 1u << (pLayer & 31);
        mPopupCamera->CullingMask = UICamera->CullingMask;
    }
}

glm::vec3 LuaUIMgr::GetGlobalCanvasScale() const {
    // Scale 1 stands in until CreateUIRoot has made the canvas.
    return Canvas ? Canvas->Owner().LocalScale() : glm::vec3(1);
}

}  // namespace ZelFramework::Core
