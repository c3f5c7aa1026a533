/*
 * Opens and closes windows through LuaUIMgr and checks the state they end in, the calls their
 * scripts hear and the events that go out. The fixture writes a table of windows, a shared
 * template and a Lua driver whose views add each call to the global Told. Told() reads that text
 * and empties it, while OnEvent collects events in mTold. Synchronous opens are checked at once;
 * asynchronous ones need Frame, which draws and then updates sequences and delayed events. One
 * test builds windows directly to check how their shades add up.
 */
#include "engine/ui/Controls.h"
#include "framework/async/AsyncService.h"
#include "framework/core/ZelDriver.h"
#include "framework/events/EventService.h"
#include "framework/timers/TimerService.h"
#include "ids/GlobalEvent.h"
#include "lua_ui/windows/LuaUIMgr.h"
#include "lua_ui/windows/LuaUISpriteAtlasComps.h"
#include "lua_ui/windows/WindowShade.h"
#include "resources/ResService.h"
#include "tests/engine/render/Picture.h"
#include "tests/lua_ui/PassingData.h"

#include <gmock/gmock.h>

using namespace ZelFramework;
using namespace ZelFramework::Core;
using HEnum::UILayer;
using HEnum::UIStateType;
using Tolvar::LuaMgr;

namespace {

constexpr const char* Template = R"({"name": "window", "layer": "UI", "rect": {}, "children": [
    {"name": "button", "rect": {}, "Picture": {}, "Button": {}}]})";
// When a view is required by name, this makes a global table for it whose functions note the name
// and the call: opening A gives "A+ Ashow ".
constexpr const char* Driver = R"(
    UIMgr = {}
    function UIMgr.OnRequireView(name)
        local function tell(what) return function() Told = Told .. name .. what .. " " end end
        _G[name .. "View"] = {OnInit = tell("+"), OnShow = tell("show"), OnHide = tell("hide"),
                              OnResume = tell("resume"), OnDestroy = tell("-")}
    end)";

/// Windows whose scripts write down what they hear: "A" stays loaded, "B" to "D" are popups that end when closed,
/// "Missing" has no template.
struct WindowTest : Engine::PictureTest {
    // Declared before the managers, so the files exist when those are built and go only after
    // them.
    PassingData mData{{"UIConfig.json", Table()},
                      {"window.json", Template},
                      {"TqReporter.lua", "Told = ''"},
                      {"GMHelper.lua", "-- nothing"},
                      {"LuaDriver.lua", Driver}};
    LuaMgr mLua;
    bool mInHall = true;
    LuaUIMgr mWindows{LuaUIMgr::Game{.IsInHall = [this] { return mInHall; }}};
    std::vector<std::string> mTold;

    WindowTest() {
        Engine::RegisterUi();
        ZelDriver::GlobalEventSvc = std::make_shared<EventService>();
        ZelDriver::GlobalEventSvc->Init(HEnum::ContextType::Global);
        ZelDriver::GlobalTimerSvc = std::make_shared<TimerService>();
        ZelDriver::GlobalAsyncSvc = std::make_shared<AsyncService>();
        mLua.Init();
        mWindows.Init();
    }
    ~WindowTest() override {
        // Windows go first, as their views still get hide and destroy calls in Lua.
        mWindows.Dispose();
        mLua.Dispose();
        LuaMgr::DisposeLuaEnv();
    }

    static std::string Table() {
        std::string table = R"([{"UiName": "A", "Address": "window", "UiType": "Resident", "UiLayer": "HUD"},
                                {"UiName": "Missing", "Address": "nowhere", "UiLayer": "HUD"})";
        // 22 popups, B to W: two more than the 20 that fit in their layer at steps of 50.
        for (int i = 0; i < 22; ++i) {
            table += Format(R"(, {"UiName": "{0}", "Address": "window", "UiLayer": "Popup"})", Popup(i));
        }
        return table + "]";
    }
    static std::string Popup(int pIndex) { return std::string(1, static_cast<char>('B' + pIndex)); }
    std::string Told() {
        // Reading also clears the text, so each check sees only the calls since the last one; a ?
        // means that the global itself is missing.
        std::string told = LuaMgr::LuaDriverEnv.Get<std::string>("Told").value_or("?");
        LuaMgr::LuaEnv->Run("Told = ''", "test");
        return told;
    }
    void Frame() {
        Draw();
        ZelDriver::GlobalAsyncSvc->OnTimerUpdate();
        // Events sent with Publish, not PublishImmediately, are delivered here.
        ZelDriver::GlobalEventSvc->OnLateUpdate();
    }
    void OnEvent(int pId, const Value& pWindow, const Value&) {
        mTold.push_back(std::to_string(pId) + pWindow.Or<std::string>(""));
    }
};

}  // namespace

