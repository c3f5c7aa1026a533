/*
 * Plays the home world as a player would, with simulated fingers and window taps, and compares
 * what the scene, the saved progress and the windows then show. The tests enter the hall first,
 * put the player into a known state with Lua scripts, and let frames pass, since touches,
 * animations and camera flights take effect while frames run. Lua and C++ see the same running
 * game: scripts change Player and Ground, while Map and Camera give the views that were built from
 * them. Several tests stop and start the game halfway to see what was saved, after which views
 * have to be fetched again. Frame counts therefore carry meaning: about 3 frames make a tap, 60 a
 * long press.
 */
#include "engine/animation/Animator.h"
#include "guide/GuideModule.h"
#include "level/GameFacts.h"
#include "lua/LuaMgr.h"
#include "resources/IResService.h"
#include "tests/Times.h"
#include "tests/game/PlayedGame.h"
#include "world/buildings/Building3DView.h"
#include "world/camera/BuildCameraView.h"
#include "world/characters/CharacterAnimators.h"
#include "world/characters/EntityView.h"
#include "world/gpu_animation/BakedFigure.h"
#include "world/map/BuildMapMgr.h"
#include "world/mesh_combine/CharacterMeshBakeController.h"
#include "world/sea/StaticWaterEffect.h"
#include "world/texture_array/TextureArrayAtlas.h"

#include <nlohmann/json.hpp>

#include <random>
#include <set>

using namespace Tolvar;
using Build::BuildMapMgr;

namespace {

// Shares script access, touch helpers and the restart among the tests. The helpers are static
// where they need nothing from the fixture object, so lambdas without captures can use them too.
class HomeWorld : public PlayedGame {
protected:
    static void Run(const std::string& pScript) { LuaMgr::LuaEnv->Run(pScript, "test"); }
    // Wraps the expression in a global Lua function and calls that for its result. The result must
    // be a whole number, so callers turn a missing value or a boolean into one first, as in
    // "Player.home.stored[3] or 0" or "WorldMap.IsOpen() and 1 or 0".
    static int Read(const std::string& pWhat) {
        Run("TestRead = function() return " + pWhat + " end");
        return LuaMgr::Call<int>("TestRead");
    }

    /// A script that lets everything on the land be the player's, up to this stage.
    static std::string BuildAll(int pStage) {
        // Ground.row is looked up when the script runs, so the land shown at that moment is the
        // one that counts. The trailing space lets a caller append the next statement directly.
        return "Player.Change(function() for _, one in ipairs(Buildings.On(Ground.row)) do"
               " Player.home.buildings[one.Id] = " +
               std::to_string(pStage) + " end end) ";
    }

    void Enter() {
        ASSERT_TRUE(InHall());
        Frames(90);  // the camera zooms out meanwhile
    }
    static BuildMapMgr& Map() { return BuildMapMgr::Instance(); }
    static Build::BuildCameraView& Camera() { return *Map().GetBuildCameraView(); }
    static glm::vec2 PlaceOf(const glm::vec3& pPoint) { return glm::vec2(Map().Camera()->WorldToScreen(pPoint)); }
    // pFrames is how long the finger stays down, which decides between a tap and a long press. The
    // frames after the release give the game time to handle it.
    static void TouchAt(glm::vec2 pPlace, int pFrames) {
        Engine::InputFeed::Press(pPlace);
        Frames(pFrames);
        Engine::InputFeed::Release();
        Frames(3);
    }
    /// As after a crash.
    static void Restart() {
        // The clock is put forward by what the new start lacks, so that game time goes on where it
        // stopped. If it read 50000 ms before and 20000 ms after the start, it ticks by 30
        // seconds. Without this, whatever depends on elapsed time, such as the guests' money,
        // would differ after a restart.
        const int64_t then = Engine::Clock::UtcMilliseconds();
        Stop();
        Start(0);
        Engine::Clock::Tick(static_cast<double>(then - Engine::Clock::UtcMilliseconds()) / 1000);
    }
};

}  // namespace

TEST_F(HomeWorld, ABuildingIsPaidForOnceAndStays) {
    Enter();
    // 280 is exactly the price of the first stage, so the cash must read 0 after one payment and
    // could not cover a second.
    Run("Player.Change(function() Player.cash = 280 end)");
    TouchAt(PlaceOf(Map().mBuilding3DViewIdDic.Find(1)->OnGetFocusCellPos()), 3);
    ASSERT_TRUE(Until([] { return IsShowing("Building"); }, 2));
    Tap("Building", "Tra_Anim/Btn_Build");
    EXPECT_EQ(Read("Player.cash"), 0);
    // The payment and the stage have to be kept together: after the restart the cash is still 0
    // and building 1 is at stage 1, though its construction had not been shown to the end.
    Restart();  // while it is still being built
    Enter();
    EXPECT_EQ(Read("Player.cash"), 0);
    EXPECT_EQ(Read("Player.home.buildings[1]"), 1);
    EXPECT_EQ(mErrors, std::vector<std::string>());
}

TEST_F(HomeWorld, SlowAndUnsteadyFingersTapAsWell) {
    Enter();
    const glm::vec2 house = PlaceOf(Map().mBuilding3DViewIdDic.Find(1)->OnGetFocusCellPos());
    // Three hundredths of the screen's width, so 30 pixels on a screen 1000 pixels wide. A finger
    // that slips this far still has to count as tapping.
    const glm::vec2 slide(0.03f * static_cast<float>(Engine::Device::Get().ScreenWidth), 0);
    // Two quick fingers that slip to the right and to the left, and one that rests for 200 frames
    // without slipping. The first entry spells out std::pair because the braced ones take their
    // type from it.
    for (const auto& [frames, to] : {std::pair(2, house + slide), {2, house - slide}, {200, house}}) {
        Engine::InputFeed::Press(house);
        Frames(frames);
        // No frame runs between the move and the release, so the game learns of both at once.
        Engine::InputFeed::Move(to);
        Engine::InputFeed::Release();
        ASSERT_TRUE(Until([] { return IsShowing("Building"); }, 2)) << frames << " frames";
        Frames(30);
        Tap("Building", "Tra_Anim/Btn_Close");
        Frames(30);
    }
}

// What counts is who was under the finger when it went down, not what is there when it is lifted.
TEST_F(HomeWorld, AVisitorWhoWalksOnUnderASlowFingerIsGreeted) {
    Enter();
    Run(BuildAll(1) + "HomeWorld.ShowLand(100) Visitors.Arrive(46, 41)");
    Frames(60);
    const Engine::SceneObject& guest = *Map().mPlayerRoot->Children().front();
    int64_t greeted = 0;
    // Takes the place of the game's own reaction to a touched visitor, so the test learns the id.
    // It stays 0 if nobody is greeted, which fails the comparison at the end.
    Camera().mPlayerClickCallBack = [&](int64_t pVisitor) { greeted = pVisitor; };
    // Compares addresses, so another visitor who happens to walk under the finger does not pass
    // for this one.
    const auto isBelowFinger = [&] {
        const auto hit = Map().OnRayCast({BuildMapMgr::Layer_3D});
        return hit && &hit->Collider->Owner() == &guest;
    };
    Engine::InputFeed::Press(PlaceOf(guest.Position() + glm::vec3(0, 0.4f, 0)));
    Frames(1);
    // Both halves are needed: the guest must be hit at first, and must then have walked out from
    // under the resting finger. Otherwise the release would be an ordinary tap and prove nothing.
    ASSERT_TRUE(isBelowFinger());
    ASSERT_TRUE(Until([&] { return !isBelowFinger(); }, 5));
    Engine::InputFeed::Release();
    Frames(2);
    // The scene object of a visitor is named by the visitor's id, so the id is compared as text.
    EXPECT_EQ(std::to_string(greeted), guest.Name);
}

