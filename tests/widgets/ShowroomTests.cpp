/*
 * Runs whole scenes frame by frame and judges them by what is drawn, by callbacks and by the state
 * of their widgets. In each test the types are registered first, then the scene is loaded, then
 * its parts are looked up by name under "canvas/". The list test compares a part before and after
 * a drag, the widget test lets four animations share one counter, and the film test collects the
 * names of finished films in a string.
 */
#include "engine/input/Input.h"
#include "engine/script/Script.h"
#include "lua/Bindings.h"
#include "tests/showroom/Showroom.h"
#include "widgets/Bindings.h"
#include "widgets/images/ImageEffects.h"
#include "widgets/lists/QsLuaListScrollView.h"
#include "widgets/progress/CustomProgress.h"
#include "widgets/progress/MultiStageCustomProgress.h"
#include "widgets/progress/SegmentCustomProgress.h"
#include "widgets/text/TextEffects.h"
#include "widgets/toggles/Toggles.h"
#include "widgets/video/VideoLRawImage.h"

using namespace Engine;

/// Lists, a grid and a ring of cards, moved by a finger.
TEST_F(Showroom, ListsThatWaitForTheirWindows) {
    RegisterUi();
    Tolvar::RegisterWidgets();
    Script script;
    Tolvar::BindScene(script);
    Tolvar::BindLists(script);
    Tolvar::BindTables(script);
    ASSERT_TRUE(Scene::Load("showroom/lists.json"));
    script.Run(ReadFile(mData / "showroom/lists.lua").value(), "lists.lua");
    Frames(5);
    Look("lists1.png");
    const auto part = [](const char* pName) -> const SceneObject& {
        return *Scene::Find(std::string("canvas/") + pName);
    };
    EXPECT_EQ(part("shop").Find("rows")->Children().size(), 2u);
    // Presses at pFrom, moves by pStep in ten frames and lets go; the result tells whether the
    // part looks different afterwards. A step of {0, 25} makes a way of 250. The look is taken
    // before the press, so a change caused by the press counts as well.
    const auto drags = [&](const SceneObject& pList, const glm::vec2& pFrom, const glm::vec2& pStep) {
        const std::vector<uint8_t> before = Seen(pList);
        InputFeed::Press(pFrom);
        Frames(1);
        for (float step = 1; step <= 10; ++step) {
            InputFeed::Move(pFrom + pStep * step);
            Frames(1);
        }
        InputFeed::Release();
        Frames(1);
        return Seen(pList) != before;
    };
    EXPECT_TRUE(drags(part("cards"), {400, 130}, {-20, 0}));
    EXPECT_TRUE(drags(part("friends"), {270, 600}, {0, 25}));
    Look("lists2.png");
    Frames(200);
    Look("lists3.png");
    EXPECT_GT(part("friends").Get<Orvale::UI::QsLuaListScrollView>()->VisibleHolders().front()->ItemIndex, 6);
}