TEST_F(WindowTest, LiveAsTheirTypeSays) {
    for (int id : {GlobalEvent::Global_OpenUIViewBeforeOpenAnim, GlobalEvent::Global_OpenUIView,
                   GlobalEvent::Global_ShowUIView, GlobalEvent::Global_HideUIView}) {
        ZelDriver::GlobalEventSvc->Subscribe<&WindowTest::OnEvent>(id, *this);
    }
    mWindows.OpenWindowSyncSafe("A");
    EXPECT_EQ(Told(), "A+ Ashow ");
    EXPECT_THAT(mTold, testing::ElementsAre("1066A", "1208A", "1066A", "1228A"));
    mWindows.OpenWindowSyncSafe("A");
    EXPECT_EQ(Told(), "");
    LuaMgr::LuaEnv->Run("Told = LuaUIMgr.GetUIConfigByName('A').UiAddress", "test");
    EXPECT_EQ(Told(), "window");

    int clicks = 0;
    auto* button = mWindows.GetWindow("A")->Find<Engine::Button>("button");
    mWindows.GetView("A")->AddListener(*button, &Engine::Button::Clicked, [&] { ++clicks; });
    button->Clicked();
    mWindows.CloseWindow("A", false);
    // The hidden button still exists, but closing has removed the view's listener, so clicks stays
    // at 1.
    button->Clicked();
    EXPECT_EQ(clicks, 1);
    EXPECT_EQ(mWindows.GetUIState("A"), UIStateType::Loaded);
    mWindows.OpenWindowSyncSafe("A");
    mWindows.CloseWindow("A", true);
    // After the first close A is only hidden, so it shows again without a second A+; the true in
    // the second close unloads it.
    EXPECT_EQ(Told(), "Ahide Ashow Ahide A- ");
    EXPECT_EQ(mWindows.GetUIState("A"), UIStateType::Unload);
    ZelDriver::GlobalEventSvc->UnsubscribeByTarget(this);
}

TEST_F(WindowTest, ShowWhenTheirGateOpens) {
    bool open = false;
    int shown = 0;
    mWindows.OpenWindowAsyncSafe(
        "A", [&] { ++shown; }, [&] { return open; });
    for (int i = 0; i < 3; ++i) {
        Frame();
    }
    // Loading goes on behind the closed gate; only showing waits.
    EXPECT_EQ(mWindows.GetUIState("A"), UIStateType::Loaded);
    // Closing gives up the waiting show, so the gate that opens next brings nothing.
    mWindows.CloseWindow("A", false);
    open = true;
    Frame();
    EXPECT_EQ(shown, 0);

    open = false;
    mWindows.OpenWindowAsync(
        "A", [&] { ++shown; }, [&] { return open; });
    Frame();
    open = true;
    Frame();
    EXPECT_EQ(shown, 1);
    EXPECT_TRUE(mWindows.IsShowing("A"));
}

TEST_F(WindowTest, ClosedWhileLoadingStayHidden) {
    int closed = 0;
    mWindows.OpenWindowAsyncSafe("B");
    // Loading needs frames, so this close comes before the window is there; its callback must
    // still come, and only once.
    mWindows.CloseWindow("B", false, false, [&] { ++closed; });
    mWindows.OpenWindowAsyncSafe("C");
    mWindows.CloseWindow("C", false);
    // The last request counts: opened, closed and opened again, C ends up showing.
    mWindows.OpenWindowAsyncSafe("C");
    for (int i = 0; i < 4; ++i) {
        Frame();
    }
    EXPECT_EQ(closed, 1);
    EXPECT_EQ(mWindows.GetUIState("B"), UIStateType::Unload);
    EXPECT_TRUE(mWindows.IsShowing("C"));

    mWindows.OpenWindowAsyncSafe("D");
    Told();
    mWindows.Dispose();
    EXPECT_EQ(Told(), "Chide C- ");  // nothing of a window that never was
    LuaMgr::LuaEnv->Run("LuaHelper.CloseAllWindow(true)", "test");
}

