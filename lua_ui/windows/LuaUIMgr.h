#pragma once

#include "framework/OrderedMap.h"
#include "lua_ui/windows/LuaUIController.h"

#include <map>
#include <set>

namespace Engine {
class Camera;
class EventSystem;
}  // namespace Engine

namespace ZelFramework {
class PerformanceScaler;
}

namespace ZelFramework::Core {

/// The windows that scripts drive, by their names. It builds the root of the interface: a camera, one canvas, and on it
/// a canvas for each HEnum::UILayer. A window is a row in the table "UIConfig", a template and a script (see
/// LuaUIView); it is made at its first opening and lies above those that its layer shows already.
///
///     windows.OpenWindowSyncSafe("GameHall");
///     windows.CloseWindow("GameHall", false, false);
///
/// The *Safe forms have the scripts load the window's own script first. Scripts call all of this as LuaHelper.*.
class LuaUIMgr : public IManager {
public:
    using Callback = std::function<void()>;
    using Gate = std::function<bool()>;

    /// What the windows need of the game above them.
    struct Game {
        std::function<bool()> IsInHall = [] { return false; };
        /// How much of the screen's pixels to draw; null for all.
        PerformanceScaler* Quality = nullptr;
    };
    LuaUIMgr() : LuaUIMgr(Game{}) {}
    explicit LuaUIMgr(Game pGame);
    ~LuaUIMgr() override;
    /// The one that is initialised, or null.
    static LuaUIMgr* Instance() { return sInstance; }

    void Init() override;
    /// Closes all windows, then the root goes.
    void Dispose() override;

    // ---- Opening. What is opening or open already stays as it is, and the callbacks of a second opening are dropped.

    void OpenWindow(const std::string& pName, HEnum::ResLoadMode pLoadMode, Callback pCompleted = {},
                    Gate pUntilBeforeShow = {}, Callback pWindowAnimCompleted = {});
    void OpenWindowSync(const std::string& pName);
    void OpenWindowAsync(const std::string& pName, Callback pCompleted = {}, Gate pUntilBeforeShow = {},
                         Callback pWindowAnimCompleted = {});
    void OpenWindowSyncSafe(const std::string& pName);
    void OpenWindowAsyncSafe(const std::string& pName, Callback pCompleted = {}, Gate pUntilBeforeShow = {},
                             Callback pWindowAnimCompleted = {});
    /// Loads it without showing it.
    void PreloadWindow(const std::string& pName, HEnum::ResLoadMode pLoadMode, Callback pCompleted = {},
                       Gate pUntilBeforeShow = {});
    void PreloadWindowSync(const std::string& pName) { PreloadWindow(pName, HEnum::ResLoadMode::Sync); }
    /// Replaces the gate of a window that is not shown yet.
    void SubscribeEvent_UntilBeforeShow(const std::string& pName, Gate pGate);

    // ---- Closing. Windows of the type Once are destroyed then, with pIgnoreUiType all are.

    void CloseWindow(const std::string& pName, bool pIgnoreUiType, bool pIsCloseAll = false,
                     const Callback& pCompleted = {}, bool pExitGame = false);
    void CloseAllWindow(bool pIgnoreUiType, const std::vector<std::string>& pExceptWndNames = {},
                        Callback pCompleted = {}, bool pExitGame = false);
    /// Destroys one that is loaded and not shown.
    void UnloadWindow(const std::string& pName, bool pIgnoreUiType, const Callback& pCompleted = {});

    /// What a phone's key for it does: presses the button that leaves what is on top, if a finger could do so;
    /// else gives up a selected booster.
    void GoBack() const;

    // ---- Questions; none of them makes a window

    bool IsShowing(const std::string& pName) const { return GetUIState(pName) == HEnum::UIStateType::Show; }
    /// Whether it is shown, and no other window lies above it.
    bool IsOnTop(const std::string& pName) const;
    /// Whether its script has shown it, the last time, without an error; nothing before the first time. False for one
    /// that cannot be made.
    std::optional<bool> HasWorked(const std::string& pName) const;
    HEnum::UIStateType GetUIState(const std::string& pName) const;
    /// The window's row in the table; null, with a line in the log, when there is none.
    const UIConfigItem* GetUIConfigByName(const std::string& pName) const;
    /// Whether the table has such a window.
    bool Knows(std::string_view pName) const;
    int GetCurrentPopupCount() const { return static_cast<int>(mPopups.size()); }
    /// The canvas of a window that is loaded, or null.
    Engine::SceneObject* GetWindow(const std::string& pName) const;
    /// Null, with a line in the log, when there never was such a window.
    LuaUIView* GetView(const std::string& pName) const;

    // ---- Places

    /// A place above all windows of the layer, as a sorting order.
    int SpawnSortingOrder(HEnum::UILayer pLayer);
    void DespawnSortingOrder(HEnum::UILayer pLayer, int pSortingOrder);
    /// -1 for an unknown window.
    int GetSortingOrder(const std::string& pName) const;
    void ChangeSortingOrder(const std::string& pName, int pSortingOrder, bool pIgnoreAutoManage = false);

    Engine::SceneObject* GetLayerTrans(HEnum::UILayer pLayer) const;
    /// Makes an object from a template in a layer, where the interface's cameras see it; while there are no layers it
    /// stands by itself. Null, with a line in the log, for a missing template.
    static Engine::SceneObject* CreateIn(HEnum::UILayer pLayer, std::string_view pTemplate);
    /// The camera shows this object layer besides that of the interface.
    void SetCurrentBottomLayer(int pLayer);
    int GetCurrentBottomLayer() const { return mCurrentBottomLayer; }
    glm::vec3 GetGlobalCanvasScale() const;
    /// Has the last picture fade away over the new one; to be called before the whole picture changes at once.
    void CutSoftly() const;

    Engine::Handle<Engine::SceneObject> UIRoot;
    Engine::Handle<Engine::Camera> UICamera;
    Engine::Handle<Engine::Canvas> Canvas;
    Engine::Handle<Engine::EventSystem> EventSystem;
    glm::vec2 RefScreenSize = glm::vec2(0);
    static inline glm::vec2 UISize = glm::vec2(0);  ///< for scripts, which set it
    float AdaptRatio = 0;                           ///< the screen's height by its width

private:
    static constexpr int mShowCount = 20;
    static constexpr int mLayerGap = 50;

    void CreateUIRoot();
    void EnsureViewRequired(const std::string& pName);
    /// Null for an unknown window.
    LuaUIController* FindController(const std::string& pName) const;
    /// Made when the table has such a window.
    LuaUIController* GetController(const std::string& pName);
    void StopLoadingWindow(LuaUIController& pController, bool pIgnoreUiType, const Callback& pCompleted);
    void PublishOpened(const std::string& pName);
    void ListPopups();
    int Compact(HEnum::UILayer pLayer);

    static inline LuaUIMgr* sInstance = nullptr;

    const Game mGame;
    Engine::Handle<Engine::Camera> mPopupCamera;
    int mCurrentBottomLayer;
    std::vector<UIConfigItem> mUIConfig;
    OrderedMap<std::string, std::unique_ptr<LuaUIController>> mControllerDict;
    std::set<std::string> mViewRequiredSet;
    std::vector<LuaUIController*> mPopups;  // shown ones
    struct Layer {
        Engine::Handle<Engine::SceneObject> mTransform;
        std::set<int> mSlots;  // taken places, counted from the layer's base order
    };
    std::map<HEnum::UILayer, Layer> mLayers;
};

}  // namespace ZelFramework::Core
