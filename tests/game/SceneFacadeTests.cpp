/*
 * Plays a script that loads a scene with two callbacks and checks that the second waits until the
 * script calls the function that the first was given.
 */
#include "lua/LuaMgr.h"
#include "tests/game/PlayedGame.h"

using namespace Tolvar;

TEST_F(PlayedGame, ScriptsPutTheScenesThatTheyLoadInOrder) {
    ASSERT_TRUE(Until([] { return IsIn(GameState::Hall) && IsShowing("GameHall"); }));
    LuaMgr::LuaEnv->Run(R"(
        Told = ""
        LuaHelper.AsyncLoadScene("scenes/login.json", function(done) Told = "loaded" Done = done end,
                                 function() Told = "in order" end)
    )",
                        "test");
    const auto told = [] { return LuaMgr::LuaDriverEnv.Get<std::string>("Told"); };
    ASSERT_TRUE(Until([&] { return told() == "loaded"; }));
    // These frames would expose a second callback that did not wait for Done.
    Frames(200);
    EXPECT_EQ(told(), "loaded") << "waits for the script";
    LuaMgr::Call("Done");
    EXPECT_TRUE(Until([&] { return told() == "in order"; }));
}