TEST_F(HomeWorld, APressThatSomethingElseHasEndedIsNoTap) {
    Enter();
    const glm::vec2 house = PlaceOf(Map().mBuilding3DViewIdDic.Find(1)->OnGetFocusCellPos());
    // Given as a share of the screen, so it is meant for the view that Enter leaves behind; a
    // touch there asks about the clouds in a Message window.
    const glm::vec2 clouds = Map().Camera()->PixelSize() * glm::vec2(0.75f, 0.8f);
    // What happens between the press and the release. The first entry is the counter-check: with
    // nothing in between, the same touch must open the window, or the other three cases would pass
    // for the wrong reason.
    const std::pair<const char*, std::function<void()>> ends[] = {
        {"nothing", [] {}},
        {"the phone", [] { Engine::InputFeed::Cancel(); }},
        {"a second finger",
         [] {
             // Finger 1 goes down and up again while the first finger still rests on its place.
             // From then on the first one's release must not count as a tap.
             Engine::InputFeed::Press({20, 200}, 1);
             Frames(2);
             Engine::InputFeed::Release(1);
         }},
        {"a window",
         [] {
             // The window is closed again before the finger is lifted, so nothing covers the place
             // at the release. The press must have been dropped when the window opened.
             Run("UIMgr.Open('Setting')");
             Frames(30);
             Managers::LuaUI->GoBack();
             Frames(30);
         }},
    };
    for (const auto& [place, window] : {std::pair(house, "Building"), {clouds, "Message"}}) {
        for (const auto& [name, end] : ends) {
            Engine::InputFeed::Press(place);
            Frames(2);
            end();
            Engine::InputFeed::Release();
            Frames(30);
            // The names are compared as pointers, which is enough here: name refers to an entry of
            // the same array, so it equals ends[0].first for the first entry alone.
            EXPECT_EQ(IsShowing(window), name == ends[0].first) << window << ", " << name;
            Run("LuaHelper.CloseWindow('" + std::string(window) + "')");
            Frames(200);  // else the next press could be a further tap
        }
    }
}

// Follows one decoration from its purchase through refused places, touches that must leave it
// alone, and a long press that moves it.
TEST_F(HomeWorld, DecorationsStandOnlyWhereThereIsRoom) {
    Enter();
    Run("Player.Change(function() Player.cash = 100 end) Decorations.Place(Decorations.All()[1])");
    ASSERT_TRUE(Until([] { return IsShowing("Placing"); }, 2));
    // The reference is kept for the whole test: the view that is placed here is the same one that
    // is lifted and moved at the end.
    Build::Building3DView& tree = *Map().mBuilding3DView;
    const auto moveTo = [&](int pX, int pY) {
        tree.OnSetPos(pX, pY);
        Tap("Placing", "Tra_Safe/Tra_Bar/Btn_Ok");
    };
    // A refused place must take no money and must leave the Placing window open, since the next
    // round taps the same button again.
    for (const auto& [x, y] : {std::pair(48, 48), {56, 50}, {4, 4}, {20, 20}}) {  // a building, a path, the sea, fog
        moveTo(x, y);
        EXPECT_EQ(Read("Player.cash"), 100) << x << ", " << y;
    }
    moveTo(54, 54);
    // The decoration costs 30, taken at the moment it is confirmed on free ground: 100 - 30 = 70.
    EXPECT_EQ(Read("Player.cash"), 70);
    ASSERT_TRUE(Until([] { return IsShowing("GameHall"); }, 2));

    // It stays where it is when the finger on it moves the land.
    Frames(60);
    const auto placeOf = [](int pX, int pY) { return PlaceOf(Map().OnCellePointTo3D(pX, pY)); };
    // Eight pixels above the middle of the cell, so that the finger is on the picture of the tree
    // and not just on the ground at its foot.
    const glm::vec2 onTree = placeOf(54, 54) + glm::vec2(0, 8);
    Engine::InputFeed::Press(onTree);
    Frames(4);
    // The finger starts to move after 4 frames, long before a press would count as long, and
    // travels 100 pixels in all. That has to become a drag of the land.
    for (int step = 1; step <= 10; ++step) {
        Engine::InputFeed::Move(onTree + glm::vec2(0, 10 * step));
        Frames(1);
    }
    EXPECT_TRUE(Map().mCameraDragMoveEnable);
    Engine::InputFeed::Release();
    // As many frames as the long press further down needs, so a lift that was merely late would
    // show up here.
    Frames(60);
    EXPECT_FALSE(IsShowing("Placing"));

    // Neither does it rise when the finger left while the camera went somewhere by itself.
    Engine::InputFeed::Press(placeOf(54, 54) + glm::vec2(0, 8));
    Frames(2);
    // Set by hand to stand for a camera flight, and only around the release. If that release were
    // missed, the finger would still count as resting on the tree, and the 60 frames below would
    // lift it.
    Map().mIsSetCameraPos = true;
    Engine::InputFeed::Release();
    Frames(2);
    Map().mIsSetCameraPos = false;
    Frames(60);
    EXPECT_FALSE(IsShowing("Placing"));

    // A long press lifts it, and it follows the finger.
    const glm::vec2 from = placeOf(54, 54) + glm::vec2(0, 8), way = placeOf(58, 60) - placeOf(54, 54);
    Engine::InputFeed::Press(from);
    Frames(60);
    EXPECT_TRUE(IsShowing("Placing"));
    for (int step = 1; step <= 10; ++step) {
        Engine::InputFeed::Move(from + way * (static_cast<float>(step) / 10));
        Frames(1);
    }
    Engine::InputFeed::Release();
    Frames(5);
    EXPECT_EQ(tree.GetCellPoint(), (Build::CellPoint{58, 60}));
    Tap("Placing", "Tra_Safe/Tra_Bar/Btn_Ok");
    // Moving a decoration that already stands is free and must not leave a copy behind: the cash
    // stays at 70 and there is still one entry.
    EXPECT_EQ(Read("Player.cash"), 70);
    EXPECT_EQ(Read("#Player.home.decorations"), 1);
    EXPECT_EQ(mErrors, std::vector<std::string>());
}