/// Bars on their way, tabs, a bent title, and what makes pictures gleam, grey or blink.
TEST_F(Showroom, WidgetsThatWaitForTheirWindows) {
    using namespace Tolvar::Eliminate;
    RegisterUi();
    Tolvar::RegisterWidgets();
    ASSERT_TRUE(Scene::Load("showroom/widgets.json"));
    const auto part = [](const char* pName) -> SceneObject& { return *Scene::Find(std::string("canvas/") + pName); };
    Frames(2);
    int done = 0;
    // Drops the number it is given, since the total alone matters here. The three bars take it as
    // their last callback and the typed text adds its own, which makes the 4 checked at the end.
    const auto count = [&](int) { ++done; };
    // With the values 100 to 500, the way from 120 to 440 starts inside one stage and crosses 200,
    // 300 and 400, so the bar refills several times while it is watched.
    part("ladder")
        .Get<CustomProgress>()
        ->Init({7, 8, 9, 10, 11}, {100, 200, 300, 400, 500}, 120, 440, false, {}, {}, count)
        ->CanStart();
    part("rounds")
        .Get<MultiStageCustomProgress>()
        ->InitProgress({100, 200}, 40, 180, {}, {}, count)
        ->PlayProgressAnim();
    // From 5 to 55 the bar passes the borders 10 and 50 and stops inside the last segment.
    part("track").Get<SegmentCustomProgress>()->InitProgress({10, 50, 60}, 5, 55, {}, {}, count)->PlayProgressAnim();
    part("typed").Get<Tolvar::UI::TextTypeTextWithFade>()->Play(
        *part("typed").Get<Label>(), "The garden gate opens, and somebody waves from afar.", 40, 5, [&] { ++done; });
    Look("widgets1.png");
    // These move by themselves, so ten frames must be enough to see a difference. The animations
    // have been started above and must still be on their way when their turn comes.
    for (const char* name : {"ladder", "rounds", "track", "typed", "shine", "turned"}) {
        EXPECT_TRUE(Changes(part(name), 10)) << name;
    }
    Look("widgets2.png");

    // What stands still is seen, too: it looks different without it.
    const std::pair<const char*, std::function<void()>> without[] = {
        {"title", [&] { part("title").Get<Tolvar::UI::TextCurvedTextEffect>()->SetEnabled(false); }},
        {"grey", [&] { part("grey").Get<Tolvar::UIEffectGrey>()->SetUIGrey(false); }},
        {"off", [&] { part("off").Get<Tolvar::UIEffectGrey>()->SetUIGrey(false); }},
        {"tabs", [&] { part("tabs").Get<UITogglePanel>()->SetSelectedIndex(1); }},
    };
    for (const auto& [name, change] : without) {
        change();
        EXPECT_TRUE(Changes(part(name), 1)) << name;
    }
    // Leaves the bars and the text time to reach their ends before they are counted.
    Frames(120);
    Look("widgets3.png");
    EXPECT_EQ(done, 4);
}

/// Films in three shapes; one of them appears, and others follow it without a gap.
TEST_F(Showroom, FilmsThatWaitForTheirWindows) {
    using namespace Tolvar::Eliminate;
    RegisterUi();
    Tolvar::RegisterWidgets();
    ASSERT_TRUE(Scene::Load("showroom/films.json"));
    auto& gardener = *Scene::Find("canvas/gardener")->Get<VideoLRawImage>();
    std::string told;
    // Asks for the name while the callback runs, so the string also shows that the finished film
    // is still the current one at that moment and its follower is not yet named.
    gardener.OnVideoComplete.Add([&](VideoCompleteType) { told += gardener.currentVideoName() + " "; });
    const auto look = [&](const char* pName) {
        EXPECT_TRUE(gardener.Texture);
        Look(pName);
    };
    Frames(90);
    look("films1.png");
    EXPECT_EQ(gardener.CurrentState(), VideoPlayState::Appear);
    Frames(180);
    look("films2.png");
    EXPECT_EQ(gardener.CurrentState(), VideoPlayState::Idle);
    EXPECT_EQ(gardener.currentVideoName(), "video_waving");
    Frames(180);
    look("films3.png");
    EXPECT_EQ(told, "video_gardener video_waving ");
    EXPECT_EQ(gardener.currentVideoName(), "video_harbour");

    // It begins anew when it is seen again.
    gardener.Owner().SetActive(false);
    // Switching the object off ends the running film at once: its name is told without a frame in
    // between.
    EXPECT_EQ(told, "video_gardener video_waving video_harbour ");
    gardener.Owner().SetActive(true);
    Frames(10);
    ASSERT_TRUE(gardener.Player());
    EXPECT_LT(gardener.Player()->Time(), 0.5f);

    // Copied before the failure, so that the same film can be asked for again whatever becomes of
    // the current name.
    const std::string name = gardener.currentVideoName();
    // Player() gives read access, hence the cast to report a failure by hand. The texture must
    // outlive it, so that no empty picture shows until the film is loaded again.
    const_cast<VideoPlayer*>(gardener.Player())->Failed("it breaks off");
    EXPECT_TRUE(gardener.Texture) << "what was seen stays";
    gardener.LoadAsyncVideo(name);
    Frames(30);
    EXPECT_TRUE(gardener.Player());
    // The callback refers to locals of this test and must not stay registered beyond them.
    gardener.OnVideoComplete.RemoveAll();  // it tells once more when the scene closes
}