TEST_F(WindowTest, MayBeOpenedOrClosedByTheirScriptsWhileTheyHide) {
    struct {
        std::string Name, Again;
        UIStateType State;
    } cases[] = {{"B", "OpenWindowSync", UIStateType::Show}, {"C", "CloseWindow", UIStateType::Unload}};
    for (const auto& [name, again, state] : cases) {
        // The local told lets OnHide act only once; without it, opening or closing from within the
        // hide could go round and round.
        LuaMgr::LuaEnv->Run("local told = false " + name +
                                "View = {OnHide = function() if not told then told = true LuaHelper." + again + "('" +
                                name + "') end end}",
                            "test");
        int closed = 0;
        mWindows.OpenWindowSync(name);
        mWindows.CloseWindow(name, false, false, [&] { ++closed; });
        // The outer close is answered once, even when the window has been opened again or closed a
        // second time meanwhile.
        EXPECT_EQ(closed, 1) << again;
        EXPECT_EQ(mWindows.GetUIState(name), state) << again;
    }
}

TEST_F(WindowTest, WithoutTemplateCanBeClosedAndOpenedAgain) {
    int closed = 0;
    // The second round shows that a failed load leaves nothing behind that blocks the next one.
    for (int i = 0; i < 2; ++i) {
        mWindows.OpenWindowAsyncSafe("Missing");
        mWindows.CloseAllWindow(false, {}, [&] { ++closed; });
        for (int frame = 0; frame < 4; ++frame) {
            Frame();
        }
    }
    EXPECT_EQ(closed, 2);
    EXPECT_EQ(mWindows.GetUIState("Missing"), UIStateType::Unload);
}

TEST_F(WindowTest, UncoveredPopupsResume) {
    mWindows.OpenWindowSyncSafe("B");
    mWindows.OpenWindowSyncSafe("C");
    Told();
    EXPECT_EQ(mWindows.GetCurrentPopupCount(), 2);
    mWindows.CloseWindow("C", false);
    EXPECT_EQ(Told(), "Chide C- Bresume ");

    ZelDriver::GlobalEventSvc->Subscribe<&WindowTest::OnEvent>(GlobalEvent::Global_ViewResume, *this);
    mWindows.CloseWindow("B", false);
    mInHall = false;
    mWindows.OpenWindowSyncSafe("B");
    mWindows.CloseWindow("B", false);
    Frame();
    // Just the number, as the event brings no window name; closing B outside the hall adds no
    // second entry.
    EXPECT_THAT(mTold, testing::ElementsAre("1094"));
    ZelDriver::GlobalEventSvc->UnsubscribeByTarget(this);
}

TEST_F(WindowTest, MoveTogetherWhenTheirLayerIsFull) {
    for (int i = 0; i < 20; ++i) {
        mWindows.OpenWindowSyncSafe(Popup(i));
        EXPECT_EQ(mWindows.GetSortingOrder(Popup(i)), 6000 + 50 * i);
    }
    for (int i = 2; i < 19; ++i) {
        mWindows.CloseWindow(Popup(i), false);
    }
    // Popups 0, 1 and 19 are left at 6000, 6050 and 6950. The next step would be 7000, past the
    // layer's last place, so the open windows close ranks first and the new one gets 6150.
    mWindows.OpenWindowSyncSafe(Popup(20));
    EXPECT_EQ(mWindows.GetSortingOrder(Popup(0)), 6000);
    EXPECT_EQ(mWindows.GetSortingOrder(Popup(1)), 6050);
    EXPECT_EQ(mWindows.GetSortingOrder(Popup(19)), 6100);
    EXPECT_EQ(mWindows.GetSortingOrder(Popup(20)), 6150);

    for (int i = 2; i < 22; ++i) {
        mWindows.OpenWindowSyncSafe(Popup(i));
    }
    // More than there is room for:
    EXPECT_EQ(mWindows.GetSortingOrder(Popup(18)), 7000);
    // 22 windows need 6000 + 50 x 21 = 7050: with no gaps left to close, the orders run on past
    // 6950.
    EXPECT_EQ(mWindows.GetSortingOrder(Popup(21)), 7050);
}