TEST_F(HomeWorld, ArrowsMoveADecorationByAStep) {
    Enter();
    Run("Decorations.Place(Rows('GlobalDecoration')[2])");
    Frames(60);
    const Build::Building3DView& bush = *Map().mBuilding3DView;
    // Twice the distance a finger may slip and still tap. A way of 0.4 is thus 0.8 of that reach
    // and still a tap, while 1.0 is twice the reach and none.
    const glm::vec2 aside(2 * Engine::Input::TapReach(), 0);
    // A plain tap, a long one that slips a little, and a quick one that slips too far. The last
    // number is how many steps the bush is expected to take.
    for (const auto& [frames, way, steps] : {std::tuple(2, 0.0f, 1), {60, 0.4f, 1}, {2, 1.0f, 0}}) {
        const Build::CellPoint before = bush.GetCellPoint();
        // Looked up anew in each round, because the arrows move along with the bush.
        const glm::vec2 arrow = PlaceOf(bush.mDirectionPos->Find("3")->Position());
        Engine::InputFeed::Press(arrow);
        Frames(frames);
        Engine::InputFeed::Move(arrow + aside * way);
        Engine::InputFeed::Release();
        Frames(60);
        // One step of this arrow is two cells along y, so from y = 50 a tap leads to 52, and a
        // finger that slipped too far leaves it at 50.
        EXPECT_EQ(bush.GetCellPoint(), (Build::CellPoint{before.x, before.y + 2 * steps})) << frames << ", " << way;
    }
}

// Repeats the same two touches at stages 0 to 3 of the second building, since what stands in front
// of the decoration changes with the stage.
TEST_F(HomeWorld, WhatIsSeenBehindABuildingCanBeTouched) {
    Enter();
    for (int stage = 0; stage <= 3; ++stage) {
        // The progress is written directly, so the land has to be shown again for its views to
        // match.
        Run("Player.Change(function() Player.home.buildings = {1, " + std::to_string(stage) +
            "} Player.home.decorations = {{id = 2, x = 44, y = 54, land = 100}} end) HomeWorld.ShowLand(100)");
        // With a duration of 0 the camera jumps. Its place must be fixed before the cells below
        // are turned into screen points.
        Camera().OnSetCameraPosition({.Cell = {48, 58}, .OrthoSize = 9, .Duration = 0}, {});
        Frames(30);
        Look("behind" + std::to_string(stage));
        // The long press has to reach the decoration behind the building. Btn_Back then ends the
        // placing without a change, so the next round starts alike.
        TouchAt(PlaceOf(Map().OnCellePointTo3D(44, 54)) + glm::vec2(0, 8), 60);
        ASSERT_TRUE(IsShowing("Placing")) << "stage " << stage;
        Tap("Placing", "Tra_Safe/Tra_Bar/Btn_Back");
        ASSERT_TRUE(Until([] { return IsShowing("GameHall"); }, 2));
        Frames(30);
        // The counterpart: making room for what is behind must not take away the building's own
        // touch.
        TouchAt(PlaceOf(Map().OnCellePointTo3D(48, 64)), 3);
        ASSERT_TRUE(Until([] { return IsShowing("Building"); }, 2)) << "stage " << stage;
        Tap("Building", "Tra_Anim/Btn_Close");
        Frames(30);
    }
}

/// A downloaded table may name the shape that can be touched, and nothing that guests can use.
TEST_F(HomeWorld, ABuildingOfAnotherTableCanBeTouched) {
    Enter();
    // Replaces the row by a table that holds the changed fields and hands other names on to the
    // old row. The old row is kept in a local first; looking it up again inside __index would find
    // the new table and never end.
    Run(R"(
        local row = Rows("MetaAsset")[1]
        local other = {Box = "template_build_box8", DoneSprite = "sprite_world_tree", BuildPart = ""}
        Rows("MetaAsset")[1] = setmetatable(other, {__index = function(_, name) return row[name] end})
        Player.Change(function() Player.home.buildings = {2} end)
        HomeWorld.ShowLand(100))");
    Frames(30);
    TouchAt(PlaceOf(Map().mBuilding3DViewIdDic.Find(1)->OnGetFocusCellPos()), 3);
    EXPECT_TRUE(Until([] { return IsShowing("Building"); }, 2));
    EXPECT_EQ(mErrors, std::vector<std::string>());
}

// Two bushes of the same kind are on the land, one saved and one still being placed. The same drag
// is tried on both while the placing goes on.
TEST_F(HomeWorld, OnlyTheDecorationThatIsPlacedIsDragged) {
    Enter();
    Run("Player.Change(function() Player.home.buildings = {3} Player.home.decorations ="
        " {{id = 2, x = 54, y = 62, land = 100}} end) HomeWorld.ShowLand(100)");
    Run("Decorations.Place(Rows('GlobalDecoration')[2])");
    const Engine::SceneObject& root = *Engine::Scene::Find("[BuildSceneRoot]")->Find("ObstaclesRoot");
    // The saved bush was created first, by ShowLand, so it is the first child; the one being
    // placed comes from mBuilding3DView.
    const auto& standing = *root.Children().front()->Get<Build::Building3DView>();
    Build::Building3DView& placed = *Map().mBuilding3DView;
    placed.OnSetPos(44, 44);  // behind the café
    Frames(60);
    // Starts from where the bush is at the moment and moves 60 pixels down in ten steps, with a
    // frame before each, so that the game sees a drag and not a jump.
    const auto drag = [](const Build::Building3DView& pBush) {
        const glm::vec2 from = PlaceOf(pBush.Owner().Position()) + glm::vec2(0, 8);
        Engine::InputFeed::Press(from);
        for (int step = 1; step <= 10; ++step) {
            Frames(1);
            Engine::InputFeed::Move(from - glm::vec2(0, 6 * step));
        }
        Frames(1);
        Engine::InputFeed::Release();
        Frames(5);
    };
    drag(placed);
    EXPECT_NE(placed.GetCellPoint(), (Build::CellPoint{44, 44}));
    drag(standing);
    EXPECT_EQ(standing.GetCellPoint(), (Build::CellPoint{54, 62}));
}

TEST_F(HomeWorld, AFinishedStageBringsADecorationThatCostsNothingAndCanBePutAway) {
    Enter();
    Run("Player.Change(function() Player.cash = 280 end) Buildings.Build(Rows('Building')[1])");
    EXPECT_EQ(Read("Player.home.stored[3]"), 1) << "at once, whatever is still shown";
    // Another window is opened before the reward can appear. The gift is already stored, and only
    // its card has to wait until that window is closed.
    Run("UIMgr.Open('Building', Rows('Building')[2])");
    Frames(400);
    EXPECT_FALSE(IsShowing("BuildReward")) << "the player looks at something else";
    Tap("Building", "Tra_Anim/Btn_Close");
    ASSERT_TRUE(Until([] { return IsShowing("BuildReward"); }));
    Frames(60);
    Tap("BuildReward", "Btn_Next");
    Frames(20);
    Look("card");
    ASSERT_TRUE(Until([] { return !IsShowing("BuildReward"); }, 3));

    // The check follows without a frame in between, so the script call itself must have exchanged
    // the windows. A frame with GameHall still open would let a finger start something there.
    Run("WorldMap.Toggle() Decorations.Place(Rows('GlobalDecoration')[3])");
    ASSERT_TRUE(IsShowing("Placing") && !IsShowing("GameHall")) << "before a finger can begin something else there";
    Map().mBuilding3DView->OnSetPos(54, 54);
    Tap("Placing", "Tra_Safe/Tra_Bar/Btn_Ok");
    // The cash was used up by the building, so a placing that succeeds at 0 shows that the stored
    // piece was used instead of money.
    EXPECT_EQ(Read("Player.cash"), 0);
    EXPECT_EQ(Read("Player.home.stored[3] or 0"), 0);
    ASSERT_TRUE(Until([] { return IsShowing("GameHall"); }, 2));
    Frames(60);
    TouchAt(PlaceOf(Map().OnCellePointTo3D(54, 54)) + glm::vec2(0, 8), 60);
    ASSERT_TRUE(IsShowing("Placing"));
    Look("lifted");
    Tap("Placing", "Tra_Safe/Tra_Bar/Btn_Store");
    Frames(20);
    Look("putaway");
    // Putting it away is the reverse of placing: the count in the store goes from 0 back to 1 and
    // the land holds no decoration.
    EXPECT_EQ(Read("Player.home.stored[3]"), 1);
    EXPECT_EQ(Read("#Player.home.decorations"), 0);
    Frames(60);
    EXPECT_EQ(mErrors, std::vector<std::string>());
}

