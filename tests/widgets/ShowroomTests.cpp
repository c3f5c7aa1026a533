#include "engine/input/Input.h"
#include "engine/script/Script.h"
#include "framework/core/ZelDriver.h"
#include "lua/Bindings.h"
#include "resources/ResService.h"
#include "tests/lua/Showroom.h"
#include "widgets/Bindings.h"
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
    const std::vector<uint8_t> before = Look("lists1.png");
    InputFeed::Press({270, 600});
    Frames(1);
    for (int i = 1; i <= 10; ++i) {
        InputFeed::Move({270, 600 + i * 25});
        Frames(1);
    }
    InputFeed::Release();
    Frames(1);
    EXPECT_NE(Look("lists2.png"), before);
    Frames(200);
    Look("lists3.png");
    const auto& friends = *Scene::Find("canvas/friends")->Get<Orvale::UI::QsLuaListScrollView>();
    EXPECT_GT(friends.VisibleHolders().front()->ItemIndex, 6);
}

/// Bars on their way, tabs, a bent title, and what makes pictures gleam, grey or blink.
TEST_F(Showroom, WidgetsThatWaitForTheirWindows) {
    using namespace Tolvar::Eliminate;
    RegisterUi();
    Tolvar::RegisterWidgets();
    ASSERT_TRUE(Scene::Load("showroom/widgets.json"));
    const auto part = [](const char* pName) { return Scene::Find(std::string("canvas/") + pName); };
    int done = 0;
    const auto count = [&](int) { ++done; };
    part("rounds")
        ->Get<MultiStageCustomProgress>()
        ->InitProgress({100, 200}, 40, 180, {}, {}, count)
        ->PlayProgressAnim();
    part("track")->Get<SegmentCustomProgress>()->InitProgress({10, 50, 60}, 5, 55, {}, {}, count)->PlayProgressAnim();
    part("tabs")->Get<UITogglePanel>()->SetSelectedIndex(1);
    part("typed")->Get<Tolvar::UI::TextTypeTextWithFade>()->Play(
        *part("typed")->Get<Label>(), "The garden gate opens, and somebody waves from afar.", 40, 5, [&] { ++done; });
    std::vector<uint8_t> last;
    for (const char* name : {"widgets1.png", "widgets2.png", "widgets3.png"}) {
        Frames(25);
        const std::vector<uint8_t> now = Look(name);
        EXPECT_NE(now, last);
        last = now;
    }
    Frames(60);
    EXPECT_EQ(done, 3);
    EXPECT_TRUE(part("ladder")->Get<CustomProgress>()->IsFinish());
}

/// Films in three shapes; one of them appears, and others follow it without a gap.
TEST_F(Showroom, FilmsThatWaitForTheirWindows) {
    using namespace Tolvar::Eliminate;
    RegisterUi();
    Tolvar::RegisterWidgets();
    ZelFramework::Core::ZelDriver::GlobalResSvc = std::make_shared<ZelFramework::Core::ResService>();
    ASSERT_TRUE(Scene::Load("showroom/films.json"));
    auto& gardener = *Scene::Find("canvas/gardener")->Get<VideoLRawImage>();
    std::string told;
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
    EXPECT_EQ(told, "video_gardener video_waving video_harbour ");
    gardener.Owner().SetActive(true);
    Frames(10);
    ASSERT_TRUE(gardener.Player());
    EXPECT_LT(gardener.Player()->Time(), 0.5f);

    const std::string name = gardener.currentVideoName();
    const_cast<VideoPlayer*>(gardener.Player())->Failed("it breaks off");
    EXPECT_TRUE(gardener.Texture) << "what was seen stays";
    gardener.LoadAsyncVideo(name);
    Frames(30);
    EXPECT_TRUE(gardener.Player());
    gardener.OnVideoComplete.RemoveAll();  // it tells once more when the scene closes
    ZelFramework::Core::ZelDriver::GlobalResSvc = nullptr;
}