TEST_F(WindowTest, MayBeWrittenInCppToo) {
    std::string told;
    Engine::SceneObject* root = nullptr;
    // These functions take the place of a Lua view and are set before the window first opens.
    LuaMgr::LuaEnv->Function("AView.OnInit", [&](std::string pName, Engine::SceneObject* pRoot, Engine::CanvasGroup*) {
        told += pName;
        root = pRoot;
    });
    LuaMgr::LuaEnv->Function("AView.OnShow", [&] { told += " show"; });
    LuaMgr::LuaEnv->Function("AView.OnHide", [&](HEnum::UIType) { told += " hide"; });
    mWindows.OpenWindowSync("A");
    EXPECT_EQ(root, mWindows.GetWindow("A"));
    mWindows.CloseWindow("A", false);
    EXPECT_EQ(told, "A show hide");
}

TEST_F(WindowTest, TogetherDarkenWhatIsBehindAsMuchAsOne) {
    struct Window {
        Engine::CanvasGroup* Group;
        Engine::Picture* Shade;
        // The share of light that gets through: the shade's own alpha times the alpha it inherits
        // is what it takes away.
        float Light() const { return 1 - Shade->Color.a * Engine::UiState::Of(Shade->Owner()).Alpha; }
    };
    const auto open = [](int pOrder) {
        auto* window = Engine::SceneObject::Create("window");
        window->Add<Engine::Canvas>().Order = pOrder;
        auto* shade = Engine::SceneObject::Create("shade", window);
        shade->AddRect();
        shade->Add<Engine::Picture>().Color.a = 0.6f;
        shade->Add<Tolvar::WindowShade>();
        return Window{&window->Add<Engine::CanvasGroup>(), shade->Get<Engine::Picture>()};
    };
    // The upper window is made first, so the canvas order, not the order of creation, decides
    // which lies on top.
    const Window upper = open(20), lower = open(10);
    for (const float share : {0.0f, 0.3f, 0.9f, 1.0f}) {
        upper.Group->Alpha = share;
        // At a share of 0.3 the upper shade lets 1 - 0.18 = 0.82 through, so the lower one must
        // let 0.4 / 0.82, about 0.49, through.
        EXPECT_FLOAT_EQ(upper.Light() * lower.Light(), 0.4f) << share;
        EXPECT_FLOAT_EQ(upper.Light(), 1 - 0.6f * share) << "the lower window is seen through it";
    }
    upper.Shade->Owner().SetActive(false);
    EXPECT_FLOAT_EQ(lower.Light(), 0.4f);
}

TEST_F(WindowTest, PicturesComeFromTheirAddresses) {
    ZelDriver::GlobalResSvc = std::make_shared<ResService>();
    Engine::WriteFile(Engine::Folders::Get().Data / "icon.png", White()->Texture->ToPng());
    // The icon was written after PassingData had refreshed the names, so they are read anew.
    assetpack::RefreshAssetNames();
    mWindows.OpenWindowSyncSafe("A");
    Engine::SceneObject& window = *mWindows.GetWindow("A");
    auto& picture = *window.Find<Engine::Picture>("button");
    for (const auto mode : {HEnum::ResLoadMode::Sync, HEnum::ResLoadMode::Async}) {
        picture.Sprite = nullptr;
        LuaUISpriteAtlasComps pictures;
        pictures.AddDataItem("button", "icon");
        pictures.AddDataItem("button", "another");
        // Some entries lead nowhere: the window has no child called nobody, and the folder has no
        // file for another or missing. They must not keep the callback from coming.
        pictures.AddDataItem("nobody", "icon");
        pictures.AddDataItem("", "missing");
        bool isDone = false;
        pictures.Init(
            window, [&] { isDone = true; }, mode);
        EXPECT_EQ(isDone, mode == HEnum::ResLoadMode::Sync);
        // At most 100 frames, so a load that never finishes fails the test instead of hanging it.
        for (int i = 0; i < 100 && !isDone; ++i) {
            Frame();
        }
        EXPECT_TRUE(isDone && picture.Sprite);
        pictures.Dispose();
    }
    mWindows.CloseWindow("A", true);
    ZelDriver::GlobalResSvc = nullptr;
}