TEST_F(HomeWorld, GuestsLeaveMoneyWhileThePlayerIsAway) {
    Enter();
    // The last collection is dated 86400 seconds back, which is more than the earnings need to
    // reach their limit. The expected 360 is therefore that limit and does not depend on the exact
    // time.
    Run("Player.Change(function()"
        " Player.cash = 0 Player.home.buildings[1] = 3 Player.home.collected = os.time() - 24 * 3600 end)");
    Restart();
    Enter();
    const int waiting = Read("Earnings.Waiting()");
    EXPECT_EQ(waiting, 360) << "the most with two stars: a day is longer than it takes";
    Look("chest");
    // Touches the chest on its cell, 6 pixels up, so that its picture is hit.
    const auto collect = [] { TouchAt(PlaceOf(Map().OnCellePointTo3D(60, 66)) + glm::vec2(0, 6), 3); };
    collect();
    Frames(30);
    Look("collected");
    EXPECT_EQ(Read("Player.cash"), waiting);
    // The second touch finds an empty chest, and the game is stopped right after it. Neither may
    // the money be added twice, nor may the time of collection be lost, which would fill the chest
    // again.
    collect();
    Restart();
    Enter();
    EXPECT_EQ(Read("Player.cash"), waiting);
    EXPECT_EQ(Read("Earnings.Waiting()"), 0);
    EXPECT_EQ(mErrors, std::vector<std::string>());
}

// Starts something, stops the game at an arbitrary moment, and expects exactly the progress that
// held just before.
TEST_F(HomeWorld, LosesNothingWheneverTheGameIsKilled) {
    const std::string actions[] = {
        "Buildings.Build(Rows('Building')[math.random(3)])",
        "Decorations.Place(Decorations.All()[1])",
        "Decorations.Place(Decorations.All()[1]) Decorations.Confirm()",
        "Player.Change(function() Player.home.collected = 0 end) Earnings.Collect()",
        "WorldMap.Toggle()",
        BuildAll(1) + "WorldMap.Toggle()",
        "for i = 1, 9 do Visitors.Arrive(41, 50 + i) end",
    };
    // A fixed seed, so the order of actions and the waits repeat from run to run. Which building
    // is built is drawn by Lua's own math.random.
    std::mt19937 random(3);
    Enter();
    Run("Player.Change(function() Player.cash = 9000 end)");
    for (int play = Times(6); play > 0; --play) {
        const std::string& action = actions[random() % std::size(actions)];
        Run(action);
        // Between 0 and 299 frames, so the stop may fall right after the action, into its
        // animation, or after it.
        Frames(static_cast<int>(random() % 300));
        const auto progress = [] {
            // The keys are sorted because Lua walks through a table in no fixed order; without
            // that, equal progress could give different texts.
            Run("function Kept() return require('rapidjson').encode({Player.home, Player.cash, Player.gold}, "
                "{sort_keys = true}) end");
            return LuaMgr::Call<std::string>("Kept");
        };
        // Taken directly before the restart, without a frame in between. A change that is still
        // waiting to be saved would therefore show up as a difference.
        const std::string kept = progress();
        Restart();
        Enter();
        EXPECT_EQ(progress(), kept) << action;
    }
    EXPECT_EQ(mErrors, std::vector<std::string>());
}

// Random placing, turning, storing and lifting, after which no cell may belong to two views,
// neither during play nor after a restart.
TEST_F(HomeWorld, NoTwoThingsEverShareACell) {
    Enter();
    Run("Player.Change(function() Player.cash = 5000 end)");
    // Collected afresh at each call, as views come and go with the plays and with the restart.
    // Buildings and decorations are taken together because they must not overlap each other
    // either.
    const auto views = [] {
        std::vector<Build::Building3DView*> found;
        for (const char* root : {"BuildingRoot", "ObstaclesRoot"}) {
            for (const Engine::SceneObject* object : Engine::Scene::Find("[BuildSceneRoot]")->Find(root)->Children()) {
                found.push_back(object->Get<Build::Building3DView>());
            }
        }
        return found;
    };
    using Cells = std::set<std::pair<int, int>>;
    const auto taken = [&] {
        Cells cells;
        for (const Build::Building3DView* view : views()) {
            for (const Build::CellPoint& cell : view->GetWorldCells()) {
                // Inserting fails for a cell that is already in the set. If two views cover 50,
                // 50, the second one to be visited is reported with its name and the cell.
                EXPECT_TRUE(cells.emplace(cell.x, cell.y).second) << view->Owner().Name << " on " << cell.OnKey();
            }
        }
        return cells;
    };
    // The arrows are active on the view that is being placed, which tells it from those that
    // stand.
    const auto isPlaced = [](const Build::Building3DView* pView) { return pView->mDirectionList[0]->Owner().Active(); };
    // The seed is the one gtest holds for the run, so the same seed plays the same way again.
    std::mt19937 random(static_cast<unsigned>(testing::UnitTest::GetInstance()->random_seed()));
    // Gives 0 to pCount - 1. pCount must be above 0, which is why the number of decorations is
    // tested before one is drawn.
    const auto any = [&](int pCount) { return static_cast<int>(random() % static_cast<unsigned>(pCount)); };
    for (int play = Times(20); play > 0; --play) {
        const int standing = Read("#Player.home.decorations");
        if (standing > 0 && any(2) == 0) {  // a long press lifts a decoration, unless something stands before it
            // Lua counts from 1, hence the added one. The entry goes into a global because the two
            // reads that follow are scripts of their own.
            Run("Lifted = Player.home.decorations[" + std::to_string(any(standing) + 1) + "]");
            const int x = Read("Lifted.x"), y = Read("Lifted.y");
            Camera().OnSetCameraPosition({.Cell = {x, y}, .OrthoSize = 8, .Duration = 0}, {});
            Frames(3);
            TouchAt(PlaceOf(Map().OnCellePointTo3D(x, y)) + glm::vec2(0, 8), 60);
        } else {
            Run("Decorations.Place(Decorations.All()[" + std::to_string(any(14) + 1) + "])");
            Frames(30);  // else a tap where the last one was could count as its second
        }
        const auto all = views();
        // May find nothing if the long press lifted no decoration. It is dereferenced only while
        // Placing is shown.
        const auto placed = std::ranges::find_if(all, isPlaced);
        // Up to four changes: one in four is a turn, the others jump to a cell from 36 to 65 on
        // both axes, which may well be a place that is refused later.
        for (int step = any(5); step > 0 && IsShowing("Placing"); --step) {
            any(4) == 0 ? Tap("Placing", "Tra_Safe/Tra_Bar/Btn_Turn") : (*placed)->OnSetPos(36 + any(30), 36 + any(30));
        }
        // Ok is listed three times, so it is drawn in three of five plays. Whatever is drawn, Back
        // comes second and ends the placing if a refused Ok has left the window open.
        const char* ways[] = {"Ok", "Ok", "Ok", "Store", "Back"};
        for (const char* way : {ways[any(5)], "Back"}) {
            if (IsShowing("Placing")) {
                Tap("Placing", (std::string("Tra_Safe/Tra_Bar/Btn_") + way).c_str());
            }
        }
        ASSERT_TRUE(Until([] { return IsShowing("GameHall"); }, 3));
        Frames(30);
        // Called for the checks inside it; the returned cells matter only around the restart
        // below.
        taken();
        ASSERT_EQ(mErrors, std::vector<std::string>()) << "play " << play;
    }
    const Cells before = taken();
    Restart();
    Enter();
    EXPECT_EQ(taken(), before);
}

