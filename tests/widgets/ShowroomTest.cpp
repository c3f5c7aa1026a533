/*
 * Loads a scene of lists and its script, draws a finger over one list, and checks that the picture
 * changes and that the list has run past item 6 once the finger is gone.
 */
#include "engine/input/Input.h"
#include "engine/script/Script.h"
#include "lua/Bindings.h"
#include "tests/lua/Showroom.h"
#include "widgets/Bindings.h"
#include "widgets/lists/QsLuaListScrollView.h"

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
    // Ten steps of 25 carry the finger from 600 to 850, one frame to a step, so the list meets a
    // movement and not a jump.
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