// The table has a gap at 3, which a list without keys could not express. Keys and stages must both
// survive being saved and read.
TEST_F(HomeWorld, HousesStayInWhateverOrderTheyWereBuilt) {
    Enter();
    Run("Player.Change(function() Player.home.buildings = {[1] = 1, [2] = 2, [4] = 3} end)");
    const auto stages = [] {
        // Packs the three stages into one number, one digit each: 1 * 100 + 2 * 10 + 3 = 123.
        // Swapped or shifted entries would change it.
        return Read("Player.home.buildings[1] * 100 + Player.home.buildings[2] * 10 + Player.home.buildings[4]");
    };
    Restart();
    Enter();
    EXPECT_EQ(stages(), 123);
    Run("assert(Player.home.buildings[3] == nil)");
    EXPECT_EQ(mErrors, std::vector<std::string>());
}

TEST_F(HomeWorld, OpensWithWhatAnotherVersionHasSaved) {
    Enter();
    // Entries of the wrong type, ids and stages out of range, a decoration far off the land, one
    // without a place and one that is no table at all. Loading has to sort them out one by one and
    // still bring up a usable land.
    Run("Player.Change(function() Player.home.land = 777 Player.home.buildings = {[1] = 9, [2] = 'two', [99] = 3}"
        " Player.home.stored = {[555] = 2, [3] = 'some'}"
        " Player.home.decorations = {{id = 555, x = 50, y = 50, land = 100}, {id = 1, x = 54, y = 54, land = 100},"
        " {id = 1, x = 54, y = 54, land = 100}, {id = 2, x = 9999, y = -7, land = 100}, {id = 3}, 7} end)");
    Restart();
    Enter();
    EXPECT_TRUE(Map().mBuilding3DViewIdDic.Find(1));
    // Two decorations with id 1 claim cell 54, 54. One can stay, and the other goes to the store
    // instead of being lost.
    EXPECT_EQ(Read("Player.home.stored[1]"), 1) << "two on one place";
    ASSERT_TRUE(Until([] { return IsShowing("Dialogue"); }, 3));
    Frames(60);
    Tap("Dialogue", "Tra_Safe/Btn_Skip");
    ASSERT_TRUE(Until([] { return IsShowing("GameHall"); }, 3));
    // The map has to open with this progress as well, not just the land.
    Run("WorldMap.Toggle()");
    Frames(60);
    EXPECT_EQ(mErrors, std::vector<std::string>());
}

TEST_F(HomeWorld, DecorationsWhosePlaceIsTakenNowComeBack) {
    Enter();
    // Writes the progress and restarts, because places are checked against the land when saved
    // progress is loaded. The store is emptied first so that what it holds afterwards came from
    // this load.
    const auto keep = [this](const char* pDecorations) {
        Run("Player.Change(function() Player.home.areas = {[7] = true, [8] = true} Player.home.stored = {}"
            " Player.home.buildings = {2} Player.home.decorations = {" +
            std::string(pDecorations) + "} end)");
        Restart();
        Enter();
    };
    // On another land than the one that is shown: among plants, at the edge of one, a building, and grass.
    keep(
        "{id = 1, x = 55, y = 38, land = 101}, {id = 1, x = 24, y = 34, land = 101},"
        " {id = 2, x = 54, y = 54, land = 101}, {id = 2, x = 28, y = 33, land = 101}");
    // The decorations belong to land 101 while 100 is shown, so the check must not depend on the
    // land that is on the screen.
    EXPECT_EQ(Read("Ground.row.Id"), 100);
    EXPECT_EQ(Read("#Player.home.decorations"), 1);
    EXPECT_EQ(Read("Player.home.decorations[1].y"), 33);
    // Both pieces with id 1 and one of the two with id 2 came back: 2 * 10 + 1 = 21. The one on
    // the grass, at y = 33, stayed.
    EXPECT_EQ(Read("Player.home.stored[1] * 10 + Player.home.stored[2]"), 21);
    const auto isTold = [] { return IsShowing("Dialogue"); };
    ASSERT_TRUE(Until(isTold, 3));
    Frames(100);
    Look("told");
    Tap("Dialogue", "Btn_Next");
    Frames(200);
    EXPECT_FALSE(isTold());
    // What has been put back is saved too, so the next start finds nothing in the way and tells
    // nothing.
    Restart();
    Enter();
    EXPECT_FALSE(isTold()) << "once";
    keep("{id = 3, x = 48, y = 48, land = 100}");
    EXPECT_EQ(Read("Player.home.stored[3]"), 1);
    EXPECT_TRUE(Until(isTold, 3)) << "when it happens again";
    EXPECT_EQ(mErrors, std::vector<std::string>());
}

TEST_F(HomeWorld, ThePriceOfCloudsIsPointedAtWhenItCanBePaidForTheFirstTime) {
    const auto isTaught = [] { return Guide::GuideModule::Instance()->CheckIsRunningGuideTask(); };
    Enter();
    // Lua assigns both at once: stage 1 for building 1, and 559 in cash, which is one less than
    // the clouds cost.
    Run("Player.Change(function() Player.home.buildings[1], Player.cash = 1, 559 end)");
    Run("LuaHelper.SaveDataStr(2030, 0) LuaHelper.SaveDataStr(1012, 0)");  // what is told, and the finger
    Restart();
    Enter();
    EXPECT_FALSE(IsShowing("Dialogue"));
    // Exactly the price is enough. The story has to be asked to go on, as the script changes the
    // cash without playing for it.
    Run("Player.Change(function() Player.cash = 560 end) Story.GoOn()");
    ASSERT_TRUE(Until([] { return IsShowing("Dialogue"); }));
    Frames(100);
    // Goes on until the dialogue has closed, so the test does not depend on how many pages it has.
    while (IsShowing("Dialogue")) {
        Tap("Dialogue", "Btn_Next");
    }
    ASSERT_TRUE(Until(isTaught));
    Frames(90);
    Look("clouds");
    // A gift that comes up while the guide is running must wait.
    Run("Story.ShowGift(Rows('GlobalDecoration')[3])");
    Frames(60);
    EXPECT_FALSE(IsShowing("BuildReward")) << "it would lie below what is taught";
    TouchAt({20, 60}, 3);
    Frames(60);
    EXPECT_FALSE(isTaught());
    // Once seen, neither the dialogue nor the pointing finger may come back, although the cash
    // still suffices.
    Restart();
    Enter();
    EXPECT_FALSE(IsShowing("Dialogue") || isTaught());
    EXPECT_EQ(mErrors, std::vector<std::string>());
}

TEST_F(HomeWorld, TheMapLooksTheSameWheneverItOpens) {
    Enter();
    Run("Player.Change(function() Player.home.buildings[1] = 1 end)");
    // Counts the pictures under the ground's root once the map has settled. A second opening with
    // more of them means leftovers from the first, with fewer that something was not built again.
    const auto open = [] {
        Run("WorldMap.Toggle()");
        Frames(60);
        return Read("#LuaHelper.GetSpriteRenderersInChildren(Ground.root, false)");
    };
    const int pictures = open();
    // Leaves the map by another way than the toggle that opened it, and that way must clean up
    // just the same.
    Managers::LuaUI->GoBack();  // the phone's back key
    Frames(60);
    EXPECT_EQ(Read("WorldMap.IsOpen() and 1 or 0"), 0);
    EXPECT_EQ(open(), pictures);
    EXPECT_EQ(mErrors, std::vector<std::string>());
}

TEST_F(HomeWorld, ThePriceOfCloudsIsInReachWhereverTheGameLeavesTheCamera) {
    Enter();
    Run("Player.level = 40 Player.cash = 5000 Player.home.areas = {[2] = true}"
        "HomeWorld.ShowLand(100) GameHallView.ShowButtons()");
    // Tapping the sign is not enough, since it is found by its object and not by sight. Its place
    // must also lie below the upper edge of the screen, and the touch must bring up the Message
    // window.
    const auto tapSign = [] {
        Frames(60);
        Look("clouds");
        const Engine::SceneObject& sign = *Managers::LuaUI->GetWindow("GameHall")->FindDeep("Img_Plate");
        Tap(sign);
        // Qualified because a plain PlaceOf would be the one of HomeWorld, which takes a point of
        // the world instead of an object.
        const bool isInSight = RunningGame::PlaceOf(sign).y < Map().Camera()->PixelSize().y;
        return isInSight && Until([] { return IsShowing("Message"); }, 1);
    };
    ASSERT_TRUE(tapSign());
    Tap("Message", "Tra_Anim/Btn_Ok");
    Frames(240);
    // Building moves the camera to the house, which gives a second camera position from which the
    // sign must be reachable.
    Run("Buildings.Build(Rows('Building')[3])");
    Frames(300);
    EXPECT_TRUE(tapSign()) << "it would lie below a game's button";
    Managers::LuaUI->GoBack();
    Run("Player.home.areas[4] = true HomeWorld.ShowLand(100)");
    EXPECT_TRUE(tapSign()) << "the clouds are far away";
}

// Walks through what a touch on the next island may do: nothing before everything is built,
// nothing when the map is left at once, and a change of land otherwise.
TEST_F(HomeWorld, TheMapLeadsToTheNextLandOnceEverythingIsBuilt) {
    Enter();
    const auto tapIsland = [](int pCellX, int pCellY) {
        Frames(60);
        Look("map");
        TouchAt(PlaceOf(Map().OnCellePointTo3D(pCellX, pCellY)), 3);
        Frames(60);
    };
    Run("WorldMap.Toggle()");
    tapIsland(12, 13);
    EXPECT_EQ(Read("Ground.row.Id"), 100) << "nothing is built yet";
    Run("WorldMap.Toggle()");
    Frames(60);
    EXPECT_TRUE(Map().mBuilding3DViewIdDic.Find(1)) << "back on the land";
    const int gold = Read("Player.gold");
    Run(BuildAll(1) + "WorldMap.Toggle()");
    // Read right after the script, so the gold is credited when the map opens and not when the box
    // has been shown.
    EXPECT_EQ(Read("Player.gold"), gold + 100) << "a box waits there";
    Frames(110);
    Look("reached");
    Frames(190);
    Run("WorldMap.Toggle() WorldMap.Toggle()");
    Frames(60);
    TouchAt(PlaceOf(Map().OnCellePointTo3D(12, 13)), 3);
    // The map is closed before the way to the island is finished, so the land must stay 100.
    Managers::LuaUI->GoBack();
    Frames(60);
    EXPECT_EQ(Read("Ground.row.Id"), 100) << "the player has changed his mind on the way";
    Run("WorldMap.Toggle()");
    Frames(60);
    TouchAt(PlaceOf(Map().OnCellePointTo3D(12, 13)), 3);
    // Pressed over another island but lifted elsewhere. The choice made by the touch before it
    // must stand.
    Engine::InputFeed::Press(PlaceOf(Map().OnCellePointTo3D(32, 30)));
    Engine::InputFeed::Move({5, 200});
    Engine::InputFeed::Release();
    Frames(60);
    EXPECT_EQ(Read("Ground.row.Id"), 101) << "a swipe over another island is no choice";
    Restart();
    Enter();
    EXPECT_EQ(Read("Ground.row.Id"), 101);
    Run("WorldMap.Toggle()");
    // The map has been opened several times since, but the box is paid out once.
    EXPECT_EQ(Read("Player.gold"), gold + 100);
    ASSERT_TRUE(EnterLevel());
    ASSERT_TRUE(ToHall());
    EXPECT_TRUE(Map().mBuilding3DViewIdDic.Find(10)) << "a level leads back to the land";
    EXPECT_EQ(mErrors, std::vector<std::string>());
}

TEST_F(HomeWorld, OnlySlowDevicesDrawTheSeaWithoutStars) {
    Enter();
    // A reference into the facts that the whole process shares. It is therefore put back at the
    // end, or later tests would run with the last tier.
    auto& quality = GameFacts::Get().Quality.currentQuality;
    const auto usual = quality;
    for (const int tier : {0, 1, 2, 3}) {
        // decltype names a reference here, which has to be stripped before the number can be cast
        // to the type behind it.
        quality = static_cast<std::remove_cvref_t<decltype(quality)>>(tier);
        // The land is shown anew for each tier because the sea picks its material settings when it
        // is built. Tiers 0 and 1 have the stars, 2 and 3 do not.
        Run("HomeWorld.ShowLand(101)");
        const auto* sea =
            Engine::Scene::Find("[BuildSceneRoot]")->Find("BgRoot/BgBottom")->GetInChildren<StaticWaterEffect>(true);
        EXPECT_EQ(sea->Mat()->Keywords.contains("EnableStarsEffect"), tier < 2) << tier;
    }
    quality = usual;
}

TEST_F(HomeWorld, TheLandFollowsFingersAndWaitsWhileALevelIsPlayed) {
    Enter();
    // Spreads the way over 20 frames. pWay is in pixels, and the pause before the release takes
    // the speed out, so the end position depends on the way alone.
    const auto drag = [](glm::vec2 pFrom, glm::vec2 pWay) {
        Engine::InputFeed::Press(pFrom);
        Frames(3);
        for (int step = 1; step <= 20; ++step) {
            Engine::InputFeed::Move(pFrom + pWay * (static_cast<float>(step) / 20));
            Frames(1);
        }
        Frames(20);  // at rest: it is not thrown
        Engine::InputFeed::Release();
        Frames(30);
    };
    const glm::vec2 middle = Map().Camera()->PixelSize() * 0.5f;
    const glm::vec3 begin = Camera().Owner().Position();
    Run("BuildMapMgr.OnSetCameraDragMoveEnable(true)");
    Frames(10);
    EXPECT_TRUE(Map().mCameraDragMoveEnable) << "what a script says holds until the next drag ends";
    drag(middle, {40, -30});
    EXPECT_FALSE(Map().mCameraDragMoveEnable);
    const glm::vec3 moved = Camera().Owner().Position();
    // The land follows the finger, so the camera goes the other way: a finger moving right and
    // down takes it to smaller x and larger z.
    EXPECT_LT(moved.x, begin.x - 0.5f);
    EXPECT_GT(moved.z, begin.z + 0.5f);
    drag(middle, {0, 4000});  // as far as the land goes
    const float edge = Camera().Owner().Position().z;
    // Pulls further in the direction in which the land has already ended. The position must be
    // exactly equal, not merely close, as it is held at the bound.
    drag(middle, {0, 100});
    EXPECT_EQ(Camera().Owner().Position().z, edge);

    Engine::InputFeed::Press(middle - glm::vec2(40, 0), 0);
    Engine::InputFeed::Press(middle + glm::vec2(40, 0), 1);
    Frames(2);
    const float size = Camera().GetCameraOrthSize();
    // The fingers start 80 pixels apart and end 200 apart, since both move 6 pixels outwards in
    // each of ten steps. Spreading them shows a smaller part of the land, hence the smaller size.
    for (int step = 1; step <= 10; ++step) {
        Engine::InputFeed::Move(middle - glm::vec2(40 + 6 * step, 0), 0);
        Engine::InputFeed::Move(middle + glm::vec2(40 + 6 * step, 0), 1);
        Frames(1);
    }
    Engine::InputFeed::Release(0);
    Engine::InputFeed::Release(1);
    Frames(40);
    const float zoomed = Camera().GetCameraOrthSize();
    EXPECT_LT(zoomed, size);

    const glm::vec3 place = Camera().Owner().Position();
    ASSERT_TRUE(EnterLevel());
    EXPECT_FALSE(Camera().Owner().Active());
    ASSERT_TRUE(ToHall());
    EXPECT_LT(Camera().GetCameraOrthSize(), zoomed) << "the view opens up";
    // Leaves for a level at a moment when the size is still below its final value. That passing
    // value must not be remembered as the player's own, which the last two comparisons show.
    Tap("GameHall", "Btn_Play");  // while the camera still zooms out
    ASSERT_TRUE(Until(CanPlay));
    ASSERT_TRUE(ToHall());
    Frames(60);
    EXPECT_EQ(Camera().Owner().Position(), place);
    EXPECT_EQ(Camera().GetCameraOrthSize(), zoomed);
    EXPECT_EQ(mErrors, std::vector<std::string>());
}

TEST_F(HomeWorld, WhateverFingersDoTheLandComesToRestWithinItsBounds) {
    Enter();
    std::mt19937 random(static_cast<unsigned>(testing::UnitTest::GetInstance()->random_seed()));
    const auto any = [&](int pCount) { return static_cast<int>(random() % static_cast<unsigned>(pCount)); };
    const glm::vec2 screen = Map().Camera()->PixelSize();
    // x covers the whole width and y runs from 30 to 89 hundredths of the height.
    const auto anywhere = [&] { return screen * glm::vec2(any(100), 30 + any(60)) / 100.0f; };  // where no buttons are
    for (int round = 0; round < 4; ++round) {
        for (int step = 0; step < 60; ++step) {
            const int finger = any(3);
            // Out of eight draws, two press, three move, one releases, one scrolls and one sends
            // the camera off. Nothing keeps track of which fingers are down, so moves and releases
            // also reach fingers that are not.
            switch (any(8)) {
                case 0:
                case 1: Engine::InputFeed::Press(anywhere(), finger); break;
                case 2:
                case 3:
                case 4: Engine::InputFeed::Move(anywhere(), finger); break;
                case 5: Engine::InputFeed::Release(finger); break;
                case 6: Engine::InputFeed::Scroll(any(2) == 0 ? -1.0f : 1.0f); break;
                default:
                    Camera().OnSetCameraPosition(
                        {.Cell = {any(80), any(80)}, .OrthoSize = static_cast<float>(6 + any(9)), .Duration = 0.2f},
                        {});
            }
            // Often 0, so several events can fall into the same frame.
            Frames(any(6));
        }
        // Lifts whatever may still be down, as the land can only come to rest without fingers.
        for (const int finger : {0, 1, 2}) {
            Engine::InputFeed::Release(finger);
        }
        Frames(150);
        const float size = Camera().GetCameraOrthSize();
        EXPECT_GE(size, Camera().GetConfig().MinZoom) << "round " << round;
        EXPECT_LE(size, Camera().GetConfig().MaxZoom) << "round " << round;
        // A flag left over from an interrupted drag or flight would block or misdirect the next
        // touch.
        EXPECT_FALSE(Map().mCameraDragMoveEnable || Map().mBuildDragMoveEnable || Map().mIsSetCameraPos)
            << "round " << round;
        const glm::vec3 place = Camera().Owner().Position();
        Camera().OnSetCameraOrthoSize(size, {}, 0);  // would push a camera outside of the land back
        Frames(3);
        EXPECT_EQ(Camera().Owner().Position(), place) << "round " << round;
        // The random touches may have opened one of these, and it would catch the fingers of the
        // next round.
        Run("for _, window in ipairs({'Message', 'Building', 'BuildReward'}) do LuaHelper.CloseWindow(window) end");
        Frames(20);
    }
    EXPECT_EQ(mErrors, std::vector<std::string>());
}

TEST_F(HomeWorld, VisitorsWalkFromBuildingToBuilding) {
    Enter();
    // Sixty visitors spread over the cells from x = 26 to 56, so that some of them start close to
    // each other and to the buildings.
    Run(BuildAll(3) +
        "HomeWorld.ShowLand(100)"
        "for i = 1, 60 do Visitors.Arrive(26 + i % 31, 41) end");
    const auto bubbles = [] { return Managers::LuaUI->GetWindow("GameHall")->Find("Tra_Bubbles")->Children().size(); };
    EXPECT_TRUE(Until([&] { return bubbles() > 0; })) << "somebody likes a building";
    Frames(20);
    Look("visitors");
    Run("Visitors.Greet(7)");
    Frames(40);
    Look("visitors2");
    // Takes 60 frames for a second of game time.
    const auto wait = [](int pSeconds) {
        for (int i = 0; i < 60 * pSeconds; ++i) {
            Engine::Display::RunFrame(false);
        }
    };
    wait(10);
    EXPECT_TRUE(EnterLevel());
    wait(10);  // the visitors' waiting times run out during the level
    ASSERT_TRUE(ToHall());
    // Remembers places by name, because guests may leave and others arrive during the wait.
    std::map<std::string, glm::vec3> places;
    for (const Engine::SceneObject* guest : Map().mPlayerRoot->Children()) {
        places[guest->Name] = guest->Position();
    }
    wait(10);
    for (const Engine::SceneObject* guest : Map().mPlayerRoot->Children()) {
        // Reports a guest who was there before and has not moved at all in ten seconds. Asking
        // contains first keeps a newcomer from being compared with an entry that the lookup itself
        // would create.
        EXPECT_FALSE(places.contains(guest->Name) && places[guest->Name] == guest->Position())
            << guest->Name << " is stuck";
    }
}

// Compares two ways to pose the same figure: the baked rows and the animator that moves its parts.
// A point on the right arm must end up in the same place.
TEST_F(HomeWorld, FiguresMoveOnTheDeviceAsTheyWereDescribed) {
    Enter();
    const auto figure = GPUAnimationLib::BakedFigure::Of("template_visitor_girl");
    ASSERT_TRUE(figure);
    Engine::SceneObject* girl = ZelFramework::Core::ZelDriver::GlobalResSvc->Instantiate("template_visitor_girl");
    const Engine::SceneObject& root = *girl->Find("Root");
    auto& animator = *root.Get<Engine::Animator>();
    // From here on the animator moves only when told to; Advance(0) then applies the pose for the
    // given time without going on from it.
    animator.Manual = true;
    const glm::vec3 hand(0, -0.15f, 0);
    for (const GPUAnimationLib::GPUAnimationData& animation : figure->AnimationDatas) {
        for (const float time : {0.0f, 0.3f, 0.5f, 0.8f}) {
            animator.Play(animation.Name, time);
            animator.Advance(0);
            // Time runs from 0 to 1 over Length rows, and the last one is StartIndex + Length - 1.
            // With a start of 10 and a length of 31, a time of 0.5 gives row 25. The row may be
            // fractional.
            const float row =
                static_cast<float>(animation.StartIndex) + time * static_cast<float>(animation.Length - 1);
            const glm::vec3 baked = figure->PlaceOf(figure->PartOf("Body/ArmR"), row) * glm::vec4(hand, 1);
            // ToLocal takes the root's own movement out, while the baked place contains it, so it
            // is added again. It is divided by the scale to be in the root's units: a height of
            // 0.5 at scale 2 counts as 0.25.
            const glm::vec3 jump(0, root.LocalPosition().y / root.LocalScale().y, 0);  // of the whole figure
            EXPECT_LT(glm::distance(baked, root.ToLocal(root.Find("Body/ArmR")->ToWorld(hand)) + jump), 0.03f)
                << animation.Name << " at " << time;
        }
    }
}

TEST_F(HomeWorld, HiddenVisitorsFinishWhatTheyDo) {
    Enter();
    Engine::SceneObject* girl = Visitor::CharacterAnimationController::InstantiateSync("template_visitor_girl");
    auto& view = *girl->Get<Visitor::EntityView>();
    ASSERT_TRUE(girl->Find<GPUAnimationLib::GPUAnimationComponent>("Root"));
    Frames(1);
    for (const char* name : {"Idle", "NobodyKnowsIt"}) {
        bool done = false;
        // Hidden before the animation starts, so its end cannot depend on the figure being drawn.
        view.OnHide(true);
        view.OnPlayer(name, 0.25f, [&] { done = true; });
        // The callback must not come from within OnPlayer but later, and that goes for a name
        // without an animation as well; whoever waits for it would otherwise be stuck.
        EXPECT_FALSE(done) << name;
        EXPECT_TRUE(Until([&] { return done; }, 10)) << name;
    }
    // One error for the two names: the unknown one is reported, while hiding and playing a known
    // one is not.
    EXPECT_EQ(mErrors.size(), 1u) << "the unknown one";
    mErrors.clear();
}

TEST_F(HomeWorld, CombinedFiguresLookAsTheirParts) {
    Enter();
    auto config = std::make_shared<MeshCombineLib::CharacterBakerConfig>();
    config->Key = "girls";
    // Figures are matched to this configuration by the names of their scene objects, so the
    // instances below are renamed to "girl" before they are baked.
    config->SceneObjectNameList = {"girl"};
    auto& controller = Engine::SceneObject::Create("Controller")->Add<MeshCombineLib::CharacterMeshBakeController>();
    controller.Enable = true;
    controller.CharacterBakerConfigList = {config};
    std::vector<Engine::SceneObject*> girls;
    for (int i = 0; i < 4; ++i) {
        girls.push_back(ZelFramework::Core::ZelDriver::GlobalResSvc->Instantiate("template_visitor_girl"));
        girls.back()->Name = "girl";
        girls.back()->SetPosition(Map().OnCellePointTo3D(50 + 2 * i, 57));
        girls.back()->SetLocalScale(3);
    }
    Frames(20);
    Look("parts");
    for (Engine::SceneObject* girl : girls) {
        controller.BakeMultiInstance(*girl, "all");
    }
    Frames(20);
    Look("combined");
    // The figure's own renderer is switched off once the combined mesh shows it, or it would be
    // drawn twice.
    EXPECT_FALSE(girls[0]->Find<Engine::MeshRenderer>("Root/Body")->Visible);

    // The same for pictures: those of one atlas are drawn at once, whatever has shown them before.
    Engine::SceneObject* object = Engine::SceneObject::Create("butterfly");
    auto& sprite = object->Add<Engine::SpriteRenderer>();
    sprite.Order = 7;
    using namespace TextureArrayBuilder::TextureArrayStore;
    // An unknown picture is refused without touching the renderer, so what was visible before
    // stays visible.
    EXPECT_FALSE(TrySetSprite(sprite, "LandLifeAtlas", "nothing"));
    EXPECT_TRUE(sprite.Enabled());
    // On success the sprite renderer is switched off and a child named _SubRenderer draws instead.
    // It has to take over the order of 7, or the picture would change its place among the others.
    EXPECT_TRUE(TrySetSprite(sprite, "LandLifeAtlas", "sprite_world_butterfly_blue"));
    EXPECT_FALSE(sprite.Enabled());
    EXPECT_EQ(object->Find<Engine::Renderer>("_SubRenderer")->Order, 7);
    EXPECT_EQ(mErrors, std::vector<std::string>());
}
